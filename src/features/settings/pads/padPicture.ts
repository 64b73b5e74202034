/** From the photo of a pre-printed sheet to the picture of it that the business keeps. */
import type { Insets, Size } from '@/core/settings/frame'
import { cropBox, paperPixels } from '@/core/settings/padPhoto/sheetPage'
import { drawUpright, type UprightView, uprightSize, uprightView } from '@/core/settings/padPhoto/uprightView'
import { fitWithin, type RgbaImage } from '@/core/settings/stampInk'
import { readPicture } from '@/features/settings/stamps/stampPicture'
import { type DeviceFile, discardFile, readDataUrl } from '@/platform/device/files'
import { type ImageSize, type OpenImage, openImage, writePng } from '@/platform/device/images'
import { nextTask } from '@/platform/device/nextTask'

/** Its message is the sentence to show. */
export class PadError extends Error {
  override readonly name = 'PadError'
}

export type PadPhoto = ImageSize & {
  readonly file: DeviceFile
  /** The same photo, small enough to be searched. */
  readonly small: RgbaImage
}

const LARGEST_PHOTO = 2000
const LARGEST_UPRIGHT = 1600
const LARGEST_PICTURE = 1240
const LOOK = 600

const MOST_BYTES = 1_800_000
const MOST_TRIES = 4

const ROWS_AT_ONCE = 100

/** The sheet stands upright in it, as far as its edges can be told. */
export async function openPadPhoto(photo: DeviceFile): Promise<PadPhoto> {
  try {
    const file = await withPicture(photo, async (picture) => {
      const view = uprightView(await picture.readPixels(LOOK))
      return view ? writePng(await uprightPicture(picture, view)) : reduced(picture)
    })
    return await withPicture(file, async (picture) => {
      const { width, height } = picture
      return { file, width, height, small: await picture.readPixels(LOOK) }
    })
  } catch (error) {
    console.warn('pad photo', error)
    throw new PadError('تعذّرت قراءة الصورة. جرّب صورة أخرى.')
  }
}

function reduced(picture: OpenImage): Promise<DeviceFile> {
  const { w: width, h: height } = fitWithin(picture.width, picture.height, LARGEST_PHOTO)
  return picture.save({ resize: { width, height }, format: 'jpeg', quality: 0.9 })
}

/** Some rows at a time, so that the page is never held up. */
async function uprightPicture(picture: OpenImage, view: UprightView): Promise<RgbaImage> {
  const photo = await picture.readPixels(fitWithin(picture.width, picture.height, LARGEST_UPRIGHT).w)
  const { w: width, h: height } = uprightSize(view, LARGEST_UPRIGHT)
  const drawn = { data: new Uint8ClampedArray(width * height * 4), width, height }
  for (let from = 0; from < height; from += ROWS_AT_ONCE) {
    drawUpright(photo, view, drawn, { from, to: Math.min(height, from + ROWS_AT_ONCE) })
    await nextTask()
  }
  return drawn
}

/** What the crop leaves, in the proportions of the paper, as a data URL. */
export function bakePadPhoto(photo: PadPhoto, crop: Insets, paper: Size): Promise<string> {
  return withPicture(photo.file, async (picture) => {
    let edge = LARGEST_PICTURE
    for (let tries = 0; tries < MOST_TRIES; tries++) {
      const { w: width, h: height } = paperPixels(paper, edge)
      const resize = { width, height }
      const file = await picture.save({ crop: cropBox(crop, photo), resize, format: 'webp', quality: 0.8 })
      try {
        if (file.size <= MOST_BYTES) return await readDataUrl(file)
      } finally {
        discardFile(file)
      }
      edge = Math.round(edge * 0.75)
    }
    throw new PadError('الصورة أكبر من المسموح. جرّب صورة أخرى.')
  })
}

/** The points of a picture that is at hand as a data URL. */
export function padPixels(dataUrl: string): Promise<RgbaImage> {
  return readPicture({ name: 'pad', mimeType: '', size: dataUrl.length, uri: dataUrl }, LOOK)
}

/** The size at which a sheet is searched for its blank part. */
export function lookSize(paper: Size): Size {
  return paperPixels(paper, LOOK)
}

async function withPicture<Result>(
  file: DeviceFile,
  work: (picture: OpenImage) => Promise<Result>,
): Promise<Result> {
  const picture = await openImage(file)
  try {
    return await work(picture)
  } finally {
    picture.release()
  }
}
