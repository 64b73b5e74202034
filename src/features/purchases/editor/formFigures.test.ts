/*
 * Checks the arithmetic of a typed bill from both ends: text typed on a form goes through
 * `formFigures` to stored figures, and a stored purchase goes through `formOf` into a form and
 * must come out with the same figures. Typed text is in whole units of a currency and figures are
 * in thousandths, so '1000' becomes 1_000_000. The later cases leave the bill as a whole and
 * follow one line, as `boughtIn` changes its pack and `withSerials` counts its numbered pieces.
 * Each case builds its own form, so their order does not matter.
 */
import { DEFAULT_SETTINGS } from '@/core/settings/settings'
import { aPurchase, aPurchaseItem, aSerialUnit } from '@/core/stock/testing/fixtures'
import { formFigures, withPaidInFull } from './formFigures'
import { registeredOn, withSerials } from './numberedLines'
import { billDecimals, formOf } from './purchaseForm'
import { blankLine, boughtIn, boughtOn, formLineOf } from './purchaseLine'
import { aForm, aFormLine } from './testing/fixtures'

const supplier = { id: 'supplier', name: 'شركة إزمير' }
const inLira = { currency: 'TRY', rate: '0.165' }

// In lira the goods are 10 × 360 + 2 × 5000 = 13,600, which at 0.165 is 2,244 dinars. Freight adds
// 1000 × 0.165 = 165 and customs 116, already in dinars, so the extras are 281 and the total
// 2,525. The line with a quantity of 0 drops out although it has a cost, and so does the blank
// one.
it('costs only the lines that are stored, with the freight and customs on top', () => {
  const lines = [
    aFormLine({ key: 'boxes', qty: '10', cost: '360', pack: { unit: 'علبة', per: 12 } }),
    aFormLine({ key: 'phones', productId: 'phone', qty: '2', cost: '5000' }),
    aFormLine({ key: 'none', qty: '0', cost: '9' }),
    blankLine(),
  ]
  // A label of spaces gets the general word for expenses, while an extra without an amount is left
  // out even though it has a label.
  const extras = [
    { key: 'freight', label: 'شحن', amount: '1000', inHome: false },
    { key: 'customs', label: ' ', amount: '116', inHome: true },
    { key: 'empty', label: 'جمارك', amount: '', inHome: true },
  ]
  const { items, ...figures } = formFigures(aForm({ ...inLira, supplier, lines, extras }))
  expect(figures).toMatchObject({
    owedForeign: 13_600_000,
    goodsTotal: 2_244_000,
    extrasTotal: 281_000,
    total: 2_525_000,
    extras: [
      { label: 'شحن', amount: 1_000_000, rate: 0.165 },
      { label: 'مصاريف', amount: 116_000, rate: 1 },
    ],
  })
  // Extras are shared by value, so each cost grows by 2,525 / 2,244. A piece from a box costs 360
  // / 12 = 30 lira, or 4.95 dinars, and lands at 5.56985; a phone goes from 825 to 928.309.
  expect(items).toMatchObject([
    { qty: 120, unitCost: 30_000, packUnit: 'علبة', packQty: 10, landedUnitCost: 5_569.85 },
    { qty: 2, unitCost: 5_000_000, landedUnitCost: 928_309 },
  ])
})

describe('what was paid', () => {
  // 1000 lira at 0.165 makes 165 dinars owed, from which each case below takes what was paid.
  const bill = { ...inLira, lines: [aFormLine({ cost: '1000' })] }
  const inFull = { paid: 165_000, paidForeign: 1_000_000, owed: 0 }

  // Without a supplier there is no account to owe on, so nothing typed as paid is needed. 400 lira
  // are worth 66 dinars and leave 99 owed. 200 dinars exceed the 165, so `owed` falls below 0 and
  // no foreign amount is kept.
  it.each([
    { how: 'without a supplier', fields: {}, figures: inFull },
    { how: 'in full', fields: { supplier, paidInFull: true }, figures: inFull },
    { how: 'not yet', fields: { supplier }, figures: { paid: 0, paidForeign: 0, owed: 165_000 } },
    {
      how: 'in lira',
      fields: { supplier, paid: '400' },
      figures: { paid: 66_000, paidForeign: 400_000, owed: 99_000 },
    },
    {
      how: 'in dinars',
      fields: { supplier, paid: '200', paidInHome: true },
      figures: { paid: 200_000, paidForeign: undefined, owed: -35_000 },
    },
  ])('$how', ({ fields, figures }) => {
    expect(formFigures(aForm({ ...bill, ...fields }))).toMatchObject(figures)
  })

  it('has no foreign side on a bill in dinars', () => {
    expect(formFigures(aForm())).toMatchObject({ paid: 1_000, paidForeign: undefined })
  })
})

// These prices have more decimals than a bill usually shows, and 800 of them make any early
// rounding visible: 800 × 1.125 is exactly 900. The carton's price does not divide evenly by 12,
// so the cost of a piece must keep its fraction for 800 × 12.0625 to come to 9,650.
it.each([
  { cost: '1.125', bill: 'in dollars', fields: { currency: 'USD', rate: '6.5' }, goods: 900_000 },
  { cost: '12.375', bill: 'in lira', fields: inLira, goods: 9_900_000 },
  { cost: '1.75', bill: 'in whole dinars', fields: { homeDecimals: 0 }, goods: 1_400_000 },
  {
    cost: '12.0625',
    bill: 'of cartons',
    fields: { homeDecimals: 2 },
    pack: { unit: 'كرتونة', per: 12 },
    goods: 9_650_000,
  },
])(
  'counts a price of $cost as it was typed on a bill $bill, and shows it again',
  ({ cost, pack, ...bill }) => {
    const form = aForm({ ...bill.fields, lines: [aFormLine({ qty: '800', cost, pack })] })
    const { items, owedForeign } = formFigures(form)
    // `owedForeign` is the sum of the lines in the bill's own currency, so it can be compared on
    // bills in dinars too.
    expect(owedForeign).toBe(bill.goods)
    const decimals = billDecimals(form)
    expect(items.map((item) => formLineOf(item, decimals))).toMatchObject([{ qty: '800', cost }])
  },
)

it.each([
  { bill: 'in dinars, of packs whose piece costs a fraction', fields: {} },
  {
    bill: 'in lira, paid in dinars',
    fields: { currency: 'TRY', rate: 0.165, goodsTotal: 1_650, owedForeign: 10_000, paid: 500 },
  },
  {
    bill: 'in lira, all paid in dinars',
    fields: { currency: 'TRY', rate: 0.165, goodsTotal: 1_650, owedForeign: 10_000, paid: 1_650 },
  },
  {
    bill: 'in lira, paid in lira',
    fields: {
      currency: 'TRY',
      rate: 0.165,
      goodsTotal: 1_650,
      owedForeign: 10_000,
      paid: 825,
      paidForeign: 5_000,
    },
  },
])('is saved as it was opened, $bill', ({ fields }) => {
  // Three pieces for 10 dinars cost 3.333… each, which no typed text can hold exactly. The form
  // shows one pack at '10', and the stored fraction must still come back unrounded, together with
  // `mergedFrom`, which the form does not show.
  const bought = { qty: 3, unitCost: 10_000 / 3, packQty: 1, mergedFrom: 'twin' }
  const items = [aPurchaseItem({ ...bought, packUnit: 'علبة' })]
  const extras = [{ label: 'شحن', amount: 300, rate: 1 }]
  const saved = aPurchase({ items, extras, extrasTotal: 300, ...fields })
  const form = formOf(saved, DEFAULT_SETTINGS)
  expect(form.lines).toMatchObject([{ qty: '1', cost: '10', pack: { per: 3 } }])
  const { goodsTotal, total, paid, paidForeign, owedForeign } = saved
  expect(formFigures(form)).toMatchObject({ extras, goodsTotal, total, paid, paidForeign, owedForeign })
  expect(formFigures(form).items[0]).toMatchObject(bought)
})

it.each([
  { bill: 'in dinars', fields: {}, paid: 10_000, owed: 5_000 },
  {
    bill: 'in lira',
    fields: { currency: 'TRY', rate: 0.165, goodsTotal: 1_650, owedForeign: 10_000, paidForeign: 10_000 },
    paid: 1_650,
    owed: 825,
  },
])('pays the rest of a bill $bill that was paid, unless it is said to be owed', ({ fields, paid, owed }) => {
  const items = [aPurchaseItem({ qty: 1, unitCost: 10_000 })]
  const form = formOf(aPurchase({ items, goodsTotal: 10_000, paid, ...fields }), DEFAULT_SETTINGS)
  expect(formFigures(form)).toMatchObject({ paid, owed: 0 })
  // The added line raises the goods from 10 to 15. As the bill still counts as paid in full, the
  // payment rises with it; in lira the same 5 adds 0.825 dinars.
  const forgotten = { ...form, lines: [...form.lines, aFormLine({ cost: '5' })] }
  expect(formFigures(forgotten)).toMatchObject({ paid: paid + owed, owed: 0 })
  // Only the added part becomes owed. `withPaidInFull` puts '0' for the payment only where the
  // bill would otherwise come out even, and here 5 are still open.
  expect(formFigures(withPaidInFull(forgotten, false))).toMatchObject({ paid, owed })
})

it('keeps the decimals of a bill that was written with more than are shown by now', () => {
  const items = [aPurchaseItem({ qty: 10, unitCost: 250 })]
  const extras = [{ label: 'شحن', amount: 7_125, rate: 1 }]
  const saved = aPurchase({ items, goodsTotal: 2_500, extras, extrasTotal: 7_125, total: 9_625 })
  const form = formOf(saved, { ...DEFAULT_SETTINGS, decimals: 0 })
  // Nothing has changed, so the stored figures are taken over whole, although the shop now shows
  // no decimals.
  expect(formFigures(form)).toMatchObject({ goodsTotal: 2_500, extras, total: 9_625 })
  const forgotten = { ...form, lines: [...form.lines, aFormLine({ cost: '4' })] }
  // With another line the figures are worked out anew: 2.5 + 4 = 6.5, and 7.125 on top makes
  // 13.625. Rounding to whole dinars would change the goods and freight that were already stored.
  expect(formFigures(forgotten)).toMatchObject({ goodsTotal: 6_500, extras, total: 13_625 })
})

it('turns the cost of a piece into that of a pack and back, but not a 0, nor a typed cost into a known one', () => {
  const box = { unit: 'علبة', per: 12 }
  const typed = aFormLine({ cost: '1.5', auto: '2' })
  const boxed = boughtIn(typed, box, 3)
  // 12 × 1.5 is 18. `auto` stays at '2', so the cost still differs from it and counts as typed;
  // below, where both were equal, both become '24' and the cost still counts as filled in.
  expect(boxed).toMatchObject({ cost: '18', auto: '2' })
  expect(boughtIn(boxed, undefined, 3)).toMatchObject({ cost: '1.5', pack: undefined })
  expect(boughtIn(aFormLine({ cost: '2', auto: '2' }), box, 3)).toMatchObject({ cost: '24', auto: '24' })
  expect(boughtIn(aFormLine({ cost: '0' }), box, 3).cost).toBe('0')
  const boxOfTen = aFormLine({ cost: '10', pack: box })
  const piece = boughtIn(boxOfTen, undefined, 3)
  expect(piece.cost).toBe('0.833333')
  // 0.833333 × 12 would be 9.999996, yet the pack must cost 10 again.
  expect(boughtIn(piece, box, 3).cost).toBe('10')
  const sackOfSalt = aFormLine({ cost: '10', pack: { unit: 'شوال', per: 25_000 } })
  // 10 dinars over 25,000 grams is 0.0004 each, or 0.4 of a thousandth, so a unit cost may lie
  // below the smallest amount of money.
  expect(boughtOn(boughtIn(sackOfSalt, undefined, 3), 3).unitCost).toBe(0.4)
})

it('keeps a cost that was typed of the pack, also after a wrong one, and gives each piece its own again', () => {
  const [pair, dozen, carton] = [2, 12, 24].map((per) => ({ unit: `${per}`, per }))
  // The last argument is the known cost in the pack chosen: 1.5 dinars a piece, so 18 for a dozen
  // and 36 for a carton.
  const costIn = (cost: string, packs: (typeof pair)[]) =>
    packs.reduce(
      (line, pack) => boughtIn(line, pack, 3, 1_500 * (pack?.per ?? 1)),
      aFormLine({ cost, auto: '1.5' }),
    ).cost
  // 19 is close to a dozen's 18 and far from a piece's 1.5, so it is kept as the price of a pack
  // and not multiplied, even after passing through the wrong carton.
  expect(costIn('19', [carton, dozen])).toBe('19')
  expect(costIn('1', [pair, undefined])).toBe('1')
})

it('keeps what was paid for a pack whose size is put right, and so corrects the quantity and the cost', () => {
  const items = [aPurchaseItem({ qty: 80, unitCost: 10_000, packUnit: 'طن', packQty: 2 })]
  const [line] = formOf(aPurchase({ items }), DEFAULT_SETTINGS).lines
  if (!line) throw new Error('no line')
  // 80 pieces in 2 packs make 40 to a pack, at 400 dinars. With 20 to a pack there are 40 pieces
  // at 20 dinars, and the bill still comes to 800.
  const corrected = boughtIn(line, { unit: 'طن', per: 20 }, 3)
  expect(corrected).toMatchObject({ qty: '2', cost: '400' })
  expect(boughtOn(corrected, 3)).toEqual({ qty: 40, unitCost: 20_000 })
})

describe('a line of numbered devices', () => {
  const entry = (serial: string) => ({ key: serial, serial, serial2: '', note: '' })

  it('counts its numbers once each piece has one, and until then what was typed, in single pieces', () => {
    const line = aFormLine({ qty: '1', cost: '50', pack: { unit: 'كرتونة', per: 5 } })
    expect(withSerials(line, [entry('')], 0, 3)).toMatchObject({ qty: '1', pack: { per: 5 } })
    // One carton of 5 at 50 becomes 5 pieces at 10. The empty entry does not count, and two
    // numbers with the 2 registered ones make 4, short of 5, so the typed quantity holds.
    const some = withSerials(line, [entry('1'), entry('2'), entry('')], 2, 3)
    expect(some).toMatchObject({ qty: '5', cost: '10', pack: undefined, isByNumbers: false })
    // 4 entries and 2 registered make 6, more than the 5 bought, and from here the quantity
    // follows the numbers, also down to 1 + 2 = 3.
    const more = withSerials(some, ['1', '2', '3', '4'].map(entry), 2, 3)
    expect(more).toMatchObject({ qty: '6', isByNumbers: true })
    expect(withSerials(more, [entry('1')], 2, 3).qty).toBe('3')
  })

  it('stays as it was bought when a number is taken away again', () => {
    const numbered = withSerials(aFormLine({ qty: '3' }), ['1', '2', '3'].map(entry), 0, 3)
    // The numbers only came up to the typed 3 and never changed it, so taking one away leaves a
    // piece without a number, not a smaller purchase.
    expect(withSerials(numbered, ['2', '3'].map(entry), 0, 3).qty).toBe('3')
  })

  it('has the registered ones that it names, and shares the others out with the lines of its product', () => {
    const line = (key: string, qty: number, unitIds?: string[]) =>
      aFormLine({ key, productId: 'phone', saved: aPurchaseItem({ productId: 'phone', qty, unitIds }) })
    // The second line names unit '0' and one that no longer exists. The first takes two of the
    // unnamed units for its quantity of 2, and the second gets all that remain, four in total for
    // a quantity of 3, so no unit is left out.
    const lines = [line('first', 2), aFormLine(), line('second', 3, ['0', 'deleted'])]
    const units = Array.from({ length: 6 }, (_, at) => aSerialUnit({ id: `${at}`, productId: 'phone' }))
    const shared = lines.map((each) => registeredOn(each, lines, units).map(({ id }) => id))
    expect(shared).toEqual([['1', '2'], [], ['0', '3', '4', '5']])
  })
})
