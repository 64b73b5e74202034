/** Finds the part of a pre-printed sheet that is left blank for documents. */
import type { Insets, Size } from '@/core/settings/frame'
import { estimatePaperField, luminance, paperAt, type RgbaImage } from '@/core/settings/stampInk'

type Run = { readonly start: number; readonly end: number }

/** A point is printed where it is darker than this share of the paper around it. */
const INK = 0.8

/** The table shows at the edges of a photographed sheet, in millimetres. */
const EDGE_MM = 2

/** The line of a frame fills a column, and a letterhead above no more than this share of it. */
const MOST_OF_COLUMN = 0.33

/** A line of points with less ink is blank: a photo has its specks. */
const BLANK = 0.006

/** Kept between the printing and the documents, in millimetres. */
const DISTANCE_MM = 3

/**
 * How far the blank part lies from each edge, in millimetres and never less than the plain margins: `v` above and
 * below, `h` at the sides. Nothing where no large part is blank. `page` shows the whole sheet and nothing else.
 */
export function guessSafeArea(
  page: RgbaImage,
  paper: Size,
  margins: { readonly v: number; readonly h: number },
): Insets | undefined {
  const { width, height } = page
  if (width < 20 || height < 20) return undefined
  const perMm = { x: width / paper.w, y: height / paper.h }
  const edge = { x: Math.ceil(EDGE_MM * perMm.x), y: Math.ceil(EDGE_MM * perMm.y) }
  const inkIn = inkCounter(page)
  const inColumn = (x: number, { start, end }: Run) => inkIn(start * width + x, width, end - start)
  const inRow = (y: number, { start, end }: Run) => inkIn(y * width + start, 1, end - start)

  const inner = { start: edge.y, end: height - edge.y }
  const open = longestRun(
    width,
    (x) =>
      isWithin(x, width, edge.x) && inColumn(x, inner) / Math.max(1, height - 2 * edge.y) <= MOST_OF_COLUMN,
  )
  if (lengthOf(open) < width * 0.4) return undefined
  const rows = longestRun(
    height,
    (y) => !isWithin(y, height, edge.y) || inRow(y, open) / lengthOf(open) < BLANK,
  )
  if (lengthOf(rows) < height * 0.3) return undefined
  const blank = longestRun(
    width,
    (x) => !isWithin(x, width, edge.x) || inColumn(x, rows) / lengthOf(rows) < BLANK,
  )
  const columns = lengthOf(blank) >= width * 0.5 ? blank : { start: 0, end: width }

  const inset = (points: number, perMillimetre: number, least: number) =>
    points === 0 ? least : Math.max(least, Math.round((points / perMillimetre + DISTANCE_MM) * 2) / 2)
  const safe = {
    top: inset(rows.start, perMm.y, margins.v),
    right: inset(width - columns.end, perMm.x, margins.h),
    bottom: inset(height - rows.end, perMm.y, margins.v),
    left: inset(columns.start, perMm.x, margins.h),
  }
  const isLarge =
    paper.h - safe.top - safe.bottom >= paper.h * 0.3 && paper.w - safe.left - safe.right >= paper.w * 0.4
  return isLarge ? safe : undefined
}

/** Counts the printed points among so many, each `step` after the last. */
function inkCounter(page: RgbaImage): (start: number, step: number, count: number) => number {
  const { data, width, height } = page
  const field = estimatePaperField(page)
  const ink = new Uint8Array(width * height)
  for (let y = 0, at = 0; y < height; y++) {
    for (let x = 0; x < width; x++, at++) {
      const luma = luminance(data[at * 4] ?? 0, data[at * 4 + 1] ?? 0, data[at * 4 + 2] ?? 0)
      if (luma < paperAt(field, x, y) * INK) ink[at] = 1
    }
  }
  return (start, step, count) => {
    let printed = 0
    for (let place = 0, at = start; place < count; place++, at += step) printed += ink[at] ?? 0
    return printed
  }
}

const isWithin = (place: number, length: number, edge: number) => place >= edge && place < length - edge

const lengthOf = ({ start, end }: Run) => end - start

/** The first of the longest stretches of places that all pass. Its end is the first place after it. */
function longestRun(length: number, passes: (place: number) => boolean): Run {
  let longest = { start: 0, end: 0 }
  let start = 0
  for (let place = 0; place < length; place++) {
    if (!passes(place)) start = place + 1
    else if (place + 1 - start > lengthOf(longest)) longest = { start, end: place + 1 }
  }
  return longest
}
