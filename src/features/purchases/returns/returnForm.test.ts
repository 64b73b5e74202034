/*
 * Tests how a return gets its prices, quantities and refusals, without a store. Each case builds a
 * shelf, which is a product with its live batches and, where needed, bills, devices and earlier
 * returns, and passes it to the line and form helpers. Lines hold text as it is typed, while items
 * hold base units and amounts in thousandths, so many cases check both sides of that step. A
 * recurring rule is that a proposed price follows its source and a typed one stays.
 */
import type { Purchase } from '@/core/purchases/purchase'
import {
  aBatch,
  aProduct,
  aPurchase,
  aPurchaseItem,
  aPurchaseReturn,
  aSerialUnit,
  aStockMove,
} from '@/core/stock/testing/fixtures'
import { itemsOf, newReturn, refilled, returnProblem, totalOf } from './returnForm'
import {
  countedIn,
  fromBatch,
  itemsOfLine,
  otherBilledText,
  pickedLine,
  type ReturnFormLine,
  recosted,
  type Shelf,
  withDevices,
} from './returnLine'

const carton = { unit: 'كرتونة', per: 12 }
const product = aProduct({ stock: 10, costPrice: 2_000, packs: [carton] })
const june = aBatch({ id: 'june', unitCost: 1_500 })
const may = aBatch({ id: 'may', unitCost: 1_800 })
/**
 * Ten in stock and four of them in a batch, so six are loose.
 */
const shelf: Shelf = { product, live: [{ batch: may, left: 4 }] }
/**
 * Four and six make up the whole stock of ten, so nothing is loose here.
 */
const allInBatches: Shelf = {
  product,
  live: [
    { batch: may, left: 4 },
    { batch: june, left: 6 },
  ],
}

/**
 * One piece, no devices, three decimals: a cost of 2,000 reads 2.
 */
const pick = (from: Shelf) => pickedLine({ shelf: from, qty: 1, hasDevices: false }, 3)

// The loose pieces carry the product's own cost of 2 and the batch its cost of 1.8. That auto
// equals cost marks the price as proposed.
it.each([
  { from: shelf, line: { batchId: '', cost: '2', auto: '2' } },
  { from: allInBatches, line: { batchId: 'may', cost: '1.8', auto: '1.8' } },
])('takes loose stock first, then the batch that expires first', ({ from, line }) => {
  expect(pick(from)).toMatchObject({ ...line, qty: '1' })
})

it('follows the batch and the unit with its price, until one is typed', () => {
  const picked = pick(allInBatches)
  expect(fromBatch(picked, 'june', allInBatches, 3).cost).toBe('1.5')
  // Twelve times 1.8. Both fields move, so the price still counts as proposed.
  expect(countedIn(picked, carton, allInBatches, 3)).toMatchObject({ cost: '21.6', auto: '21.6' })

  // Only cost differs from auto, which is what makes the price a typed one. A new batch then
  // changes auto to 1.5 and leaves the 1.7.
  const typed = { ...picked, cost: '1.7' }
  expect(fromBatch(typed, 'june', allInBatches, 3)).toMatchObject({ cost: '1.7', auto: '1.5' })
  // A typed price is kept in meaning, not in figures: 1.7 a piece is 20.4 a carton, and 1.7 again
  // on the way back.
  const inCartons = countedIn(typed, carton, allInBatches, 3)
  expect(inCartons.cost).toBe('20.4')
  expect(countedIn(inCartons, undefined, allInBatches, 3).cost).toBe('1.7')
  expect(countedIn({ ...picked, cost: '0' }, carton, allInBatches, 3).cost).toBe('0')
  // What a carton costs, typed before it was chosen.
  expect(countedIn({ ...picked, cost: '22' }, carton, allInBatches, 3).cost).toBe('22')
})

it('sends grams back at what they cost', () => {
  const line = pick({ product: aProduct({ costPrice: 18.5 }), live: [] })
  // The price of a gram needs more than the three decimals of the currency. Rounded to them it
  // would be 0.019, and the item could not come out at 18.5 again.
  expect(line.cost).toBe('0.0185')
  expect(itemsOfLine(line, shelf, 3)).toMatchObject([{ unitCost: 18.5 }])
})

it('sends goods back at what their bill says, whatever they cost by now', () => {
  // The bill says 5,000 in its own currency, which at a rate of 0.2 is 1,000. The landed cost of
  // 1,800 includes extras and must not be used, nor the product's present cost of 2,000.
  const items = [aPurchaseItem({ productId: 'product', unitCost: 5_000, landedUnitCost: 1_800 })]
  const bill = aPurchase({ id: 'bill', currency: 'TRY', rate: 0.2, items, extrasTotal: 8_000 })
  const live = [{ batch: { ...may, purchaseId: 'bill' }, left: 10 }]
  // Once through the batch that names its bill, and once without batches, from the bills alone.
  expect(pick({ product, live, purchases: [bill] }).cost).toBe('1')
  expect(pick({ product, live: [], purchases: [bill] }).cost).toBe('1')
  // Its cartons are counted as cans since.
  const at = '2024-06-01T08:00:00.000Z'
  // What was one unit on the bill counts as ten now, so the price of 1 is divided by ten.
  const stockMoves = [aStockMove({ recount: { at, seen: {}, units: 10, isNamed: true }, createdAt: at })]
  expect(pick({ product, live, purchases: [bill], stockMoves }).cost).toBe('0.1')
})

it('knows what this supplier billed last, though another has billed the goods since', () => {
  const billAt = (unitCost: number, of: Partial<Purchase>) =>
    aPurchase({ items: [aPurchaseItem({ productId: 'product', qty: 12, unitCost })], ...of })
  // The bill of the other supplier is the newest. Without a look at supplierId, the line would
  // open at 3.5.
  const purchases = [
    billAt(1_700, { id: 'older', supplierId: 'his', date: '2024-03-01' }),
    billAt(1_900, { id: 'last', supplierId: 'his', date: '2024-04-01' }),
    billAt(3_500, { id: 'other', supplierId: 'another', date: '2024-05-01', extrasTotal: 100 }),
  ]
  const his = { product, live: [], purchases, supplierId: 'his' }
  const line = pick(his)
  expect(line.cost).toBe('1.9')
  // Nothing is offered when the line already says what the bill does. After another price is
  // typed, the billed one is offered in the unit of the line: 1.9 a piece or 22.8 a carton.
  expect(otherBilledText(line, his, 3)).toBeUndefined()
  const typed = { ...line, cost: '2' }
  expect(otherBilledText(typed, his, 3)).toBe('1.9')
  expect(otherBilledText(countedIn(typed, carton, his, 3), his, 3)).toBe('22.8')
  expect(pick({ ...his, supplierId: 'another' }).cost).toBe('3.5')
})

it('sends a whole box back at what a box was billed for, though dearer single pieces came after it', () => {
  const box = { unit: 'صندوق', per: 20 }
  // Three boxes of twenty at 3 a piece, then single pieces at 3.5 and at 3.
  const items = [
    aPurchaseItem({ qty: 60, unitCost: 3_000, packUnit: box.unit, packQty: 3 }),
    aPurchaseItem({ qty: 5, unitCost: 3_500 }),
    aPurchaseItem({ qty: 1, unitCost: 3_000 }),
  ]
  const purchases = [aPurchase({ items, supplierId: 'his' })]
  const from = { product: { ...product, packs: [box] }, live: [], purchases, supplierId: 'his' }
  const line = countedIn(pick(from), box, from, 3)
  // A single piece takes the dearer line, while a box prefers the line that was bought in boxes
  // and costs 60. Priced by the single pieces it would have been 70.
  expect([pick(from).cost, line.cost]).toEqual(['3.5', '60'])
  expect(itemsOfLine(line, from, 3)).toMatchObject([{ qty: 20, unitCost: 3_000, told: { line: 0 } }])
})

// Covers how a quantity is spread over several bills, within a line, between lines and across
// returns.
it('sends no more back at the price of a bill than that has brought and did not get back', () => {
  const billAt = (id: string, qty: number, unitCost: number) =>
    aPurchase({
      id,
      supplierId: 'his',
      date: `2024-0${id}-01`,
      currency: 'USD',
      rate: 5,
      items: [aPurchaseItem({ qty, unitCost })],
    })
  // At a rate of 5 the earlier bill asks 20 a piece for a hundred and the latest 25 a piece for
  // ten.
  const from = {
    product,
    live: [],
    purchases: [billAt('3', 100, 4_000), billAt('4', 10, 5_000)],
    supplierId: 'his',
  }
  const sentBack = (qty: number, shelf: Shelf) => {
    const line = pickedLine({ shelf, qty, hasDevices: false }, 3)
    return { cost: line.cost, items: itemsOfLine(line, shelf, 3) }
  }
  const ofLatest = { unitCost: 25_000, told: { purchaseId: '4', unitCost: 5_000 } }
  const ofFirst = { unitCost: 20_000, told: { purchaseId: '3', unitCost: 4_000 } }
  expect(sentBack(10, from)).toMatchObject({ cost: '25', items: [{ qty: 10, ...ofLatest }] })
  // Fifty pieces are ten at 25 and forty at 20, together 1,050, hence 21 each. The line shows the
  // average, while the items keep both prices and tell which bill each comes from.
  const both = sentBack(50, from)
  expect(both).toMatchObject({
    cost: '21',
    items: [
      { qty: 10, ...ofLatest },
      { qty: 40, ...ofFirst },
    ],
  })
  // The first line uses eight of the ten on the latest bill, so the second gets two there and
  // forty from the earlier one. Picked separately, both lines had counted on all ten, which
  // refilling puts right.
  const lines = [8, 42].map((qty) => pickedLine({ shelf: from, qty, hasDevices: false }, 3))
  const form = { lines: refilled({ lines, decimals: 3 }, () => from), decimals: 3 }
  expect(itemsOf(form, () => from)).toMatchObject([
    { qty: 8, ...ofLatest },
    { qty: 2, ...ofLatest },
    { qty: 40, ...ofFirst },
  ])
  // The stored return has used up the latest bill, so the next ten pieces come from the earlier
  // one at 20.
  const purchaseReturns = [aPurchaseReturn({ items: [...both.items] })]
  expect(sentBack(10, { ...from, purchaseReturns })).toMatchObject({
    cost: '20',
    items: [{ qty: 10, ...ofFirst }],
  })
})

// 105 pieces are a hundred at 20 and five for free: 2,000 divided by 105 gives 19.048. With 110,
// five more at 20 make 2,100 and 19.091. The bill of June counts only from its own date. Before
// the first bill the price is still 20, not the product's cost of 2.
it.each([
  { qty: 10, date: '2024-05-31', cost: '20' },
  { qty: 105, date: '2024-05-31', cost: '19.048' },
  // Five have come without any bill.
  { qty: 110, date: '2024-05-31', cost: '19.091' },
  { qty: 10, date: '2024-06-30', cost: '30' },
  { qty: 10, date: '2024-04-30', cost: '20' },
])('sends $qty back on $date at $cost, and what was free last', ({ qty, date, cost }) => {
  const billOn = (day: string, pieces: number, unitCost: number) =>
    aPurchase({ id: day, date: day, items: [aPurchaseItem({ qty: pieces, unitCost })] })
  // The free pieces arrived after the hundred, so taking the latest bill first would price ten
  // pieces at 10. That ten cost 20 each shows that the free ones wait.
  const purchases = [
    billOn('2024-05-01', 100, 20_000),
    billOn('2024-05-02', 5, 0),
    billOn('2024-06-01', 10, 30_000),
  ]
  expect(pickedLine({ shelf: { product, live: [], purchases, date }, qty, hasDevices: false }, 3).cost).toBe(
    cost,
  )
})

it('sends each numbered device back at what the bill that brought it says', () => {
  const billAt = (id: string, date: string, unitCost: number) => {
    const items = [aPurchaseItem({ productId: 'product', unitCost })]
    return aPurchase({ id, date, items, currency: 'TRY', rate: 0.2 })
  }
  const from = {
    product,
    live: [],
    purchases: [billAt('first', '2024-03-01', 15_000), billAt('last', '2024-04-01', 20_000)],
    serialUnits: [
      aSerialUnit({ id: 'old', purchaseId: 'first' }),
      aSerialUnit({ id: 'new', purchaseId: 'last' }),
    ],
  }
  const [old, recent] = from.serialUnits
  const line = pickedLine({ shelf: from, qty: 1, hasDevices: true }, 3)
  const withUnits = (of: typeof line, units: typeof from.serialUnits) =>
    recosted(withDevices(of, units), from, 3)
  expect(withUnits(line, old ? [old] : [])).toMatchObject({ qty: '1', cost: '3' })
  // The line has a single price field, so two devices at 3 and 4 show 3.5.
  expect(withUnits(line, old && recent ? [old, recent] : [])).toMatchObject({ qty: '2', cost: '3.5' })
  // A price that was typed before the devices were chosen is not replaced by that of their bill.
  expect(withUnits({ ...line, cost: '2.5' }, old ? [old] : []).cost).toBe('2.5')
})

it('stores devices bill by bill, each at its own price, unless another was typed', () => {
  const units = ['first', 'second', 'third'].map((id) => aSerialUnit({ id, serial: id }))
  const [first, second, third] = units.map(({ id, serial }) => ({ id, serial }))
  const billAt = (id: string, rate: number) =>
    aPurchase({ id, currency: 'USD', rate, items: [aPurchaseItem({ unitCost: 100_000 })] })
  // The second device came on the dear bill at 700 and the other two on the cheap one at 500, so
  // the order of the devices is not that of the bills.
  const from = {
    product,
    live: [],
    purchases: [billAt('cheap', 5), billAt('dear', 7)],
    serialUnits: units.map((unit) => ({ ...unit, purchaseId: unit.id === 'second' ? 'dear' : 'cheap' })),
  }
  const picked = pickedLine({ shelf: from, qty: 1, hasDevices: true }, 3)
  const line = recosted(withDevices(picked, units), from, 3)
  const stored = (cost: string) => itemsOf({ lines: [{ ...line, cost }], decimals: 3 }, () => from)
  // 1,700 divided by three, rounded. Stored as it reads, the return would be a thousandth off.
  expect(line.cost).toBe('566.667')
  // An untouched price is stored as the prices behind it, one item for each bill. A typed 600
  // holds for all three devices, which then make a single item.
  expect(stored(line.cost)).toMatchObject([
    { qty: 2, unitCost: 500_000, units: [first, third] },
    { qty: 1, unitCost: 700_000, units: [second] },
  ])
  expect(stored('600')).toMatchObject([{ qty: 3, unitCost: 600_000, units: [first, second, third] }])
})

it('takes a typed price for typed, also where a bill had once told the same', () => {
  const supplierId = 'supplier'
  const billAt = (id: string, date: string, qty: number, unitCost: number) =>
    aPurchase({ id, date, supplierId, items: [aPurchaseItem({ qty, unitCost })] })
  // Two pieces at 10 on the last bill and ten at 8 on the first.
  const purchases = [billAt('last', '2024-04-01', 2, 10_000), billAt('first', '2024-03-01', 10, 8_000)]
  const from = { product, live: [], supplierId, purchases }
  const now = (line: ReturnFormLine) => refilled({ lines: [line], decimals: 3 }, () => from)[0] ?? line
  const line = pick(from)
  expect(line.cost).toBe('10')
  // Eight pieces would be proposed at 8.5, from two at 10 and six at 8, but the typed 9 stays.
  const typed = now({ ...line, cost: '9', qty: '8' })
  // 10 was proposed for the single piece at first. Typed now, it has to be told apart from that
  // proposal, or refilling would turn it into 8.5.
  expect(now({ ...typed, cost: '10' }).cost).toBe('10')
  // Twelve times 0.833 is 9.996, close to 10 but still a typed price, which refilling must not
  // round or replace.
  const ofPiece = countedIn({ ...line, cost: '0.833' }, carton, from, 3)
  expect(now(ofPiece).cost).toBe('9.996')
})

it('proposes nothing for what a supplier gave for free', () => {
  const supplierId = 'supplier'
  const purchases = [aPurchase({ supplierId, items: [aPurchaseItem({ qty: 2, unitCost: 0 })] })]
  // A billed price of zero is an answer. The product's own cost of 2 must not take its place.
  expect(pick({ product, live: [], supplierId, purchases }).cost).toBe('0')
})

it('sends packs in base units, and says beforehand what they come to', () => {
  const opening = { today: '2024-06-01', decimals: 3, shelf, hasDevices: false }
  const form = newReturn({ qty: '24' }, { ...opening, supplier: { id: 'supplier', name: 'مورّد' } })
  // The opening 24 pieces become two cartons, and the typed 24 is the price of one carton.
  const lines = form.lines.map((line) => ({ ...countedIn(line, carton, shelf, 3), cost: '24' }))
  const items = itemsOf({ ...form, lines }, () => shelf)
  // Two cartons are stored as 24 pieces at 2,000 each, with the pack kept beside them for display.
  expect(items).toEqual([
    { productId: 'product', name: 'أرز', qty: 24, unitCost: 2_000, packUnit: carton.unit, packQty: 2 },
  ])
  expect(totalOf(items, 3)).toBe(48_000)
  // Null means that nothing stands in the way of saving.
  expect(returnProblem(form, items)).toBeNull()
})

// Thirty pieces are two whole cartons of twelve and six left over, so 2 is proposed. Going back to
// pieces gives 30 again, not 24, so the first proposal is still known. A typed 3 stays 3 whatever
// the unit.
it('proposes as many whole packs once they are chosen, unless a count was typed', () => {
  const opening = { today: '2024-06-01', decimals: 3, supplier: undefined, shelf, hasDevices: false }
  const [line = pick(shelf)] = newReturn({ qty: '30' }, opening).lines
  const inCartons = countedIn(line, carton, shelf, 3)
  const anew = countedIn(inCartons, undefined, shelf, 3)
  const typed = countedIn({ ...line, qty: '3' }, carton, shelf, 3)
  expect([inCartons, anew, typed].map(({ qty }) => qty)).toEqual(['2', '30', '3'])
})

// 36 pieces fill three cartons, so the line begins in cartons. 30 do not come out even and stay
// pieces, so that none is lost. Without a quantity the line begins with one carton, and devices
// are not counted in packs even when 36 would fit.
it.each([
  { proposed: 'whole cartons', qty: '36', line: { pack: carton, qty: '3', cost: '24' } },
  { proposed: 'a part of one more', qty: '30', line: { pack: undefined, qty: '30', cost: '2' } },
  { proposed: 'nothing', qty: undefined, line: { pack: carton, qty: '1', cost: '24' } },
  { proposed: 'devices', qty: '36', hasDevices: true, line: { pack: undefined } },
])('begins in the pack in which the goods were bought: $proposed', ({ qty, hasDevices = false, line }) => {
  const items = [aPurchaseItem({ qty: 48, unitCost: 2_000, packUnit: carton.unit, packQty: 4 })]
  const from = { ...shelf, purchases: [aPurchase({ items })] }
  const opening = { today: '2024-06-01', decimals: 3, supplier: undefined, shelf: from, hasDevices }
  const [first] = newReturn({ qty }, opening).lines
  // A line without a pack may lack the key altogether. Spreading over an undefined pack lets the
  // comparison accept both forms.
  expect({ pack: undefined, ...first }).toMatchObject(line)
})

// Each case spoils one thing in an otherwise complete return. A cost of zero must not pass as a
// price: whoever gives goods back for nothing has to type the 0. The huge cost stands for a
// barcode scanned into the price field, and is refused for its size.
it.each([
  { why: 'no supplier', start: {}, sentence: 'اختر المورّد الذي تُرجَع إليه البضاعة.' },
  { why: 'no quantity', start: { qty: '0' }, sentence: 'أضف صنفًا واحدًا على الأقل بكمية.' },
  { why: 'no price', start: {}, costPrice: 0, sentence: 'اكتب سعر «أرز»، أو 0 إن كان يرجع بلا ثمن.' },
  {
    why: 'a barcode for a price',
    start: {},
    costPrice: 6_291_041_500_213_000,
    sentence: 'سعر «أرز» أكبر من أن يُكتب. الحد الأقصى 999,999,999.',
  },
  { why: 'no device', start: {}, hasDevices: true, sentence: 'اختر أجهزة «أرز» التي ترجع.' },
])('refuses a return with $why', ({ why, start, costPrice = 2_000, hasDevices = false, sentence }) => {
  const form = newReturn(start, {
    today: '2024-06-01',
    decimals: 3,
    supplier: why === 'no supplier' ? undefined : { id: 'supplier', name: 'مورّد' },
    shelf: { product: { ...product, costPrice }, live: [] },
    hasDevices,
  })
  // The items are built against the ordinary shelf, so a price that is refused comes from the line
  // that the form opened with.
  const items = itemsOf(form, () => shelf)
  expect(returnProblem(form, items)).toBe(sentence)
})
