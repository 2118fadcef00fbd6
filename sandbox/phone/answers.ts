import type { NativeCallbacks } from '../../src/contract/native.ts'

/** What the shell says to an action, and by which way it usually comes. */
export interface Answer {
  way: 'atOnce' | 'promise' | 'callback'
  /** the application's global function that takes the answer when it comes by callback */
  callback?: keyof NativeCallbacks
  /** the callback is called in any case */
  both?: boolean
  /** does what was asked and tells the outcome */
  value: () => unknown
  /** how this answer says that the permission is missing, where it isn't by "noPermission" */
  denied?: unknown
}

/** How an answer differs from the usual one. */
export interface AnswerPlan {
  way?: Answer['way']
  /** milliseconds until the answer comes; null: it never does */
  after?: number | null
  /** said instead; the phone then does nothing */
  value?: unknown
  /** The phone first asks its user, who takes his time: it does what was asked with the answer. */
  isAsking?: boolean
  /** what the call returns when the answer follows through a callback; usually nothing */
  returns?: 'null' | 'promise'
  /** a value where the shell usually says JSON text */
  isPlain?: boolean
  /** the phone makes only the first half of the entries that it is asked for, and says so */
  half?: boolean
}

/** "late": after ten seconds, or when somebody asks for it. */
export type AnswerMode =
  | 'usual'
  | 'atOnce'
  | 'promise'
  | 'callback'
  | 'null'
  | 'announced'
  | 'plain'
  | 'asking'
  | 'late'
  | 'never'
  | 'noPermission'
  | 'error'
  | 'half'

export const answerModes: Record<AnswerMode, AnswerPlan> = {
  usual: {},
  atOnce: { way: 'atOnce' },
  promise: { way: 'promise' },
  callback: { way: 'callback' },
  null: { way: 'callback', returns: 'null' },
  announced: { way: 'callback', returns: 'promise' },
  plain: { isPlain: true },
  asking: { isAsking: true, after: 20_000 },
  late: { after: 10_000 },
  never: { after: null },
  noPermission: { value: 'noPermission' },
  error: { value: 'error' },
  half: { half: true },
}

const usualDelay = 20

function asValue(text: unknown): unknown {
  try {
    return typeof text === 'string' ? JSON.parse(text) : text
  } catch {
    return text
  }
}

/** Brings answers to the application, and keeps those that are still on their way. */
export class Post {
  private readonly onTheirWay = new Map<() => void, ReturnType<typeof setTimeout>>()
  private readonly callBack: (name: keyof NativeCallbacks, value: unknown) => void
  private readonly onArrived: () => void

  constructor(callBack: (name: keyof NativeCallbacks, value: unknown) => void, onArrived: () => void) {
    this.callBack = callBack
    this.onArrived = onArrived
  }

  /** Returns what the action itself returns. */
  give({ callback, both, ...answer }: Answer, plan: AnswerPlan): unknown {
    const said = plan.value === 'noPermission' && 'denied' in answer ? answer.denied : plan.value
    const say = () => ('value' in plan ? said : plan.isPlain ? asValue(answer.value()) : answer.value())
    const saidNow = plan.isAsking ? undefined : say()
    const value = () => (plan.isAsking ? say() : saidNow)
    const after = plan.after === undefined ? usualDelay : plan.after
    // What usually is said at once can only come late through a callback.
    const late = plan.after !== undefined && answer.way === 'atOnce'
    const way = plan.way ?? (late ? 'callback' : answer.way)

    if (callback && (way === 'callback' || both)) this.send(() => this.callBack(callback, value()), after)
    if (way === 'atOnce') return value()
    if (way === 'promise') return new Promise((resolve) => this.send(() => resolve(value()), after))
    // A shell that answers by promise keeps it, and says there only that the callback will follow.
    if (answer.way === 'promise') return Promise.resolve(true)
    return plan.returns === 'null' ? null : plan.returns && Promise.resolve()
  }

  deliver(): void {
    for (const [arrive, timer] of this.onTheirWay) {
      clearTimeout(timer)
      arrive()
    }
  }

  drop(): void {
    for (const timer of this.onTheirWay.values()) clearTimeout(timer)
    this.onTheirWay.clear()
  }

  private send(bring: () => void, after: number | null): void {
    if (after === null) return
    const arrive = () => {
      this.onTheirWay.delete(arrive)
      bring()
      this.onArrived()
    }
    this.onTheirWay.set(arrive, setTimeout(arrive, after))
  }
}
