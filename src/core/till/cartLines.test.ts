/*
 * Checks how goods join, change and leave the lines of a bill. The cases build plain lines with
 * aLine, pass them through one or more operations, and look at the quantities, prices and keys
 * that come back. Some pass the lines of one operation on to the next, since merging depends on
 * what already stands on the bill. Where a line must stay untouched, the check is for the very
 * same record and not for an equal one.
 */
import { aProduct } from '@/core/stock/testing/fixtures'
import type { CartLine } from './cart'
import {
  addDish,
  addFree,
  addPack,
  addProduct,
  addUnits,
  bumpQty,
  removeUnit,
  repriceLines,
  setLinePack,
  setPrice,
  setQty,
} from './cartLines'

const rice = aProduct({ id: 'rice', salePrice: 500, costPrice: 300 })
const carton = { unit: 'كرتونة', per: 24, price: 10_000 }

/**
 * Each line gets the key 'line' unless a case names another. Operations that look a line up by its
 * key would change all lines that share one, so cases with several lines either give them their
 * own keys or use operations that ignore keys.
 */
const aLine = (fields: Partial<CartLine> = {}): CartLine => ({
  key: 'line',
  productId: 'rice',
  name: 'أرز',
  qty: 1,
  unitPrice: 500,
  cost: 300,
  ...fields,
})

const devices = ['a', 'b', 'c'].map((id) => ({ id, serial: `SN-${id}` }))

describe('another piece of a product', () => {
  // Two quantities mean that the line refused the piece and a new one was put at the end. A batch
  // is no reason to refuse, while a hand-set price, a note, a pack or numbered devices are.
  it.each([
    { onto: 'its line', line: {}, quantities: [2] },
    { onto: 'a line sold from a batch', line: { batchId: 'may' }, quantities: [2] },
    { onto: 'one priced by hand', line: { priceTouched: true }, quantities: [1, 1] },
    { onto: 'one with a wish', line: { note: 'بلا ملح' }, quantities: [1, 1] },
    { onto: 'a carton', line: { pack: carton }, quantities: [1, 1] },
    { onto: 'numbered devices', line: { units: devices.slice(0, 1) }, quantities: [1, 1] },
    { onto: 'another product', line: { productId: 'sugar' }, quantities: [1, 1] },
  ] as const)('on a bill with $onto leaves quantities $quantities', ({ line, quantities }) => {
    const { lines, key } = addProduct([aLine(line)], rice)
    expect(lines.map(({ qty }) => qty)).toEqual(quantities)
    expect(lines.at(-1)?.key).toBe(key)
  })

  it('joins the latest line that takes it and leaves the others as they are', () => {
    // The packed line comes last but takes no loose pieces, so the search from the end stops at
    // 'new'. There 0.1 + 0.2 must give 0.3, without the stray digits of floating point.
    const before = [
      aLine({ key: 'old' }),
      aLine({ key: 'new', qty: 0.1 }),
      aLine({ key: 'packed', pack: carton }),
    ]
    const { lines, key } = addProduct(before, rice, 0.2)
    expect([key, lines[1]?.qty]).toEqual(['new', 0.3])
    expect([lines[0], lines[2]]).toEqual([before[0], before[2]])
    expect(lines[0]).toBe(before[0])
  })
})

it('counts packs of one kind together, each at the price of the pack', () => {
  const one = addPack([aLine()], rice, carton)
  const two = addPack(one.lines, rice, carton, 2)
  // This pack has no price of its own, so it gets six times the sale price, 6 × 500 = 3_000. The
  // carton keeps its 10_000, though 24 pieces would come to 12_000.
  const box = addPack(two.lines, rice, { unit: 'علبة', per: 6 })
  expect(box.lines.map(({ qty, unitPrice, cost }) => [qty, unitPrice, cost])).toEqual([
    [1, 500, 300],
    [3, 10_000, 7_200],
    [1, 3_000, 1_800],
  ])
})

it('keeps all of what a strip of pills cost', () => {
  // The cost has more decimals than money usually shows. Rounding it for the strip would lose part
  // of it, and going from strip to loose and back must end at the same 83.33333.
  const pill = aProduct({ costPrice: 8.333333 })
  const strip = { unit: 'شريط', per: 10 }
  const { lines, key } = addPack([], pill, strip)
  const loose = setLinePack(lines, key, pill)
  const costs = [lines, loose, setLinePack(loose, key, pill, strip)].map(([line]) => line?.cost)
  expect(costs).toEqual([83.33333, 8.333333, 83.33333])
})

it('raises a dish only where every wish is the same', () => {
  const dish = { productId: 'rice', name: 'أرز', unitPrice: 500, cost: 0 }
  const hot = { ...dish, options: [{ kind: 'note', label: 'حار' }] as const }
  // The bill starts with a carton of the same product, which a dish must not join. The plain dish
  // opens a line, the first hot one another, the second hot one raises that to 2, and the extra
  // note opens a fourth.
  const { lines } = [dish, hot, hot, { ...hot, note: 'ساخن' }].reduce(
    (bill, next) => addDish(bill.lines, next),
    { lines: [aLine({ pack: carton })] as readonly CartLine[], key: '' },
  )
  expect(lines.map(({ qty }) => qty)).toEqual([1, 1, 2, 1])
})

it('keeps every device once', () => {
  const first = addUnits([], rice, devices.slice(0, 2))
  // Devices a and b are scanned again along with c. Only c is appended, and the quantity follows
  // the number of devices: 3, not 5.
  const { lines } = addUnits(first.lines, rice, devices)
  expect(lines).toMatchObject([{ key: first.key, qty: 3, units: devices }])
})

it('names what was sold without a name', () => {
  expect(addFree([], '  ', 700).lines).toMatchObject([{ name: 'صنف', qty: 1, cost: 0, priceTouched: true }])
})

describe('setLinePack', () => {
  const sheet = { unit: 'لوح', per: 2.98, price: 1_490 }
  const to = (line: Partial<CartLine>, pack?: typeof carton) =>
    setLinePack([aLine(line)], 'line', rice, pack)[0]

  // Whole numbers count as taps, so 25 cans are 25 / 24 cartons and round up to 2. A sheet of 2.98
  // holds no whole number of units, so 2 taps stay 2 sheets, but a measured 7.45 is 7.45 / 2.98 =
  // 2.5. A single unit turned into a smaller pack becomes one such pack, while 2 units become 48.
  // A price set by hand is converted: 10_001 / 24 rounds to 417.
  it.each([
    { line: { qty: 48 }, pack: carton, becomes: { qty: 2, unitPrice: 10_000, cost: 7_200 } },
    {
      line: { qty: 48, unitPrice: 450, priceTouched: true },
      pack: carton,
      becomes: { qty: 2, unitPrice: 10_800 },
    },
    { line: { qty: 5 }, pack: carton, becomes: { qty: 1, unitPrice: 10_000 } },
    { line: { qty: 25 }, pack: carton, becomes: { qty: 2 } },
    // Nothing that is tapped makes up a sheet of 2.98 m²: each tap was one.
    { line: { qty: 2 }, pack: sheet, becomes: { qty: 2 } },
    {
      line: { qty: 3, unitPrice: 1_400, priceTouched: true },
      pack: sheet,
      becomes: { qty: 3, unitPrice: 1_400 },
    },
    { line: { qty: 8.94 }, pack: sheet, becomes: { qty: 3 } },
    { line: { qty: 7.45 }, pack: sheet, becomes: { qty: 2.5 } },
    { line: {}, pack: { unit: 'حبة', per: 1 / 24, price: 30 }, becomes: { qty: 1, unitPrice: 30 } },
    {
      line: { qty: 12, pack: { unit: 'حبة', per: 1 / 24 } },
      pack: { unit: 'علبة', per: 1 / 4, price: 6_000 },
      becomes: { qty: 2, unitPrice: 6_000 },
    },
    { line: { qty: 2 }, pack: { unit: 'حبة', per: 1 / 24, price: 30 }, becomes: { qty: 48 } },
    // And back, for the same money.
    { line: { qty: 31, pack: { unit: 'حبة', per: 1 / 24 } }, pack: undefined, becomes: { qty: 1.291667 } },
    { line: { qty: 1.291667 }, pack: { unit: 'حبة', per: 1 / 24, price: 30 }, becomes: { qty: 31 } },
    { line: { qty: 0.25 }, pack: { unit: 'جرام', per: 1 / 1_000, price: 1 }, becomes: { qty: 250 } },
    { line: { pack: { unit: 'حبة', per: 1 / 24 }, unitPrice: 20 }, becomes: { qty: 1, unitPrice: 500 } },
    {
      line: { qty: 2, pack: carton, unitPrice: 10_000 },
      pack: undefined,
      becomes: { qty: 48, unitPrice: 500, cost: 300 },
    },
    {
      line: { pack: carton, unitPrice: 10_001, priceTouched: true },
      pack: undefined,
      becomes: { qty: 24, unitPrice: 417 },
    },
  ] as const)('turns $line into $becomes', ({ line, pack, becomes }) => {
    expect(to(line, pack)).toMatchObject(becomes)
    // The expected fields leave out the pack, so its unit is compared here. Back in the plain
    // unit, both sides are undefined.
    expect(to(line, pack)?.pack?.unit).toBe(pack?.unit)
  })

  it('asks for the price that this customer pays', () => {
    // The callback's price wins over the carton's own 10_000. When it gives undefined, the pack's
    // list price is used.
    const [line] = setLinePack([aLine()], 'line', rice, carton, (pack) => (pack ? 9_000 : undefined))
    expect(line?.unitPrice).toBe(9_000)
  })
})

describe('a quantity', () => {
  // Devices are cut from the end of the list, so asking for 5 of 3 leaves 3. Half a device rounds
  // down to none, which leaves the line as it was. Only a quantity of 0 or less removes it.
  it.each([
    { of: 'nothing', line: {}, qty: 0, left: [] },
    { of: 'as much as 10 dinars buy', line: {}, qty: 0.153846, left: [0.153846] },
    { of: 'fewer devices', line: { units: devices, qty: 3 }, qty: 2, left: [2] },
    { of: 'more devices than were scanned', line: { units: devices, qty: 3 }, qty: 5, left: [3] },
    { of: 'half a device', line: { units: devices, qty: 3 }, qty: 0.5, left: [3] },
  ])('of $of leaves $left', ({ line, qty, left }) => {
    expect(setQty([aLine(line)], 'line', qty).map((kept) => kept.units?.length ?? kept.qty)).toEqual(left)
  })

  it('changes on the line that is meant', () => {
    const lines = [aLine({ qty: 0.1 })]
    expect(bumpQty(lines, 'line', 0.2)[0]?.qty).toBe(0.3)
    // An unknown key gives back the same array, not a copy.
    expect(bumpQty(lines, 'another', 1)).toBe(lines)
  })
})

it('takes the line with its last device', () => {
  const lines = [aLine({ units: devices.slice(0, 2), qty: 2 })]
  const one = removeUnit(lines, 'line', 'a')
  expect(one).toMatchObject([{ qty: 1, units: [{ id: 'b' }] }])
  expect(removeUnit(one, 'line', 'b')).toEqual([])
})

it('prices anew only what the catalogue prices', () => {
  const lines = [
    aLine(),
    ...setPrice([aLine()], 'line', -5),
    aLine({ options: [{ kind: 'note', label: 'حار' }] }),
    aLine({ productId: undefined }),
    aLine({ productId: 'unknown' }),
  ]
  const priced = repriceLines(lines, (id) => (id === 'rice' ? 450 : undefined))
  expect(priced.map(({ unitPrice }) => unitPrice)).toEqual([450, 0, 500, 500, 500])
  // No price was found for this product, so the line must be the same record.
  expect(priced[4]).toBe(lines[4])
})
