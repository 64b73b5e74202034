/*
 * Feeds spoken Arabic amounts to parseQuantity and compares the number and unit that come out,
 * then prices one unit from a price for several. The second table leans on the first, since
 * pricePer reads its `per` text with parseQuantity.
 */
import { parseQuantity, pricePer } from './spokenQuantity'

describe('parseQuantity', () => {
  // A comma splits words, so "1,5" is 1 and then 5, and the later figure replaces the earlier. In
  // "2 و3" the joined "و" makes it a sum.
  it.each([
    { said: 'كيلو', qty: 1, unit: 'كيلو' },
    { said: 'كيلو ونص', qty: 1.5, unit: 'كيلو' },
    { said: 'نص كيلو', qty: 0.5, unit: 'كيلو' },
    { said: 'ثلث لتر', qty: 0.333_333, unit: 'لتر' },
    { said: '2 كيلو الا ربع', qty: 1.75, unit: 'كيلو' },
    { said: 'كيلو إلا ربع', qty: 0.75, unit: 'كيلو' },
    { said: 'كيلوين و نص', qty: 2.5, unit: 'كيلو' },
    { said: 'حبتين', qty: 2, unit: 'حبة' },
    { said: '٢٫٥كغ سكر', qty: 2.5, unit: 'كيلو' },
    { said: 'هات 3 علبة', qty: 3, unit: 'علبة' },
    { said: 'واحد ورقة', qty: 1, unit: 'ورقة' },
    { said: '1,5 كيلو', qty: 5, unit: 'كيلو' },
    { said: 'مية وخمسة وعشرين', qty: 125, unit: undefined },
    { said: '2 و3', qty: 5, unit: undefined },
    { said: 0.1 + 0.2, qty: 0.3, unit: undefined },
  ])('reads "$said"', ({ said, qty, unit }) => {
    expect(parseQuantity(said)).toEqual({ qty, unit })
  })

  // "علبتين" gives null because a dual ending is read on known units alone, and "علبة" is not one.
  it.each(['', '0', '-3', '.5', 'علبتين', 'constructor', -1, undefined])(
    'finds no quantity in %p',
    (said) => {
      expect(parseQuantity(said)).toBeNull()
    },
  )
})

// Half a kilo is 500 grams, so 3 / 500 is 0.006. A bare "4" takes the asked unit.
it.each([
  { price: 10, per: '5 كيلو', unit: 'كيلو', is: 2 },
  { price: 3, per: 'نص كيلو', unit: 'غرام', is: 0.006 },
  { price: 12, per: 'دزينة', unit: 'حبة', is: 1 },
  { price: 12, per: '4', unit: 'علبة', is: 3 },
  { price: 7, per: ' ', unit: 'كيلو', is: 7 },
  { price: 7, per: 'لتر', unit: 'كيلو', is: null },
  { price: 7, per: 'علبة', unit: 'حبة', is: null },
])('prices one "$unit" from $price for "$per"', ({ price, per, unit, is }) => {
  expect(pricePer(price, per, unit)).toBe(is)
})
