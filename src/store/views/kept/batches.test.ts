/*
 * Checks the kept list of batches against a full count, after each random write to products,
 * batches or stock moves. The three collections share the places 1 to 3, so a write often hits a
 * record that others name.
 */
import fc from 'fast-check'

import type { Books } from '@/core/books'
import type { StoredRecord } from '@/core/records/record'
import { rewritten } from '@/core/records/testing/rewritten'
import { fefoOrder, heldBatches } from '@/core/stock/batches'
import { aBatch, aProduct, aStockMove } from '@/core/stock/testing/fixtures'
import { batchesNow } from './batches'

const MAKERS = {
  // A qty of 1 makes a product whose stock is not tracked; 0 makes a tracked one with no stock.
  catalog: (_of: string, qty: number) => aProduct({ stock: qty * 4, trackStock: qty !== 1 }),
  batches: (of: string, qty: number) => aBatch({ productId: `catalog-${of}`, opening: qty }),
  // Moves run from 2 down to -3, and an odd qty names a batch too: qty 3 moves -1 out of
  // `batches-2` when `of` is 2.
  stockMoves: (of: string, qty: number) => ({
    ...aStockMove({ productId: `catalog-${of}`, qty: 2 - qty }),
    ...(qty % 2 && { batchId: `batches-${of}` }),
  }),
}

const digit = fc.constantFrom('1', '2', '3')

const change = fc.record({
  name: fc.constantFrom(...(Object.keys(MAKERS) as (keyof typeof MAKERS)[])),
  place: digit,
  of: fc.option(digit),
  qty: fc.integer({ min: 0, max: 5 }),
})

it('tells what a count of all batches tells, while products, batches and moves come, change and go', () => {
  fc.assert(
    fc.property(fc.array(change, { maxLength: 40, size: 'max' }), (changes) => {
      let books: Books = { catalog: [], batches: [], stockMoves: [] }
      for (const { name, place, of, qty } of changes) {
        const id = `${name}-${place}`
        const writes = of ? { put: [{ ...MAKERS[name](of, qty), id }] } : { removed: [id] }
        books = { ...books, [name]: rewritten<StoredRecord>(books[name] ?? [], writes) }

        // The clone shares no object with the books, so nothing remembered by object can answer
        // for it.
        const fresh = heldBatches(structuredClone(books))
        expect(batchesNow(books)).toEqual(fresh.sort((a, b) => fefoOrder(a.batch, b.batch)))
      }
    }),
  )
})
