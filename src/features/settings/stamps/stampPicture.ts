/** From a photo of a stamp or a signature to the picture that is printed. */
import {
  type InkSettings,
  type PreparedStamp,
  prepareStamp,
  type RgbaImage,
  renderStamp,
  shrunk,
  WORK_EDGE,
} from '@/core/settings/stampInk'
import { type DeviceFile, discardFile, readDataUrl } from '@/platform/device/files'
import { openImage, writePng } from '@/platform/device/images'

const LARGEST_PNG = 1_800_000
const MOST_SHRINKS = 3

/** Scaled to the width at which it is worked on. Fails for what is no picture. */
export async function decodeStamp(photo: DeviceFile, width: number): Promise<PreparedStamp> {
  const picture = await openImage(photo)
  try {
    return prepareStamp(await picture.readPixels(width))
  } finally {
    picture.release()
  }
}

export async function encodeStamp(pixels: RgbaImage): Promise<{ dataUrl: string; bytes: number }> {
  const file = await writePng(pixels)
  const dataUrl = await readDataUrl(file)
  discardFile(file)
  return { dataUrl, bytes: file.size }
}

/** The finished stamp as a data URL. Fails where nothing is left of it. */
export async function processStamp(photo: DeviceFile, ink: InkSettings): Promise<string> {
  const { pixels, verdict } = renderStamp(await decodeStamp(photo, WORK_EDGE), ink)
  if (verdict === 'empty') throw new Error('no ink')
  let smaller = pixels
  let encoded = await encodeStamp(smaller)
  for (let tries = 0; encoded.bytes > LARGEST_PNG && tries < MOST_SHRINKS; tries++) {
    smaller = shrunk(smaller, 0.8)
    encoded = await encodeStamp(smaller)
  }
  return encoded.dataUrl
}
