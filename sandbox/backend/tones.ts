/*
 * Offers a fixed set of reminder sounds that are computed from short lists of notes instead of
 * being read from audio files. A request names a tone's file, and the whole WAV is built in memory
 * anew each time; an unknown name is answered with not found. The app from tones() has to be
 * mounted where toneAddress points, under /objects/tones.
 */
import { Hono } from 'hono'

export interface KnownTone {
  id: number
  name: string
  /**
   * Without the extension: the route and toneAddress both add ".wav".
   */
  file: string
  /** [frequency in Hz, start in seconds] */
  notes: [pitch: number, at: number][]
  seconds: number
}

export const knownTones: KnownTone[] = [
  {
    id: 1,
    name: '清晨',
    file: 'morning',
    notes: [
      [523, 0],
      [659, 0.25],
      [784, 0.5],
      [1047, 0.75],
    ],
    seconds: 2,
  },
  {
    id: 2,
    name: '水滴',
    file: 'drop',
    notes: [
      [1319, 0],
      [988, 0.18],
      [1319, 0.9],
      [988, 1.08],
    ],
    seconds: 2,
  },
  {
    id: 3,
    name: '木琴',
    file: 'wood',
    notes: [
      [784, 0],
      [659, 0.2],
      [784, 0.4],
      [523, 0.6],
      [784, 1.2],
    ],
    seconds: 2,
  },
  {
    id: 4,
    name: '轻钟',
    file: 'bell',
    notes: [
      [880, 0],
      [1109, 0.05],
      [880, 1.5],
      [1109, 1.55],
    ],
    seconds: 3,
  },
]

const rate = 22_050

/** The notes as a WAV file, each struck once and fading. */
function wavOf({ notes, seconds }: KnownTone): Uint8Array<ArrayBuffer> {
  const samples = Math.round(rate * seconds)
  // 44 bytes of header, then 2 bytes a sample: 2 seconds make 44,100 samples and 88,244 bytes.
  const view = new DataView(new ArrayBuffer(44 + samples * 2))
  const write = (at: number, text: string) =>
    [...text].forEach((char, index) => view.setUint8(at + index, char.charCodeAt(0)))
  write(0, 'RIFF')
  // RIFF counts what follows its first 8 bytes, hence 36 and not 44. The numbers are
  // little-endian, which the last argument sets.
  view.setUint32(4, 36 + samples * 2, true)
  write(8, 'WAVEfmt ')
  view.setUint32(16, 16, true)
  view.setUint16(20, 1, true)
  view.setUint16(22, 1, true)
  view.setUint32(24, rate, true)
  view.setUint32(28, rate * 2, true)
  view.setUint16(32, 2, true)
  view.setUint16(34, 16, true)
  write(36, 'data')
  view.setUint32(40, samples * 2, true)
  for (let index = 0; index < samples; index++) {
    const time = index / rate
    // A note sounds from its start on and fades by e^-4 a second, to about 2% after one second.
    const wave = notes
      .filter(([, at]) => at <= time)
      .reduce((sum, [pitch, at]) => sum + Math.sin(2 * Math.PI * pitch * (time - at)) * Math.exp(-4 * (time - at)), 0)
    // Halving leaves room for two notes at full strength; the clamp stops a louder sum from
    // overflowing the 16-bit sample.
    view.setInt16(44 + index * 2, Math.max(-1, Math.min(1, wave / 2)) * 30_000, true)
  }
  return new Uint8Array(view.buffer)
}

export const toneAddress = ({ file }: KnownTone): string => `/objects/tones/${file}.wav`

/** The sounds that the backend offers for reminders. */
export function tones(): Hono {
  const app = new Hono()
  app.get('/:name', (context) => {
    const tone = knownTones.find(({ file }) => `${file}.wav` === context.req.param('name'))
    return tone ? context.body(wavOf(tone), 200, { 'Content-Type': 'audio/wav' }) : context.notFound()
  })
  return app
}
