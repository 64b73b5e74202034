/**
 * What is still owed of each purchase. All that its supplier was paid, and the goods that he took back, cover his oldest
 * bills first. So the newest ones keep what is left of the debt.
 */
import type { Books } from '@/core/books'
import { foreignDecimals, HOME_CURRENCY } from '@/core/money/currencies'
import { perList, rememberLast } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import {
  accountDocuments,
  bookedFor,
  foreignFace,
  positionsAfter,
  recordsOf,
  type SupplierRecords,
} from './foreignPayables'

/** Below zero where it was paid ahead, and no other bill has used that up. */
export type OpenBill = {
  readonly home: MoneyAmount
  /** In the bill's own currency, unless that is the home currency. */
  readonly foreign: MoneyAmount
  /** What was paid in that currency is not stored, and was worked out from a rate. */
  readonly isEstimated: boolean
}

const bookedOf = ({ booked }: { readonly booked: MoneyAmount }) => booked

/** One supplier's, under the ids of the purchases. Those that are settled are not among them. */
export function openBillsOf(
  supplierId: RecordId,
  books: Pick<Books, 'purchases' | 'entries' | 'expenses'>,
): ReadonlyMap<RecordId, OpenBill> {
  const { purchases, entries, expenses } = recordsOf(supplierId, books)
  return openAmong(purchases)(entries, expenses)
}

/** Kept with his purchases: a list asks for each of its bills in turn, and most accounts stay as they are. */
const openAmong = perList((purchases: SupplierRecords['purchases']) =>
  rememberLast((entries: SupplierRecords['entries'], expenses: SupplierRecords['expenses']) =>
    openBillsIn({ purchases, entries, expenses }),
  ),
)

function openBillsIn(records: SupplierRecords): ReadonlyMap<RecordId, OpenBill> {
  const documents = accountDocuments(records)
  const positions = positionsAfter(documents)
  const left = new Map(positions.map(({ currency, owed }) => [currency, owed]))
  left.set(HOME_CURRENCY, sumOf(documents, bookedOf) - sumOf(positions, bookedOf))
  const guessed = new Set(positions.filter(({ estimated }) => estimated).map(({ currency }) => currency))

  const bills = new Map(records.purchases.map((bill) => [bill.id, bill]))
  const openBills = new Map<RecordId, OpenBill>()
  for (const document of documents.toReversed()) {
    const currency = document.currency || HOME_CURRENCY
    const isForeign = currency !== HOME_CURRENCY
    const amount = isForeign ? document.owed : document.booked
    const debt = left.get(currency) ?? 0
    // What stands against the debt has covered older documents.
    if (amount * debt <= 0) continue

    const part = Math.min(Math.abs(amount), Math.abs(debt))
    const open = Math.sign(amount) * part
    left.set(currency, debt - open)
    const bill = bills.get(document.id)
    if (!bill) continue
    openBills.set(bill.id, {
      home: isForeign ? bookedFor(part, document, foreignDecimals(HOME_CURRENCY)) : open,
      foreign: isForeign ? open : 0,
      isEstimated: isForeign && (foreignFace(bill).estimated || (open !== amount && guessed.has(currency))),
    })
  }
  return openBills
}
