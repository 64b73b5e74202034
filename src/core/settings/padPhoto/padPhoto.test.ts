/*
 * Draws pictures of a sheet on a table and follows them to the area that documents may use. The
 * long route takes a tilted, narrowed or shaded shot through `upright`, `findPaper`, `cropToPage`
 * and `guessSafeArea`, and allows 1.5 mm of error. The later tests take one step alone, on
 * straight pictures with exact results.
 */
import type { RgbaImage } from '@/core/settings/stampInk'
import { guessSafeArea } from './blankArea'
import { cropToPage, findPaper, paperPixels } from './sheetPage'
import { drawUpright, uprightSize, uprightView } from './uprightView'

const A4 = { w: 210, h: 297 }
const MARGINS = { v: 14, h: 12 }
const TABLE = [120, 92, 64]
const PAPER = [240, 238, 230]
const INK = [30, 60, 130]

type Colour = readonly number[]

function picture(width: number, height: number, colourAt: (x: number, y: number) => Colour): RgbaImage {
  const data = new Uint8ClampedArray(width * height * 4)
  for (let y = 0, at = 0; y < height; y++) {
    for (let x = 0; x < width; x++, at += 4) {
      data.set(colourAt(x, y), at)
      data[at + 3] = 255
    }
  }
  return { data, width, height }
}

/** A frame 8 mm from the edges, a letterhead down to 40 mm, and a line of addresses near the foot. */
function letterhead(x: number, y: number): Colour {
  const toEdge = Math.min(x, A4.w - x, y, A4.h - y)
  // The two upright lines ink over 1% of each row they cross, more than the 0.6% that counts as
  // blank. `guessSafeArea` therefore has to drop their columns before it judges rows.
  const isFrame = toEdge > 8 && toEdge < 9.2
  const isHead = x > 20 && x < 190 && y > 16 && y < 40 && Math.floor(y / 3) % 2 === 0
  const isFoot = x > 60 && x < 150 && y > 276 && y < 279
  return isFrame || isHead || isFoot ? INK : PAPER
}

type Shot = {
  /** In degrees. */
  readonly tilt?: number
  /** The far side of the sheet is so much shorter than the near one. */
  readonly narrowing?: number
  readonly shadow?: number
}

/** Taken by hand, with the sheet in the middle of a table. */
function photoOf(sheet: typeof letterhead, { tilt = 0, narrowing = 0, shadow = 0 }: Shot = {}): RgbaImage {
  const [width, height] = [600, 800]
  const perMm = 2.2
  const angle = (tilt * Math.PI) / 180
  const bend = narrowing / A4.h
  return picture(width, height, (x, y) => {
    const [across, down] = [(x - width / 2) / perMm, (y - height / 2) / perMm]
    const [turnedX, turnedY] = [
      across * Math.cos(angle) + down * Math.sin(angle),
      down * Math.cos(angle) - across * Math.sin(angle),
    ]
    // Above 1 below the middle when `bend` is positive, so the sheet's lower part is drawn
    // narrower; a negative one narrows the upper part.
    const closer = 1 / (1 - bend * turnedY)
    const [pageX, pageY] = [turnedX * closer + A4.w / 2, turnedY * closer + A4.h / 2]
    const isSheet = pageX > 0 && pageX < A4.w && pageY > 0 && pageY < A4.h
    const light = 1 - shadow * Math.min(1, Math.max(0, (x + y / 2) / width - 0.4))
    return (isSheet ? sheet(pageX, pageY) : TABLE).map((channel) => channel * light)
  })
}

function upright(photo: RgbaImage): RgbaImage {
  const view = uprightView(photo)
  if (!view) return photo
  const { w, h } = uprightSize(view, 800)
  const drawn = { data: new Uint8ClampedArray(w * h * 4), width: w, height: h }
  drawUpright(photo, view, drawn, { from: 0, to: h })
  return drawn
}

const safeAreaIn = (photo: RgbaImage) => {
  const crop = findPaper(photo)
  return crop && guessSafeArea(cropToPage(photo, crop, paperPixels(A4, 600)), A4, MARGINS)
}

it.each<Shot>([
  {},
  { tilt: 3 },
  { tilt: -6, shadow: 0.25 },
  { narrowing: 0.07 },
  { tilt: 2, narrowing: -0.05, shadow: 0.3 },
])('finds the blank part of a letterhead in a photo of %j', (shot) => {
  const safe = safeAreaIn(upright(photoOf(letterhead, shot)))
  // Three millimetres inside the printing, which stands 9.2 mm from the sides, 40 from the top and 21 from the foot.
  const expected = { top: 43, right: 12, bottom: 24, left: 12 }
  for (const [side, inset] of Object.entries(expected)) {
    // Without a safe area this is NaN, which fails the comparison below and so the test.
    const found = safe?.[side as keyof typeof expected] ?? Number.NaN
    expect([side, Math.abs(found - inset) <= 1.5 ? inset : found]).toEqual([side, inset])
  }
})

const A_SHEET = (x: number, y: number) => x >= 60 && x < 240 && y >= 40 && y < 300

const sheetOn = (colourAt: (x: number, y: number) => Colour | undefined) =>
  findPaper(picture(300, 400, (x, y) => (A_SHEET(x, y) ? (colourAt(x, y) ?? PAPER) : TABLE)))

/**
 * Percent of the photo, each 0.25 inside the sheet's edge: 40 of 400 rows give 10.25 at the top.
 */
const WHOLE = { top: 10.25, right: 20.25, bottom: 25.25, left: 20.25 }

it.each<{ sheet: string; colourAt: (x: number, y: number) => Colour | undefined; crop: object | undefined }>([
  { sheet: 'a blank one', colourAt: () => PAPER, crop: WHOLE },
  {
    sheet: 'one that its letterhead cuts in two',
    // The light pieces end at row 80 and resume at 92. That gap of 12 is within the 16 that
    // `locateSheet` bridges, 4% of 400 rows.
    colourAt: (_, y) => (y > 80 && y < 92 ? INK : undefined),
    crop: WHOLE,
  },
  {
    sheet: 'one with a dark band at its upper edge',
    // These 40 dark rows differ from the table's colour and lie within the 60, 15% of the height,
    // by which a sheet may grow.
    colourAt: (_, y) => (y < 80 ? INK : undefined),
    crop: WHOLE,
  },
  { sheet: 'one hardly lighter than the table', colourAt: () => [140, 112, 90], crop: undefined },
  { sheet: 'a scrap', colourAt: (x, y) => (x < 120 && y < 140 ? PAPER : TABLE), crop: undefined },
])('finds $sheet, or nothing', ({ colourAt, crop }) => {
  expect(sheetOn(colourAt)).toEqual(crop)
})

it('finds no sheet that fills the photo, and one that touches its edge', () => {
  const sheetFrom = (left: number) => findPaper(picture(100, 100, (x) => (x < left ? TABLE : PAPER)))
  // Just 342 of the 1164 border points are dark, fewer than half, so the border cannot show what
  // the sheet lies on.
  expect(sheetFrom(10)).toBeUndefined()
  const atTop = picture(100, 100, (x, y) => (x > 20 && x < 80 && y < 70 ? PAPER : TABLE))
  expect(findPaper(atTop)?.top).toBe(0.25)
})

// At two points per millimetre, a head of 80 rows gives 40 + 3 = 43. The rules leave 19 blank rows
// at a time, short of 30% of the height, and the half page 156 open columns, short of 40% of 420.
it.each<{ page: string; printed: (x: number, y: number) => boolean; safe: object | undefined }>([
  { page: 'a blank page', printed: () => false, safe: { top: 14, right: 12, bottom: 14, left: 12 } },
  {
    page: 'a page with a head',
    printed: (_, y) => y < 80,
    safe: { top: 43, right: 12, bottom: 14, left: 12 },
  },
  { page: 'a ruled page', printed: (_, y) => y % 20 === 0, safe: undefined },
  { page: 'a page printed on one half', printed: (x) => x < 260, safe: undefined },
])('leaves plain margins around what is blank of $page', ({ printed, safe }) => {
  const page = picture(420, 594, (x, y) => (printed(x, y) ? INK : PAPER))
  expect(guessSafeArea(page, A4, MARGINS)).toEqual(safe)
})
