/**
 * Cameras for tests: each one sees the EAN-13 bar code of its name's digits, or nothing. Runs in the page, also when a
 * flow hands it over as text, so it uses nothing from outside itself.
 */
export function installCameras(labels: string[], code: string): { opened: () => string[]; running: () => number } {
  // The L patterns by digit, seven modules each; the other two sets are derived from them.
  const left = [
    '0001101',
    '0011001',
    '0010011',
    '0111101',
    '0100011',
    '0110001',
    '0101111',
    '0111011',
    '0110111',
    '0001011',
  ]
  // The first digit has no bars of its own. It chooses the sets for the next six: 6 gives LGGGLL.
  const parity = ['LLLLLL', 'LLGLGG', 'LLGGLG', 'LLGGGL', 'LGLLGG', 'LGGLLG', 'LGGGLL', 'LGLGLG', 'LGLGGL', 'LGGLGL']
  const invert = (bars: string) => [...bars].map((bar) => (bar === '1' ? '0' : '1')).join('')
  const [first = 0, ...digits] = [...code].map(Number)
  const sides = digits.map((digit, at) => {
    const bars = left[digit]!
    if (at >= 6) return invert(bars)
    // G is the inverted L read backwards: for 0, 0001101 becomes 1110010 and then 0100111.
    return parity[first]![at] === 'L' ? bars : [...invert(bars)].reverse().join('')
  })
  // Guards and digits make 3 + 42 + 5 + 42 + 3 = 95 modules. At 4 pixels each they take 380, so
  // starting at 130 centres them in 640.
  const bars = `101${sides.slice(0, 6).join('')}01010${sides.slice(6).join('')}101`

  const opened: string[] = []
  const tracks: MediaStreamTrack[] = []
  // A camera without a label gets an empty id too, as browsers report it before permission is
  // given.
  const cameras = labels.map((label, at) => ({
    kind: 'videoinput',
    label,
    deviceId: label && `camera-${at}`,
    groupId: '',
  }))

  const open = async ({ video }: { video: { deviceId?: { exact: string }; facingMode?: string } }) => {
    opened.push(video.deviceId?.exact ?? video.facingMode ?? '')
    const canvas = Object.assign(document.createElement('canvas'), { width: 640, height: 480 })
    const surface = canvas.getContext('2d')!
    const draw = () => {
      surface.fillStyle = 'white'
      surface.fillRect(0, 0, 640, 480)
      surface.fillStyle = 'black'
      for (const [at, bar] of [...bars].entries()) if (bar === '1') surface.fillRect(130 + at * 4, 140, 4, 200)
    }
    draw()
    const stream = canvas.captureStream(10)
    tracks.push(...stream.getTracks())
    // A captured canvas yields new frames only when it is painted, so it is redrawn until all
    // tracks have stopped.
    const timer = setInterval(() => (stream.active ? draw() : clearInterval(timer)), 100)
    return stream
  }
  Object.defineProperty(navigator, 'mediaDevices', {
    configurable: true,
    value: { enumerateDevices: async () => cameras, getUserMedia: open },
  })
  return { opened: () => opened, running: () => tracks.filter(({ readyState }) => readyState === 'live').length }
}
