import wasmAddress from 'zxing-wasm/reader/zxing_reader.wasm?url'

interface Detector {
  detect(picture: ImageBitmap): Promise<{ rawValue: string }[]>
}

interface DetectorClass {
  new (options: { formats: ['qr_code'] }): Detector
  getSupportedFormats(): Promise<readonly string[]>
}

/**
 * In px. The small size is quick enough for the camera's frames. The large one shows small codes in a chosen picture.
 */
const SIZES = [640, 1600]

async function detectorClass(): Promise<DetectorClass> {
  const { BarcodeDetector: own } = globalThis as { BarcodeDetector?: DetectorClass }
  const formats = await own?.getSupportedFormats().catch((): string[] => [])
  if (own && formats?.includes('qr_code')) return own
  const { BarcodeDetector, prepareZXingModule } = await import('barcode-detector/ponyfill')
  prepareZXingModule({ overrides: { locateFile: () => wasmAddress } })
  return BarcodeDetector
}

let detector: Promise<Detector> | undefined

async function createDetector(): Promise<Detector> {
  const Class = await detectorClass()
  return new Class({ formats: ['qr_code'] })
}

async function detect(picture: ImageBitmap): Promise<string | null> {
  detector ??= createDetector()
  try {
    const [code] = await (await detector).detect(picture)
    return code?.rawValue || null
  } catch (error) {
    detector = undefined
    throw error
  } finally {
    picture.close()
  }
}

/** Reads a QR code in the middle of the camera's picture. Null if there is none. */
export async function readQrCodeInFrame(video: HTMLVideoElement): Promise<string | null> {
  const { videoWidth: width, videoHeight: height } = video
  const side = Math.min(width, height)
  const resizeWidth = Math.min(side, SIZES[0]!)
  return detect(
    await createImageBitmap(video, (width - side) / 2, (height - side) / 2, side, side, {
      resizeWidth,
      resizeHeight: resizeWidth,
    }),
  )
}

/** Reads a QR code in a picture. Tries a small size first, then a large one for a code that fills only a corner. */
export async function readQrCodeInPicture(file: Blob): Promise<string | null> {
  for (const size of SIZES) {
    const whole = await createImageBitmap(file)
    const scale = Math.min(1, size / Math.max(whole.width, whole.height))
    const smaller = await createImageBitmap(whole, {
      resizeWidth: Math.round(whole.width * scale),
      resizeHeight: Math.round(whole.height * scale),
      resizeQuality: 'high',
    })
    whole.close()
    const text = await detect(smaller)
    if (text || scale === 1) return text
  }
  return null
}
