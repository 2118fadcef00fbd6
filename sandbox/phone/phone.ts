import type { ShellName } from '../../src/contract/native.ts'
import type { InviteResult } from '../../src/shell/state/storage.ts'
import { answerModes, Post } from './answers.ts'
import type { AnswerMode, AnswerPlan } from './answers.ts'
import { bridgeOf, findReceiver } from './bridge.ts'
import type { Globals } from './bridge.ts'
import { Device } from './device.ts'
import type { PhoneSettings } from './device.ts'
import { shown } from './entries.ts'
import type { PhoneAlarm, PhoneEvent, PhoneReminder, Shown } from './entries.ts'
import { operations } from './operations.ts'
import type { Call, Operation, OperationName } from './operations.ts'
import { Unreadable } from './schedule.ts'

/** An action that the application has sent. */
export interface ReceivedAction {
  /** HH:MM:SS */
  at: string
  /** what it does, under one name for all shells */
  operation: OperationName
  /** its name on this shell */
  action: string
  payload?: unknown
  /** what a real shell would not have understood */
  problem?: string
}

/** The phone as a test or a person sees it: `window.sandboxPhone`. */
export class SandboxPhone {
  readonly shell: ShellName
  /** everything that the application has sent since the page was opened, the oldest first */
  readonly actions: ReceivedAction[] = []
  private readonly device: Device
  private readonly globals: Globals
  private readonly bridge: Globals
  private readonly post = new Post(
    (name, value) => this.callBack(name, value),
    () => this.changed(),
  )
  private readonly watchers: (() => void)[] = []

  constructor(shell: ShellName, globals: Globals, storage: Storage) {
    this.shell = shell
    this.globals = globals
    this.device = new Device(shell, storage)
    this.bridge = bridgeOf(shell, (...received) => this.receive(...received))
    Object.assign(globals, this.bridge)
    if (shell === 'IOS') this.handLinkOver()
  }

  get calendar(): Shown<PhoneEvent>[] {
    return this.device.calendar.map((entry) => shown(entry, new Date()))
  }

  get reminders(): Shown<PhoneReminder>[] {
    return this.device.reminders.map((entry) => shown(entry, new Date()))
  }

  /** The application can't remove them: only `reset` does. */
  get alarms(): Shown<PhoneAlarm>[] {
    return this.device.alarms.map((entry) => shown(entry, new Date()))
  }

  get settings(): Readonly<PhoneSettings> {
    return this.device.settings
  }

  /** Changes what the phone is, knows and allows. */
  set(changes: Partial<PhoneSettings>): void {
    Object.assign(this.device.settings, changes)
    this.changed()
  }

  /** Chooses how an operation is answered from now on, "usual" being the shell's own way. */
  answers(operation: OperationName, how: AnswerMode | AnswerPlan): void {
    this.device.answers[operation] = typeof how === 'string' ? answerModes[how] : how
    this.changed()
  }

  answerPlan(operation: OperationName): AnswerPlan {
    return this.device.answers[operation] ?? {}
  }

  /** Lets every answer that is still on its way arrive now. */
  deliver(): void {
    this.post.deliver()
  }

  /** Somebody taps an invitation link: the shell comes to the front with what it carries. */
  openLink(link: InviteResult): void {
    this.set({ link })
    document.dispatchEvent(new Event('visibilitychange'))
    if (this.shell === 'IOS') this.handLinkOver()
  }

  /** The phone touches an NFC tag: the one written last when no path is given. */
  touchTag(path: string = this.settings.tag): void {
    this.callBack('nfcJump', path)
  }

  /** Somebody taps a card on the home screen. */
  tapCard(path: string): void {
    this.callBack('cardJump', path)
  }

  /** The phone holds a reminder of which no record knows; with `legacyBatch` one that an earlier version of the app has made. */
  leaveReminder(title: string, time: string, { legacyBatch = false } = {}): string {
    const id = this.device.leaveReminder(title, time, legacyBatch)
    this.changed()
    return id
  }

  /** The system has thrown local reminders away, as it does to save power: all of them, or those named. */
  loseReminders(ids: string[] = this.reminders.map(({ id }) => id)): void {
    this.device.removeReminders(ids)
    this.changed()
  }

  /** Calls any global function that the application has installed for its shell. */
  callBack(name: string, value?: unknown): void {
    const receiver = findReceiver(name, this.globals, this.settings.receiver)
    if (receiver) receiver(value)
    else console.warn(`sandbox phone: nobody waits for ${name}`)
  }

  /** A new phone: nothing stored, nothing chosen. */
  reset(): void {
    this.post.drop()
    this.actions.length = 0
    this.device.reset()
    this.changed()
  }

  /** The application runs without a shell again. */
  remove(): void {
    this.post.drop()
    for (const name of Object.keys(this.bridge)) delete this.globals[name]
  }

  watch(watcher: () => void): void {
    this.watchers.push(watcher)
  }

  /** Writes everything down again: the application may have emptied the storage. */
  save(): void {
    this.device.save()
  }

  /** Another tab shows the same phone and has changed it. */
  load(): void {
    this.device.load()
    for (const watcher of this.watchers) watcher()
  }

  private changed(): void {
    this.device.save()
    for (const watcher of this.watchers) watcher()
  }

  /** iOS calls the application with a link's parameters, once; the others are asked for them until told to forget. */
  private handLinkOver(): void {
    const { link } = this.settings
    if (!link) return
    if (findReceiver('getSchemeParamesCallback', this.globals, this.settings.receiver)) {
      this.set({ link: null })
      this.callBack('getSchemeParamesCallback', link)
    } else setTimeout(() => this.handLinkOver(), 100)
  }

  private receive(operation: OperationName, action: string, readPayload: () => unknown): unknown {
    const received: ReceivedAction = { at: new Date().toTimeString().slice(0, 8), operation, action }
    this.actions.push(received)
    try {
      received.payload = readPayload()
      const call: Call = { device: this.device, shell: this.shell, action, payload: received.payload, now: new Date() }
      const { run }: Operation = operations[operation]
      const answer = run?.(call)
      return answer && this.post.give(answer, this.answerPlan(operation))
    } catch (error) {
      if (!(error instanceof Unreadable)) throw error
      received.problem = error.message
      console.error(`sandbox phone: ${this.shell} does not understand ${action}: ${error.message}`)
      return 'error'
    } finally {
      this.changed()
    }
  }
}
