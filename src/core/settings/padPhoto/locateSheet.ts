/** Finds a sheet of paper in a photo. The sheet has to be lighter than what it lies on. */
import { luminance, type RgbaImage } from '@/core/settings/stampInk'

/** Both ends are included. */
export type Span = { readonly first: number; readonly last: number }

export type Box = { readonly x: Span; readonly y: Span }

export type Sheet = {
  readonly box: Box
  /** Not 0 for each point of the photo that is as light as paper. */
  readonly bright: Uint8Array
}

type Piece = { readonly box: Box; readonly count: number }

type Colour = readonly [number, number, number]

/** How much lighter than its surroundings a sheet is, on average, at the least. */
const LEAST_CONTRAST = 40

/** So much of a photo, at each of its edges, is taken to show what the sheet lies on. */
const BORDER = 0.03

/** Shares of the photo: the sheet's largest light part, and any other part of it. */
const LEAST_SHEET = 0.2
const LEAST_PIECE = 0.005

/** Printing may divide a sheet into pieces, which lie side by side and close together. */
const SIDE_BY_SIDE = 0.7
const WIDEST_GAP = 0.04

/** Dark printing at the sheet's own edge reaches no further, as a share of the photo. */
const WIDEST_PRINTING = 0.15

/** The squared distance between two colours that look alike. */
const ALIKE = 3600

export function locateSheet(photo: RgbaImage): Sheet | undefined {
  const { width, height } = photo
  if (width < 8 || height < 8) return undefined
  const luma = lumaOf(photo)
  const darkest = lightestDark(luma)
  if (darkest === undefined) return undefined
  const bright = luma.map((level) => (level > darkest ? 1 : 0))
  const ground = groundColour(photo, bright)
  if (!ground) return undefined

  const pieces = piecesOf(bright, width)
  const largest = pieces.reduce((best, piece) => (piece.count > best.count ? piece : best), NO_PIECE)
  if (largest.count < bright.length * LEAST_SHEET) return undefined
  const box = joined(largest.box, pieces, photo)
  return { box: grown(box, photo, (at) => bright[at] === 0 && isAlike(photo, at, ground)), bright }
}

function lumaOf({ data, width, height }: RgbaImage): Uint8Array {
  const luma = new Uint8Array(width * height)
  for (let at = 0; at < luma.length; at++) {
    luma[at] = luminance(data[at * 4] ?? 0, data[at * 4 + 1] ?? 0, data[at * 4 + 2] ?? 0)
  }
  return luma
}

/**
 * The level that best parts a photo into dark and light: where the two differ most for their sizes. Nothing where
 * they hardly differ.
 */
function lightestDark(luma: Uint8Array): number | undefined {
  const counts = new Uint32Array(256)
  let sum = 0
  for (const level of luma) {
    counts[level] = (counts[level] ?? 0) + 1
    sum += level
  }
  let best = { score: 0, level: 127, contrast: 0 }
  let dark = 0
  let darkSum = 0
  for (const [level, count] of counts.entries()) {
    dark += count
    darkSum += level * count
    const light = luma.length - dark
    if (light === 0) break
    if (dark === 0) continue
    const contrast = (sum - darkSum) / light - darkSum / dark
    const score = dark * light * contrast ** 2
    if (score > best.score) best = { score, level, contrast }
  }
  return best.contrast < LEAST_CONTRAST ? undefined : best.level
}

/** What the sheet lies on, as the photo's border shows it. Nothing where the border is mostly light. */
function groundColour({ data, width, height }: RgbaImage, bright: Uint8Array): Colour | undefined {
  const wide = Math.max(1, Math.round(width * BORDER))
  const high = Math.max(1, Math.round(height * BORDER))
  const sums = [0, 0, 0]
  let dark = 0
  let all = 0
  for (let y = 0, at = 0; y < height; y++) {
    for (let x = 0; x < width; x++, at++) {
      if (x >= wide && x < width - wide && y >= high && y < height - high) continue
      all++
      if (bright[at]) continue
      dark++
      for (let channel = 0; channel < 3; channel++) {
        sums[channel] = (sums[channel] ?? 0) + (data[at * 4 + channel] ?? 0)
      }
    }
  }
  if (dark < all / 2) return undefined
  const [red = 0, green = 0, blue = 0] = sums.map((sum) => sum / dark)
  return [red, green, blue]
}

function isAlike({ data }: RgbaImage, at: number, [red, green, blue]: Colour): boolean {
  const place = at * 4
  return (
    ((data[place] ?? 0) - red) ** 2 +
      ((data[place + 1] ?? 0) - green) ** 2 +
      ((data[place + 2] ?? 0) - blue) ** 2 <
    ALIKE
  )
}

const NO_PIECE: Piece = { count: 0, box: { x: { first: 0, last: 0 }, y: { first: 0, last: 0 } } }

/** The connected light parts, the specks left out. Marks each point that it has seen with a 2. */
function piecesOf(bright: Uint8Array, width: number): Piece[] {
  const pieces: Piece[] = []
  const waiting = new Int32Array(bright.length)
  let waits = 0
  const visit = (at: number) => {
    if (bright[at] !== 1) return
    bright[at] = 2
    waiting[waits++] = at
  }
  for (let seed = 0; seed < bright.length; seed++) {
    if (bright[seed] !== 1) continue
    let count = 0
    let [left, right] = [width, 0]
    let [top, bottom] = [bright.length, 0]
    visit(seed)
    while (waits > 0) {
      const at = waiting[--waits] ?? 0
      const x = at % width
      const y = (at - x) / width
      count++
      if (x < left) left = x
      if (x > right) right = x
      if (y < top) top = y
      if (y > bottom) bottom = y
      if (x > 0) visit(at - 1)
      if (x < width - 1) visit(at + 1)
      visit(at - width)
      visit(at + width)
    }
    if (count < bright.length * LEAST_PIECE) continue
    pieces.push({ count, box: { x: { first: left, last: right }, y: { first: top, last: bottom } } })
  }
  return pieces
}

/** The box around the sheet and every piece that belongs to it. */
function joined(sheet: Box, pieces: readonly Piece[], { width, height }: RgbaImage): Box {
  const belongs = ({ box: { x, y } }: Piece, { x: across, y: down }: Box) =>
    (areSideBySide(x, across) && gapOf(y, down) <= height * WIDEST_GAP) ||
    (areSideBySide(y, down) && gapOf(x, across) <= width * WIDEST_GAP)

  let box = sheet
  let others = [...pieces].reverse()
  let before: number
  do {
    before = others.length
    others = others.filter((piece) => {
      if (!belongs(piece, box)) return true
      box = { x: around(box.x, piece.box.x), y: around(box.y, piece.box.y) }
      return false
    })
  } while (others.length < before)
  return box
}

const lengthOf = ({ first, last }: Span) => last - first

const around = (a: Span, b: Span): Span => ({
  first: Math.min(a.first, b.first),
  last: Math.max(a.last, b.last),
})

const gapOf = (a: Span, b: Span) => Math.max(a.first - b.last, b.first - a.last)

const areSideBySide = (a: Span, b: Span) => -gapOf(a, b) >= SIDE_BY_SIDE * Math.min(lengthOf(a), lengthOf(b))

/** With the printing along its edges, which is dark, but not as what the sheet lies on. */
function grown({ x, y }: Box, { width, height }: RgbaImage, isGround: (at: number) => boolean): Box {
  const ofSheet = (start: number, step: number, span: Span) => {
    let ground = 0
    for (let place = span.first; place <= span.last; place++) if (isGround(start + place * step)) ground++
    return ground < (lengthOf(span) + 1) / 2
  }
  const rows = reach(y, height, (row) => ofSheet(row * width, 1, x))
  return { x: reach(x, width, (column) => ofSheet(column, width, rows)), y: rows }
}

function reach({ first, last }: Span, length: number, ofSheet: (line: number) => boolean): Span {
  const most = Math.round(length * WIDEST_PRINTING)
  const lowest = Math.max(0, first - most)
  const highest = Math.min(length - 1, last + most)
  let [start, end] = [first, last]
  while (start > lowest && ofSheet(start - 1)) start--
  while (end < highest && ofSheet(end + 1)) end++
  return { first: start, last: end }
}
