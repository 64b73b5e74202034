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
  priceInPack,
  qtyForAmount,
  unitPriced,
} from './packs'

const box = { unit: 'علبة', per: 6 }
const carton = { unit: 'كرتونة', per: 24 }
const can = { unit: 'حبة', per: 1 / 24 }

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
    expect(cleanPacks(given, ' حبة ')).toStrictEqual(kept)
  })

  it('keeps the first four', () => {
    expect(cleanPacks([...'abcde'].map((unit) => ({ unit, per: 2 })))?.map((pack) => pack.unit)).toEqual([
      ...'abcd',
    ])
  })
})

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

it('finds the first pack with a barcode that was scanned in Eastern digits', () => {
  const pack = { ...carton, barcode: '123' }
  const catalog = ['first', 'second'].map((id) => aProduct({ id, packs: [box, pack] }))
  expect(findPackByBarcode(catalog, '١٢٣ ')).toEqual({ product: catalog[0], pack })
  expect(findPackByBarcode(catalog, ' ')).toBeNull()
})

describe('a line offers', () => {
  const ton = { unit: 'طن', per: 20, price: 500 }
  const sold = (packQty: number, per: number) => ({ qty: packQty * per, packUnit: 'طن', packQty })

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
      what: 'no second size for a quantity that was rounded',
      now: { unit: 'طن', per: 20.001 },
      saved: { qty: 10.0004, packUnit: 'طن', packQty: 0.5 },
      offered: [ton],
      chosen: ton,
    },
  ])('$what', ({ now, saved, offered, chosen }) => {
    expect(packChoice([ton], now, saved)).toEqual({ offered, chosen })
  })
})

describe('selling packs', () => {
  it.each([
    { typed: 'of a piece', price: 1_500, to: 12, is: 18_000 },
    { typed: 'of a dozen', price: 18_000, from: 12, is: 1_500 },
    { typed: 'as nothing', price: 0, to: 12, known: 18_000, is: 0 },
    { typed: 'of a piece that costs 2 elsewhere', price: 1_500, to: 12, known: 24_000, is: 18_000 },
    { typed: 'of a dozen before it was chosen', price: 270_000, to: 12, known: 264_000, is: 270_000 },
    { typed: 'of a piece before it was chosen', price: 1_500, from: 12, known: 1_600, is: 1_500 },
    { typed: 'of a dozen, for a carton', price: 18_000, from: 12, to: 24, known: 40_000, is: 36_000 },
    { typed: 'half-way between both', price: 1_000, to: 4, known: 2_000, is: 4_000 },
    { typed: 'of a box of three before it was chosen', price: 20_000, to: 3, known: 18_000, is: 20_000 },
    { typed: 'of one of three', price: 6_500, to: 3, known: 18_000, is: 19_500 },
    { typed: 'of a pair that costs more elsewhere', price: 100_000, from: 2, known: 75_000, is: 50_000 },
    { typed: 'on a bill without a rate', price: 1_500, to: 12, known: 18_000 / 0, is: 18_000 },
  ])('takes a price that was typed $typed for $is', ({ price, from, to, known, is }) => {
    const [old, chosen] = [from, to].map((per) => (per ? { unit: 'علبة', per } : undefined))
    expect(priceInPack(price, old, chosen, known)).toBe(is)
  })

  const drum = { unit: 'برميل', per: 208 }
  const strip = { unit: 'شريط', per: 30, price: 8_000 }
  it.each([
    { what: 'a piece for a carton', price: 1_100, pack: carton, is: 'حبة' },
    { what: 'a carton for a piece', price: 22_000, pack: undefined, is: 'كرتونة' },
    { what: 'a box for a carton', price: 6_000, pack: carton, is: 'علبة' },
    { what: 'a carton that got much dearer', price: 60_000, pack: carton, is: undefined },
    { what: 'a carton for a tenth', price: 2_400, pack: carton, is: undefined },
    { what: 'a piece of a pair for the pair', price: 1_000, pack: { unit: 'زوج', per: 2 }, is: undefined },
    {
      what: 'a drum that got dearer for a litre',
      price: 1_850_000,
      packs: [drum],
      costPrice: 14_904,
      is: 'برميل',
    },
    { what: 'a strip for a pill that has no cost', price: 5_500, packs: [strip], costPrice: 0, is: 'شريط' },
    {
      what: 'a pill without a cost for a strip',
      price: 180,
      pack: strip,
      packs: [strip],
      costPrice: 0,
      is: 'حبة',
    },
    { what: 'a pill that has no cost', price: 120, packs: [strip], costPrice: 0, is: undefined },
    { what: 'new goods', price: 1_100, pack: carton, costPrice: 0, salePrice: 0, is: undefined },
    { what: 'nothing', price: 0, pack: carton, is: undefined },
  ])('takes the price of $what for that of: $is', (typed) => {
    const { price, pack, packs = [box, carton], costPrice = 1_000, salePrice = 267, is } = typed
    expect(unitPriced(price, pack, { packs, costPrice, salePrice })?.unit).toBe(is)
  })

  it('prices a pack by its pieces unless it has a price of its own', () => {
    expect(packPrice({ salePrice: 1_250 }, box)).toBe(7_500)
    expect(packPrice({ salePrice: 1_250 }, { ...box, price: 7_000 })).toBe(7_000)
  })

  it('charges exactly the price of the packs, and shows them as packs', () => {
    fc.assert(
      fc.property(
        fc.integer({ min: 2, max: 1_000 }),
        fc.boolean(),
        fc.integer({ min: 1, max: 500 }),
        fc.nat(1e7),
        (held, isPart, count, price) => {
          const line = packLine({ ...box, per: isPart ? 1 / held : held }, count, price)
          expect(lineTotal(line.unitPrice, line.qty)).toBe(count * price)
          expect(lineQtyText(line)).toBe(`${count} علبة`)
        },
      ),
    )
  })
})

it('turns an amount into a quantity only at a price', () => {
  expect(qtyForAmount(1_000, 3_000)).toBe(0.333333)
  expect(qtyForAmount(1_000, 0)).toBeNull()
})
