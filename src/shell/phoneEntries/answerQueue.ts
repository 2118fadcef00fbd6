import type { CreatedEntry, CreationAnswer } from '@/contract/native.ts'

/** Takes the answer; undefined: none came in time. */
export type Settle = (answer: CreationAnswer | undefined) => void

const near = 15_000

/**
 * Matches the answers of one place in the phone to its requests. One request waits at a time, and an answer names none.
 *
 * The answer of a request that was given up may be late or lost. So while newer answers could be either's, they are
 * kept until there is one for each, or until the newer request has waited its time: then the older answer was lost.
 * Whatever was created for a request that was given up is removed again, and so is what nobody asked for any more.
 */
export class AnswerQueue {
  private settle?: Settle
  /** requests that were given up and may still be answered */
  private overdue = 0
  private kept: CreationAnswer[] = []
  private latest = { text: '', at: 0 }
  private readonly remove: (created: CreatedEntry[]) => void

  /** `remove` spares what a record has meanwhile: some shells say the same thing twice. */
  constructor(remove: (created: CreatedEntry[]) => void) {
    this.remove = remove
  }

  /** Call it before the request is sent: a shell may answer within the call. */
  open(settle: Settle): void {
    this.settle = settle
  }

  /** The shell has answered this very request, as the result of its call. */
  answer(settle: Settle, answer: CreationAnswer): void {
    this.latest = { text: JSON.stringify(answer), at: Date.now() }
    if (this.settle === settle) return this.finish(answer, this.overdue)
    this.overdue = Math.max(0, this.overdue - 1)
    this.discard(answer)
  }

  /** An answer has come through a callback. */
  receive(answer: CreationAnswer): void {
    // Some shells say the same thing twice: by the call's result and a callback, or by two callbacks.
    const text = JSON.stringify(answer)
    if (text === this.latest.text && Date.now() - this.latest.at < 1000) return
    if (Array.isArray(answer)) this.latest = { text, at: Date.now() }

    if (this.settle) {
      this.kept.push(answer)
      if (this.kept.length > this.overdue) this.finish(this.kept.pop(), 0)
      // The phone has asked what it had to ask: if there is another answer, it is near.
      else setTimeout((settle: Settle) => this.giveUp(settle), near, this.settle)
    } else {
      this.overdue = Math.max(0, this.overdue - 1)
      this.discard(answer)
    }
  }

  /** The request has waited long enough: it gets the answer that was kept, if any. */
  giveUp(settle: Settle): void {
    if (this.settle !== settle) return
    const answer = this.kept.pop()
    this.finish(answer, answer ? 0 : this.overdue + 1)
  }

  private finish(answer: CreationAnswer | undefined, overdue: number): void {
    const { settle } = this
    this.settle = undefined
    this.overdue = Math.max(0, overdue - this.kept.length)
    for (const older of this.kept.splice(0)) this.discard(older)
    settle?.(answer)
  }

  private discard(answer: CreationAnswer): void {
    if (Array.isArray(answer)) this.remove(answer)
  }
}
