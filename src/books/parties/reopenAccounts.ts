/**
 * A party is deleted while nothing is written on his account. A phone that had not heard of it may still send something, and
 * a record of his may come back from the trash: his account is then opened again, or nobody would see what is owed on it.
 */
import { haveArrived } from '@/books/frame/arrival'
import { putBack } from '@/books/frame/deletion'
import { together } from '@/books/frame/together'
import { untrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { trashDoc } from '@/books/frame/writeTrash'
import type { Books } from '@/core/books'
import type { CustomerRecord } from '@/core/parties/parties'
import { entriesByParty } from '@/core/parties/partyEntry'
import { expensesBySupplier, purchasesBySupplier } from '@/core/parties/supplierLedger'
import { byId, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { type TrailEntry, trailByCollection } from '@/core/records/trail'
import { documentsByCustomer } from '@/core/sales/invoice'
import { type TrashItem, trashId } from '@/core/trash/trashItem'
import { isoTime } from '@/core/values/days'
import { isDemo } from '@/store/demo/demoMode'
import { isServerFresh } from '@/store/live/freshness'
import { readNearestDoc } from '@/store/live/reads'
import { getData } from '@/store/state/snapshot'
import { requireShopUid } from '@/store/writes/paths'
import { putSupplierBack } from './suppliers'

/** What the trail says of each party who was deleted, and on whose account something is written. */
export function closedTooEarly(books: Books): readonly TrailEntry[] {
  const isWrittenOn = (id: RecordId) =>
    documentsByCustomer(books.invoices).has(id) ||
    purchasesBySupplier(books.purchases).has(id) ||
    expensesBySupplier(books.expenses).has(id) ||
    entriesByParty(books.entries).has(id)
  return (['customers', 'suppliers'] as const).flatMap((coll) => {
    const deleted = trailByCollection(books.trail).get(coll) ?? NO_ROWS
    return deleted.filter(({ docId }) => !byId(books[coll]).has(docId) && isWrittenOn(docId))
  })
}

/** What the cache still shows on his account may have been deleted with him, and another phone may have opened it again. */
const knowsAccounts = () =>
  isDemo() ||
  isServerFresh(['customers', 'suppliers', 'trail', 'invoices', 'purchases', 'expenses', 'entries'])

/**
 * What else was deleted with a customer stays in the trash. Whoever restores something opens only the accounts that it is `of`:
 * the others may not be his to write, and wait for the owner's phone.
 */
export function reopenAccounts(of?: readonly RecordId[]): Promise<void> {
  return inTurn(async () => {
    if (of?.length === 0 || !knowsAccounts()) return
    if (!haveArrived('customers', 'suppliers', 'expenses', 'stockMoves', 'catalog')) return
    const closed = closedTooEarly(getData())
    for (const { coll, docId: id, label } of closed.filter(({ docId }) => !of || of.includes(docId))) {
      // The trail calls him "مورّد الواحة".
      const name = writtenName(id) ?? label.slice(label.indexOf(' ') + 1)
      const named = { id, name, createdAt: isoTime() }
      if (coll === 'suppliers') {
        await together((writes) => putSupplierBack(writes, named))
        continue
      }
      const customer = await deletedCustomer(named)
      if (!customer) continue
      await together((writes) => {
        putBack(writes, 'customers', [customer])
        untrail(writes, 'customers', id)
      })
    }
  })
}

function writtenName(id: RecordId): string | undefined {
  const { invoices, purchases } = getData()
  const [sale] = documentsByCustomer(invoices).get(id) ?? NO_ROWS
  const [purchase] = purchasesBySupplier(purchases).get(id) ?? NO_ROWS
  return sale?.customerName || purchase?.supplierName
}

/** As the trash has him, or by his name once that is empty. Nothing while neither this device nor the line can tell. */
async function deletedCustomer(named: CustomerRecord): Promise<CustomerRecord | undefined> {
  const found = await readNearestDoc(trashDoc(requireShopUid(), trashId('customer', named.id)))
  if (!found) return undefined
  const { payload } = (found.data() ?? {}) as Partial<TrashItem>
  return payload?.kind === 'customer' ? payload.customer : named
}
