/*
 * Checks how goods on papers and moves are converted once a pack's size is put right or another
 * unit is chosen. Each test builds moves by hand, passes them with a bill's line to
 * `unitsTrulyOn`, or alone to `movesNow`, and compares the units.
 */
import { aStockMove } from '@/core/stock/testing/fixtures'
import { movesNow, unitsTrulyOn } from './recounts'

const LONG_AFTER = '2024-09-01T10:00:00.000Z'

// The resize stands at 11:00 and a bill without its own time at 12:00, so only a phone that was
// offline and is not the resize's own may still mean the old box: 24 / 20 = 1.2.
it.each<{ bill: string; createdAt?: string; device?: string; offline?: true; units: number }>([
  { bill: 'from before that', createdAt: '2024-05-07T10:00:00.000Z', units: 1.2 },
  { bill: 'that another phone typed without a line', device: 'van', offline: true, units: 1.2 },
  { bill: 'of such boxes that the same phone typed', units: 1 },
  { bill: 'of such boxes from long after', createdAt: LONG_AFTER, device: 'van', offline: true, units: 1 },
])('takes a box of 20 that turned out to hold 24 for what it is on a bill $bill', (row) => {
  const { units, createdAt = '2024-05-07T12:00:00.000Z', device = 'till', offline } = row
  const bill = { id: 'bill', createdAt }
  // The line names no phone; `unitsTrulyOn` reads `device` and `offline` from this move, found by
  // its `purchaseId`.
  const bought = aStockMove({ ...bill, id: 'bought', purchaseId: 'bill', device, offline })
  const packsNow = [{ unit: 'علبة', per: 24, was: 20 }]
  const at = '2024-05-07T11:00:00.000Z'
  const resize = aStockMove({ id: 'resize', countedAnew: true, packsNow, createdAt: at, device: 'till' })
  const line = { productId: 'product', qty: 40, packUnit: 'علبة', packQty: 2 }
  expect(unitsTrulyOn(bill, line, [bought, resize])).toBeCloseTo(units)
})

it('takes a box that came back for what it is, though older moves name no pack', () => {
  const createdAt = '2024-05-07T10:00:00.000Z'
  const packsNow = [{ unit: 'علبة', per: 24, was: 20 }]
  const moves = [
    aStockMove({ id: 'sold', invoiceId: 'sale', qty: -20, createdAt }),
    aStockMove({ id: 'returned', invoiceId: 'back', qty: 20, createdAt }),
    aStockMove({ id: 'resize', countedAnew: true, packsNow, createdAt: LONG_AFTER }),
  ]
  // With no pack on either move, the line's own 20 / 1 gives the old size.
  const line = { productId: 'product', qty: 20, packUnit: 'علبة', packQty: 1, sourceId: 'sale' }
  expect(unitsTrulyOn({ id: 'back', createdAt }, line, moves)).toBeCloseTo(1.2)
})

it('tells cartons that were sold while they were the unit as packs of the cans that are counted since', () => {
  const at = '2024-05-07T11:00:00.000Z'
  const sold = aStockMove({ id: 'sold', reason: 'sale', qty: -2, createdAt: '2024-05-07T10:00:00.000Z' })
  const recount = { at, seen: {}, units: 6, was: 'كرتونة', isNamed: true } as const
  const moves = [sold, aStockMove({ id: 'recount', countedAnew: true, recount, qty: 40, createdAt: at })]
  // Two cartons of 6 make -12, and the recount's own 40 drops out, as today's unit already tells
  // it.
  expect(movesNow(moves, moves)).toEqual([{ ...sold, qty: -12, pack: { unit: 'كرتونة', per: 6 } }])
})
