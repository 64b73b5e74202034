/*
 * Checks packs from their typed fields to the sold line: how they are cleaned, how a quantity is
 * written in them, when their price follows that of the unit, which sizes a line offers, and what
 * it charges. Throughout, `per` is how many base units one pack holds, and a value below 1 makes
 * the pack a part of the unit. The cases build on the same three packs and change single fields of
 * them.
 */
import fc from 'fast-check'
import { aProduct } from '@/core/stock/testing/fixtures'
import { lineTotal } from '@/core/values/money'
import {
  cleanPacks,
  findPackByBarcode,
  inPacks,
  lineQtyText,
  packChoice,
  packLine,
  packPrice,
  qtyForAmount,
  withPacksFollowing,
} from './packs'

const box = { unit: 'علبة', per: 6 }
const carton = { unit: 'كرتونة', per: 24 }
/**
 * Used where the base unit is the carton, of which one can is a twenty-fourth.
 */
const can = { unit: 'حبة', per: 1 / 24 }

// A pack that cannot be kept is dropped without an error, and undefined is returned when none is
// left. Of packs with one name the first usable one wins: `per` 1 is passed over, 6 is kept, and
// 12 comes too late.
describe('cleanPacks', () => {
  it.each([
    {
      of: 'typed fields',
      given: [{ unit: ' علبة ', per: '6', price: 1_234.5, barcode: ' ١٢٣ ' }],
      kept: [{ ...box, price: 1_235, barcode: '123' }],
    },
    { of: 'a price as text and a blank barcode', given: [{ ...box, price: '5', barcode: ' ' }], kept: [box] },
    { of: 'one name twice', given: [{ ...box, per: 1 }, box, { ...box, per: 12 }], kept: [box] },
    { of: 'what the unit itself holds', given: [{ ...box, per: 1 / 12 }], kept: [{ ...box, per: 1 / 12 }] },
    { of: "the base unit's name", given: [{ unit: 'حبة', per: 2 }], kept: undefined },
    {
      of: 'sizes past all reason',
      given: [
        { ...box, per: 100_001 },
        { ...box, per: 'ستة' },
      ],
      kept: undefined,
    },
  ])('of $of', ({ given, kept }) => {
    // The name of the base unit is given with spaces around it, and must still be recognised as
    // that of a pack.
    expect(cleanPacks(given, ' حبة ')).toStrictEqual(kept)
  })

  it('keeps the first four', () => {
    expect(cleanPacks([...'abcde'].map((unit) => ({ unit, per: 2 })))?.map((pack) => pack.unit)).toEqual([
      ...'abcd',
    ])
  })
})

// A minus sign stands once, before the whole text. Parts are used only where they come out nearly
// whole: 0.792 of a carton is 19.008 cans, written as 19, but 3.168 quarters, so with quarters
// alone it stays 9.792. A remainder that rounds up to a full pack is carried over: -2.99998 gives
// -3 cartons, not 2 and 24 cans. Brackets around a name that starts with a number keep it apart
// from the count.
it.each([
  { qty: 50, packs: [carton], text: '2 كرتونة و2 حبة' },
  { qty: 48, packs: [carton], text: '2 كرتونة' },
  { qty: 18, packs: [box, carton], text: '18 حبة' },
  { qty: -30, packs: [box, carton], text: '-1 كرتونة و6 حبة' },
  { qty: 3.3, packs: [{ unit: 'كيس', per: 1.1 }], text: '3 كيس' },
  { qty: 1200.5, packs: undefined, text: '1200.5 حبة' },
  { qty: 2.208335, unit: 'كرتونة', packs: [can], text: '2 كرتونة و5 حبة' },
  { qty: -2.99998, unit: 'كرتونة', packs: [can], text: '-3 كرتونة' },
  { qty: 5 / 24, unit: 'كرتونة', packs: [can], text: '5 حبة' },
  { qty: 5 / 1440, unit: 'كرتونة', packs: [{ ...can, per: 1 / 1440 }], text: '5 حبة' },
  { qty: 30, unit: 'كرتونة', packs: [can, { unit: 'طن', per: 20 }], text: '1 طن و10 كرتونة' },
  { qty: 25 / 24, unit: 'كرتونة', packs: [{ ...box, per: 1 / 4 }, can], text: '1 كرتونة و1 حبة' },
  { qty: 9.792, unit: 'كرتونة', packs: [{ ...box, per: 1 / 4 }, can], text: '9 كرتونة و19 حبة' },
  { qty: 9.792, unit: 'كرتونة', packs: [{ ...box, per: 1 / 4 }], text: '9.792 كرتونة' },
  { qty: 2.049, unit: 'كرتونة', packs: [{ ...can, per: 1 / 144 }], text: '2 كرتونة و7 حبة' },
  { qty: 9.958, unit: 'كرتونة', packs: [can, { unit: 'طن', per: 20 }], text: '9 كرتونة و23 حبة' },
  { qty: -30.958, unit: 'كرتونة', packs: [can, { unit: 'طن', per: 20 }], text: '-1 طن و10 كرتونة و23 حبة' },
  {
    qty: 10 / 1.44,
    unit: 'كرتونة',
    packs: [{ unit: 'متر مربع', per: 1 / 1.44 }],
    text: '6 كرتونة و1.36 متر مربع',
  },
  { qty: 32.944444, unit: 'كرتونة', packs: [{ unit: 'متر مربع', per: 1 / 1.44 }], text: '32.944 كرتونة' },
  { qty: 39.999999, unit: 'كيس', packs: [{ unit: 'طن', per: 20 }], text: '2 طن' },
  { qty: 9, packs: [{ unit: '6 مل', per: 6 }], text: '1 (6 مل) و3 حبة' },
  { qty: 3.45, unit: 'كغ', packs: [{ unit: 'كيس', per: 1 / 2 }], text: '3.45 كغ' },
])('writes $qty as $text', ({ qty, unit, packs, text }) => {
  expect(inPacks(qty, { unit, packs })).toBe(text)
})

// `was` is the old price of the unit and `own` that of the pack. 33,000 / 3.9 is 8,461.5, which
// matches 8,462, or 8,460 with `decimals` at 2; 95,000 / 2.4 is 39,583 and does not match 40,000.
// The can and the whole carton match their unit just as well, and yet keep their price.
it.each([
  { what: 'was divided by its size', per: 3.9, own: 33_000, was: 8_462, follows: true },
  { what: 'was divided to the coin', per: 3.9, own: 33_000, was: 8_460, decimals: 2, follows: true },
  { what: 'comes to the same', per: 2.4, own: 96_000, was: 40_000, follows: true },
  { what: 'is a little less', per: 2.4, own: 95_000, was: 40_000, follows: false },
  { what: 'is that of a can of the carton', per: 1 / 24, own: 500, was: 12_000, follows: false },
  { what: 'is that of a whole carton', per: 24, own: 13_000, was: 542, follows: false },
])('lets a pack follow the new price of its unit where its own $what: $follows', (each) => {
  const { per, own, was, follows, decimals = 3 } = each
  const goods = { salePrice: was, packs: [{ ...box, per, price: own, barcode: '62' }] }
  const priceAt = (price?: number) => withPacksFollowing(goods, price, decimals).packs[0]?.price
  // The new prices are a fifth more, the same, zero and none. Only the first is a real change, and
  // a pack that follows then loses its own price, so that it is priced by what it holds.
  expect([was * 1.2, was, 0, undefined].map(priceAt)).toEqual([follows ? undefined : own, own, own, own])
})

// Two products share the barcode, and the one that comes first in the catalogue is found. A blank
// scan must not match the box, which has no barcode.
it('finds the first pack with a barcode that was scanned in Eastern digits', () => {
  const pack = { ...carton, barcode: '123' }
  const catalog = ['first', 'second'].map((id) => aProduct({ id, packs: [box, pack] }))
  expect(findPackByBarcode(catalog, '١٢٣ ')).toEqual({ product: catalog[0], pack })
  expect(findPackByBarcode(catalog, ' ')).toBeNull()
})

describe('a line offers', () => {
  const ton = { unit: 'طن', per: 20, price: 500 }
  // Only the total and the number of packs are saved, so the size of that day has to come from
  // dividing them: 80 / 2 is 40.
  const sold = (packQty: number, per: number) => ({ qty: packQty * per, packUnit: 'طن', packQty })

  // Where `unitsEach` is 2, a saved size of 10 amounts to the 20 of today, so no second size is
  // offered. The last case divides to 20.0008, which must count as 20. An old size is offered
  // without a price, since the 500 belongs to the pack of today.
  it.each([
    { what: 'the packs of its product', now: undefined, saved: undefined, offered: [ton], chosen: undefined },
    {
      what: 'the size it was sold in beside that of today',
      now: { unit: 'طن', per: 40 },
      saved: sold(2, 40),
      offered: [ton, { unit: 'طن', per: 40 }],
      chosen: { unit: 'طن', per: 40 },
    },
    {
      what: 'the way back to it',
      now: { unit: 'طن', per: 20 },
      saved: sold(2, 40),
      offered: [ton, { unit: 'طن', per: 40 }],
      chosen: ton,
    },
    {
      what: 'the size of today alone where that of its day was put right',
      now: { unit: 'طن', per: 10 },
      saved: sold(2, 10),
      unitsEach: 2,
      offered: [ton],
      chosen: ton,
    },
    {
      what: 'the same once it is counted in pieces',
      now: undefined,
      saved: sold(2, 10),
      unitsEach: 2,
      offered: [ton],
      chosen: undefined,
    },
    {
      what: 'the pack by the name that it has got since',
      now: { unit: 'شوال كبير', per: 20 },
      saved: { ...sold(2, 20), packUnit: 'شوال كبير' },
      offered: [ton],
      chosen: ton,
    },
    {
      what: 'the same where its size was put right with its name',
      now: { unit: 'شوال كبير', per: 10 },
      saved: { ...sold(2, 10), packUnit: 'شوال كبير' },
      unitsEach: 2,
      offered: [ton],
      chosen: ton,
    },
    {
      what: 'no second size for a quantity that was rounded',
      now: { unit: 'طن', per: 20.001 },
      saved: { qty: 10.0004, packUnit: 'طن', packQty: 0.5 },
      offered: [ton],
      chosen: ton,
    },
  ])('$what', ({ now, saved, unitsEach, offered, chosen }) => {
    expect(packChoice([ton], now, saved, unitsEach)).toEqual({ offered, chosen })
  })
})

describe('selling packs', () => {
  it('prices a pack by its pieces unless it has a price of its own', () => {
    // 6 pieces at 1,250 each.
    expect(packPrice({ salePrice: 1_250 }, box)).toBe(7_500)
    expect(packPrice({ salePrice: 1_250 }, { ...box, price: 7_000 })).toBe(7_000)
  })

  // The unit price of a line may be a fraction: a pack of 3 at 100 comes to 33.33 a piece, and the
  // total must still be exactly 100.
  it('charges exactly the price of the packs, and shows them as packs', () => {
    fc.assert(
      fc.property(
        fc.integer({ min: 2, max: 1_000 }),
        fc.boolean(),
        fc.integer({ min: 1, max: 500 }),
        fc.nat(1e7),
        (held, isPart, count, price) => {
          // The same number serves for both kinds of pack: one that holds `held` units, and one
          // that is that fraction of a single unit.
          const line = packLine({ ...box, per: isPart ? 1 / held : held }, count, price)
          expect(lineTotal(line.unitPrice, line.qty)).toBe(count * price)
          // The number of packs must come back as it was entered, whatever fraction the quantity
          // is.
          expect(lineQtyText(line)).toBe(`${count} علبة`)
        },
      ),
    )
  })
})

it('turns an amount into a quantity only at a price', () => {
  // A third is cut to six decimals. A price of 0 has no quantity to give, so the answer is null
  // and not infinity.
  expect(qtyForAmount(1_000, 3_000)).toBe(0.333333)
  expect(qtyForAmount(1_000, 0)).toBeNull()
})
