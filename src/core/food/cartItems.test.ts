/*
 * Checks that what a cart shows and what its invoice charges agree. Cart lines are turned into
 * invoice lines for packs and for dishes with options, and their total is then compared with the
 * amounts shown line by line. Prices and costs are per carton or per dish on the cart.
 */
import { computeTotals } from '@/core/sales/totals'
import type { CartLine } from '@/core/till/cart'
import { cartItems, lineAmount, pieceCount } from './cartItems'

const aLine = (fields: Partial<CartLine>): CartLine => ({
  key: 'line',
  productId: 'rice',
  name: 'أرز',
  qty: 1,
  unitPrice: 10_000,
  cost: 7_200,
  ...fields,
})

const carton = { unit: 'كرتونة', per: 24 }

const burger = aLine({
  name: 'برغر',
  qty: 3,
  unitPrice: 8_000,
  cost: 4_000,
  options: [
    { kind: 'omit', label: 'بلا بصل', productId: 'onion' },
    { kind: 'add', label: 'جبن', productId: 'cheese', qty: 2, price: 1_500 },
  ],
  addCosts: { cheese: 400 },
})

it('bills cartons in pieces, with the fraction that keeps the total whole', () => {
  // Two cartons of 24 become 48 pieces at 10,000 / 24 each. Rounding that price to 417 would bill
  // 20,016 instead of 20,000. The cost is split likewise, 7,200 / 24 = 300.
  const [item] = cartItems([aLine({ qty: 2, pack: carton, batchId: 'may' })])
  expect(item).toEqual({
    productId: 'rice',
    name: 'أرز',
    qty: 48,
    unitPrice: 10_000 / 24,
    costAtSale: 300,
    packUnit: 'كرتونة',
    packQty: 2,
    batches: [{ batchId: 'may', qty: 48 }],
  })
})

it('bills a dish and then what was added to it', () => {
  // Two portions of cheese on each of 3 burgers make 6, and their cost comes from `addCosts`.
  expect(cartItems([burger])).toMatchObject([
    { name: 'برغر', qty: 3, unitPrice: 8_000, costAtSale: 4_000, omit: ['onion'] },
    { name: '+ جبن', productId: 'cheese', qty: 6, unitPrice: 1_500, costAtSale: 400, addOn: true },
  ])
})

it('shows on each line what the invoice will charge for it', () => {
  // These come to 33,000 with the cheese, 3,330, 20,000 and 0, so the empty line must add nothing
  // on either side.
  const lines = [burger, aLine({ qty: 0.333 }), aLine({ qty: 2, pack: carton }), aLine({ qty: 0 })]
  const shown = lines.reduce((sum, line) => sum + lineAmount(line, 3), 0)
  expect(computeTotals(cartItems(lines)).total).toBe(shown)
})

it('counts what was weighed as one piece', () => {
  // 1.5 is not whole and counts as 1, which gives 2 + 1 + 3.
  expect(pieceCount([2, 1.5, 3].map((qty) => aLine({ qty })))).toBe(6)
})
