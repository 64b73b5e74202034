/** From a photo of a stamp, a signature or a logo to the picture that is printed. */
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

type Encoded = { readonly dataUrl: string; readonly bytes: number }

const LARGEST_STAMP = 1_800_000
/** It is stored in the settings, which every device of the business holds. */
const LARGEST_LOGO = 200_000
const LOGO_WIDTH = 420

/** Scaled to this width. Fails for what is no picture. */
export async function readPicture(photo: DeviceFile, width: number): Promise<RgbaImage> {
  const picture = await openImage(photo)
  try {
    return await picture.readPixels(width)
  } finally {
    picture.release()
  }
}

export async function decodeStamp(photo: DeviceFile, width: number): Promise<PreparedStamp> {
  return prepareStamp(await readPicture(photo, width))
}

export async function encodeStamp(pixels: RgbaImage): Promise<Encoded> {
  const file = await writePng(pixels)
  const dataUrl = await readDataUrl(file)
  discardFile(file)
  return { dataUrl, bytes: file.size }
}

/** Made smaller until it is small enough, or has been as often as allowed. */
async function encodeWithin(
  pixels: RgbaImage,
  largest: number,
  factor: number,
  mostTries: number,
): Promise<string> {
  const { dataUrl, bytes } = await encodeStamp(pixels)
  if (bytes <= largest || mostTries === 0) return dataUrl
  return encodeWithin(shrunk(pixels, factor), largest, factor, mostTries - 1)
}

/** The finished stamp as a data URL. Fails where nothing is left of it. */
export async function processStamp(photo: DeviceFile, ink: InkSettings): Promise<string> {
  const { pixels, verdict } = renderStamp(await decodeStamp(photo, WORK_EDGE), ink)
  if (verdict === 'empty') throw new Error('no ink')
  return encodeWithin(pixels, LARGEST_STAMP, 0.8, 3)
}

/** The logo as a data URL, with whatever lies around it. */
export async function prepareLogo(photo: DeviceFile): Promise<string> {
  return encodeWithin(await readPicture(photo, LOGO_WIDTH), LARGEST_LOGO, 0.75, 4)
}
