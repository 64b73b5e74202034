/*
 * Tests the pure functions behind the stocktake: how typed texts become quantities, and which
 * stock a count is set against. The counts are built with withCount, given the moves known at that
 * moment, and then read with the moves known later. The difference between those two lists is what
 * most cases are about, since sales, corrections, merges and changes of unit may all arrive
 * between typing and approval.
 */
import type { StockMove } from '@/core/stock/stockMove'
import { aProduct, aStockMove } from '@/core/stock/testing/fixtures'
import { DAY_MS, isoDay, isoTime } from '@/core/values/days'
import { countedProducts, countLines, countRows, NO_COUNTS, withCount } from './counts'

/**
 * In floating point this is 0.30000000000000004, so an expected 0.3 further down shows that the
 * sum is tidied.
 */
const rice = aProduct({ id: 'rice', name: 'أرز', stock: 0.1 + 0.2 })

it.each([
  { text: '', counted: [] },
  { text: '.', counted: [] },
  { text: '0', counted: [0] },
  { text: '٢.٥', counted: [2.5] },
])('reads the count "$text" as $counted', ({ text, counted }) => {
  // Types over an earlier 7. An empty text removes that entry, while a lone point replaces it with
  // one that has no digit and so is no count. A 0 is a count: the shelf is empty.
  const counts = withCount(withCount(NO_COUNTS, rice, '7', []), rice, text, [])
  expect(countRows([rice], counts, []).map((row) => row.counted)).toEqual(counted)
  expect(countLines([rice], counts, []).map((line) => line.counted)).toEqual(counted)
  expect(countedProducts([rice], counts)).toBe(counted.length)
})

it.each([
  { text: '7', cans: '14', counted: [7.583333333333] },
  { text: '7', cans: '', counted: [7] },
  { text: '', cans: '30', counted: [1.25] },
  { text: '', cans: '', counted: [] },
])('reads "$text" cartons and "$cans" cans as $counted', ({ text, cans, counted }) => {
  // A can is 1/24 of a carton: 7 + 14/24 = 7.583333333333, and 30 cans alone are 1.25. An empty
  // field beside a filled one adds nothing.
  const counts = withCount(NO_COUNTS, rice, text, [], [{ unit: 'حبة', per: 1 / 24, text: cans }])
  expect(countLines([rice], counts, []).map((line) => line.counted)).toEqual(counted)
})

it('tells in which packs a shelf was counted, unless it is counted in another unit since', () => {
  const packs = [
    { unit: 'كرتونة', per: 20, text: '3' },
    { unit: 'علبة', per: 5, text: '' },
  ]
  // 40 single pieces and 3 × 20 are 100. The pack left empty is not among those told.
  const counts = withCount(NO_COUNTS, rice, '40', [], packs)
  const told = [{ unit: 'كرتونة', per: 20, count: 3 }]
  expect(countLines([rice], counts, [])).toMatchObject([{ counted: 100, packs: told }])
  // Each old unit is 2 of the new one, so 100 becomes 200. The packs are dropped, as their sizes
  // were given in the old unit.
  const recount = { at: '2100-01-01', seen: {}, units: 2, isNamed: true } as const
  const since = [aStockMove({ productId: 'rice', createdAt: '2100-01-01', countedAnew: true, recount })]
  expect(countLines([rice], counts, since)).toMatchObject([{ counted: 200, packs: undefined }])
})

it('sets a count beside the stock of its moment, as a colleague has corrected that since', () => {
  // The second count is of a product that is not in the list, so it must show up neither in the
  // rows nor in the number of counted products.
  const counts = withCount(withCount(NO_COUNTS, rice, '1', []), aProduct({ id: 'gone' }), '4', [])
  // The later stock of -2 has no say: the row expects the 0.3 that the count remembers, and 1 once
  // the correction of 0.7 is known.
  const soldSince = { ...rice, stock: -2 }
  expect(countRows([soldSince], counts, [])).toMatchObject([{ productId: 'rice', expected: 0.3, counted: 1 }])
  const correction = aStockMove({ productId: 'rice', reason: 'count', qty: 0.7 })
  expect(countRows([soldSince], counts, [correction])).toMatchObject([{ expected: 1 }])
  expect(countedProducts([soldSince], counts)).toBe(1)
})

it('keeps a count through a merge, whatever counts have corrected on the other shelf before', () => {
  const sack = aProduct({ id: 'sack', stock: 3 })
  const [shelf, other] = [aProduct({ id: 'rice', stock: 10 }), aStockMove({ reason: 'count', qty: -5 })]
  // The sack had been corrected by -5 before it was counted, and its own count already knows of
  // that move.
  const counts = withCount(withCount(NO_COUNTS, shelf, '10', []), sack, '2', [
    { ...other, productId: 'sack' },
  ])
  const merged = { ...shelf, stock: 13, mergedIds: ['sack'] }
  // After the merge the old correction belongs to the rice, whose count had not seen it. Taken for
  // a new one, it would lower the expected stock from 13 to 8.
  const moves = [{ ...other, productId: 'rice' }]

  expect(countRows([merged], counts, moves)).toMatchObject([{ expected: 13, counted: 12 }])
  // The operation adds what counts have corrected until then.
  expect(countLines([merged], counts, moves)).toMatchObject([{ counted: 12, goodsThen: 18 }])
  // A count of the merged product replaces both earlier ones, so 13 stands alone and is not added
  // to the sack's 2.
  const again = withCount(counts, merged, '13', moves)
  expect(countRows([merged], again, moves)).toMatchObject([{ expected: 13, counted: 13 }])
})

it('sets a count beside what had left the shelf by then, also where the sale comes in before the approval', () => {
  const sold = aStockMove({
    productId: 'rice',
    qty: -2,
    reason: 'sale',
    device: 'other',
    offline: true,
    createdAt: isoTime(),
  })
  const shelf = aProduct({ id: 'rice', stock: 10 })
  const counts = withCount(NO_COUNTS, shelf, '8', [])
  // Until the sale is known, the books expect 10 and the shelf seems 2 short. With it they expect
  // 8, and the difference is gone.
  expect(countRows([shelf], counts, [])).toMatchObject([{ expected: 10 }])
  expect(countRows([shelf], counts, [sold])).toMatchObject([{ expected: 8 }])
})

it('sets a count beside what an older sale turns out to be before the approval', () => {
  const counted = aProduct({ id: 'rice', stock: 80 })
  const counts = withCount(NO_COUNTS, counted, '90', [])
  const change = { productId: 'rice', evensOut: true, createdAt: '2024-05-01T08:00:00.000Z' } as const
  // The first of the pair is written a second after the count, so it counts as learnt since. The
  // other carries no such time, and the 10 is not evened out.
  const deleted = [
    aStockMove({ ...change, id: 'now', qty: 10, writtenAt: isoTime(Date.now() + 1_000) }),
    aStockMove({ ...change, id: 'then', qty: -10 }),
  ]
  const now = { ...counted, stock: 90 }
  // The count found 10 more than the books had, just what the deleted sale explains, so the
  // expected stock rises from 80 to 90.
  expect(countRows([now], counts, deleted)).toMatchObject([{ expected: 90, counted: 90 }])
  expect(countLines([now], counts, deleted)).toMatchObject([{ goodsThen: 90 }])
  // Nothing had been missing: these came back.
  const right = withCount(NO_COUNTS, counted, '80', [])
  // The count had matched at 80, so the 10 explain no difference and are left out. The reason must
  // account for at least half of what was learnt.
  expect(countRows([now], right, deleted)).toMatchObject([{ expected: 80, counted: 80 }])
})

describe('once 240 cans are 10 cartons', () => {
  const after = (ms: number) => isoTime(Date.now() + ms)
  const cans = aProduct({ id: 'cola', unit: 'علبة', stock: 240 })
  const recount = () => {
    // Dated two seconds ahead, so that the change of unit comes after the count and after the move
    // of one second ahead.
    const at = after(2_000)
    const recounted = { at, seen: { other: at }, units: 1 / 24, isNamed: true } as const
    return aStockMove({ productId: 'cola', countedAnew: true, createdAt: at, recount: recounted })
  }

  it.each<{ after: string; move: Partial<StockMove>; expected: number }>([
    { after: 'a count from before', move: { reason: 'count', createdAt: after(-DAY_MS) }, expected: 10 },
    { after: "a colleague's count", move: { reason: 'count' }, expected: 9.5 },
    {
      after: 'a sale of yesterday that is typed late',
      move: { reason: 'sale', invoiceId: 'sale', date: isoDay(Date.now() - DAY_MS) },
      expected: 9.5,
    },
    {
      after: 'an earlier sale of a phone without a line',
      move: { reason: 'sale', device: 'other', offline: true, createdAt: after(-1_000) },
      expected: 9.5,
    },
  ])('compares the cans of a shelf with cans, after $after', ({ move, expected }) => {
    const moved = aStockMove({ id: 'moved', productId: 'cola', qty: -12, createdAt: after(1_000), ...move })
    // Only the count from before is known when the shelf is counted. Its -12 is already in the 240
    // cans, so 10 cartons stay expected. In the other cases the 12 cans go off later, which leaves
    // 9.5.
    const counts = withCount(NO_COUNTS, cans, '228', expected === 10 ? [moved] : [])
    const moves = [moved, recount()]
    const cartons = { ...cans, unit: 'كرتونة', stock: 9.5, unitSince: moves[1]?.recount?.at }
    expect(countRows([cartons], counts, moves)).toMatchObject([{ expected, counted: 9.5 }])
  })

  it('takes a count from before for cans, and one of later for cartons', () => {
    const kept = withCount(NO_COUNTS, cans, '228', [])
    const moves = [recount()]
    const cartons = { ...cans, stock: 10, unitSince: moves[0]?.recount?.at }
    expect(countLines([cartons], kept, moves)).toMatchObject([{ counted: 9.5, goodsThen: 10 }])
    // Typed after the change of unit, 9 means cartons and is not converted, whereas the 228 from
    // before became 228/24 = 9.5.
    const anew = withCount(kept, cartons, '9', moves)
    expect(countLines([cartons], anew, moves)).toMatchObject([{ counted: 9, goodsThen: 10 }])
  })
})
