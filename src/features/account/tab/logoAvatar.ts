/** How a logo made for paper fits into a circle: on which ground, and which part of it stands in the middle. */
import type { RgbaImage } from '@/core/settings/stampInk'
import { sumOf } from '@/core/values/numbers'
import { colourOf, contrast, luminance } from '@/features/print/kit/ink'

type Box = { readonly x: number; readonly y: number; readonly w: number; readonly h: number }

export type LogoFit = {
  /** The circle's colour. */
  readonly background: string
  /** What is centred in it, in the picture's own points. */
  readonly box: Box
  /** "cover" fills the circle, as a photo does. */
  readonly fit: 'contain' | 'cover'
  /** Such a circle needs an edge. */
  readonly light: boolean
}

type Point = readonly [red: number, green: number, blue: number, alpha: number]

const LIGHT = '#ffffff'
const DARK = '#14171f'
const RING = 2

function pointAt({ data }: RgbaImage, at: number): Point {
  return [data[at] ?? 0, data[at + 1] ?? 0, data[at + 2] ?? 0, data[at + 3] ?? 0]
}

export function logoAvatar(image: RgbaImage): LogoFit {
  const ring = ringOf(image)
  const clear = ring.filter(([, , , alpha]) => alpha < 32)
  return clear.length >= 0.6 * Math.max(1, ring.length) ? markFit(image) : pictureFit(image, ring)
}

/** The points along the edges. */
function ringOf(image: RgbaImage): Point[] {
  const { width, height } = image
  const ring: Point[] = []
  for (let y = 0, at = 0; y < height; y++) {
    for (let x = 0; x < width; x++, at += 4) {
      const isEdge = x < RING || y < RING || x >= width - RING || y >= height - RING
      if (isEdge) ring.push(pointAt(image, at))
    }
  }
  return ring
}

const wholeOf = ({ width, height }: RgbaImage): Box => ({ x: 0, y: 0, w: width, h: height })

/** A mark without a ground of its own stands on whichever ground shows it better. */
function markFit(image: RgbaImage): LogoFit {
  let onDark = 0
  let onLight = 0
  const box = boxAround(image, (point) => {
    const [, , , alpha] = point
    if (alpha <= 16) return false
    const colour = colourOf(point)
    onDark += (contrast(colour, DARK) * alpha) / 255
    onLight += (contrast(colour, LIGHT) * alpha) / 255
    return true
  })
  const light = onDark <= onLight
  return { background: light ? LIGHT : DARK, box: box ?? wholeOf(image), fit: 'contain', light }
}

function pictureFit(image: RgbaImage, ring: readonly Point[]): LogoFit {
  const meanOf = (channel: 0 | 1 | 2) => sumOf(ring, (point) => point[channel]) / ring.length
  const mean = [meanOf(0), meanOf(1), meanOf(2)] as const
  const distance = ([red, green, blue]: Point) => Math.hypot(red - mean[0], green - mean[1], blue - mean[2])
  const background = colourOf(mean)
  const ground = { background, light: luminance(background) > 0.85 }
  const isBusy = sumOf(ring, distance) / ring.length > 22
  if (isBusy) return { ...ground, box: wholeOf(image), fit: 'cover' }
  const box = boxAround(image, (point) => point[3] > 16 && distance(point) > 48)
  return { ...ground, box: box ?? wholeOf(image), fit: 'contain' }
}

function boxAround(image: RgbaImage, belongs: (point: Point) => boolean): Box | undefined {
  const { width, height } = image
  let [left, top, right, bottom] = [width, height, -1, -1]
  for (let y = 0, at = 0; y < height; y++) {
    for (let x = 0; x < width; x++, at += 4) {
      if (!belongs(pointAt(image, at))) continue
      left = Math.min(left, x)
      right = Math.max(right, x)
      top = Math.min(top, y)
      bottom = y
    }
  }
  return right < 0 ? undefined : { x: left, y: top, w: right - left + 1, h: bottom - top + 1 }
}

/** Where the whole picture is drawn in a circle of this size; `share` of it is for the part in the middle. */
export function logoAvatarFrame(
  { fit, box }: Pick<LogoFit, 'fit' | 'box'>,
  { width, height }: { readonly width: number; readonly height: number },
  size: number,
  share = 0.68,
) {
  const scale = fit === 'cover' ? size / Math.min(width, height) : (size * share) / Math.max(box.w, box.h)
  return {
    width: width * scale,
    height: height * scale,
    left: size / 2 - (box.x + box.w / 2) * scale,
    top: size / 2 - (box.y + box.h / 2) * scale,
  }
}
