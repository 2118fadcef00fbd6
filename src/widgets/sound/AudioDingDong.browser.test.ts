/*
 * Mounts the sound component with a fake player and a fake clock, and checks what plays and how
 * often the component reports `closePlay`. `start` mounts it and raises its flag, `pass` moves the
 * clock, and `playing` picks the fakes that sound at that moment. The fakes are gathered in static
 * fields of `FakeAudio`, which are renewed before each test, so counts of players begin at zero.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import AudioDingDong from './AudioDingDong.vue'

/** Stands in for the platform's player: a test decides when it starts. */
class FakeAudio extends EventTarget {
  static all: FakeAudio[] = []
  static refuses = false
  loop = false
  volume = 1
  playing = false
  readonly url: string
  constructor(url: string) {
    super()
    this.url = url
    FakeAudio.all.push(this)
  }
  /**
   * Being async, it turns the throw into a rejected promise, which is how a browser refuses to
   * play.
   */
  async play() {
    if (FakeAudio.refuses) throw new Error('NotAllowedError')
    this.playing = true
  }
  pause() {
    this.playing = false
  }
  removeAttribute() {}
  load() {}
}

const playing = () => FakeAudio.all.filter((audio) => audio.playing)
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)

beforeEach(() => {
  // The clock is replaced before anything is mounted, so timers that the component sets later obey
  // `pass`.
  vi.useFakeTimers()
  vi.stubGlobal('Audio', FakeAudio)
  vi.spyOn(console, 'warn').mockReturnValue()
  vi.spyOn(console, 'error').mockReturnValue()
  Object.assign(FakeAudio, { all: [], refuses: false })
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

async function start(props: { mp3Name: string; loop?: boolean }) {
  const onClosePlay = vi.fn()
  // Vue calls a prop named `onClosePlay` when the component emits `closePlay`. The flag begins at
  // '0' so that the rerender below is a change from '0' to '1'.
  const screen = await render(AudioDingDong, { props: { ...props, playAudioFlag: '0', onClosePlay } })
  await screen.rerender({ playAudioFlag: '1' })
  return { ...screen, closed: () => onClosePlay.mock.calls.length }
}

test('a sound plays to its end, and can be stopped without a word', async () => {
  const { rerender, closed } = await start({ mp3Name: 'ding.mp3' })
  await pass(50)
  expect(playing()).toMatchObject([{ url: expect.stringContaining('ding'), volume: 0.8, loop: false }])
  await pass(5000)
  expect(closed()).toBe(0)
  // The fake never ends by itself, however far the clock moves; the test has to say so.
  playing()[0]!.dispatchEvent(new Event('ended'))
  expect(closed()).toBe(1)

  await rerender({ playAudioFlag: '0' })
  await rerender({ playAudioFlag: '1' })
  await pass(50)
  expect(playing()).toHaveLength(1)
  await rerender({ playAudioFlag: '0' })
  expect(playing()).toEqual([])
  // Still 1 from the first playing: a stop through the flag is not reported.
  expect(closed()).toBe(1)
})

test('a refused start is tried again for three seconds, then given up once', async () => {
  FakeAudio.refuses = true
  const { closed } = await start({ mp3Name: 'ding.mp3' })
  await pass(2999)
  expect(closed()).toBe(0)
  // Each try makes a new player, so more than 25 in 2999 ms means one at least every 120 ms on
  // average.
  expect(FakeAudio.all.length).toBeGreaterThan(25)
  await pass(1000)
  expect(closed()).toBe(1)
  // At that pace another second would add eight or more and pass 32, so the tries have ended.
  expect(FakeAudio.all.length).toBeLessThan(32)
})

test('a start that succeeds in the end plays with the name it was asked for', async () => {
  FakeAudio.refuses = true
  const { rerender, closed } = await start({ mp3Name: 'ding.mp3', loop: true })
  await pass(500)
  // The name changes while the start is still being refused; the request under way keeps 'ding'.
  // Changed again once it plays, further down, the name stops the sound unreported.
  await rerender({ mp3Name: 'waterMusic.mp3' })
  FakeAudio.refuses = false
  await pass(200)
  expect(playing()).toMatchObject([{ url: expect.stringContaining('ding'), loop: true }])
  await rerender({ mp3Name: 'ball.mp3' })
  expect(playing()).toEqual([])
  expect(closed()).toBe(0)
})

test('an unknown name and an error while playing end the request at once', async () => {
  const unknown = await start({ mp3Name: 'error.mp3' })
  await pass(50)
  expect(unknown.closed()).toBe(1)

  const broken = await start({ mp3Name: 'ball.mp3' })
  await pass(50)
  playing()[0]!.dispatchEvent(new Event('error'))
  await pass(3000)
  expect(broken.closed()).toBe(1)
  // The one player belongs to 'ball.mp3': the unknown name made none, and the error after a start
  // led to no second try.
  expect(FakeAudio.all).toHaveLength(1)
})

test('leaving the screen ends the sound', async () => {
  const { unmount } = await start({ mp3Name: 'ding.mp3' })
  await pass(50)
  unmount()
  expect(playing()).toEqual([])
})
