/** For tests: what must hold of books that began as `OPENING_BOOKS`, whatever has been done to them since. */
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf, expectBooksToAgree } from '@/core/accounting/testing/laws'
import { addTo } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { deriveAll } from '@/core/sales/paymentState'
import { roundQty } from '@/core/values/units'
import type { StoreSnapshot } from '@/store/state/snapshot'
import { OPENING_STOCK } from './steps'

type Goods = { readonly productId?: RecordId; readonly qty: number }

export function expectSoundBooks(books: StoreSnapshot): void {
  const shown = stockShown(books)
  expect({
    byMoves: stockAfter(books.stockMoves ?? []),
    byDocuments: stockAfter(goodsOfDocuments(books)),
  }).toEqual({
    byMoves: shown,
    byDocuments: shown,
  })
  expectBooksToAgree(books, books.settings)
}

/** All that a deletion must give back when it is undone. */
export function figuresOf(books: StoreSnapshot) {
  const journal = journalOfLedger(books)
  return {
    balances: balancesOf(journal),
    journal,
    remaining: new Map(deriveAll(books.invoices, books.payments).map(({ id, remaining }) => [id, remaining])),
    stock: stockShown(books),
    voids: books.voids?.map(({ number }) => number).sort(),
  }
}

export function stockShown({ catalog = [] }: StoreSnapshot): Record<RecordId, number> {
  return Object.fromEntries(catalog.map(({ id, stock }) => [id, stock]))
}

function stockAfter(changes: readonly Goods[]): Record<RecordId, number> {
  const stock = new Map([
    ['rice', OPENING_STOCK],
    ['oil', OPENING_STOCK],
  ])
  for (const { productId = '', qty } of changes) addTo(stock, productId, qty)
  return Object.fromEntries(Array.from(stock, ([id, qty]) => [id, roundQty(qty)]))
}

/** Read off the lines of the documents. Only a count has no paper but its move. */
function goodsOfDocuments({ invoices = [], purchases = [], stockMoves = [] }: StoreSnapshot): Goods[] {
  const sold = invoices.flatMap(({ type, items }) =>
    type === 'return'
      ? items.filter(({ restock }) => restock !== false)
      : items.map((line) => ({ ...line, qty: -line.qty })),
  )
  const counted = stockMoves.filter(({ reason }) => reason === 'count')
  return [...sold, ...purchases.flatMap(({ items }) => items), ...counted]
}
