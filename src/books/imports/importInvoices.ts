/** Writes a planned sheet of past sales, as the ordinary save would. One that fails is listed, and the rest go on. */
import { startLongRun } from '@/books/frame/longRun'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import type { InvoiceInput } from '@/books/sales/invoiceRecord'
import { type PlannedInvoice, plannedInvoice } from '@/books/sales/saveInvoice'
import { peopleIndex } from '@/core/imports/people'
import {
  type ImportProgress,
  type InvoiceImportGroup,
  type Stoppable,
  stoppedImport,
} from '@/core/imports/plannedRows'
import { methodNamed } from '@/core/money/paymentMethods'
import { invoiceImportMarker } from '@/core/records/marks'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { normalizeArabic } from '@/core/values/arabicText'
import { phoneKey } from '@/core/values/phoneKey'
import { LedgerRefusal, messageOf } from '@/core/values/refusal'
import { getData } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'
import { reasonOf } from '@/store/writes/refusalCode'
import { refuseUntilLoaded } from './whenLoaded'

type InvoiceImportOptions = Stoppable & {
  /** The goods leave the stock now. Without it the lines name no products. */
  readonly adjustStock: boolean
}

type FailedGroup = { readonly ref: string; readonly reason: string }

export type InvoiceImportResult = {
  readonly added: number
  readonly skipped: number
  readonly failed: readonly FailedGroup[]
}

const SALES_PER_BATCH = 50

type Buyers = ReturnType<typeof peopleIndex<RecordId>>

export async function applyInvoiceImport(
  plannedGroups: readonly InvoiceImportGroup[],
  options: InvoiceImportOptions,
  onProgress?: ImportProgress,
): Promise<InvoiceImportResult> {
  requireUid()
  refuseUntilLoaded('invoices', 'payments', 'customers', 'catalog')
  const groups = plannedGroups.filter(({ outcome }) => outcome === 'add')
  const nextStep = startLongRun()
  const newBuyers: Buyers = peopleIndex()
  const failed: FailedGroup[] = []
  let done = 0
  while (done < groups.length && !options.shouldStop?.()) {
    try {
      await nextStep()
    } catch (error) {
      throw new LedgerRefusal(stoppedImport({ added: done - failed.length, updated: 0 }, messageOf(error)))
    }
    const batch = nextBatch(groups, done)
    failed.push(...(await saveGroups(batch, options, newBuyers)))
    for (const _ of batch) {
      done++
      onProgress?.(done, groups.length)
    }
  }
  return { added: done - failed.length, skipped: plannedGroups.length - groups.length, failed }
}

/** Nobody buys twice in it: the second sale looks for a customer, and for what he owes, that the first has written. */
function nextBatch(groups: readonly InvoiceImportGroup[], start: number): readonly InvoiceImportGroup[] {
  const buyers = new Set<string>()
  let end = start
  for (const { matchedCustomerId, customerName, customerPhone } of groups.slice(
    start,
    start + SALES_PER_BATCH,
  )) {
    const buyer = matchedCustomerId ?? (phoneKey(customerPhone) || normalizeArabic(customerName))
    if (buyers.has(buyer)) break
    buyers.add(buyer)
    end++
  }
  return groups.slice(start, end)
}

/** One batch. Gives those that failed. */
async function saveGroups(
  groups: readonly InvoiceImportGroup[],
  options: InvoiceImportOptions,
  newBuyers: Buyers,
): Promise<readonly FailedGroup[]> {
  const failed: FailedGroup[] = []
  const fail = ({ ref }: InvoiceImportGroup, error: unknown) =>
    failed.push({ ref, reason: reasonOf(error, 'تعذّر الحفظ. حاول مجددًا.') })
  const planned: { readonly group: InvoiceImportGroup; readonly sale: PlannedInvoice }[] = []
  try {
    await inTurn(async () => {
      for (const group of groups) {
        const buyer = { name: group.customerName, phone: group.customerPhone }
        const customerId = group.matchedCustomerId ?? newBuyers.find(buyer)
        try {
          const sale = await plannedInvoice({ ...saleOf(group, options), customerId }, planned.at(-1)?.sale)
          planned.push({ group, sale })
        } catch (error) {
          fail(group, error)
        }
      }
      await together((writes) => {
        for (const { sale } of planned) sale.write(writes)
      })
    })
    for (const { group, sale } of planned) {
      const { customerId } = sale.invoice
      if (customerId && !group.matchedCustomerId)
        newBuyers.add({ name: group.customerName, phone: group.customerPhone }, customerId)
    }
  } catch (error) {
    for (const { group } of planned) fail(group, error)
  }
  return failed
}

function saleOf(group: InvoiceImportGroup, { adjustStock }: InvoiceImportOptions): InvoiceInput {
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
    discount: group.discount ?? { mode: 'amount', value: 0 },
    taxRate: group.taxRate,
    paymentType: (group.paid ?? 0) < group.total ? 'credit' : 'cash',
    notes: `${invoiceImportMarker(group.ref)}${group.notes ?? ''}`.trim(),
    initialPaid: group.paid,
    initialMethod: methodNamed(group.method, getData().settings?.paymentMethods),
    // What a customer has to his credit today did not pay for a sale of the past.
    skipAutoCredit: true,
  }
}
