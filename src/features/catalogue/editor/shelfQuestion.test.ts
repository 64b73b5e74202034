/*
 * Calls `shelfQuestion` with a stored product or none, the typed edits and, where history matters,
 * the stock movements, and checks how figures are restated once a pack or another unit comes into
 * play. `isAsked` tells whether an answer is still needed, `goods` holds the possible counts,
 * `counted` is the product under the present reading and `saving` is what goes along when it is
 * saved. Answers come in as edits, either directly or through `toldFigure` and `toldUnit`. Money
 * is in thousandths, so a typed 1.5 equals a stored 1_500, and stock is often built as first goods
 * plus movements so that the history adds up.
 */
import { packPrice } from '@/core/catalogue/packs'
import { roundStock } from '@/core/catalogue/product'
import type { StockMove } from '@/core/stock/stockMove'
import { aProduct, aStockMove } from '@/core/stock/testing/fixtures'
import { sumOf } from '@/core/values/numbers'
import { piecesOf } from './packsResized'
import { shelfQuestion } from './shelfQuestion'
import { toldFigure, toldUnit } from './toldFigures'

const packs = [{ key: 'carton', unit: 'كرتونة', per: '24', price: '36', barcode: '' }]

it.each([
  { goods: 'new goods', typed: { salePrice: '1.5', stock: '5' } },
  {
    goods: 'stored goods',
    product: aProduct({ unit: 'حبة', stock: 5, costPrice: 0, salePrice: 1_500 }),
    typed: {},
  },
])('asks what $goods were counted in, unless they are not counted', ({ product, typed }) => {
  // The same goods and pack are tried with tracking on and off, so the switch alone makes the
  // difference.
  const isAsked = (trackStock: boolean) =>
    shelfQuestion(product, { ...typed, packs, trackStock }, 3, true).isAsked
  expect([isAsked(true), isAsked(false)]).toEqual([true, false])
})

it.each([
  { what: 'cartons had come and pieces were sold', salePrice: 5_000, isAsked: false },
  { what: 'cartons had come and were sold', salePrice: 60_000, isAsked: true },
])('asks what goods are whose books are below zero only where one answer may be true: $what', (each) => {
  // As the cost of a carton of 24, 48_000 makes 2_000 a piece. A price of 5_000 then fits a piece
  // but lies far below a carton's cost, which leaves one reading. A price of 60_000 lies above the
  // carton's cost too, so the seven missing may be cartons or pieces. Until that is answered, the
  // stored product stands as it is.
  const product = aProduct({ unit: 'حبة', stock: -7, costPrice: 48_000, salePrice: each.salePrice })
  const typed = { packs: packs.map((pack) => ({ ...pack, price: '' })) }
  expect(shelfQuestion(product, typed, 3, true)).toMatchObject({
    isAsked: each.isAsked,
    counted: product,
    saving: {},
  })
})

it.each([
  { size: '1.44', cost: '50', price: '75', ofOne: '34.722' },
  { size: '2', cost: '10', price: '15', ofOne: '5' },
  // One of a pair would earn nothing.
  { size: '2', cost: '5', price: '10', ofOne: '2.5' },
  { size: '3', cost: '10', price: '18', ofOne: '3.333' },
  { size: '6', cost: '10', price: '25', ofOne: '1.667' },
  { size: '12', cost: '10', price: '36', ofOne: '0.833333' },
  // A piece that is sold at a loss, in cartons of 36.
  { size: '24', cost: '1.6', price: '36', ofOne: '1.6' },
])('takes a cost of $cost for that of a box of $size at $price, unless it is of a piece', (each) => {
  // A cost is divided by the size when it fits the box: 50 / 1.44 gives 34.722, and 10 / 12 gives
  // 0.833333. In the last row a piece sells for 36 / 24 = 1.5, close to the typed 1.6, whereas a
  // whole box for 1.6 would be out of proportion to its price of 36. That cost stays undivided.
  const { size, cost, price, ofOne } = each
  const boxes = [{ key: 'box', unit: 'علبة', per: size, price: '', barcode: '' }]
  const typed = { salePrice: price, costPrice: cost, stock: '5', lowStockAt: '2', packs: boxes }
  // Quantity and price are both told to be of the box, and the cost is left open, so its unit has
  // to follow from the figures.
  const told = toldFigure(toldFigure(typed, 'stock', 'علبة'), 'salePrice', 'علبة')
  const { edits } = shelfQuestion(undefined, told, 3, true)
  // The low-stock level follows the unit of the quantity: with boxes of 1.44, 5 becomes 7.2 and 2
  // becomes 2.88.
  expect(edits).toMatchObject({
    costPrice: ofOne,
    stock: String(roundStock(5 * Number(size))),
    lowStockAt: String(2 * Number(size)),
  })
})

it.each([
  { what: 'a tray, whose cost had a zero too many', now: { salePrice: '0.5' }, pack: undefined },
  { what: 'a tray, whose cost he puts right', now: { costPrice: '0.4' }, pack: undefined },
  { what: 'an egg', now: { salePrice: '16' }, pack: { per: 30, price: 450_000 } },
])('tells by what he types for an egg now that the old price had been that of $what', ({ now, pack }) => {
  // The stored price of 15_000 is either a tray's, which makes 500 an egg, or an egg's, which
  // makes 450_000 a tray. A new price of 0.5 or a new cost of 0.4 an egg agrees with the first. A
  // new price of 16 is near 15_000 itself, so the old one was an egg's and the tray gets 30 times
  // as much.
  const trays = aProduct({ unit: 'طبق', stock: 10, costPrice: 120_000, salePrice: 15_000 })
  const unitAnswer = { small: 'حبة', large: 'طبق', count: '30' }
  const typed = { unit: 'حبة', unitAnswer, ...now }
  expect(shelfQuestion(trays, typed, 3, true).saving).toMatchObject({ unitsInOne: 30, pricedPack: pack })
})

it('keeps his answer where he types a quantity after it', () => {
  const bottles = aProduct({ unit: 'حبة', stock: 28, costPrice: 3_600, salePrice: 1_000 })
  // Thirty were there at the anchor and 28 are left. Counted in bundles of six, the thirty make
  // 180 pieces, and less the two gone since that is 178. The result stays at 178 although 177 is
  // typed, and the cost becomes 3_600 / 6 = 600.
  const came = { ...bottles, costAnchor: { qty: 30, cost: 3_600 } }
  const bundle = [{ key: 'bundle', unit: 'ربطة', per: '6', price: '', barcode: '' }]
  const typed = { packs: bundle, countedBy: 'ربطة', stock: '177' }
  expect(shelfQuestion(came, typed, 3, true, [], () => 2).counted).toMatchObject({
    stock: 178,
    costPrice: 600,
  })
})

it('takes a cost that he has typed over that of a bill for whatever it is nearest to', () => {
  const product = aProduct({ unit: undefined, stock: 40, costPrice: 35_000, salePrice: 75_000 })
  const bill = aStockMove({ id: 'bill', purchaseId: 'bill', reason: 'purchase', qty: 40, unitCost: 50_000 })
  // A movement of no quantity that carries a typed cost: it changes what the goods cost and not
  // how many there are.
  const typed = aStockMove({ id: 'typed', qty: 0, typedCost: 35_000 })
  const cartons = [{ key: 'carton', unit: 'كرتونة', per: '1.44', price: '', barcode: '' }]
  const edits = { unit: 'متر مربع', packs: cartons, countedBy: 'كرتونة', typedFor: { salePrice: 'كرتونة' } }
  const costOf = (moves: readonly StockMove[]) =>
    shelfQuestion(product, edits, 3, true, moves).counted?.costPrice
  // The bill's 50_000 a carton makes about 34_722 a metre. The 35_000 typed after it is nearest to
  // that, so it is taken as a metre's cost and not divided.
  expect(costOf([bill, typed])).toBeCloseTo(35_000, 3)
  // Without that typed cost, 35_000 passes for a carton's and is divided by 1.44, which gives
  // about 24_306.
  expect(costOf([bill])).toBeCloseTo(35_000 / 1.44, 3)
})

it.each([
  {
    what: 'a metre, where a carton costs more',
    costPrice: 63_900,
    price: 45_000,
    ofMetre: 45_000,
    ofCarton: 95_850,
  },
  {
    what: 'the carton, where it costs less',
    costPrice: 40_000,
    price: 45_000,
    ofMetre: 21_127,
    ofCarton: 45_000,
  },
  { what: 'a carton at a small loss', costPrice: 63_900, price: 63_000, ofMetre: 29_577, ofCarton: 63_000 },
])('takes the price of cartons that are counted in metres from now on for that of $what', (each) => {
  const { costPrice, price, ofMetre, ofCarton } = each
  // Fifty cartons become 106.5 metres, so a carton holds 2.13. Dividing the stored cost by 2_130
  // turns thousandths a carton into the text of a metre's cost, such as 63_900 into 30.
  const product = aProduct({ unit: 'كرتونة', stock: 50, costPrice, salePrice: price })
  const typed = { unit: 'متر مربع', stock: '106.5', costPrice: String(costPrice / 2_130) }
  const { counted = product } = shelfQuestion(product, typed, 3, true)
  // A price of 45_000 is far below a carton's cost of 63_900, so it is a metre's. Against a cost
  // of 40_000 it is the carton's, and a metre gets 45_000 / 2.13, rounded to 21_127. At 63_000
  // against 63_900 the loss is small enough for it to stay the carton's.
  expect(counted.salePrice).toBe(ofMetre)
  // The carton has to keep its exact price. Worked out from the rounded metre, 21_127 × 2.13 would
  // come to 45_000.51.
  expect(packPrice(counted, counted.packs?.[0])).toBe(ofCarton)
})

it('takes the wholesale price of boxes that have no other for that of a box', () => {
  // Three boxes that become 120 pieces hold 40 each, which the typed cost of 1 confirms as 40_000
  // / 40. The wholesale price is divided likewise, 60_000 / 40 = 1_500, and the missing retail
  // price stays 0.
  const boxes = aProduct({ unit: 'علبة', stock: 3, costPrice: 40_000, salePrice: 0, wholesalePrice: 60_000 })
  const typed = { unit: 'حبة', stock: '120', costPrice: '1' }
  expect(shelfQuestion(boxes, typed, 3, true).counted).toMatchObject({ salePrice: 0, wholesalePrice: 1_500 })
})

it.each([
  { of: 'a carton of tiles', size: '1.44', price: '30', cost: '28.8', asks: true, ofOne: '20' },
  { of: 'a metre of them', size: '1.44', price: '30', cost: '20', asks: false, ofOne: '20' },
  { of: 'a box of three strips', size: '3', price: '6', cost: '12', asks: false, ofOne: '4' },
  { of: 'a dozen bottles', size: '12', price: '0.75', cost: '6', asks: false, ofOne: '0.5' },
  { of: 'a bottle at a loss', size: '12', price: '0.75', cost: '0.8', asks: false, ofOne: '0.8' },
])('asks beside the price of one whether a cost is that of $of: $asks', (each) => {
  // The price is known to be that of one. A cost of 28.8 is below a metre's 30 and also below a
  // carton's 43.2, so both readings earn something and a question is needed. A cost of 12 against
  // a price of 6 can hardly be that of one and is divided by three. A cost of 0.8 against 0.75 is
  // a small loss on one, while a dozen at 0.8 would be absurdly cheap.
  const { size, price, cost, asks, ofOne } = each
  const boxes = [{ key: 'box', unit: 'علبة', per: size, price: '', barcode: '' }]
  const typed = { salePrice: price, costPrice: cost, stock: '10', packs: boxes }
  const told = toldFigure(toldFigure(typed, 'stock', 'علبة'), 'salePrice', 'حبة')
  expect(shelfQuestion(undefined, told, 3, true).isAsked).toBe(asks)
  const all = asks ? toldFigure(told, 'costPrice', 'علبة') : told
  const { isAsked, edits } = shelfQuestion(undefined, all, 3, true)
  // Once the cost is told to be of the box, nothing is left to ask, and the cost field shows the
  // figure for one: 28.8 / 1.44 = 20.
  expect([isAsked, edits.costPrice]).toEqual([false, ofOne])
})

it.each([
  { what: 'half of what a pair sells for', size: '2', price: 10_000, cost: 5_000, asks: false, ofOne: 2_500 },
  { what: 'less than that', size: '2', price: 10_000, cost: 4_000, asks: true, ofOne: 2_000 },
  { what: 'half a carton of tiles', size: '1.44', price: 64_800, cost: 32_000, asks: true, ofOne: 22_222 },
  { what: 'one of a dozen', size: '12', price: 36_000, cost: 2_500, asks: false, ofOne: 2_500 },
])('asks beside the price of a pack whether a stored cost is its own: $what, $asks', (each) => {
  // Here the price is the box's. One of a pair sells for 5_000, so a cost of 5_000 would earn
  // nothing and is read as the pair's. At 4_000 either reading earns, which calls for a question.
  // One of a dozen sells for 3_000, so 2_500 fits a single one and stays.
  const { size, price, cost, asks, ofOne } = each
  const product = aProduct({ unit: 'حبة', stock: 20, costPrice: cost, salePrice: price })
  const boxes = [{ key: 'box', unit: 'علبة', per: size, price: '', barcode: '' }]
  // What the stock was counted in must not sway how the cost is read, so both answers have to give
  // the same result.
  for (const countedBy of ['علبة', 'حبة']) {
    const told = toldFigure(toldUnit({ packs: boxes }, countedBy), 'salePrice', 'علبة')
    expect(shelfQuestion(product, told, 3, true).isAsked).toBe(asks)
    const all = asks ? toldFigure(told, 'costPrice', 'علبة') : told
    const { isAsked, counted } = shelfQuestion(product, all, 3, true)
    // The restated cost may carry a fraction, as 32_000 / 1.44 does, hence the rounding before it
    // is compared.
    expect([isAsked, Math.round(counted?.costPrice ?? 0)]).toEqual([false, ofOne])
  }
})

it('asks of a cost that he types last, where a carton costs hardly more than a metre sells for', () => {
  const cartons = [{ key: 'carton', unit: 'كرتونة', per: '1.44', price: '', barcode: '' }]
  const typed = { unit: 'متر مربع', salePrice: '75', stock: '40', packs: cartons }
  const told = toldFigure(toldFigure(typed, 'stock', 'كرتونة'), 'salePrice', 'كرتونة')
  // An entry in `prices` without `of` is a figure whose unit is not settled yet.
  const isAsked = (costPrice?: string) =>
    shelfQuestion(undefined, { ...told, costPrice }, 3, true).prices.some(({ of }) => !of)
  // A carton at 75 makes about 52.08 a metre. A cost of 50 is just below that and also fits the
  // carton, so it is asked about. No cost leaves nothing to ask, and 35 is settled without a
  // question.
  expect([undefined, '50', '35'].map(isAsked)).toEqual([false, true, false])
})

it.each([
  { what: 'none of the boxes is left that had', first: 120, moves: [{ qty: -60 }], goods: [60, 0] },
  {
    what: 'some are left, where the books miss a few, of what had',
    first: 48,
    moves: [{ qty: 19 }, { qty: -72, pack: { unit: 'علبة', per: 24 } }],
    goods: [31, 7],
  },
  {
    what: 'all are sold that',
    first: 48,
    moves: [{ qty: -48, pack: { unit: 'علبة', per: 24 } }],
    goods: [24, 0],
  },
  { what: 'more were sold singly than had', first: 48, moves: [{ qty: -50 }], goods: [-2, -26] },
])('offers that $what come with the product, once these hold 12 and not 24', ({ first, moves, goods }) => {
  const box = { unit: 'علبة', per: 24 }
  // Stock is the first goods plus the movements, so `first` is the part that no movement explains.
  // Those goods may have been entered as pieces or as boxes of 24, and the two readings give the
  // two counts.
  const stock = first + sumOf(moves, ({ qty }) => qty)
  const product = aProduct({ unit: 'حبة', stock, packs: [box] })
  const rows = [{ key: 'p', unit: 'علبة', per: '12', price: '', barcode: '', stored: box }]
  const own = moves.map((move, at) => aStockMove({ id: `${at}`, reason: 'sale', ...move }))
  const told = shelfQuestion(product, { packs: rows, heldThen: true }, 3, true, own)
  expect(told.isAsked).toBe(true)
  // For the row with 48 at first, 19 added and three boxes gone, the boxes take 3 × 12 = 36. Read
  // as pieces, 48 + 19 - 36 = 31 are left. Read as two boxes, 24 + 19 - 36 = 7 are.
  expect(told.goods.map(piecesOf)).toEqual(goods)
})

it.each([
  { size: 3.9, billed: 23.4, goods: [19.4, 20] },
  { size: 1.44, billed: 18.72, goods: [14.72, 48] },
  { size: 3.9, billed: 23.5, goods: [] },
])('knows that $billed metres may be whole lengths of $size: $goods', ({ size, billed, goods }) => {
  const length = { unit: 'طول', per: size }
  // The purchase names no pack, so its size has to tell. 23.4 is six lengths of 3.9: less one sold
  // length of 4, that leaves 19.4 if they were metres and 6 × 4 - 4 = 20 if they were lengths.
  // 23.5 is no whole number of lengths, so there is no choice to offer.
  const moves = [{ qty: billed, reason: 'purchase' } as const, { qty: -size, pack: length }]
  const product = aProduct({ unit: 'متر', stock: roundStock(billed - size), packs: [length] })
  const rows = [{ key: 'p', unit: 'طول', per: '4', price: '', barcode: '', stored: length }]
  const told = shelfQuestion(product, { packs: rows, heldThen: true }, 3, true, moves.map(aStockMove))
  expect(told.goods.map(piecesOf)).toEqual(goods)
})

it('asks of boxes that came with the product also where their pieces were counted since, and tells their cost', () => {
  const box = { unit: 'علبة', per: 12 }
  const product = aProduct({ unit: 'حبة', stock: 30, costPrice: 4_000, packs: [box] })
  const rows = [{ key: 'p', unit: 'علبة', per: '10', price: '', barcode: '', stored: box }]
  const at = aStockMove().createdAt ?? ''
  const shelfCount = { at, seen: {}, shelf: 'product', place: 1, due: -6, found: -6, counted: [] }
  // Before this count of six fewer there were 36 pieces, which is three boxes of 12. That makes
  // boxes possible even though pieces were counted later.
  const own = [aStockMove({ qty: -6, reason: 'count', unitCost: 4_000, shelfCount })]
  expect(shelfQuestion(product, { packs: rows }, 3, true, own).isAsked).toBe(true)
  const told = shelfQuestion(product, { packs: rows, heldThen: true }, 3, true, own)
  // The later count settles the number, so 30 stays and nothing is added. The cost still changes,
  // as a box keeps its worth: 4_000 × 12 / 10 = 4_800.
  expect(told).toMatchObject({ counted: { stock: 30, costPrice: 4_800 }, saving: { growth: 0 } })
})

it.each([
  { what: 'pieces', typed: 109, sold: 0, goods: [] },
  { what: 'pieces, of which he has sold most since', typed: 109, sold: 70, goods: [] },
  { what: 'boxes or pieces', typed: 159, sold: 0, goods: [159, 79] },
])('knows that he had typed $what over the first quantity, and asks otherwise', ({ typed, sold, goods }) => {
  const box = { unit: 'علبة', per: 20 }
  const product = aProduct({ unit: 'حبة', stock: typed - sold, packs: [box] })
  const rows = [{ key: 'p', unit: 'علبة', per: '10', price: '', barcode: '', stored: box }]
  // These add up to a first quantity of 240, or twelve boxes of 20, with 219 left when the
  // correction was typed. With ten in a box, 120 less one box and one piece is 109, so a typed 109
  // can be explained as pieces. A typed 159 is one short of eight boxes of 20, so it may also mean
  // 8 × 10 - 1 = 79.
  const moves: Partial<StockMove>[] = [
    { qty: -20, pack: box, reason: 'sale' },
    { qty: -1, reason: 'sale' },
    { qty: typed - 219, reason: 'adjust', broughtIn: 0 },
    { qty: -sold, reason: 'sale' },
  ]
  const own = moves.map((move, at) => aStockMove({ id: `${at}`, ...move }))
  const told = shelfQuestion(product, { packs: rows, heldThen: true }, 3, true, own)
  expect(told.goods.map(piecesOf)).toEqual(goods)
})

describe('where a box turns out to hold 24 pieces, not 12', () => {
  const box = { unit: 'علبة', per: 12 }
  // Ten boxes at the old size: 120 pieces at 4_000. With 24 in a box the same bill stands for 240
  // pieces at 2_000.
  const tenBoxes = { qty: 120, reason: 'purchase', unitCost: 4_000, pack: box } as const
  const shelfCount = {
    at: aStockMove().createdAt ?? '',
    seen: {},
    shelf: 'product',
    place: 1,
    due: 20,
    found: 20,
  }

  // Goods recorded in boxes of 12 double, whatever the box was called then, while single pieces
  // and cartons of 48 keep their number: 240 - 80 = 160, and 240 + 96 = 336. A count of 115 is
  // read as ten boxes less five pieces, so 235. In the last row the shelf count leaves 60, which
  // are five boxes and now 120.
  it.each<{ what: string; moves: Partial<StockMove>[]; stock: number }>([
    { what: 'many were sold singly', moves: [tenBoxes, { qty: -80, reason: 'sale' }], stock: 160 },
    { what: 'a dozen was sold singly', moves: [tenBoxes, { qty: -12, reason: 'sale' }], stock: 228 },
    {
      what: 'some are in cartons',
      moves: [tenBoxes, { qty: 96, pack: { unit: 'كرتونة', per: 48 } }],
      stock: 336,
    },
    {
      what: 'single ones were bought beside them',
      moves: [tenBoxes, { qty: 5, reason: 'purchase' }],
      stock: 245,
    },
    {
      what: 'the box was called otherwise by then',
      moves: [
        { ...tenBoxes, pack: { unit: 'صندوق', per: 12 } },
        { qty: -5, reason: 'sale' },
      ],
      stock: 235,
    },
    { what: 'a shelf was counted with an opened box', moves: [{ qty: 115, reason: 'count' }], stock: 235 },
    {
      what: 'boxes were counted since most were sold singly',
      moves: [tenBoxes, { qty: -80, reason: 'sale' }, { qty: 20, reason: 'count', shelfCount }],
      stock: 120,
    },
  ])('tells how many there are though $what', ({ moves, stock }) => {
    // Stock equals the sum of the movements, so nothing is left over that could have come with the
    // product.
    const now = moves.reduce((sum, { qty = 0 }) => sum + qty, 0)
    const product = aProduct({ unit: 'حبة', stock: now, packs: [box] })
    const rows = [{ key: 'p', unit: 'علبة', per: '24', price: '', barcode: '', stored: box }]
    const told = shelfQuestion(
      product,
      { packs: rows, countedBy: 'علبة', heldThen: true },
      3,
      true,
      moves.map(aStockMove),
    )
    expect(told.counted?.stock).toBe(stock)
  })

  it.each([
    { what: 'papers tell all', sold: 20, stock: 220 },
    { what: 'some are missing', sold: 123, stock: 117 },
  ])('asks only whether the box always did where $what', ({ sold, stock }) => {
    const moves = [tenBoxes, { qty: -sold, reason: 'sale' } as const].map(aStockMove)
    const product = aProduct({ unit: 'حبة', stock: 120 - sold, costPrice: 4_000, packs: [box] })
    const rows = [{ key: 'p', unit: 'علبة', per: '24', price: '', barcode: '', stored: box }]
    // Left out, `heldThen` means not answered yet, which differs from false, the answer that
    // earlier boxes did hold 12.
    const ask = (heldThen?: boolean) => shelfQuestion(product, { packs: rows, heldThen }, 3, true, moves)
    // The bill names its boxes, so there are no counts to choose from. The one open point is the
    // size, shown with the stock that a yes would give: 240 - 20 = 220.
    expect(ask()).toMatchObject({ isAsked: true, goods: [], size: { per: 24, was: 12, stock } })
    expect(ask(false)).toMatchObject({ isAsked: false, counted: product, saving: {} })
    const held = { stock, costPrice: 2_000 }
    // Growth is the 120 pieces that the ten boxes gain. It is the same in both rows, as single
    // sales do not change with the size.
    expect(ask(true)).toMatchObject({ isAsked: false, counted: held, saving: { growth: 120 } })
  })

  it('shows the cost that each has in the books once he has told what was counted', () => {
    const moves = [tenBoxes, { qty: -24, reason: 'count', shelfCount }] as const
    const product = aProduct({ unit: 'حبة', stock: 96, costPrice: 4_000, packs: [box] })
    const rows = [{ key: 'p', unit: 'علبة', per: '24', price: '', barcode: '', stored: box }]
    const shownIn = (countedBy: string) =>
      shelfQuestion(product, { packs: rows, countedBy, heldThen: true }, 3, true, moves.map(aStockMove))
    // The 96 on the shelf are eight boxes of 12, so 192 if boxes were counted and 96 if pieces
    // were. The cost of one is halved either way, because it follows from the bill and not from
    // the count.
    expect(['علبة', 'حبة'].map((unit) => shownIn(unit).counted)).toMatchObject([
      { stock: 192, costPrice: 2_000 },
      { stock: 96, costPrice: 2_000 },
    ])
  })

  it('shows what one will cost where a dearer bill came after most had been sold', () => {
    const dearer = { ...tenBoxes, unitCost: 6_000, createdAt: '2030-01-01T00:00:00.000Z' }
    const moves = [tenBoxes, { qty: -108, reason: 'sale' } as const, dearer]
    const product = aProduct({ unit: 'حبة', stock: 132, costPrice: 5_818, packs: [box] })
    const rows = [{ key: 'p', unit: 'علبة', per: '24', price: '', barcode: '', stored: box }]
    const told = shelfQuestion(product, { packs: rows, heldThen: true }, 3, true, moves.map(aStockMove))
    // With 24 in a box, 240 - 108 = 132 are left of the first bill at 2_000, and the second brings
    // 240 at 3_000. Their average is about 2_645. Halving the stored 5_818 would give 2_909, as it
    // would keep the old weights of 12 and 120.
    const worth = 132 * 2_000 + 240 * 3_000
    expect(told.counted?.stock).toBe(132 + 240)
    expect(told.counted?.costPrice).toBeCloseTo(worth / (132 + 240), 2)
  })

  it('asks what was counted, and adds what came in boxes since', () => {
    const moves = [
      tenBoxes,
      { qty: 19, reason: 'count', shelfCount },
      { ...tenBoxes, createdAt: '2030-01-01T00:00:00.000Z' },
    ] as const
    const product = aProduct({ unit: 'حبة', stock: 259, packs: [box] })
    const rows = [{ key: 'p', unit: 'علبة', per: '24', price: '', barcode: '', stored: box }]
    const told = shelfQuestion(product, { packs: rows, heldThen: true }, 3, true, moves.map(aStockMove))
    // The count left 139, and the boxes billed after it bring 240 whatever the answer is, so the
    // reading in pieces comes to 379.
    expect(told).toMatchObject({ isAsked: true, goods: [{ unit: 'حبة', count: 379 }, { unit: 'علبة' }] })
  })

  it('takes pieces that were counted beside whole boxes for pieces', () => {
    const half = { unit: 'علبة', per: 24 }
    const product = aProduct({ unit: 'حبة', stock: 78, packs: [half] })
    const rows = [{ key: 'p', unit: 'علبة', per: '12', price: '', barcode: '', stored: half }]
    const counted = aStockMove({ qty: 78, reason: 'count', shelfCount })
    const told = { packs: rows, heldThen: true, countedBy: 'علبة' }
    // 78 is three boxes of 24 and six pieces. The boxes shrink to 12 while the six stay six, which
    // gives 42.
    expect(shelfQuestion(product, told, 3, true, [counted]).counted?.stock).toBe(3 * 12 + 6)
  })

  it.each([1, 4, 7, 80])('tells the same of boxes that are the unit, where %i pieces were sold', (sold) => {
    // Here the box is the unit and the piece its twelfth, so the new size changes what a sold
    // piece took away. Seven pieces took 7 / 12 of a box and now take 7 / 24, and the stock grows
    // by the difference.
    const piece = { unit: 'حبة', per: 1 / 12 }
    const moves = [{ qty: 10 }, { qty: -sold / 12, reason: 'sale', pack: piece } as const]
    const product = aProduct({ unit: 'علبة', stock: roundStock(10 - sold / 12), packs: [piece] })
    const rows = [{ key: 'p', unit: 'حبة', per: '24', price: '', barcode: '', stored: piece }]
    const told = shelfQuestion(product, { packs: rows }, 3, true, moves.map(aStockMove))
    expect(told.counted?.stock).toBe(roundStock(10 - sold / 24))
    expect(told.saving.growth).toBeCloseTo(sold / 24, 9)
  })

  it('asks nothing of a shelf that was counted in boxes and single pieces', () => {
    // The count itself records three boxes, and the other four of the 40 are single pieces.
    // Nothing is left to guess: 3 × 24 + 4 = 76.
    const counted = [{ ...box, count: 3 }]
    const moves = [tenBoxes, { qty: -80, reason: 'count', shelfCount: { ...shelfCount, counted } } as const]
    const product = aProduct({ unit: 'حبة', stock: 40, packs: [box] })
    const rows = [{ key: 'p', unit: 'علبة', per: '24', price: '', barcode: '', stored: box }]
    const told = shelfQuestion(product, { packs: rows, heldThen: true }, 3, true, moves.map(aStockMove))
    expect(told).toMatchObject({ isAsked: false, goods: [], counted: { stock: 3 * 24 + 4 } })
  })

  it.each([
    { what: 'boxes were sold out', sold: { qty: -120, pack: box }, stock: 0, goods: [] },
    { what: 'he may have sold pieces before their bill', sold: { qty: -124 }, stock: -4, goods: [-4, 116] },
    {
      what: 'so he may have sold boxes, though the books hold one',
      sold: { qty: -108, pack: box },
      stock: 12,
      goods: [-96, 24],
    },
  ])('takes what had come with the product for boxes, and asks where $what: $goods', (each) => {
    const { sold, stock, goods } = each
    // The 120 that came with the product have no movement of their own. Ten boxes in and ten boxes
    // out leave 0 at either size. After nine boxes sold, 216 pieces are gone: 120 - 216 = -96 if
    // the first goods were pieces, 240 - 216 = 24 if they were boxes.
    const product = aProduct({ unit: 'حبة', stock: 120 + sold.qty, packs: [box] })
    const rows = [{ key: 'p', unit: 'علبة', per: '24', price: '', barcode: '', stored: box }]
    const moves = [aStockMove({ ...sold, reason: 'sale' })]
    const told = shelfQuestion(product, { packs: rows, heldThen: true }, 3, true, moves)
    expect(told).toMatchObject({ isAsked: goods.length > 0, counted: { stock } })
    expect(told.goods.map(piecesOf)).toEqual(goods)
  })

  it('takes what a recipe used for pieces, though a box was said to hold as many', () => {
    const product = aProduct({ unit: 'حبة', stock: 12, packs: [box] })
    const rows = [{ key: 'p', unit: 'علبة', per: '10', price: '', barcode: '', stored: box }]
    // Twelve are left and twelve were used, so 24 came, which is two boxes. What production used
    // stays twelve pieces and does not shrink to one box of 10, so 20 - 12 = 8 remain.
    const used = aStockMove({ qty: -12, reason: 'adjust', productionId: 'run' })
    const told = { packs: rows, heldThen: true, countedBy: 'علبة' }
    expect(shelfQuestion(product, told, 3, true, [used]).counted?.stock).toBe(2 * 10 - 12)
  })

  it('asks no more what is there once he has typed how many there are', () => {
    const moves = [tenBoxes, { qty: -24, reason: 'count', shelfCount } as const]
    const product = aProduct({ unit: 'حبة', stock: 96, packs: [box] })
    const rows = [{ key: 'p', unit: 'علبة', per: '24', price: '', barcode: '', stored: box }]
    const typing = (stock?: string) =>
      shelfQuestion(product, { packs: rows, heldThen: true, stock }, 3, true, moves.map(aStockMove))
    // A typed quantity picks the nearer reading: 190 lies close to eight boxes of 24, which is
    // 192, and 100 close to 96 pieces. `counted` then holds what the books make of that reading
    // and not the typed number. A blank field picks nothing, so the question stays open.
    expect(['190', '100', '', undefined].map((stock) => typing(stock).counted?.stock)).toEqual([
      192, 96, 96, 96,
    ])
    expect(['190', '100', '', undefined].map((stock) => typing(stock).isAsked)).toEqual([
      false,
      false,
      true,
      true,
    ])
  })
})
