import wasmAddress from 'zxing-wasm/reader/zxing_reader.wasm?url'

/** Milliseconds between two looks at the live picture: often enough to seem immediate, and the page stays smooth. */
const pause = 120
/** Longest side of what is searched for a code, in pixels. */
const longestSide = 1280

async function loadReader() {
  const { prepareZXingModule, readBarcodes } = await import('zxing-wasm/reader')
  // Left to itself, the reader fetches this file from another host.
  const locateFile = (file: string, folder: string) => (file.endsWith('.wasm') ? wasmAddress : folder + file)
  await prepareZXingModule({ overrides: { locateFile }, fireImmediately: true })
  return readBarcodes
}

/** Reads bar codes and QR codes of every kind from the live picture of a camera. */
export class CameraReader {
  private reader?: ReturnType<typeof loadReader>
  private stream?: MediaStream
  /** changes with each start and stop: what an earlier one began ends by itself */
  private run = 0
  private readonly surface = document.createElement('canvas').getContext('2d', { willReadFrequently: true })

  /** The cameras of the device. Their labels are empty until the user has allowed the use of one. */
  async cameras(): Promise<MediaDeviceInfo[]> {
    const devices = await navigator.mediaDevices.enumerateDevices()
    return devices.filter(({ kind }) => kind === 'videoinput')
  }

  /**
   * Shows the camera in `video` and reports every text that it reads, the same one again and again. Settles when the
   * reader is reset, or rejects when the camera can't be used.
   */
  async start(camera: MediaDeviceInfo, video: HTMLVideoElement, onText: (text: string) => void): Promise<void> {
    this.reset()
    const { run } = this
    try {
      // The reader loads while the user is still asked for the camera.
      const [readBarcodes] = await Promise.all([this.load(), this.show(camera, video, run)])
      while (run === this.run) {
        const picture = this.grab(video)
        // A frame that can't be read is like one without a code.
        const codes = picture ? await readBarcodes(picture, { maxNumberOfSymbols: 1 }).catch(() => []) : []
        const text = codes[0]?.text
        if (text && run === this.run) onText(text)
        await new Promise((resolve) => window.setTimeout(resolve, pause))
      }
    } catch (error) {
      if (run !== this.run) return
      this.reset()
      throw error
    }
  }

  /** Stops reading and lets the camera go. */
  reset(): void {
    this.run++
    if (this.stream) release(this.stream)
    this.stream = undefined
  }

  private load(): ReturnType<typeof loadReader> {
    const reader = (this.reader ??= loadReader())
    reader.catch(() => (this.reader = undefined))
    return reader
  }

  private async show(camera: MediaDeviceInfo, video: HTMLVideoElement, run: number): Promise<void> {
    // A camera has no id either until its use was allowed.
    const choice = camera.deviceId ? { deviceId: { exact: camera.deviceId } } : { facingMode: 'environment' }
    const size = { width: { ideal: 1280 }, height: { ideal: 720 } }
    const stream = await navigator.mediaDevices.getUserMedia({ video: { ...choice, ...size }, audio: false })
    if (run !== this.run) return release(stream)
    this.stream = stream
    video.srcObject = stream
    await video.play()
  }

  private grab(video: HTMLVideoElement): ImageData | undefined {
    const { videoWidth, videoHeight } = video
    if (!videoWidth || !this.surface) return undefined
    const scale = Math.min(1, longestSide / Math.max(videoWidth, videoHeight))
    const [width, height] = [Math.round(videoWidth * scale), Math.round(videoHeight * scale)]
    Object.assign(this.surface.canvas, { width, height })
    this.surface.drawImage(video, 0, 0, width, height)
    return this.surface.getImageData(0, 0, width, height)
  }
}

function release(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop()
}
