/*
 * Draws a decoded picture on an offscreen canvas and gives back either its raw pixels or an
 * encoded image. Neither function changes or closes the bitmap, so the worker can put many
 * questions about the same one.
 */
import type { ImageEdit, Pixels } from './images'

export function pixelsOf(picture: ImageBitmap, width: number): Pixels {
  // The height follows the picture's shape: 4000 by 3000 at width 100 gives 75. A strip of 3000 by
  // 2 would round to 0, and a canvas without height has no pixels to read, hence the least of 1.
  const height = Math.max(1, Math.round((picture.height * width) / picture.width))
  const brush = new OffscreenCanvas(width, height).getContext('2d')
  if (!brush) throw new Error('No picture can be drawn')
  brush.imageSmoothingQuality = 'high'
  brush.drawImage(picture, 0, 0, width, height)
  return { data: brush.getImageData(0, 0, width, height).data, width, height }
}

/** Draws a copy of a decoded picture, cut and scaled. */
export async function drawPicture(picture: ImageBitmap, edit: ImageEdit): Promise<Blob> {
  const { crop = { originX: 0, originY: 0, width: picture.width, height: picture.height }, format } = edit
  // Without a resize the cut keeps its own size. The shape is not compared, so a resize of other
  // proportions stretches the picture.
  const { width, height } = edit.resize ?? crop
  const canvas = new OffscreenCanvas(width, height)
  const brush = canvas.getContext('2d')
  if (!brush) throw new Error('No picture can be drawn')
  brush.imageSmoothingQuality = 'high'
  // A JPEG shows nothing through, and its paper is white.
  if (format === 'jpeg') {
    // This has to come before the picture is drawn, or it would cover it. Unfilled, the clear
    // parts would turn black in a JPEG.
    brush.fillStyle = 'white'
    brush.fillRect(0, 0, width, height)
  }
  brush.drawImage(picture, crop.originX, crop.originY, crop.width, crop.height, 0, 0, width, height)
  return canvas.convertToBlob({ type: `image/${format}`, quality: edit.quality })
}
