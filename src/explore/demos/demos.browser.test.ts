/*
 * Runs the map and speech pages against scripts that stand in for the outside clients. A faked
 * deployment file names those scripts, the pages load them as they would the real ones, and the
 * scripts note on `window` what they are told. The tests then play the service by calling `pick`
 * and `say`, and compare the notes in order.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { $routPush } from '@/shell/navigation/router.ts'
import { signInRegistered } from '../../../tests/setup/account.ts'
import { openScreen } from '../../../tests/setup/openScreen.ts'

/** What the stand-ins of the services were told. */
interface Told {
  /**
   * One entry for each noted call, in order: a word for what was called, then its arguments.
   */
  told: unknown[][]
  say: (event: string, text: string) => void
  pick: (place: { name: string; adcode: string }) => void
}
/**
 * The members are put on `window` by the loaded scripts, so they exist only after a page has
 * opened its service.
 */
const standIn = () => window as unknown as Window & Told

/** A deployment's file, whose clients are these scripts. */
function deploy(services?: Record<'map' | 'speech', object>) {
  // The real `fetch` is taken before the spy replaces it; otherwise passing other requests on
  // would call the spy again. Without services the answer is a web page with status 200, which
  // fails to parse as JSON and so counts as not deployed.
  const { fetch } = window
  vi.spyOn(window, 'fetch').mockImplementation(async (address, init) =>
    String(address).endsWith('demos.json')
      ? new Response(services ? JSON.stringify(services) : '<!doctype html>')
      : fetch(address, init),
  )
}
const script = (code: string) => URL.createObjectURL(new Blob([code], { type: 'text/javascript' }))

/**
 * The placeholder is looked up when the search is built, which shows that its input was in the
 * document by then. Likewise the security code is read at loading time, so it must have been set
 * before.
 */
const maps = `
  window.told = []
  const tell = (...words) => void window.told.push(words)
  const AMap = {
    Map: class { constructor(element, options) { tell('map', element, options.zoom) } addControl() {} destroy() { tell('destroy') } },
    Geolocation: class { getCurrentPosition() { tell('locate') } },
    AutoComplete: class { constructor({ input }) { tell('input', document.getElementById(input)?.placeholder) } on(_, listen) { window.pick = (poi) => listen({ poi }) } },
    PlaceSearch: class { setCity(code) { tell('city', code) } search(name) { tell('search', name) } },
  }
  window.AMapLoader = { load: async ({ key, version }) => { tell('load', key, version, window._AMapSecurityConfig.securityJsCode); return AMap } }`
/**
 * `say` belongs to the newest recognizer and looks up the handler when called, so handlers
 * assigned after construction are found.
 */
const speech = `
  window.told = []
  window.WebAudioSpeechRecognizer = class {
    constructor({ appid, secretid, signCallback }) {
      window.told.push(['new', appid, secretid, signCallback('text')])
      window.say = (event, voice_text_str) => this[event]({ result: { voice_text_str } })
    }
    start() { window.told.push(['start']) }
    stop() { window.told.push(['stop']) }
  }`

/**
 * Built anew for each test: a fresh blob address isn't among the clients already loaded, so the
 * script runs again and empties `told`.
 */
const services = () => ({
  map: { client: script(maps), key: 'map-key', securityCode: 'map-code' },
  speech: { client: script(speech), appId: '1234567890', secretId: 'id', secretKey: 'hidden' },
})
const button = (name: string) => page.getByRole('button', { name })
afterEach(() => vi.restoreAllMocks())

test('without the file of a deployment the demos say so', async () => {
  await signInRegistered()
  deploy()
  await openScreen('/newmap')
  await expect.element(page.getByText('地图服务没有开通')).toBeVisible()
  await $routPush('/RecorderView')
  await expect.element(page.getByText('语音识别服务没有开通')).toBeVisible()
})

test('a place that is picked is searched for once, in its own area; leaving ends the map', async () => {
  await signInRegistered()
  deploy(services())
  await openScreen('/newmap')
  await vi.waitFor(() => expect(standIn().told).toContainEqual(['input', '请输入目标位置']))
  standIn().pick({ name: '西湖', adcode: '330106' })
  await $routPush('/userAgreement')
  await vi.waitFor(() => expect(standIn().told.at(-1)).toEqual(['destroy']))
  // Comparing the whole list proves a single search, with the city set before it.
  expect(standIn().told).toEqual([
    ['load', 'map-key', '2.0', 'map-code'],
    ['map', 'container', 5],
    ['locate'],
    ['input', '请输入目标位置'],
    ['city', '330106'],
    ['search', '西湖'],
    ['destroy'],
  ])
})

test('recordings make one text, and end after half a minute or with the page', async () => {
  await signInRegistered()
  deploy(services())
  await openScreen('/RecorderView')
  const text = page.getByRole('textbox', { name: '识别结果' })
  await button('语音识别1').click()
  standIn().say('OnRecognitionResultChange', '今天')
  await expect.element(text).toHaveValue('今天')
  // The finished sentence replaces the interim "今天" instead of being added to it.
  standIn().say('OnSentenceEnd', '今天头疼。')
  await button('结束识别').click()
  await text.click()
  await button('发送').click()
  await expect.element(button('回复中')).toBeDisabled()

  // Only the interval functions are faked, so the waiting done by the assertions, which needs
  // other timers, goes on. This must come before the recording starts, or its interval would be a
  // real one.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  await button('语音识别2').click()
  vi.advanceTimersByTime(12_000)
  await expect.element(page.getByRole('timer')).toHaveTextContent('00:12 / 00:30')
  // 12 + 18 seconds reach the limit of 30, and the recording ends without a click.
  vi.advanceTimersByTime(18_000)
  vi.useRealTimers()
  await expect.element(page.getByText('录音结束')).toBeVisible()

  await button('语音识别2').click()
  standIn().say('OnRecognitionResultChange', '好些')
  // Sending left the first text in place, and the new recording is added behind it.
  await expect.element(text).toHaveValue('今天头疼。好些')
  standIn().say('OnError', '')
  await expect.element(page.getByText('录音失败')).toBeVisible()
  await $routPush('/userAgreement')
  // Three recordings with one stop each: by the button, by the time limit, and one for the error
  // and the leaving together.
  await vi.waitFor(() =>
    expect(standIn().told.map(([word]) => word)).toEqual([
      'new',
      'start',
      'stop',
      'new',
      'start',
      'stop',
      'new',
      'start',
      'stop',
    ]),
  )
})
