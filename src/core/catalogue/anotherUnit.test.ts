/*
 * Checks what happens to goods that are counted in another unit from now on. The first group
 * covers the question put to whoever types a new unit: which of the two units is the larger, and
 * whether the count between them follows from stock and cost or is only the usual one. The tests
 * after it cover which unit is mostly part of another, and what the product and the price lists
 * charge once the unit has changed. Most cases start from one shelf, counted either in cartons or
 * in pieces, and change a single thing about it.
 */
import { unitPriceFor } from '@/core/sales/customerPrices'
import { aProduct } from '@/core/stock/testing/fixtures'
import { aPriceList } from '@/core/trade/testing/fixtures'
import { isMostlyPart, pricesIn, recountedIn, unitQuestion } from './anotherUnit'
import type { PackSize } from './packs'
import type { PriceList } from './priceLists'
import type { Product } from './product'

/**
 * The product is bound before the change, so each price it answers with is for the old unit or its
 * pack. Only the one list is passed on, with the buyer's group set to its name.
 */
const paidFor = (product: Product) => (list: PriceList, pack?: PackSize) =>
  unitPriceFor(product, { group: list.name }, [list], { pack }).price

/**
 * Worth 9 × 42,000 = 378,000, as are 108 pieces at 3,500. Change one of these figures alone and no
 * count of 12 follows any more.
 */
const cartons = aProduct({ unit: 'كرتونة', stock: 9, costPrice: 42_000 })
const pieces = aProduct({ unit: 'حبة', stock: 108, costPrice: 3_500 })
const inCarton = { small: 'حبة', large: 'كرتونة' }

describe('unitQuestion', () => {
  // A count needs both worths within one percent: 105 × 3,500 is 367,500, which is 10,500 short
  // where 3,780 is allowed. With nothing typed the ratio is 1, which is taken for no answer.
  it.each([
    { where: 'nothing else is typed', typed: {}, count: undefined },
    { where: 'the shelf is worth the same', typed: { stock: 108, costPrice: 3_500 }, count: 12 },
    { where: 'some have broken', typed: { stock: 105, costPrice: 3_500 }, count: undefined },
    { where: 'the cost is not typed yet', typed: { stock: 108 }, count: undefined },
  ])('asks how many pieces a carton has, and knows $count where $where', ({ typed, count }) => {
    expect(unitQuestion(cartons, 'حبة', { ...cartons, ...typed })).toEqual({
      ...inCarton,
      ...(count && { count }),
    })
  })

  // Counts are given per larger unit, whichever way the change goes. 108 metres against 5.4 rolls
  // give 20, and 108 against 27 give 4, as the worth stays 378,000. An empty shelf is still asked
  // about because its cost is in use.
  it.each([
    { is: 'a larger wrapping', product: pieces, unit: 'كرتونة', question: inCarton },
    {
      is: 'one of its packs',
      product: { ...pieces, packs: [{ unit: 'كرتونة', per: 12 }] },
      unit: 'كرتونة',
      question: { ...inCarton, usual: 12 },
    },
    {
      is: 'a known measure',
      product: { ...pieces, unit: 'كغ' },
      unit: 'غرام',
      question: { small: 'غرام', large: 'كغ', usual: 1_000 },
    },
    { is: 'a dozen', product: pieces, unit: 'دزينة', question: { small: 'حبة', large: 'دزينة', usual: 12 } },
    {
      is: 'larger by what is typed alone',
      product: { ...pieces, unit: 'متر' },
      unit: 'توب',
      typed: { stock: 5.4, costPrice: 70_000 },
      question: { small: 'متر', large: 'توب', count: 20 },
    },
    { is: 'another word for the same', product: pieces, unit: 'قطعة', question: undefined },
    ...['حبة', 'كيلو', 'طن', 'متر'].map((unit) => ({
      ...{ is: `the first one, ${unit}`, product: { ...pieces, unit: undefined }, unit, typed: undefined },
      question: undefined,
    })),
    {
      is: 'the first one, and may hold pieces',
      product: { ...pieces, unit: undefined },
      unit: 'كرتونة',
      question: inCarton,
    },
    {
      is: 'the first one, and a measure of so many by what is typed',
      product: { ...pieces, unit: undefined },
      unit: 'كيلو',
      typed: { stock: 27, costPrice: 14_000 },
      question: { small: 'حبة', large: 'كيلو', count: 4 },
    },
    ...[true, false].map((trackStock) => ({
      ...{ is: `the first one, and his own word, with stock: ${trackStock}`, unit: 'قفص', typed: undefined },
      product: { ...pieces, unit: undefined, trackStock },
      question: trackStock ? { small: 'حبة', large: 'قفص' } : undefined,
    })),
    { is: 'none any more', product: cartons, unit: '', question: inCarton },
    { is: 'that of an empty shelf', product: { ...pieces, stock: 0 }, unit: 'كرتونة', question: inCarton },
    {
      is: 'that of goods without a cost',
      product: { ...pieces, costPrice: 0 },
      unit: 'كرتونة',
      question: inCarton,
    },
    {
      is: 'that of a product which has but a name',
      product: aProduct({ unit: 'حبة', stock: 0, costPrice: 0, salePrice: 0 }),
      unit: 'كرتونة',
      question: undefined,
    },
  ])('asks by the larger one where the new unit is $is', ({ product, unit, typed, question }) => {
    // Where a case types no figures, the product's own stand in, so no count can come from them.
    expect(unitQuestion(product, unit, typed ?? product)).toEqual(question)
  })

  it.each([
    ['متر', 'توب'],
    ['لتر', 'برميل'],
    ['كغ', 'شكارة'],
    ['حبة', 'قفص'],
    ['سم', 'متر'],
    ['كيس', 'طن'],
    ['متر', 'قطعة'],
    ['متر مربع', 'متر'],
    ['متر مربع', 'حبة'],
    ['غرام', 'قطعة'],
    ['زوج', 'دزينة'],
    ['لفة', 'ربطة'],
  ])('takes %s for smaller than %s, whichever is typed', (small, large) => {
    expect(unitQuestion({ ...pieces, unit: small }, large, pieces)).toEqual({ small, large })
    expect(unitQuestion({ ...pieces, unit: large }, small, pieces)).toEqual({ small, large })
  })

  // These rank equally in size, so the tie goes to the old unit as the larger one, and swapping
  // the two swaps the answer.
  it.each([
    ['قطعة', 'كغ'],
    ['كغ', 'قطعة'],
    ['لتر', 'حبة'],
  ])('takes what is %s for larger than %s, which are sold from now on', (large, small) => {
    expect(unitQuestion({ ...pieces, unit: large }, small, pieces)).toEqual({ small, large })
  })
})

it('takes a roll for a part of a bag, and not a dozen, which may be of bags', () => {
  expect(['لفة', 'دزينة'].map((unit) => isMostlyPart(unit, 'كيس'))).toEqual([true, false])
})

it('gives no piece of a cheap carton away where the currency has no smaller amount', () => {
  const sweets = aProduct({ id: 'sweets', salePrice: 10_000, wholesalePrice: 9_000 })
  const list = aPriceList({ id: 'list', prices: { sweets: 8_000 } })
  const named = { catalog: [sweets], modifierGroups: [], priceLists: [list], recurring: [] }
  // 10,000 / 24 is about 417 and 9,000 / 24 is 375, both below the smallest amount of 1,000 at no
  // decimals, so both are raised to it.
  expect(pricesIn(sweets, 24, 0)).toEqual({ salePrice: 1_000, wholesalePrice: 1_000 })
  // A price of zero is no cheap price, and stays zero instead of being raised.
  expect(pricesIn({ ...sweets, salePrice: 0 }, 24, 0).salePrice).toBe(0)
  expect(recountedIn(named, 'sweets', { times: 24, decimals: 0, paidOn: paidFor(sweets) })).toMatchObject([
    { fields: { prices: { sweets: 1_000 } } },
  ])
})

it('keeps the price that a list gives to a carton once goods are counted by it', () => {
  const cups = { ...pieces, packs: [{ unit: 'كرتونة', per: 12 }] }
  const lists = [
    aPriceList({ id: 'both', prices: { product: 4_000 }, packPrices: { product: { كرتونة: 45_000 } } }),
    aPriceList({ id: 'carton', prices: {}, packPrices: { product: { كرتونة: 44_000 } } }),
    aPriceList({ id: 'piece', prices: { product: 4_000 } }),
  ]
  const named = { catalog: [cups], modifierGroups: [], priceLists: lists, recurring: [] }
  // A twelfth makes the pack of 12 the new unit. The first two lists keep their carton prices, the
  // second though it has no price by the piece, and the third comes to 12 × 4,000 = 48,000.
  expect(recountedIn(named, 'product', { times: 1 / 12, paidOn: paidFor(cups) })).toMatchObject(
    [45_000, 44_000, 48_000].map((price) => ({ fields: { prices: { product: price } } })),
  )
})
