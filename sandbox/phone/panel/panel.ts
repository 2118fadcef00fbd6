import type { OperationName } from '../operations.ts'
import type { SandboxPhone } from '../phone.ts'
import { element } from './element.ts'
import css from './panel.css?inline'
import { actionsSection, answersSection, entriesSections, eventsSection, settingsSection } from './sections.ts'

/** What a real phone would show in place of the application: the handle says it, so that a touch is seen to work. */
const elsewhere: Partial<Record<OperationName, string>> = {
  exitsApp: '应用已退到后台',
  comeback: '返回上一个应用',
  jumpPermissionSettings: '系统设置：通知权限',
  openRingSetting: '系统设置：铃声',
  openWechat: '打开微信',
  sharePicture: '分享图片到微信',
  shareApp: '分享应用',
  openAppMarket: '打开应用市场',
  jumpToComments: '打开应用评价',
  downloadApp: '下载新版本',
  openWebview: '打开网页',
  openFeedback: '打开意见反馈',
  openWidgetCardListPage: '打开桌面卡片列表',
  addWidgetToAndroid: '添加桌面卡片',
}

const appWidth = 390
const wide = window.matchMedia('(min-width: 1000px)')

/**
 * A look into the phone, for a person. On a wide window it stands beside the application, which then is as wide as
 * on a phone; on a narrow one it lies over it while it is open. Alt+P opens and closes it.
 */
export function installPanel(phone: SandboxPhone): void {
  const host = element('div')
  const root = host.attachShadow({ mode: 'open' })
  const handle = element('button', { type: 'button', className: 'handle', ariaLabel: '模拟手机', onclick: toggle })
  const content = element('div', { className: 'content' })
  const close = element('button', { type: 'button', onclick: toggle }, '关闭')
  const reset = element('button', { type: 'button', onclick: () => phone.reset() }, '换新手机')
  const header = element('header', {}, element('h1', {}, `模拟手机 · ${phone.shell}`), reset, close)
  const panel = element('aside', { className: 'panel', hidden: true }, header, content)
  // The touches that are made up for the application's widgets are none of the panel's business.
  for (const part of [handle, panel]) part.dataset.noTouchSimulate = ''
  root.append(element('style', {}, css), handle, panel)

  let open = wide.matches && sessionStorage.getItem('sandboxPanel') !== 'closed'

  function toggle(): void {
    open = !open
    sessionStorage.setItem('sandboxPanel', open ? 'open' : 'closed')
    place()
  }

  /** A body with a transform holds everything fixed inside it: the screens, their sheets and messages. */
  function place(): void {
    const beside = open && wide.matches
    Object.assign(document.body.style, {
      width: beside ? `${appWidth}px` : '',
      height: beside ? '100vh' : '',
      transform: beside ? 'translate(0)' : '',
    })
    host.style.setProperty('--app-width', beside ? `${appWidth}px` : '100vw')
    host.style.setProperty('--panel-left', beside ? `${appWidth}px` : '0px')
    panel.hidden = !open
    render()
  }

  function render(): void {
    // Nothing changes under a person's hands: leaving the field brings the rest up to date.
    if (!open || root.activeElement?.matches('input, select')) return
    content.replaceChildren(
      ...entriesSections(phone),
      eventsSection(phone),
      settingsSection(phone),
      answersSection(phone),
      actionsSection(phone),
    )
  }

  let silence: number | undefined
  let heard = 0
  function say(): void {
    const news = phone.actions
      .slice(heard)
      .filter(({ operation }) => elsewhere[operation])
      .pop()
    heard = phone.actions.length
    if (!news) return
    handle.dataset.says = elsewhere[news.operation]
    window.clearTimeout(silence)
    silence = window.setTimeout(() => delete handle.dataset.says, 2000)
  }

  phone.watch(() => {
    say()
    render()
  })
  content.addEventListener('focusout', () => window.setTimeout(render))
  window.setInterval(render, 30_000)
  wide.addEventListener('change', place)
  window.addEventListener('keydown', (event) => {
    if (event.altKey && event.code === 'KeyP') toggle()
  })

  document.documentElement.append(host)
  place()
}
