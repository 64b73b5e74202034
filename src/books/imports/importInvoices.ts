/** Writes a planned sheet of past sales, as the ordinary save would. One that fails is listed, and the rest go on. */
import { startLongRun } from '@/books/frame/longRun'
import type { InvoiceInput } from '@/books/sales/invoiceRecord'
import { type PlannedInvoice, plannedInvoice } from '@/books/sales/saveInvoice'
import { importedSales } from '@/core/imports/invoicePlan'
import { peopleIndex } from '@/core/imports/people'
import {
  type ImportProgress,
  type InvoiceImportGroup,
  type Stoppable,
  stoppedImport,
} from '@/core/imports/plannedRows'
import { methodNamed } from '@/core/money/paymentMethods'
import { cleanReference } from '@/core/records/fieldCleaners'
import { invoiceImportMarker } from '@/core/records/marks'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { NO_DISCOUNT } from '@/core/sales/invoice'
import { LedgerRefusal, messageOf } from '@/core/values/refusal'
import { getData } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'
import { reasonOf } from '@/store/writes/refusalCode'
import { refuseUntilLoaded } from './whenLoaded'
import { writeTogether } from './writeTogether'

type InvoiceImportOptions = Stoppable & {
  /** The goods leave the stock now. Without it the lines name no products. */
  readonly adjustStock: boolean
}

type FailedGroup = { readonly ref: string; readonly reason: string }

/**
 * The three add up to the number of planned groups, unless shouldStop ended the run early: groups
 * it never reached are in none of them.
 */
export type InvoiceImportResult = {
  readonly added: number
  readonly skipped: number
  readonly failed: readonly FailedGroup[]
}

/**
 * An upper bound, as a batch ends sooner when a buyer comes back.
 */
const SALES_PER_BATCH = 50

/**
 * Finds the id of a customer by name and phone.
 */
type Buyers = ReturnType<typeof peopleIndex<RecordId>>

/**
 * Goes through the groups in order, batch by batch. A sale that cannot be saved is noted and the
 * run goes on. An error from nextStep ends it with a refusal that tells how many were added, while
 * shouldStop ends it with the ordinary result.
 */
export async function applyInvoiceImport(
  plannedGroups: readonly InvoiceImportGroup[],
  options: InvoiceImportOptions,
  onProgress?: ImportProgress,
): Promise<InvoiceImportResult> {
  requireUid()
  // Invoices that are still on their way would look missing to isStillMissing, and their sales
  // would be written a second time.
  refuseUntilLoaded('invoices', 'payments', 'customers', 'catalog')
  const groups = plannedGroups.filter(({ outcome }) => outcome === 'add')
  const nextStep = startLongRun()
  // Kept for the whole run, since a buyer made in one batch has to be found in the later ones.
  const newBuyers: Buyers = peopleIndex()
  const failed: FailedGroup[] = []
  let [done, repeated] = [0, 0]
  // Every group that is done was added, failed or repeated: with 10 done, 1 failed and 2 repeated,
  // 7 were added.
  const added = () => done - failed.length - repeated
  while (done < groups.length && !options.shouldStop?.()) {
    try {
      await nextStep()
    } catch (error) {
      throw new LedgerRefusal(stoppedImport({ added: added(), updated: 0 }, messageOf(error)))
    }
    const batch = nextBatch(groups, done)
    // Asked again for each batch, as the books may change while a long run is under way.
    const wanted = batch.filter(isStillMissing)
    repeated += batch.length - wanted.length
    failed.push(...(await saveGroups(wanted, options, newBuyers)))
    // Failed and repeated sales count as done too. Otherwise the next round would take them up
    // again, and the progress would never reach its total.
    for (const _ of batch) {
      done++
      onProgress?.(done, groups.length)
    }
  }
  return { added: added(), skipped: plannedGroups.length - groups.length + repeated, failed }
}

/** The plan may be older than the books: a run that was stopped, or another phone, has written some of it since. */
function isStillMissing({ ref }: InvoiceImportGroup): boolean {
  // The reference is cleaned before the lookup, so another way of writing it doesn't pass for a
  // new sale.
  return !importedSales(getData().invoices).has(cleanReference(ref) ?? '')
}

/** Nobody buys twice in it: the second sale looks for a customer, and for what he owes, that the first has written. */
function nextBatch(groups: readonly InvoiceImportGroup[], start: number): readonly InvoiceImportGroup[] {
  // Buyers whom the plan has matched are told apart by their id, the others by name and phone.
  const matched = new Set<RecordId>()
  const strangers = peopleIndex<true>()
  let end = start
  for (const group of groups.slice(start, start + SALES_PER_BATCH)) {
    const { matchedCustomerId } = group
    // It stops here instead of passing over the sale, so the batch stays an unbroken run and the
    // order of the sheet holds. With buyers A, B, A it takes two, and the third opens the next
    // batch. The first group always gets in, as both sets are still empty, so the caller's loop
    // moves on each time.
    if (matchedCustomerId ? matched.has(matchedCustomerId) : strangers.find(buyerOf(group))) break
    if (matchedCustomerId) matched.add(matchedCustomerId)
    else strangers.add(buyerOf(group), true)
    end++
  }
  return groups.slice(start, end)
}

/** Gives those that failed. */
async function saveGroups(
  groups: readonly InvoiceImportGroup[],
  options: InvoiceImportOptions,
  newBuyers: Buyers,
): Promise<readonly FailedGroup[]> {
  const { written, failed } = await writeTogether(
    groups,
    (group, last: PlannedInvoice | undefined) => {
      // The plan's match goes first, then a customer made earlier in this run. Neither is there on
      // a stranger's first sale, and the planned invoice then tells which id he got.
      const customerId = group.matchedCustomerId ?? newBuyers.find(buyerOf(group))
      return plannedInvoice({ ...saleOf(group, options), customerId }, last)
    },
    (sale, writes) => sale.write(writes),
  )
  // Only sales that were written are remembered. A buyer whose sale failed may not be in the
  // books, and a later sale must not point to him.
  for (const { item: group, planned } of written) {
    const { customerId } = planned.invoice
    if (customerId && !group.matchedCustomerId) newBuyers.add(buyerOf(group), customerId)
  }
  return failed.map(({ item, error }) => ({
    ref: item.ref,
    reason: reasonOf(error, 'تعذّر الحفظ. حاول مجددًا.'),
  }))
}

/**
 * Adding and finding both go through this, so a buyer is always looked up by the same two fields
 * he was stored under.
 */
function buyerOf({ customerName, customerPhone }: InvoiceImportGroup) {
  return { name: customerName, phone: customerPhone }
}

function saleOf(group: InvoiceImportGroup, { adjustStock }: InvoiceImportOptions): InvoiceInput {
  // Paid 4,000 of 10,000 makes a credit sale, 10,000 or more a cash sale, and a missing amount
  // counts as 0. The marker leads the notes because it carries the sheet's reference into the
  // books, where a later run finds the sale by it.
  return {
    type: 'sale',
    date: group.date,
    customerName: group.customerName,
    customerPhone: group.customerPhone,
    items: group.items.map(({ matchedProductId, name, qty, unitPrice, costAtSale }) =>
      withoutAbsent({
        productId: adjustStock ? matchedProductId : undefined,
        name,
        qty,
        unitPrice,
        costAtSale,
      }),
    ),
    discount: group.discount ?? NO_DISCOUNT,
    taxRate: group.taxRate,
    paymentType: (group.paid ?? 0) < group.total ? 'credit' : 'cash',
    notes: `${invoiceImportMarker(group.ref)}${group.notes ?? ''}`.trim(),
    initialPaid: group.paid,
    initialMethod: methodNamed(group.method, getData().settings?.paymentMethods),
    asWritten: true,
    // What a customer has to his credit today did not pay for a sale of the past.
    skipAutoCredit: true,
  }
}
