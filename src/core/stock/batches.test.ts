/*
 * Checks how stock is shared among batches: what each still holds, the order in which they are
 * drawn, how a line is split and how a return is given back. The fixed cases cover expiry days and
 * shortages, while generated weights check that no quantity is lost. Where only order or split
 * matters, the quantities left are passed in directly, so those tests do not depend on adding up
 * moves.
 */
import fc from 'fast-check'
import { aBatch, aProduct, aStockMove } from '@/core/stock/testing/fixtures'
import { sumOf } from '@/core/values/numbers'
import { allocate, batchLeft, fefoPick, liveBatches, looseQty, returnTakes } from './batches'

const may = aBatch({ id: 'may', expiresAt: '2024-05-31', opening: 10 })
const june = aBatch({ id: 'june', expiresAt: '2024-06-30' })

/**
 * Keys like these keep the order in which they are written, so a case also fixes the order of its
 * takes.
 */
const takesOf = (quantities: Partial<Record<string, number>>) =>
  Object.entries(quantities).map(([batchId, qty = 0]) => ({ batchId, qty }))

describe('batchLeft', () => {
  // By its moves may holds 10 - 4 = 6 and june 5. The move of `deleted` matches no batch and must
  // add no entry.
  const moves = takesOf({ may: -4, june: 5, deleted: 9 }).map((take) =>
    aStockMove({ ...take, id: take.batchId }),
  )

  // A tracked shelf of 3 is 8 short of the 11 in the batches: may loses its 6 and june 2.
  it.each([
    { shelf: 'holds more than the batches', product: { stock: 20 }, left: { may: 6, june: 5 } },
    { shelf: 'holds less: the first to expire went first', product: { stock: 3 }, left: { may: 0, june: 3 } },
    { shelf: 'is overdrawn', product: { stock: -1 }, left: { may: 0, june: 0 } },
    { shelf: 'is not tracked', product: { stock: 0, trackStock: false }, left: { may: 6, june: 5 } },
  ])('when the shelf $shelf', ({ product, left }) => {
    expect(Object.fromEntries(batchLeft([june, may], moves, [aProduct(product)]))).toEqual(left)
  })

  it('never goes below zero', () => {
    expect(batchLeft([may], [aStockMove({ batchId: 'may', qty: -11 })], undefined).get('may')).toBe(0)
  })
})

it('lists live batches by expiry, then by arrival, the undated last', () => {
  const batches = [
    aBatch({ id: 'undated', receivedOn: '2020-01-01' }),
    june,
    { ...june, id: 'older', receivedOn: '2024-04-01' },
    may,
    aBatch({ id: 'foreign', productId: 'another' }),
  ]
  // Two batches must drop out: may for holding nothing, and `foreign` for its product, although it
  // holds 1.
  const left = new Map(batches.map(({ id }) => [id, id === 'may' ? 0 : 1]))
  expect(liveBatches('product', batches, left).map(({ batch }) => batch.id)).toEqual([
    'older',
    'june',
    'undated',
  ])
})

describe('allocate', () => {
  // `allocate` does not sort, so this list has to be in FEFO order already.
  const live = [
    { batch: may, left: 5 },
    { batch: june, left: 10 },
  ]

  // In the last case june first gives the 1 wished for, then may 5, then june 2 more. Its takes
  // merge into one of 3 that keeps its first place, ahead of may.
  it.each([
    {
      line: 'on the expiry day',
      qty: 12,
      today: '2024-05-31',
      wish: {},
      takes: { may: 5, june: 7 },
      rest: 0,
    },
    { line: 'the day after', qty: 12, today: '2024-06-01', wish: {}, takes: { june: 10 }, rest: 2 },
    { line: 'when all has expired', qty: 2, today: '2024-07-01', wish: {}, takes: {}, rest: 2 },
    {
      line: 'that wants more of an expired batch than there is',
      qty: 8,
      today: '2024-06-01',
      wish: { may: 6 },
      takes: { may: 5, june: 3 },
      rest: 0,
    },
    {
      line: 'that comes back to the batch it wanted',
      qty: 8,
      today: undefined,
      wish: { deleted: 1, june: 1 },
      takes: { june: 3, may: 5 },
      rest: 0,
    },
  ])('draws a line $line', ({ qty, today, wish, takes, rest }) => {
    expect(allocate(qty, live, takesOf(wish), today)).toEqual({ takes: takesOf(takes), rest })
  })

  it('picks the first batch that is still good', () => {
    expect(fefoPick(live, '2024-06-01')?.batch).toBe(june)
    expect(fefoPick(live, '2024-07-01')).toBeNull()
  })

  it('accounts for the whole line, and a whole return undoes it', () => {
    // Weights reach 20 in steps of 0.0001, beyond the 15 held, so some lines leave a rest.
    const weight = fc.nat(200_000).map((tenthsOfGrams) => tenthsOfGrams / 10_000)
    fc.assert(
      fc.property(weight, weight, (qty, wished) => {
        const drawn = allocate(qty, live, takesOf({ june: wished }))
        expect(sumOf(drawn.takes, (take) => take.qty) + drawn.rest).toBeCloseTo(qty, 6)
        expect(drawn.rest).toBeCloseTo(Math.max(0, qty - 15), 6)
        expect(returnTakes(drawn.takes, qty)).toEqual(drawn)
      }),
    )
  })
})

// 1.417 - 1.416 = 0.001 is within the allowance, which grows with the number of batches. With no
// batch the same 0.001 exceeds it and counts.
it.each([
  { goods: 'seven cans of each of two cartons are sold', stock: 1.417, lefts: [0.708, 0.708], loose: 0 },
  { goods: 'a can came beside them', stock: 1.458, lefts: [0.708, 0.708], loose: 0.042 },
  { goods: 'a gram is in no batch', stock: 0.001, lefts: [], loose: 0.001 },
])('leaves $loose without a day where $goods', ({ stock, lefts, loose }) => {
  expect(
    looseQty(
      { stock },
      lefts.map((left) => ({ left })),
    ),
  ).toBe(loose)
})

it('gives a part return back to the first batches drawn', () => {
  // Takes are refilled in the order drawn, not in reverse: may gets its 3 back, and june the
  // remaining 1.
  expect(returnTakes(takesOf({ may: 3, june: 2 }), 4)).toEqual({
    takes: takesOf({ may: 3, june: 1 }),
    rest: 0,
  })
})
