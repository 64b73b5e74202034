/** From the photo of a sheet to a picture of that sheet alone. */
import type { Insets, Size } from '@/core/settings/frame'
import type { RgbaImage } from '@/core/settings/stampInk'
import { clamp } from '@/core/values/numbers'
import { locateSheet, type Span } from './locateSheet'

/** How much of the photo lies outside the sheet, in percent of its width and height. Nothing where none is found. */
export function findPaper(photo: RgbaImage): Insets | undefined {
  const sheet = locateSheet(photo)
  if (!sheet) return undefined
  const { x, y } = sheet.box
  const across = outside(x, photo.width)
  const down = outside(y, photo.height)
  return { top: down.before, right: across.after, bottom: down.after, left: across.before }
}

/** A quarter of a percent further in, so that nothing of the table is left. */
function outside({ first, last }: Span, length: number) {
  const inset = (points: number) => Math.min(100, Math.round(((points / length) * 100 + 0.25) * 4) / 4)
  return { before: inset(first), after: inset(length - 1 - last) }
}

/** What the crop leaves of a photo, stretched to this size. */
export function cropToPage({ data, width, height }: RgbaImage, crop: Insets, { w, h }: Size): RgbaImage {
  const from = { x: (crop.left / 100) * width, y: (crop.top / 100) * height }
  const stepX = Math.max(1, width * (1 - (crop.left + crop.right) / 100)) / w
  const stepY = Math.max(1, height * (1 - (crop.top + crop.bottom) / 100)) / h
  const page = new Uint8ClampedArray(w * h * 4)
  for (let row = 0, at = 0; row < h; row++) {
    const y = clamp(Math.floor(from.y + (row + 0.5) * stepY), 0, height - 1)
    for (let column = 0; column < w; column++, at += 4) {
      const x = clamp(Math.floor(from.x + (column + 0.5) * stepX), 0, width - 1)
      const place = (y * width + x) * 4
      page[at] = data[place] ?? 0
      page[at + 1] = data[place + 1] ?? 0
      page[at + 2] = data[place + 2] ?? 0
      page[at + 3] = 255
    }
  }
  return { data: page, width: w, height: h }
}

/** The size in points of a picture of this paper whose longer side has so many. */
export function paperPixels({ w, h }: Size, edge: number): Size {
  return w > h ? { w: edge, h: Math.round((edge * h) / w) } : { w: Math.round((edge * w) / h), h: edge }
}

/** The same part of a photo of this size, in whole points and never empty. */
export function cropBox(crop: Insets, { width, height }: Pick<RgbaImage, 'width' | 'height'>) {
  const across = pointsOf(crop.left, crop.right, width)
  const down = pointsOf(crop.top, crop.bottom, height)
  return { originX: across.start, originY: down.start, width: across.length, height: down.length }
}

function pointsOf(before: number, after: number, length: number) {
  const start = clamp(Math.round((before / 100) * length), 0, length - 1)
  return { start, length: clamp(Math.round(length * (1 - (before + after) / 100)), 1, length - start) }
}
