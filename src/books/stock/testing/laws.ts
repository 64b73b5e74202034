/** For tests: what must hold of the stock after any operation, and a short way to read it. */

import { settleCounts } from '@/books/stock/settleCounts'
import { expectBooksToAgree } from '@/core/accounting/testing/laws'
import type { Product } from '@/core/catalogue/product'
import type { RecordId } from '@/core/records/record'
import { stockDrift } from '@/core/stock/stockNow'
import { getData, storedRow } from '@/store/state/snapshot'
import { writesAnswered } from '@/store/testing/testBusiness'

/** Once the server has answered, every stock equals its moves and the journal agrees with the books. The app changes none by itself. */
export async function expectStockToHold(): Promise<void> {
  await writesAnswered()
  const stocks = () => getData().catalog?.map(({ id, stock }) => ({ id, stock }))
  const before = stocks()
  await settleCounts()
  await writesAnswered()
  expect(stocks()).toEqual(before)
  const books = getData()
  expect(stockDrift(books)).toEqual([])
  expectBooksToAgree(books, books.settings)
}

/** The product as the store shows it; by default the one that `aProduct` makes. */
export function productNow(id: RecordId = 'product'): Product | undefined {
  return storedRow('catalog', id)
}
