/*
 * Checks how `withUnit` words a plain figure, a carton split into cans, and a negative part.
 */
import { withUnit } from './unitWords'

const can = { unit: 'حبة', per: 1 / 24 }

// 2.208 cartons leave 0.208 × 24 = 4.992 cans, told as 5.
it.each([
  { qty: 1_200.5, product: { unit: 'كيس', packs: [{ unit: 'كرتونة', per: 12 }] }, text: '1,200.5 كيس' },
  { qty: 3, product: {}, text: '3' },
  { qty: 2.208, product: { unit: 'كرتونة', packs: [can] }, text: '2 كرتونة و5 حبة' },
  { qty: -0.208, product: { unit: 'كرتونة', packs: [can] }, text: '\u2066-5\u2069 حبة' },
])('writes $qty as $text', ({ qty, product, text }) => {
  expect(withUnit(qty, product)).toBe(text)
})
