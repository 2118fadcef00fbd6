/*
 * Builds the parts of the control panel as DOM elements from a SandboxPhone. Each exported
 * function reads the phone once, at the call, so a later change of the phone shows only when the
 * function is called again. Controls act through the phone's own methods and do not touch the
 * device behind it. Between calls only the lines of received actions are kept; everything else is
 * built anew.
 */
import { answerModes } from '../answers.ts'
import type { AnswerMode } from '../answers.ts'
import type { PhoneSettings } from '../device.ts'
import type { OperationName } from '../operations.ts'
import type { ReceivedAction, SandboxPhone } from '../phone.ts'
import { element } from './element.ts'

const section = (title: string, ...children: Node[]) => element('section', {}, element('h2', {}, title), ...children)
const row = (label: string, control: Node) =>
  element('label', { className: 'row' }, element('span', {}, label), control)
const button = (text: string, onclick: () => void) => element('button', { type: 'button', onclick }, text)

/**
 * A drop-down with one option per key of `options`, in the order of its keys. An undefined value
 * marks no option, and the browser then displays the first one although nothing was chosen.
 */
function choice<Value extends string>(
  value: Value | undefined,
  options: Record<Value, string>,
  choose: (value: Value) => void,
): HTMLSelectElement {
  const list = element('select', { onchange: () => choose(list.value as Value) })
  for (const [name, text] of Object.entries<string>(options)) {
    list.append(element('option', { value: name, selected: name === value }, text))
  }
  return list
}

/** What the phone is and allows. */
export function settingsSection(phone: SandboxPhone): HTMLElement {
  // Names of the settings whose type fits Kind, so that `tick` accepts only boolean settings and
  // `line` only text ones.
  type KeysOf<Kind> = {
    [Key in keyof PhoneSettings]: PhoneSettings[Key] extends Kind ? Key : never
  }[keyof PhoneSettings]
  const { settings } = phone
  const tick = (key: KeysOf<boolean>) => {
    const box = element('input', { type: 'checkbox', checked: settings[key] })
    box.addEventListener('change', () => phone.set({ [key]: box.checked }))
    return box
  }
  const line = (key: KeysOf<string>) => {
    const field = element('input', { value: settings[key], placeholder: '无' })
    // `change` fires when the field is left or Enter is pressed, not on each key, so half a text
    // is neither saved nor announced to the watchers.
    field.addEventListener('change', () => phone.set({ [key]: field.value }))
    return field
  }
  // This input is never put into the page: the button in the last row clicks it to open the file
  // dialog.
  const picture = element('input', { type: 'file', accept: 'image/*' })
  picture.addEventListener('change', () => {
    const reader = new FileReader()
    reader.addEventListener('load', () => phone.set({ photo: String(reader.result) }))
    if (picture.files?.[0]) reader.readAsDataURL(picture.files[0])
  })
  const notifications = { granted: '已允许', unasked: '尚未询问', denied: '已拒绝' }
  return section(
    '手机',
    row(
      '通知权限',
      choice(settings.notifications, notifications, (value) => phone.set({ notifications: value })),
    ),
    row('日历权限', tick('calendarAllowed')),
    row('相机权限', tick('cameraAllowed')),
    row('登录令牌', line('token')),
    row('应用版本', line('version')),
    ...(phone.shell === 'IOS' ? [row('商店有新版本', tick('newerVersion'))] : []),
    row('提醒铃声', line('ring')),
    row('扫到的条码', line('barCode')),
    row(
      '拍到的照片',
      button(settings.photo ? '换一张' : '选择图片', () => picture.click()),
    ),
  )
}

const answering: Partial<Record<OperationName, string>> = {
  addCalendar: '写入日历',
  addLocalReminder: '登记本地提醒',
  queryLocalReminders: '列出本地提醒',
  haveNotificationsPermission: '查询通知权限',
  capturePhoto: '拍照',
  imageIdentify: '识别药盒',
  openBarCodeScanner: '扫条码',
  nfcWrite: '写 NFC 标签',
  huaweiLogin: '华为账号登录',
  getNativeToken: '读取登录令牌',
  getVersion: '读取版本',
  getDeviceInfo: '读取设备信息',
}
/**
 * The Record type demands a text for each mode, so a new mode fails the type check until it is
 * named here.
 */
const modeTexts: Record<AnswerMode, string> = {
  usual: '照常',
  atOnce: '立刻返回',
  promise: '用 Promise',
  callback: '用全局回调',
  null: '返回 null，再回调',
  announced: '返回空 Promise，再回调',
  plain: '直接给值，不用文本',
  asking: '先询问用户（20 秒）',
  late: '迟到（10 秒）',
  never: '不回答',
  noPermission: '没有权限',
  error: '出错',
  half: '只完成一半',
}

/** How the shell answers. */
export function answersSection(phone: SandboxPhone): HTMLElement {
  const modes = Object.entries(answerModes) as [AnswerMode, object][]
  // The phone keeps an operation's plan, not the mode it came from, so the mode is found by
  // comparing JSON texts. That depends on the order of the keys; a plan given by hand that equals
  // no mode yields undefined.
  const chosen = (operation: OperationName) => {
    const plan = JSON.stringify(phone.answerPlan(operation))
    return modes.find(([, each]) => JSON.stringify(each) === plan)?.[0]
  }
  return section(
    '怎样回答',
    ...Object.entries(answering).map(([name, text]) => {
      const operation = name as OperationName
      return row(
        text,
        choice(chosen(operation), modeTexts, (mode) => phone.answers(operation, mode)),
      )
    }),
    button('让迟到的回答现在到达', () => phone.deliver()),
  )
}

/** What happens outside the application. */
export function eventsSection(phone: SandboxPhone): HTMLElement {
  const withPath = (label: string, path: string, act: (path: string) => void) => {
    const field = element('input', { value: path, ariaLabel: label })
    return element(
      'div',
      { className: 'row' },
      field,
      button(label, () => act(field.value)),
    )
  }
  const kinds = { remind: '共享提醒', takeUser: '家人邀请', chest: '共享药箱', case: '共享诊籍' }
  // Nothing to do on a choice: `open` reads the kind when the button is clicked.
  const kind = choice('remind', kinds, () => {})
  const id = element('input', { value: '1', ariaLabel: '编号' })
  const open = () =>
    phone.openLink({
      type: kind.value,
      chesetId: id.value,
      createBy: '1',
      name: encodeURIComponent('邀请测试'),
      username: encodeURIComponent('家人'),
    })
  // OpenHarmony hands no links over.
  const links =
    phone.shell === 'OpenHarmony' ? [] : [element('div', { className: 'row' }, kind, id, button('打开邀请链接', open))]
  return section(
    '外面发生的事',
    ...links,
    withPath('碰 NFC 标签', phone.settings.tag || '/remindMeds?tabval=1&nfc=water', (path) => phone.touchTag(path)),
    withPath('点桌面卡片', '/card', (path) => phone.tapCard(path)),
  )
}

const empty = (text: string) => element('p', { className: 'empty' }, text)
const entry = (title: string, next: string | null, ...about: (string | null)[]) =>
  element(
    'li',
    {},
    element('strong', {}, title || '（无标题）'),
    element('span', { className: 'next' }, next ?? '不再响起'),
    element('small', {}, about.filter(Boolean).join(' · ')),
  )
const list = (items: Node[], none: string) => (items.length ? element('ul', {}, ...items) : empty(none))

/** What the application has put into the phone, the next to ring first. */
export function entriesSections(phone: SandboxPhone): HTMLElement[] {
  // Sorts a copy, leaving the given array as it is. Times such as '2025-03-03 23:59' and
  // '2025-03-06 08:05' sort correctly as text, and null counts as '9', which comes after any year
  // that starts with 2.
  const byTime = <Kind extends { next: string | null }>(entries: Kind[]) =>
    [...entries].sort((a, b) => (a.next ?? '9').localeCompare(b.next ?? '9'))
  const events = byTime(phone.calendar).map((each) =>
    entry(each.title, each.next, each.dose, each.description, `#${each.id}`),
  )
  const reminders = byTime(phone.reminders).map((each) =>
    entry(each.title, each.next, each.critical ? '紧急' : null, `#${each.id}`),
  )
  const alarms = byTime(phone.alarms).map((each) => entry(each.description, each.next))
  return [
    section(`日历（${events.length}）`, list(events, '日历是空的')),
    section(
      `本地提醒（${reminders.length}/${phone.settings.reminderLimit}）`,
      list(reminders, '没有本地提醒'),
      button('系统清掉全部提醒', () => phone.loseReminders()),
      button('留下一条没有记录的提醒', () => phone.leaveReminder('没有记录的药:1片', '21:00')),
      button('留下一条旧版本登记的提醒', () =>
        phone.leaveReminder('旧版本登记的药:1片', '21:30', { legacyBatch: true }),
      ),
    ),
    section(`闹钟（${alarms.length}）`, list(alarms, '没有闹钟')),
  ]
}

/** Long texts, such as pictures, are cut. */
const readable = (payload: unknown) =>
  JSON.stringify(
    payload,
    (_key, value) => (typeof value === 'string' && value.length > 200 ? `${value.slice(0, 80)}…` : value),
    2,
  )

/** A picture that was shared: the payload itself or one of its fields. */
function pictureIn(payload: unknown): HTMLElement | undefined {
  // Looks at the payload itself or one level into an object or array, no deeper; the first text
  // that is an image data URL wins.
  const parts = payload && typeof payload === 'object' ? Object.values(payload) : [payload]
  const src = parts.find((part): part is string => typeof part === 'string' && part.startsWith('data:image/'))
  return src ? element('img', { src, alt: '图片' }) : undefined
}

/**
 * The text shows the shortened payload, but the picture is taken from the full one, since a cut
 * data URL would not display. A problem stands above the payload.
 */
const received = ({ at, action, payload, problem }: ReceivedAction) =>
  element(
    'li',
    {},
    element(
      'details',
      { className: problem ? 'problem' : '' },
      element('summary', {}, `${at} ${action}`),
      element('pre', {}, [problem, readable(payload)].filter(Boolean).join('\n')),
      pictureIn(payload),
    ),
  )

/** Each action keeps its line, so that an opened one stays open. */
const lines = new WeakMap<ReceivedAction, HTMLElement>()

/** What the application has sent, the latest first. */
export function actionsSection(phone: SandboxPhone): HTMLElement {
  // `slice` copies, so `reverse` leaves the phone's own order alone. At most the last 100 are
  // shown, while the title counts all: with 130 actions it says 130, and the list runs from the
  // 130th down to the 31st.
  const latest = phone.actions.slice(-100).reverse()
  // A line is built when its action first appears and is not redrawn afterwards. The weak map lets
  // it go once the phone has dropped the action, as `reset` does.
  for (const action of latest) if (!lines.has(action)) lines.set(action, received(action))
  return section(
    `收到的动作（${phone.actions.length}）`,
    list(
      latest.map((action) => lines.get(action)!),
      '还没有动作',
    ),
  )
}
