/**
 * Lifting a stamp or a signature off a photo: what is darker than the paper around it becomes ink, and the paper
 * becomes transparent. Brightness runs from 0 to 255, and a picture's bytes are red, green, blue and opacity.
 */
import { clamp } from '@/core/values/numbers'

export type RgbaImage = { readonly data: Uint8ClampedArray; readonly width: number; readonly height: number }

/** How bright the paper is, cell by cell: a photo has shadows. */
export type PaperField = {
  readonly cells: readonly number[]
  readonly cols: number
  readonly rows: number
  /** The edge of a cell in pixels. */
  readonly cw: number
}

export type PreparedStamp = {
  readonly image: RgbaImage
  /** Null for a picture that was cut out before: there is no paper to remove. */
  readonly paper: PaperField | null
}

export type InkSettings = {
  /** In percent: how much darker than the paper something must be to count as ink. */
  readonly level: number
  /** From 0 to 1. */
  readonly boost: number
  readonly crop: boolean
}

export type InkVerdict = 'empty' | 'flooded' | 'ok'

export type StampRender = {
  readonly pixels: RgbaImage
  /** The share of what is left that is ink. */
  readonly coverage: number
  readonly verdict: InkVerdict
}

type Box = { readonly x: number; readonly y: number; readonly w: number; readonly h: number }

export const DEFAULT_INK: InkSettings = { level: 8, boost: 0, crop: true }

/** The largest side of a finished stamp, and the widths at which a photo is worked on. */
export const MAX_EDGE = 900
export const WORK_EDGE = 1400
export const PREVIEW_EDGE = 720

const CELLS = 12
const PAPER_SHARE = 0.85
const DARKEST_PAPER = 60

export function luminance(r: number, g: number, b: number): number {
  return 0.2126 * r + 0.7152 * g + 0.0722 * b
}

export function estimatePaperField({ data, width, height }: RgbaImage): PaperField {
  const cw = Math.max(1, Math.ceil(Math.max(width, height) / CELLS))
  const cols = Math.max(1, Math.ceil(width / cw))
  const rows = Math.max(1, Math.ceil(height / cw))
  const counts = new Uint32Array(cols * rows * 256)
  for (let y = 0, at = 0; y < height; y++) {
    const row = Math.floor(y / cw) * cols
    for (let x = 0; x < width; x++, at += 4) {
      const level = Math.floor(luminance(data[at] ?? 0, data[at + 1] ?? 0, data[at + 2] ?? 0))
      const place = (row + Math.floor(x / cw)) * 256 + clamp(level, 0, 255)
      counts[place] = (counts[place] ?? 0) + 1
    }
  }

  const measured = Array.from({ length: cols * rows }, (_, cell) =>
    paperOfCell(counts.subarray(cell * 256, cell * 256 + 256)),
  )
  // Under the stamp itself, the paper is as bright as beside it.
  const floor = Math.max(DARKEST_PAPER, 0.45 * Math.max(...measured))
  const cells = measured.map((_, cell) =>
    Math.max(floor, ...around(cell, cols, rows).map((each) => measured[each] ?? 0)),
  )
  return { cells, cols, rows, cw }
}

function paperOfCell(counts: Uint32Array): number {
  const wanted = PAPER_SHARE * counts.reduce((sum, count) => sum + count, 0)
  let reached = 0
  for (const [level, count] of counts.entries()) {
    reached += count
    if (reached >= wanted) return level
  }
  return 255
}

function around(cell: number, cols: number, rows: number): number[] {
  const [col, row] = [cell % cols, Math.floor(cell / cols)]
  const found: number[] = []
  for (let y = Math.max(0, row - 1); y <= Math.min(rows - 1, row + 1); y++) {
    for (let x = Math.max(0, col - 1); x <= Math.min(cols - 1, col + 1); x++) found.push(y * cols + x)
  }
  return found
}

/** Between the middles of the cells it changes gradually. Asked for every point, so it makes no lists. */
export function paperAt({ cells, cols, rows, cw }: PaperField, x: number, y: number): number {
  const fx = clamp(x / cw - 0.5, 0, cols - 1)
  const fy = clamp(y / cw - 0.5, 0, rows - 1)
  const left = Math.floor(fx)
  const right = Math.min(cols - 1, left + 1)
  const top = Math.floor(fy) * cols
  const bottom = Math.min(rows - 1, Math.floor(fy) + 1) * cols
  const tx = fx - left
  const ty = fy - Math.floor(fy)
  const above = (cells[top + left] ?? 0) * (1 - tx) + (cells[top + right] ?? 0) * tx
  const below = (cells[bottom + left] ?? 0) * (1 - tx) + (cells[bottom + right] ?? 0) * tx
  return above * (1 - ty) + below * ty
}

/** How opaque a point becomes, from 0 to 1. */
export function inkAlpha(luma: number, paper: number, level = DEFAULT_INK.level, boost = 0): number {
  const lightest = paper * (1 - level / 100)
  const darkest = lightest * 0.5
  if (luma >= lightest) return 0
  const alpha = luma <= darkest ? 1 : (lightest - luma) / (lightest - darkest)
  return Math.min(1, alpha * (1 + 2 * boost))
}

/** More than one point in fifty can be seen through. */
export function hasAlpha(data: Uint8ClampedArray): boolean {
  let seenThrough = 0
  for (let at = 3; at < data.length; at += 4) if ((data[at] ?? 0) < 250) seenThrough++
  return seenThrough > data.length / 4 / 50
}

export function prepareStamp(image: RgbaImage): PreparedStamp {
  return { image, paper: hasAlpha(image.data) ? null : estimatePaperField(image) }
}

export function renderStamp(
  { image, paper }: PreparedStamp,
  { level, boost, crop }: InkSettings,
): StampRender {
  const { width, height } = image
  const data = new Uint8ClampedArray(image.data)
  for (let y = 0, at = 0; y < height; y++) {
    for (let x = 0; x < width; x++, at += 4) {
      const alpha = paper
        ? inkAlpha(
            luminance(data[at] ?? 0, data[at + 1] ?? 0, data[at + 2] ?? 0),
            paperAt(paper, x, y),
            level,
            boost,
          )
        : ((data[at + 3] ?? 0) / 255) * (1 + 2 * boost)
      data[at + 3] = Math.min(255, Math.round(255 * alpha))
    }
  }

  const lifted = { data, width, height }
  const inked = crop ? inkBounds(lifted) : { x: 0, y: 0, w: width, h: height }
  if (!inked) return NO_INK
  const kept = crop ? withMargin(inked, width, height) : inked
  const coverage = inkShare(lifted, kept)
  return {
    pixels: resample(lifted, kept, fitWithin(kept.w, kept.h, MAX_EDGE)),
    coverage,
    verdict: verdictFor(coverage),
  }
}

const NO_INK: StampRender = {
  pixels: { data: new Uint8ClampedArray(4), width: 1, height: 1 },
  coverage: 0,
  verdict: 'empty',
}

export function verdictFor(coverage: number): InkVerdict {
  if (coverage < 0.004) return 'empty'
  return coverage > 0.72 ? 'flooded' : 'ok'
}

/** The smallest box around all that is clearly ink. */
function inkBounds({ data, width, height }: RgbaImage): Box | undefined {
  let left = width
  let top = height
  let right = -1
  let bottom = -1
  for (let y = 0, at = 3; y < height; y++) {
    for (let x = 0; x < width; x++, at += 4) {
      if ((data[at] ?? 0) / 255 <= 0.15) continue
      left = Math.min(left, x)
      right = Math.max(right, x)
      top = Math.min(top, y)
      bottom = y
    }
  }
  return right < 0 ? undefined : { x: left, y: top, w: right - left + 1, h: bottom - top + 1 }
}

function withMargin({ x, y, w, h }: Box, width: number, height: number): Box {
  const margin = Math.round(0.02 * Math.max(w, h))
  const [left, top] = [Math.max(0, x - margin), Math.max(0, y - margin)]
  return {
    x: left,
    y: top,
    w: Math.min(width - left, w + 2 * margin),
    h: Math.min(height - top, h + 2 * margin),
  }
}

function inkShare({ data, width }: RgbaImage, { x, y, w, h }: Box): number {
  let inked = 0
  for (let row = y; row < y + h; row++) {
    for (let col = x; col < x + w; col++) if ((data[(row * width + col) * 4 + 3] ?? 0) > 40) inked++
  }
  return inked / (w * h)
}

type Size = { readonly w: number; readonly h: number }

export function fitWithin(w: number, h: number, max: number): Size {
  const factor = Math.min(1, max / Math.max(w, h))
  return { w: Math.max(1, Math.round(w * factor)), h: Math.max(1, Math.round(h * factor)) }
}

/** The whole picture, smaller. */
export function shrunk(image: RgbaImage, factor: number): RgbaImage {
  const { width, height } = image
  const size = { w: Math.max(1, Math.round(width * factor)), h: Math.max(1, Math.round(height * factor)) }
  return resample(image, { x: 0, y: 0, w: width, h: height }, size)
}

/** Each new point is mixed of the four nearest ones. */
function resample({ data, width }: RgbaImage, from: Box, to: Size): RgbaImage {
  const result = new Uint8ClampedArray(to.w * to.h * 4)
  const columns = Array.from({ length: to.w }, (_, place) => neighbours(place, to.w, from.x, from.w))
  for (let row = 0, at = 0; row < to.h; row++) {
    const { first, second, share: ty } = neighbours(row, to.h, from.y, from.h)
    const top = first * width
    const bottom = second * width
    for (const { first: left, second: right, share: tx } of columns) {
      for (let channel = 0; channel < 4; channel++, at++) {
        const above =
          (data[(top + left) * 4 + channel] ?? 0) * (1 - tx) + (data[(top + right) * 4 + channel] ?? 0) * tx
        const below =
          (data[(bottom + left) * 4 + channel] ?? 0) * (1 - tx) +
          (data[(bottom + right) * 4 + channel] ?? 0) * tx
        result[at] = Math.round(above * (1 - ty) + below * ty)
      }
    }
  }
  return { data: result, width: to.w, height: to.h }
}

/** Between which two old points a new one lies, and how near it is to the second. */
function neighbours(place: number, size: number, start: number, length: number) {
  const exact = clamp(((place + 0.5) * length) / size - 0.5, 0, length - 1)
  const before = Math.floor(exact)
  return {
    first: start + before,
    second: start + Math.min(length - 1, before + 1),
    share: exact - before,
  }
}
