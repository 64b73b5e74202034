/*
 * Draws small pictures in memory and takes them through preparing, which decides whether there is
 * paper to remove, and then rendering, before it tries the limits of the smaller functions on both
 * sides.
 */
import {
  DEFAULT_INK,
  fitWithin,
  hasAlpha,
  inkAlpha,
  prepareStamp,
  type RgbaImage,
  renderStamp,
  verdictFor,
} from './stampInk'

const INK = [40, 50, 160]

/** Paper that a shadow darkens from one side to the other, with a frame of this size stamped on its middle. */
function aPhoto(stamp: number, size = 240): RgbaImage {
  const data = new Uint8ClampedArray(size * size * 4)
  // The larger of the two distances makes the frame square: for 60, points 21 to 29 from the
  // middle are inked, for 0 none.
  const isInked = (x: number, y: number) => {
    const distance = Math.max(Math.abs(x - size / 2), Math.abs(y - size / 2))
    return distance < stamp / 2 && distance > stamp / 2 - 10
  }
  for (let y = 0, at = 0; y < size; y++) {
    for (let x = 0; x < size; x++, at += 4) {
      const paper = 235 - (90 * x) / size
      data.set(isInked(x, y) ? [...INK, 255] : [paper, paper, paper, 255], at)
    }
  }
  return { data, width: size, height: size }
}

it('lifts a stamp off shaded paper, keeps its colour, and cuts it to its ink', () => {
  const { pixels, verdict } = renderStamp(prepareStamp(aPhoto(60)), DEFAULT_INK)
  // The ink runs from 91 to 149, which is 59 points, and the margin of 2 percent rounds to 1 on
  // each side.
  expect([verdict, pixels.width, pixels.height]).toEqual(['ok', 61, 61])
  const pointAt = (x: number, y: number) => {
    const at = (y * pixels.width + x) * 4
    return [...pixels.data.slice(at, at + 4)]
  }
  expect(pointAt(5, 5)).toEqual([...INK, 255])
  expect(pointAt(30, 30)[3]).toBe(0)
})

it('finds no ink on blank paper', () => {
  expect(renderStamp(prepareStamp(aPhoto(0)), DEFAULT_INK)).toMatchObject({
    verdict: 'empty',
    pixels: { width: 1, height: 1 },
  })
})

it('only cuts and scales a picture that was cut out before', () => {
  // The first 20,000 bytes are the upper five rows, all clear. The ink box of 1000 by 5 gets a
  // margin of 20, which the picture's edges cut to 1000 by 10; 900 / 1000 then scales both sides.
  const data = Uint8ClampedArray.from({ length: 1000 * 10 * 4 }, (_, at) => (at < 20_000 ? 0 : 255))
  const image = { data, width: 1000, height: 10 }
  const prepared = prepareStamp(image)
  expect(prepared.paper).toBeNull()
  const { pixels } = renderStamp(prepared, DEFAULT_INK)
  expect([pixels.width, pixels.height]).toEqual([900, 9])
})

it('tells a picture with two parts in a hundred seen through from one with more', () => {
  // Of 100 points, 2 are exactly one in fifty, and only more than that counts.
  const withClear = (count: number) =>
    Uint8ClampedArray.from({ length: 400 }, (_, at) => (at % 4 === 3 && at < count * 4 ? 0 : 255))
  expect([hasAlpha(withClear(2)), hasAlpha(withClear(3))]).toEqual([false, true])
})

it('measures ink against the paper', () => {
  // At level 8, ink begins below 230 * 0.92 = 211.6 and is full at half of that, 105.8: (211.6 -
  // 150) / 105.8 = 0.582. A boost of 0.5 doubles this, and it is capped at 1.
  expect(inkAlpha(150, 230)).toBeCloseTo(0.582, 3)
  expect([inkAlpha(212, 230), inkAlpha(100, 230), inkAlpha(150, 230, 8, 0.5)]).toEqual([0, 1, 1])
  expect([0.0039, 0.004, 0.72, 0.7201].map(verdictFor)).toEqual(['empty', 'ok', 'ok', 'flooded'])
  expect([fitWithin(1800, 600, 900), fitWithin(10, 5, 900)]).toEqual([
    { w: 900, h: 300 },
    { w: 10, h: 5 },
  ])
})
