/**
 * A photo taken by hand shows a sheet that leans and narrows. Drawn anew through this view it stands upright, and
 * what is measured on it holds on paper.
 */
import type { Size } from '@/core/settings/frame'
import type { RgbaImage } from '@/core/settings/stampInk'
import { clamp, sumOf } from '@/core/values/numbers'
import { locateSheet, type Sheet, type Span } from './locateSheet'
import { paperPixels } from './sheetPage'

type Row = readonly [number, number, number]

/** Where a place in the new picture is found in the photo. Both are measured in shares of width and height. */
export type UprightView = {
  /** The first two, divided by the third, are the place: each is a sum over (u, v, 1). */
  readonly rows: readonly [Row, Row, Row]
  /** Width over height of the new picture. */
  readonly aspect: number
}

type Point = { readonly x: number; readonly y: number }

/** How far an edge lies inside its side of the box, which it follows: `slope * place + offset`. */
type Line = { readonly slope: number; readonly offset: number }

/** The corners of a leaning sheet belong to two edges: only the middle of each side is looked at. */
const MIDDLE = 0.7

/** An edge that is this straight already stays as it is; one that leans more was not meant to be upright. */
const LEAST_SLOPE = 0.005
const MOST_SLOPE = 0.25

/** Of an edge's points, so many lie this near to one line, as a share of the side's length. */
const MOST_OF_EDGE = 0.75
const NEAR = 0.01

/** What is kept around the sheet, as a share of it: its own dark printing may reach beyond the light part. */
const ROOM = 0.15

/** Nothing where the sheet stands upright, or where its edges can't be told. */
export function uprightView(photo: RgbaImage): UprightView | undefined {
  const { width, height } = photo
  const sheet = locateSheet(photo)
  const corners = sheet && cornersOf(sheet, width)
  if (!corners) return undefined
  const { x, y } = sheet.box
  const before = (span: Span) => Math.min(ROOM, span.first / lengthOf(span))
  const after = (span: Span, length: number) => Math.min(ROOM, (length - 1 - span.last) / lengthOf(span))
  const [left, top] = [before(x), before(y)]
  const [w, h] = [1 + left + after(x, width), 1 + top + after(y, height)]

  const scaled = corners.map((corner) => ({ x: corner.x / width, y: corner.y / height }))
  const [across, down, closer] = ofSquare(scaled as unknown as Corners)
  const withRoom = ([u, v, one]: Row): Row => [u * w, v * h, one - u * left - v * top]
  const [first, second, third, fourth] = corners
  const wide = distance(first, second) + distance(fourth, third)
  const high = distance(first, fourth) + distance(second, third)
  return { rows: [withRoom(across), withRoom(down), withRoom(closer)], aspect: (wide * w) / (high * h) }
}

const lengthOf = ({ first, last }: Span) => last - first + 1

const distance = (a: Point, b: Point) => Math.hypot(a.x - b.x, a.y - b.y)

/** From the upper left one clockwise. */
type Corners = readonly [Point, Point, Point, Point]

function cornersOf({ box: { x, y }, bright }: Sheet, width: number): Corners | undefined {
  const left = edgeOf(y, (row) => toPaper(bright, row * width + x.first, 1))
  const right = edgeOf(y, (row) => toPaper(bright, row * width + x.last, -1))
  const top = edgeOf(x, (column) => toPaper(bright, y.first * width + column, width))
  const bottom = edgeOf(x, (column) => toPaper(bright, y.last * width + column, -width))
  if (!left || !right || !top || !bottom) return undefined
  const slopes = [left, right, top, bottom].map(({ slope }) => Math.abs(slope))
  if (Math.max(...slopes) < LEAST_SLOPE || Math.max(...slopes) > MOST_SLOPE) return undefined

  const inward = ({ slope, offset }: Line, from: number): Line => ({ slope, offset: from + offset })
  const back = ({ slope, offset }: Line, from: number): Line => ({ slope: -slope, offset: from - offset })
  const [upper, lower] = [inward(top, y.first), back(bottom, y.last)]
  const [near, far] = [inward(left, x.first), back(right, x.last)]
  return [crossing(near, upper), crossing(far, upper), crossing(far, lower), crossing(near, lower)]
}

/** Of x = slope * y + offset and y = slope * x + offset. */
function crossing(upright: Line, level: Line): Point {
  const x = (upright.slope * level.offset + upright.offset) / (1 - upright.slope * level.slope)
  return { x, y: level.slope * x + level.offset }
}

/** How many steps it takes from the box to the paper, a single light point not counted. */
function toPaper(bright: Uint8Array, start: number, step: number): number {
  let steps = 0
  for (let at = start; at >= 0 && at < bright.length; at += step, steps++) {
    if (bright[at] && bright[at + step] && bright[at + 2 * step]) break
  }
  return steps
}

/** The line that most of an edge's points follow. */
function edgeOf(side: Span, depthAt: (place: number) => number): Line | undefined {
  const length = lengthOf(side)
  const count = Math.floor(length * MIDDLE)
  const start = side.first + Math.floor((length - count) / 2)
  const depths = Array.from({ length: count }, (_, at) => depthAt(start + at))
  const half = Math.floor(count / 2)
  if (half < 2) return undefined
  const slope = usual(depths.slice(half).map((depth, at) => (depth - (depths[at] ?? 0)) / half))
  const offsets = depths.map((depth, at) => depth - slope * (start + at))
  const offset = usual(offsets)
  const near = offsets.filter((each) => Math.abs(each - offset) <= length * NEAR)
  return near.length < count * MOST_OF_EDGE ? undefined : { slope, offset }
}

/** The mean of the middle half, which a few wild values do not move. */
function usual(values: readonly number[]): number {
  const sorted = values.toSorted((a, b) => a - b)
  const quarter = Math.floor(sorted.length / 4)
  const middle = sorted.slice(quarter, sorted.length - quarter)
  return sumOf(middle, (value) => value) / middle.length
}

/** The view that lays the corners of a square onto these. */
function ofSquare([a, b, c, d]: Corners): UprightView['rows'] {
  const [x1, x2, x3] = [b.x - c.x, d.x - c.x, a.x - b.x + c.x - d.x]
  const [y1, y2, y3] = [b.y - c.y, d.y - c.y, a.y - b.y + c.y - d.y]
  const area = x1 * y2 - x2 * y1
  const g = (x3 * y2 - x2 * y3) / area
  const h = (x1 * y3 - x3 * y1) / area
  return [
    [b.x - a.x + g * b.x, d.x - a.x + h * d.x, a.x],
    [b.y - a.y + g * b.y, d.y - a.y + h * d.y, a.y],
    [g, h, 1],
  ]
}

/** So many points on the longer side. */
export function uprightSize({ aspect }: UprightView, edge: number): Size {
  return paperPixels({ w: aspect, h: 1 }, edge)
}

/** Draws some rows of the new picture, each point mixed of the four nearest ones. Beyond the photo, its edge goes on. */
export function drawUpright(
  { data, width, height }: RgbaImage,
  { rows: [across, down, closer] }: UprightView,
  picture: RgbaImage,
  rows: { readonly from: number; readonly to: number },
): void {
  for (let row = rows.from, at = rows.from * picture.width * 4; row < rows.to; row++) {
    const v = (row + 0.5) / picture.height
    for (let column = 0; column < picture.width; column++) {
      const u = (column + 0.5) / picture.width
      const divisor = closer[0] * u + closer[1] * v + closer[2]
      const x = clamp(((across[0] * u + across[1] * v + across[2]) / divisor) * width - 0.5, 0, width - 1)
      const y = clamp(((down[0] * u + down[1] * v + down[2]) / divisor) * height - 0.5, 0, height - 1)
      const left = Math.floor(x)
      const top = Math.floor(y)
      const tx = x - left
      const ty = y - top
      const upper = (top * width + left) * 4
      const lower = top < height - 1 ? upper + width * 4 : upper
      const next = left < width - 1 ? 4 : 0
      for (let channel = 0; channel < 3; channel++) {
        const above = (data[upper + channel] ?? 0) * (1 - tx) + (data[upper + next + channel] ?? 0) * tx
        const below = (data[lower + channel] ?? 0) * (1 - tx) + (data[lower + next + channel] ?? 0) * tx
        picture.data[at++] = above * (1 - ty) + below * ty
      }
      picture.data[at++] = 255
    }
  }
}
