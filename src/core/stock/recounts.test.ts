import { aStockMove } from '@/core/stock/testing/fixtures'
import { movesNow, unitsTrulyOn } from './recounts'

it.each([
  { when: 'had arrived when its size was put right', device: 'till', units: 1.2 },
  { when: 'arrived from another phone after that', device: 'another', units: 1 },
])('takes a box of 20 for 24 on a bill that $when', ({ device, units }) => {
  const bill = { id: 'bill', createdAt: '2024-05-07T10:00:00.000Z' }
  const line = { productId: 'product', qty: 40, packUnit: 'علبة', packQty: 2 }
  const at = '2024-05-07T11:00:00.000Z'
  const bought = aStockMove({ ...bill, id: 'bought', purchaseId: 'bill', device })
  const resize = {
    countedAnew: true,
    packsNow: [{ unit: 'علبة', per: 24 }],
    arrivedThen: { at, seen: { till: at } },
  } as const
  const moves = [bought, aStockMove({ ...resize, id: 'resize', createdAt: at })]
  expect(unitsTrulyOn(bill, line, moves)).toBeCloseTo(units)
})

it('tells cartons that were sold while they were the unit as packs of the cans that are counted since', () => {
  const at = '2024-05-07T11:00:00.000Z'
  const sold = aStockMove({ id: 'sold', reason: 'sale', qty: -2, createdAt: '2024-05-07T10:00:00.000Z' })
  const recount = { at, seen: {}, units: 6, was: 'كرتونة', isNamed: true } as const
  const moves = [sold, aStockMove({ id: 'recount', countedAnew: true, recount, qty: 40, createdAt: at })]
  expect(movesNow(moves, moves)).toEqual([{ ...sold, qty: -12, pack: { unit: 'كرتونة', per: 6 } }])
})
