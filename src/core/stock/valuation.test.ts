/*
 * Checks the average cost of a product, and what goods sent back leave unclaimed, by replaying
 * short lists of moves from 10 held at 2,000. The rows hold only what sets them apart; `daily`
 * gives each its id and a day of its own, so that their place in a list is their order in the
 * replay. The same anchor and moves can go through both functions, which shows where value went
 * that the remaining goods did not take.
 */
import { aStockMove } from '@/core/stock/testing/fixtures'
import { costsTakenAlong } from './costsTaken'
import type { StockMove } from './stockMove'
import { averageCost, unclaimedCost } from './valuation'

/** One move a day, in this order. */
const daily = (moves: Partial<StockMove>[]) =>
  moves.map((move, at) => aStockMove({ id: `move-${at}`, date: `2024-05-0${at + 1}`, ...move }))

/**
 * The quantity is given as a positive number and turned negative here. `unitCost` is the credit
 * for one piece, and the id is the one that `unclaimedCost` is asked about below.
 */
const sentBack = (qty: number, unitCost: number) => ({ qty: -qty, unitCost, purchaseReturnId: 'return' })

// With a sale between: 20 cost 2,500, 15 stay, and 5 sent back at 3,000 leave (37,500 - 15,000) /
// 10 = 2,250.
describe('averageCost of 10 held at 2.000', () => {
  it.each([
    { after: 'no move', moves: [], cost: 2_000, onHand: 10 },
    { after: 'a purchase', moves: [{ qty: 10, unitCost: 3_001 }], cost: 2_501, onHand: 20 },
    { after: 'goods that came without a cost', moves: [{ qty: 10 }], cost: 2_000, onHand: 20 },
    { after: 'goods that came free', moves: [{ qty: 10, unitCost: 0 }], cost: 1_000, onHand: 20 },
    { after: 'a write-off at another cost', moves: [{ qty: -5, unitCost: 900 }], cost: 2_000, onHand: 5 },
    {
      after: 'a purchase onto an overdrawn shelf',
      moves: [{ qty: -12 }, { qty: 4, unitCost: 3_000 }],
      cost: 3_000,
      onHand: 2,
    },
    {
      after: 'a purchase, a sale and goods sent back',
      moves: [{ qty: 10, unitCost: 3_000 }, { qty: -5 }, sentBack(5, 3_000)],
      cost: 2_250,
      onHand: 10,
    },
    { after: 'everything sent back', moves: [sentBack(10, 3_000)], cost: 2_000, onHand: 0 },
    {
      after: 'a cost that was typed, before which a sale came in late',
      moves: [{ qty: -9 }, { qty: 0, revaluedBy: -10_000, typedCost: 1_000 }],
      cost: 1_000,
      onHand: 1,
    },
    {
      after: 'an amount from before such costs were kept, whose bill has been corrected',
      moves: [{ qty: 0, revaluedBy: -360_000 }],
      cost: 2_000,
      onHand: 10,
    },
    { after: 'more value sent back than was held', moves: [sentBack(9, 3_000)], cost: 0, onHand: 1 },
  ])('after $after, however the moves are listed', ({ moves, cost, onHand }) => {
    expect(averageCost({ qty: 10, cost: 2_000 }, daily(moves).reverse())).toEqual({ cost, onHand })
  })

  // The sale empties the shelf first, so the purchase sets 3,000 outright. The other way round it
  // would be 2,500.
  it('replays the moves of one day by their time, one without a time first', () => {
    const moves = [
      aStockMove({ id: 'a', qty: 10, unitCost: 3_000 }),
      aStockMove({ id: 'b', qty: -10, createdAt: undefined }),
    ]
    expect(averageCost({ qty: 10, cost: 2_000 }, moves).cost).toBe(3_000)
  })
})

// Two returns of 5 at 1,900: the first lifts the other five to 2,100, so the second leaves 5 ×
// 2,100 - 9,500 = 1,000.
it.each([
  { what: 'its freight, when all goes back for its price', moves: [sentBack(10, 1_900)], cost: 1_000 },
  { what: 'nothing while other pieces can carry it', moves: [sentBack(9, 1_900)], cost: 0 },
  { what: 'what was credited beyond the worth of all there was', moves: [sentBack(9, 3_000)], cost: -7_000 },
  { what: 'the last line alone, of two', moves: [sentBack(5, 1_900), sentBack(5, 1_900)], cost: 1_000 },
  { what: 'no more than a rounded average is off', moves: [sentBack(10, 2_000.4)], cost: 0 },
  {
    what: 'what those had cost that came later in their place',
    moves: [sentBack(12, 1_900), { qty: 5, unitCost: 3_200 }],
    cost: 10 * 100 + 2 * 1_300,
  },
])('leaves unclaimed of 10 held at 2.000 $what', ({ moves, cost }) => {
  const anchor = { qty: 10, cost: 2_000 }
  // Asked for only where a return takes more than there is, as in the last row: 12 pieces cost (10
  // × 2,000 + 2 × 3,200) / 12 = 2,200 each, 300 above their credit.
  const lateCosts = () => costsTakenAlong(anchor, daily(moves), () => []).late
  expect(unclaimedCost(anchor, daily(moves), 'return', lateCosts)).toBe(cost)
})

// Worth 15,000 is left after the credit of 5,000, and both results share it out: 5 × 2,750 + 1,250
// in the second row.
it.each([
  { part: undefined, cost: 3_000, unclaimed: 0 },
  { part: 0.25, cost: 2_750, unclaimed: 1_250 },
  { part: true, cost: 2_000, unclaimed: 5_000 },
] as const)('leaves the others at $cost where $part of 5 in 10 left at the average', (given) => {
  const moves = daily([{ ...sentBack(5, 1_000), atAverage: given.part }])
  const anchor = { qty: 10, cost: 2_000 }
  expect(averageCost(anchor, moves).cost).toBe(given.cost)
  expect(unclaimedCost(anchor, moves, 'return', () => new Map())).toBe(given.unclaimed)
})

// In floating point 0.1 + 0.2 - 0.3 is slightly above 0, and a worth of 150 would be divided by
// that.
it('keeps the cost when weighed goods are all sent back', () => {
  const moves = daily([{ qty: 0.2, unitCost: 2_000 }, sentBack(0.3, 1_500)])
  expect(averageCost({ qty: 0.1, cost: 2_000 }, moves).cost).toBe(2_000)
})
