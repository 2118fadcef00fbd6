import type { CreationAnswer, ListedReminder, ShellName } from '../../src/contract/native.ts'
import type { InviteResult } from '../../src/shell/state/storage.ts'
import type { AnswerPlan } from './answers.ts'
import type { Fields, PhoneAlarm, PhoneEvent, PhoneReminder } from './entries.ts'
import { readAlarm, readEvent, readReminder } from './entries.ts'
import { nextTime } from './schedule.ts'

/** Everything about the phone that a person or a test may change. */
export interface PhoneSettings {
  /** the login token that the shell keeps; empty: none */
  token: string
  /** version of the installed app */
  version: string
  /** iOS: the store has a newer one */
  newerVersion: boolean
  calendarAllowed: boolean
  /** "unasked": a request is granted; "denied": it is refused without a question */
  notifications: 'granted' | 'unasked' | 'denied'
  cameraAllowed: boolean
  /** local reminders that the phone holds at most */
  reminderLimit: number
  ring: string
  /** what the device says about itself */
  device: Fields
  /** what the link that opened the app carried */
  link: InviteResult | null
  /** the picture that the camera takes next, a data address; empty: a drawn one */
  photo: string
  /** the code that the scanner reads next */
  barCode: string
  /** what the camera recognises on a medicine box */
  recognition: Fields
  /** the account that a Huawei login ends with; null: the user turns back */
  huaweiAccount: Fields | null
  /** path on the last written NFC tag */
  tag: string
  /** HarmonyOS: "true" inside a card or an atomic service, "false" in the full app */
  isApp: 'true' | 'false'
  /** iOS: answers reach the global function, or the `onmessage` of the message handler */
  receiver: 'global' | 'handler'
}

interface PhoneData {
  settings: PhoneSettings
  answers: Record<string, AnswerPlan>
  calendar: PhoneEvent[]
  reminders: PhoneReminder[]
  alarms: PhoneAlarm[]
  lastId: number
}

const devices: Record<ShellName, Fields> = {
  Android: { devicesName: 'Pixel 8', brand: 'google', model: 'Pixel 8', manufacturer: 'Google', sysVersion: '14' },
  IOS: { devicesName: 'iPhone 15', brand: 'Apple', model: 'iPhone15,4', sysVersion: '17.4' },
  HOM: {
    marketName: 'Mate 60',
    brand: 'HUAWEI',
    model: 'ALN-AL00',
    manufacture: 'HUAWEI',
    manufactureVersion: '4.2.0',
  },
  OpenHarmony: {
    marketName: 'Pura 70',
    brand: 'HUAWEI',
    model: 'ADY-AL00',
    manufacture: 'HUAWEI',
    sysVersion: '5.0.1',
  },
}

function newPhone(shell: ShellName): PhoneData {
  const version = '5.1.18'
  return {
    settings: {
      token: '',
      version,
      newerVersion: false,
      calendarAllowed: true,
      notifications: 'granted',
      cameraAllowed: true,
      reminderLimit: shell === 'IOS' ? 60 : 30,
      ring: '默认',
      device: { ...devices[shell], appVersion: version },
      link: null,
      photo: '',
      barCode: '6901234567892',
      recognition: {
        drugName: '阿司匹林肠溶片',
        drugDosage: '1',
        dosageUnit: '片',
        oneDayCount: '1',
        allData: '阿司匹林肠溶片\n规格：100mg×30片\n每日一次，每次一片',
      },
      huaweiAccount: { nickname: '华为用户', mobileNumber: '13800138000', unionId: 'sandbox-union-id', headImgUrl: '' },
      tag: '',
      isApp: 'false',
      receiver: 'global',
    },
    answers: {},
    calendar: [],
    reminders: [],
    alarms: [],
    lastId: 100,
  }
}

/** What the phone holds. It outlives reloads, and the application's own emptying of the storage. */
export class Device {
  readonly shell: ShellName
  private readonly storage: Storage
  private data: PhoneData

  constructor(shell: ShellName, storage: Storage) {
    this.shell = shell
    this.storage = storage
    this.data = newPhone(shell)
    this.load()
  }

  get settings() {
    return this.data.settings
  }
  get answers() {
    return this.data.answers
  }
  get calendar() {
    return this.data.calendar
  }
  get reminders() {
    return this.data.reminders
  }
  get alarms() {
    return this.data.alarms
  }

  private get key() {
    return `sandboxPhone:${this.shell}`
  }

  load(): void {
    const stored = JSON.parse(this.storage.getItem(this.key) ?? '{}') as Partial<PhoneData>
    const fresh = newPhone(this.shell)
    this.data = { ...fresh, ...stored, settings: { ...fresh.settings, ...stored.settings } }
  }

  save(): void {
    this.storage.setItem(this.key, JSON.stringify(this.data))
  }

  reset(): void {
    this.data = newPhone(this.shell)
    this.save()
  }

  /** Native ids say where they come from: only those of iOS hold "IOS". */
  private newId(): string {
    const number = ++this.data.lastId
    return this.shell === 'IOS' ? `IOS-${number}` : String(number)
  }

  /** iOS answers with texts, the others with numbers. */
  private wireId(id: string): string | number {
    return this.shell === 'IOS' ? id : Number(id)
  }

  addToCalendar(entries: unknown[]): CreationAnswer {
    if (!this.settings.calendarAllowed) return 'noPermission'
    const added = entries.map((entry) => readEvent(entry, this.newId(), this.shell))
    this.calendar.push(...added)
    return added.map(({ id, sent }) => ({ id: sent.id, calendarId: this.wireId(id) }))
  }

  removeFromCalendar(ids: unknown[]): void {
    this.data.calendar = this.calendar.filter(({ id }) => !ids.map(String).includes(id))
  }

  /** All of them or none. */
  addReminders(entries: unknown[]): CreationAnswer {
    if (this.settings.notifications !== 'granted') return 'noPermission'
    if (this.reminders.length + entries.length > this.settings.reminderLimit) return 'error'
    const added = entries.map((entry) => readReminder(entry, this.newId()))
    this.reminders.push(...added)
    const idField = this.shell === 'IOS' || this.shell === 'Android' ? 'localhostId' : 'reminderId'
    return added.map(({ id, sent }) => ({ id: sent.id, [idField]: this.wireId(id) }))
  }

  removeReminders(ids: unknown[]): void {
    this.data.reminders = this.reminders.filter(({ id }) => !ids.map(String).includes(id))
  }

  /** A daily reminder that no record knows. */
  leaveReminder(title: string, time: string, legacyBatch: boolean): string {
    const [hourOfDay, minute] = time.split(':')
    const sent = { title, year: 2025, month: 1, day: 1, hourOfDay, minute, freq: 'FREQ=DAILY;' }
    const reminder = { ...readReminder(sent, this.newId()), legacyBatch }
    this.reminders.push(reminder)
    return reminder.id
  }

  /** The reminders as the shell lists them for the application. */
  listReminders(now: Date): ListedReminder[] {
    return this.reminders.map(({ id, title, description, schedule, legacyBatch }) => ({
      [this.shell === 'HOM' ? 'reminderId' : 'id']: this.wireId(id),
      legacyBatch,
      title,
      content: description,
      hour: Number(schedule.first.slice(11, 13)),
      minute: Number(schedule.first.slice(14)),
      triggerTime: nextTime(schedule, now)?.getTime(),
    }))
  }

  addAlarms(entries: unknown[], now: Date): void {
    this.alarms.push(...entries.map((entry) => readAlarm(entry, now)))
  }
}
