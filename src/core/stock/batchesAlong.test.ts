/*
 * Replays random plans of buying, selling, counting, telling and correcting in two ways and
 * compares what each batch holds. A plan becomes steps, which heldAfter turns into batches and
 * moves for holdingsOf, while shelfAfter moves single pieces about in a plain array. Both must see
 * the same steps in the same order, so the property adds each through one inner function that also
 * moves the shelf on.
 */
import fc from 'fast-check'
import { aBatch, aStockMove } from '@/core/stock/testing/fixtures'
import { isoTime } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { allocate, fefoOrder, holdingsOf, type StockBatch } from './batches'

const STARTED = Date.UTC(2026, 0, 1, 10)

/**
 * The order of expiry differs from that of buying: b0 is bought first and expires last, b3 is
 * bought last and expires first.
 */
const DAYS = { b0: '2027-12-31', b1: '2026-05-05', typed: '2026-09-01', b2: '2027-11-30', b3: '2026-05-04' }
const SOONEST = ['b3', 'b1', 'typed', 'b2', 'b0']
const BOUGHT = ['b0', 'b1', 'b2', 'b3']

/** Goods that came or went, of a batch or of none. Or somebody tells how many on the shelf are of the typed day. */
type Step = {
  readonly batchId?: string
  readonly qty: number
  readonly told?: number
  readonly more?: number
}

/** Every step has a day of its own. */
function heldAfter(steps: readonly Step[]) {
  const dated = steps.map((step, at) => {
    const createdAt = isoTime(STARTED + at * 86_400_000)
    return { ...step, id: `${at}`.padStart(2, '0'), date: createdAt.slice(0, 10), createdAt }
  })
  const tellings = dated.flatMap(({ told, createdAt }) => (told ? { at: createdAt, qty: told } : []))
  // The opening adds up what each telling changed. Told 4, one sold, then told 6 gives 4 + 3 = 7,
  // and 7 less the one sold is 6 again.
  const typed = {
    opening: sumOf(steps, ({ more = 0 }) => more),
    ...(tellings.length > 1 && { told: tellings }),
  }
  const batches = Object.entries(DAYS).flatMap(([id, expiresAt]): StockBatch[] => {
    // A batch begins with goods that came or with a telling; a sale alone never begins one.
    const first = dated.find(({ batchId, qty, told }) => batchId === id && (told || qty > 0))
    if (!first) return []
    const batch = aBatch({ id, expiresAt, receivedOn: first.date, createdAt: first.createdAt })
    return [{ ...batch, ...(first.told ? typed : { purchaseId: id }) }]
  })
  const moves = dated.filter(({ told }) => !told).map(({ told: _, more: _more, ...move }) => aStockMove(move))
  const stock = sumOf(steps, ({ qty }) => qty)
  return holdingsOf({ id: 'product', trackStock: true, stock }, batches.sort(fefoOrder), moves)
}

type Shelf = { readonly pieces: readonly string[]; readonly missing: number }

/** One step on a shelf of single pieces. */
function shelfAfter({ pieces, missing }: Shelf, { batchId = '', qty, told }: Step): Shelf {
  if (told) {
    const others = pieces.filter((piece) => piece !== '' && piece !== batchId)
    // Loose pieces and those of the batch are dealt out anew: with 3 of it and 4 loose, a telling
    // of 5 leaves 2 loose.
    const free = Array.from({ length: pieces.length - others.length }, (_, at) => (at < told ? batchId : ''))
    return { pieces: [...others, ...free], missing }
  }
  // What is missing swallows goods first: of 6 that come while 4 are missing, 2 reach the shelf.
  const left = [...pieces, ...Array<string>(Math.max(0, qty - missing)).fill(batchId)]
  let short = Math.max(0, missing - Math.max(0, qty))
  for (let piece = 0; piece < -qty; piece++) {
    // A piece leaves its own batch, else the loose ones, else whichever batch expires first.
    const from = [batchId, '', ...SOONEST].find((each) => left.includes(each))
    if (from === undefined) short++
    else left.splice(left.indexOf(from), 1)
  }
  return { pieces: left, missing: short }
}

const countOf = (pieces: readonly string[], batchId: string) =>
  pieces.filter((piece) => piece === batchId).length

const plan = fc.record({
  does: fc.constantFrom('buy', 'buy undated', 'sell', 'sell', 'count', 'tell', 'correct'),
  qty: fc.integer({ min: 1, max: 9 }),
})

it('holds what a shelf of single pieces holds, also once a bill was corrected', () =>
  fc.assert(
    fc.property(fc.array(plan, { maxLength: 25, size: 'max' }), (plans) => {
      const steps: Step[] = []
      let shelf: Shelf = { pieces: [], missing: 0 }
      let bought = 0
      function take(step: Step): void {
        steps.push(step)
        shelf = shelfAfter(shelf, step)
      }
      for (const { does, qty } of plans) {
        if (does === 'buy' && bought < BOUGHT.length) take({ batchId: BOUGHT[bought++], qty })
        if (does === 'buy undated') take({ qty })
        if (does === 'count') take({ qty: -qty })
        if (does === 'sell') {
          const { takes, rest } = allocate(qty, heldAfter(steps))
          for (const { batchId, qty: taken } of takes) take({ batchId, qty: -taken })
          if (rest > 0) take({ qty: -rest })
        }
        if (does === 'tell') {
          const before = countOf(shelf.pieces, 'typed')
          // No more can be told than is loose or already of that batch, since a telling brings no
          // goods.
          const told = Math.min(qty, before + countOf(shelf.pieces, ''))
          if (told > 0) take({ batchId: 'typed', qty: 0, told, more: told - before })
        }
        const bill = steps.find((step) => step.qty > 0)
        // Where more was typed than had come, nobody knows whether the rest is on its way.
        if (does === 'correct' && bill && !steps.some(({ told }) => told)) {
          // Replaced in its place, the bill keeps its day and id, which come from its position.
          steps[steps.indexOf(bill)] = { ...bill, qty }
          const stock = sumOf(steps, (step) => step.qty)
          const pieces = heldAfter(steps).flatMap(({ batch, left }) => Array<string>(left).fill(batch.id))
          // Batches that hold more than the stock make this length negative, and Array throws.
          const loose = Array<string>(Math.max(0, stock) - pieces.length).fill('')
          shelf = { pieces: [...pieces, ...loose], missing: Math.max(0, -stock) }
        }
        // The id stands on both sides so that a failure names the batch.
        for (const { batch, left } of heldAfter(steps))
          expect([batch.id, left]).toEqual([batch.id, countOf(shelf.pieces, batch.id)])
      }
    }),
    { numRuns: 300 },
  ))
