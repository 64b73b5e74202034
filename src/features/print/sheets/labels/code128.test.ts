/*
 * Checks the barcode from the reader's side: the bars are painted as a small picture, and ZXing
 * must read the same text out of it. Random texts go through that round trip, while fixed examples
 * pin what it would not show, namely the exact width, the margins and which texts are accepted at
 * all.
 */
import {
  BarcodeFormat,
  BinaryBitmap,
  DecodeHintType,
  HybridBinarizer,
  MultiFormatReader,
  RGBLuminanceSource,
} from '@zxing/library'
import fc from 'fast-check'

import { code128Bars, encodable } from './code128'

const HINTS = new Map([[DecodeHintType.POSSIBLE_FORMATS, [BarcodeFormat.CODE_128]]])
const DOTS_PER_MODULE = 3
const HEIGHT = 10

/** What a scanner makes of the bars. */
function scanned(text: string): string {
  const symbol = code128Bars(text)
  const width = symbol.width * DOTS_PER_MODULE
  const row = new Uint8ClampedArray(width).fill(255)
  // Paints dark bars on a white row. The end of a fill is exclusive, so a bar of 2 modules at 10
  // covers pixels 30 to 35.
  for (const [x, bar] of symbol.bars) row.fill(0, x * DOTS_PER_MODULE, (x + bar) * DOTS_PER_MODULE)
  const picture = new Uint8ClampedArray(width * HEIGHT)
  for (let line = 0; line < HEIGHT; line++) picture.set(row, line * width)
  const source = new RGBLuminanceSource(picture, width, HEIGHT)
  return new MultiFormatReader().decode(new BinaryBitmap(new HybridBinarizer(source)), HINTS).getText()
}

it('is read back as it was written, whatever its letters and digits', () => {
  const printable = fc.integer({ min: 32, max: 126 }).map((code) => String.fromCharCode(code))
  // Digits are favoured so that long runs of them turn up between letters, which makes the encoder
  // change sets often.
  const letters = fc.oneof(
    { weight: 3, arbitrary: fc.constantFrom(...'0123456789') },
    { weight: 1, arbitrary: printable },
  )
  const texts = fc.array(letters, { minLength: 1, maxLength: 20 }).map((list) => list.join(''))
  fc.assert(fc.property(texts, (text) => expect(scanned(text)).toBe(text)))
})

it('takes two digits together, and keeps clear paper on both sides', () => {
  const { width, bars } = code128Bars('1234567890')
  // A start, five pairs, the check and the stop.
  expect(width).toBe(10 + 7 * 11 + 13 + 10)
  expect(bars[0]?.[0]).toBe(10)
  // The stop ends in a bar 2 wide, followed by 10 of clear paper. Here the width is 110, so that
  // bar begins at 98.
  expect(bars.at(-1)).toEqual([width - 12, 2])
})

it.each([
  ['', false],
  ['قميص', false],
  ['AB-12', true],
])('can write %j: %s', (text, can) => {
  expect(encodable(text)).toBe(can)
})
