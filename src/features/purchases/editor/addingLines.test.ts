/*
 * Checks how lines of a purchase form come about and change when goods are picked or scanned, and
 * when the currency or the supplier changes. Most cases hand plain forms and lines to pure helpers
 * and compare what comes back. Only the cases about cartons open a test business first, because
 * the price offered there comes from an earlier purchase. Throughout, a line's auto holds the cost
 * that was filled in for it, and a cost that differs from auto counts as typed and is kept.
 */
import { aProduct, aPurchase, aPurchaseItem } from '@/core/stock/testing/fixtures'
import type { ProductPick } from '@/features/catalogue/picker/picks'
import { openTestBusiness } from '@/store/testing/testBusiness'
import {
  focusAfterPick,
  offeredAsBilled,
  withCurrency,
  withPicks,
  withScanned,
  withSupplier,
} from './addingLines'
import { withSerials } from './numberedLines'
import { blankLine, boughtOn, type PurchaseFormLine } from './purchaseLine'
import { aForm, aFormLine } from './testing/fixtures'

const box = { unit: 'علبة', per: 12, barcode: '77' }
/**
 * Catalogue costs are in thousandths of a dinar and the form holds text in dinars, so 1_500
 * appears as '1.5'.
 */
const rice = aProduct({ packs: [box], costPrice: 1_500 })
/**
 * A cost of 0 counts as not known, so tea lands with an empty cost.
 */
const tea = aProduct({ id: 'tea', name: 'شاي', costPrice: 0 })
const [dinars, lira] = [aForm(), aForm({ currency: 'TRY' })]

it('fills in the cost that the catalogue knows, and leads to the one that is missing', () => {
  const open = { ...blankLine(), key: 'open' }
  const picks = [rice, tea].map((product) => ({ name: product.name, product, qty: 2 }))
  // The first pick takes the place of the open line and keeps its key. The others go to the end,
  // behind the line that was there already.
  const landed = withPicks([open, aFormLine({ key: 'last' })], 'open', picks, dinars)
  expect(landed).toMatchObject([
    { key: 'open', productId: 'product', qty: '2', cost: '1.5', auto: '1.5' },
    { key: 'last' },
    { productId: 'tea', cost: '' },
  ])
  // Rice has its cost and tea has none, so the focus goes to the price of the tea line, the third
  // one.
  expect(focusAfterPick(landed, 'open', picks)).toEqual({ key: landed[2]?.key, field: 'price' })
  // With rice alone no cost is missing, and the focus goes to the quantity.
  expect(focusAfterPick(landed, 'open', picks.slice(0, 1))).toEqual({ key: 'open', field: 'qty' })
  // The catalogue's costs are in dinars, so on a lira bill they are not filled in.
  expect(withPicks([open], 'open', picks, lira)).toMatchObject([{ cost: '' }, { cost: '' }])
})

it('buys a gram at what the catalogue knows, to the last fraction', () => {
  const saffron = aProduct({ costPrice: 18.333333 })
  const open = { ...blankLine(), key: 'open' }
  const [line] = withPicks([open], 'open', [{ name: 'زعفران', product: saffron, qty: 30_000 }], dinars)
  expect(line).toMatchObject({ cost: '0.018333' })
  // The text '0.018333' alone would give 18.333. The full 18.333333 must come back, or 30,000
  // grams would be billed at a slightly lower sum.
  expect(line && boughtOn(line, 3)).toEqual({ qty: 30_000, unitCost: 18.333333 })
})

it('keeps the numbers and the day that were read off the goods when their product is corrected', () => {
  const serials = [{ key: 'one', serial: 'SN1', serial2: '', note: '' }]
  const typed = aFormLine({ qty: '1', cost: '9', serials, expiresAt: '2030-01-01' })
  // Each pick brings a quantity of 4, which shows whether the result follows the pick or the one
  // serial number on the line.
  const pickedAs = (pick: Partial<ProductPick>) =>
    withPicks([typed], 'line', [{ name: 'شاي', qty: 4, ...pick }], dinars)[0]
  const phone = aProduct({ id: 'phone', serialized: true })
  const kept = { expiresAt: '2030-01-01', cost: '9' }
  // The quantity stays at 1, for the one number that was read, although the pick says 4.
  expect(pickedAs({ product: phone })).toMatchObject({ ...kept, productId: 'phone', serials, qty: '1' })
  expect(pickedAs({ toCatalogue: true })).toMatchObject({ ...kept, serials, qty: '1' })

  // Goods without numbers would hide them, and with them the reason why the quantity can't be typed.
  const cover = pickedAs({ product: tea })
  // Tea has no serial numbers, so the quantity comes from the pick. The day and the typed cost of
  // 9 stay.
  expect(cover).toMatchObject({ ...kept, productId: 'tea', qty: '4' })
  expect(cover).not.toHaveProperty('serials')
})

it('keeps nothing of a line in whose place several goods are chosen', () => {
  const typed = aFormLine({ expiresAt: '2030-01-01', batchCode: 'A7', salePrice: '3' })
  const picks = [tea, rice].map((product) => ({ name: product.name, product, qty: 1 }))
  const [first] = withPicks([typed], 'line', picks, dinars)
  // Compared in full, so that a day, a batch code or a sale price left over from the old line
  // would fail here.
  expect(first).toEqual({ key: 'line', name: 'شاي', productId: 'tea', unitSince: '', qty: '1', cost: '' })
})

it('lets the quantity go on with the numbers once their product is corrected', () => {
  const serials = ['SN1', 'SN2', 'SN3'].map((serial) => ({ key: serial, serial, serial2: '', note: '' }))
  // The line starts at a quantity of 1 and gets three numbers before its product is corrected.
  const typed = withSerials(aFormLine({ qty: '1' }), serials, 0, 3)
  const phone = aProduct({ id: 'phone', serialized: true })
  const [line = typed] = withPicks([typed], typed.key, [{ name: phone.name, product: phone, qty: 1 }], dinars)
  // Taking one number away leaves two, and the quantity must follow to 2. Had the correction cut
  // the tie between them, it would stay where it was.
  expect(withSerials(line, serials.slice(1), 0, 3)).toMatchObject({ productId: 'phone', qty: '2' })
})

it('adds one scan after another, pieces and packs apart, and none to a line of an older unit', () => {
  // Tells withScanned which lines must not be added to. Here that is decided by the key alone.
  const isOlder = ({ key }: PurchaseFormLine) => key === 'older'
  const blank = blankLine()
  // The first scan fills the blank line and keeps its key, and the second raises it to 2. The scan
  // of three boxes then opens a line of its own at 18, which is 12 pieces at 1.5.
  const once = withScanned([blank], { product: rice, qty: 1 }, dinars, isOlder)
  const twice = withScanned(once, { product: rice, qty: 1 }, dinars, isOlder)
  const packed = withScanned(twice, { product: rice, pack: box, qty: 3 }, dinars, isOlder)
  expect(packed).toMatchObject([
    { key: blank.key, qty: '2', cost: '1.5' },
    { qty: '3', cost: '18', pack: { unit: 'علبة', per: 12 } },
  ])
  // The older line keeps its 5, and the scan begins a new line with 1.
  const older = aFormLine({ key: 'older', productId: rice.id, qty: '5' })
  expect(withScanned([older], { product: rice, qty: 1 }, dinars, isOlder)).toMatchObject([
    older,
    { qty: '1' },
  ])
})

it('leaves the quantity and the cost that were typed before the goods were chosen or scanned', () => {
  const typed = { ...blankLine(), key: 'open', qty: '12', cost: '1.75' }
  // The catalogue's 1.5 is noted in auto while the typed 1.75 stays as the cost. The pick's
  // quantity of 1 does not replace the 12.
  const kept = [{ key: 'open', productId: rice.id, qty: '12', cost: '1.75', auto: '1.5' }]
  const pick = { name: rice.name, product: rice, qty: 1 }
  expect(withPicks([typed], 'open', [pick], dinars)).toMatchObject(kept)
  expect(withScanned([typed], pick, dinars, () => false)).toMatchObject(kept)
})

describe('of goods that were last bought by the carton', () => {
  const carton = { unit: 'كرتونة', per: 24 }
  // 24 pieces at 3.125 make a carton of 75 dinars, the figure that the cases below expect.
  const tuna = aProduct({ id: 'tuna', name: 'تونة', packs: [carton], costPrice: 3_125 })
  const oil = aProduct({ id: 'oil', name: 'زيت', packs: [carton], costPrice: 2_000 })
  const pick = { name: tuna.name, product: tuna, qty: 1 }
  // Puts tuna in the place of the given line, as picking it from the catalogue would.
  const landedOn = (line: PurchaseFormLine) => withPicks([line], line.key, [pick], dinars)
  const scanned = (lines: readonly PurchaseFormLine[], product = tuna) =>
    withScanned(lines, { product, qty: 1 }, dinars, () => false)

  beforeEach(async () => {
    // Two cartons of 24, stored as 48 pieces with the cost of one piece. This is the purchase from
    // which the carton is offered again. Oil was not bought here.
    const items = [
      aPurchaseItem({ productId: tuna.id, qty: 48, unitCost: 3_125, packUnit: 'كرتونة', packQty: 2 }),
    ]
    await openTestBusiness({ catalog: [tuna, oil], purchases: [aPurchase({ items })] })
  })

  it('begins with a carton at the price that is offered, whether they are picked or scanned', () => {
    // The cost equals auto, so it counts as filled in and may be replaced later.
    const begun = { pack: carton, qty: '1', cost: '75', auto: '75' }
    // The catalogue's 3_200 would make 76_800 a carton. The offer is 75_000, the price that was
    // last billed.
    expect(offeredAsBilled(undefined).priceOf({ ...tuna, costPrice: 3_200 })).toBe(75_000)
    expect(landedOn(blankLine())).toMatchObject([begun])
    expect(scanned([blankLine()])).toMatchObject([begun])
  })

  // Goods that were only named have no unit of their own, and their cost tells which is meant: 80
  // lies near the carton's 75, and 3.2 near the piece's 3.125. A unit chosen with another product
  // stays if tuna has it too. In the wrong pick the cost equals auto, so nothing was typed and the
  // line starts anew. Tuna has no boxes, so there the line falls back to one piece.
  it.each([
    { on: 'goods that were only named', line: { productId: undefined }, pack: carton, qty: '2', cost: '80' },
    {
      on: 'goods that were named and priced by the piece',
      line: { productId: undefined, cost: '3.2' },
      pack: undefined,
      qty: '2',
      cost: '3.2',
    },
    { on: 'pieces of another product', line: { productId: 'oil' }, pack: undefined, qty: '2', cost: '80' },
    {
      on: 'cartons of another product',
      line: { productId: 'oil', pack: carton },
      pack: carton,
      qty: '2',
      cost: '80',
    },
    {
      on: 'a wrong pick',
      line: { productId: 'oil', qty: '1', auto: '80' },
      pack: carton,
      qty: '1',
      cost: '75',
    },
    {
      on: 'boxes, which they have not',
      line: { productId: undefined, pack: box },
      pack: undefined,
      qty: '1',
      cost: '3.125',
    },
  ])('keeps what was typed, if its unit fits: $on', ({ line, pack, qty, cost }) => {
    // The row comes last, so that it can replace the quantity and the cost set here.
    const [landed] = landedOn(aFormLine({ qty: '2', cost: '80', ...line }))
    expect(landed).toMatchObject({ productId: 'tuna', qty, cost })
    // Compared by itself, so that the whole pack, or none at all, is asked for.
    expect(landed?.pack).toEqual(pack)
  })

  it('adds a code without a pack to the unit that was chosen, and takes it for a piece where cartons have their own', () => {
    const pieces = aFormLine({ productId: tuna.id })
    const cartons = aFormLine({ key: 'cartons', productId: tuna.id, pack: carton })
    // A carton would be offered for a blank line, yet the scan joins the line of pieces that is
    // already there.
    expect(scanned([pieces])).toEqual([{ ...pieces, qty: '2' }])
    expect(scanned([pieces, cartons])).toEqual([{ ...pieces, qty: '2' }, cartons])
    // Once the carton has a barcode of its own, a scan that names no pack must be a single piece.
    // It leaves the line of cartons alone and opens another at 3.125.
    const coded = { ...tuna, packs: [{ ...carton, barcode: '77' }] }
    expect(scanned([cartons], coded)).toMatchObject([cartons, { qty: '1', cost: '3.125' }])
  })
})

it('takes the dinar costs back when the bill turns out to be in lira, and leaves what was typed', () => {
  // The first cost equals auto and was filled in. The second differs from it and was typed.
  const lines = [aFormLine({ cost: '1.5', auto: '1.5' }), aFormLine({ key: 'typed', cost: '7', auto: '1.5' })]
  const changed = withCurrency(aForm({ lines }), 'TRY', () => rice)
  expect(changed.lines.map(({ cost }) => cost)).toEqual(['', '7'])
  // Back in dinars, the first line gets its 1.5 again from the product that is looked up. The
  // typed 7 stays through both changes.
  expect(withCurrency(changed, 'LYD', () => rice).lines.map(({ cost }) => cost)).toEqual(['1.5', '7'])
})

it('takes no rate over from another currency', () => {
  // The stored bill is in lira too, so there is a rate to come back to.
  const inLira = aForm({ currency: 'TRY', rate: '0.17', saved: aPurchase({ currency: 'TRY', rate: 0.17 }) })
  const inDollars = withCurrency(inLira, 'USD', () => undefined)
  expect(inDollars.rate).toBe('')
  // The 6.5 was typed for dollars and is dropped. The stored bill is in lira, so its 0.17 returns.
  expect(withCurrency({ ...inDollars, rate: '6.5' }, 'TRY', () => undefined).rate).toBe('0.17')
})

describe('the currency of a bill, once its supplier is chosen', () => {
  const [izmir, tripoli] = [
    { id: 'izmir', name: 'شركة إزمير' },
    { id: 'tripoli', name: 'شركة طرابلس' },
  ]
  // Gives each supplier's usual currency: lira for the first, dinars for anyone else.
  const currencyOf = (id: string) => (id === izmir.id ? 'TRY' : 'LYD')
  const inLira = { currency: 'TRY', rate: '0.17' }
  // A cost of '1.5' equals auto and counts as filled in, while '7' counts as typed by hand.
  const costing = (cost: string) => ({ lines: [aFormLine({ cost, auto: '1.5' })] })
  // The supplier's currency is taken over only while nothing speaks against it. A typed cost, a
  // stored bill or a currency that was chosen by hand keeps the bill as it is. A currency counts
  // as chosen by hand when it is not the one the bill's present supplier would give. Lira that
  // came with the first supplier leaves again with him, whether another follows or nobody does.
  it.each([
    { bill: 'a new one', form: {}, chosen: izmir, currency: 'TRY' },
    { bill: 'one with a typed cost', form: costing('7'), chosen: izmir, currency: 'LYD' },
    { bill: 'one in lira by hand', form: inLira, chosen: tripoli, currency: 'TRY' },
    { bill: 'one in dinars by hand', form: { supplier: izmir }, chosen: izmir, currency: 'LYD' },
    { bill: 'one of another', form: { ...inLira, supplier: izmir }, chosen: tripoli, currency: 'LYD' },
    { bill: 'one of nobody any more', form: { ...inLira, supplier: izmir }, currency: 'LYD' },
    { bill: 'a stored one', form: { saved: aPurchase() }, chosen: izmir, currency: 'LYD' },
  ])('of $bill is $currency', ({ form, chosen, currency }) => {
    // The row is spread last, so its own lines, if it has any, replace those with the filled-in
    // cost.
    const bill = aForm({ ...costing('1.5'), ...form })
    expect(withSupplier(bill, chosen, currencyOf, () => rice)).toMatchObject({ currency })
  })
})
