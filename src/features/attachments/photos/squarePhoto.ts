import { type DeviceFile, discardFile, readDataUrl } from '@/platform/device/files'
import { openImage } from '@/platform/device/images'

/** The largest side of a record's photo, in pixels. */
const PHOTO_EDGE = 480

/** The middle of a picture as a small square, ready to be stored. Fails for what is no picture. */
export async function squarePhoto(file: DeviceFile): Promise<string> {
  const picture = await openImage(file)
  try {
    const { width, height } = picture
    const side = Math.min(width, height)
    const edge = Math.min(side, PHOTO_EDGE)
    const square = await picture.save({
      crop: {
        originX: Math.floor((width - side) / 2),
        originY: Math.floor((height - side) / 2),
        width: side,
        height: side,
      },
      resize: { width: edge, height: edge },
      format: 'webp',
      quality: 0.8,
    })
    const dataUrl = await readDataUrl(square)
    discardFile(square)
    return dataUrl
  } finally {
    picture.release()
  }
}
