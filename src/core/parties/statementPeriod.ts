/** A party's statement over the last days, or over one of a customer's projects. */
import type { PaymentSettings } from '@/core/money/paymentMethods'
import { recordLinks } from '@/core/records/links'
import { byId, NO_ROWS, type Rows, recordsWith } from '@/core/records/lists'
import { newestFirst, type RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import { addDays, type IsoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import type { DayWindow } from '@/core/values/periods'
import type { AccountEntry } from './accountMovements'
import { accountLines, type PartyStatementRow } from './accountStatement'
import { balanceBefore } from './balances'
import type { AccountClosing } from './closing'
import { movedFrom, type SpentSince, spentByTaker, takerId } from './freedMoney'

export const STATEMENT_PERIODS = [
  { value: 'all', label: 'كل الحركات' },
  { value: '30', label: '30 يومًا' },
  { value: '90', label: '90 يومًا' },
] as const

export type StatementPeriod = (typeof STATEMENT_PERIODS)[number]['value']

export type StatementWindow = { readonly from: IsoDay; readonly to: IsoDay }

export type PartyAccount = {
  readonly documents: readonly InvoiceRecord[]
  readonly payments: readonly Payment[]
  readonly entries: readonly AccountEntry[]
  readonly closings: readonly AccountClosing[]
  /** A customer's money that had become free on his documents, and was spent since. */
  readonly spent?: readonly SpentSince[]
}

/** Today is one of the period's days. The whole history has no window. */
export function statementWindow(period: StatementPeriod, today: IsoDay): StatementWindow | undefined {
  return period === 'all' ? undefined : { from: addDays(today, 1 - Number(period)), to: today }
}

/**
 * Opening balances, adjustments and credit belong to the customer, and to none of his projects. Of a cheque that bounced, a project
 * has what it had paid there, and of spent credit what had become free there.
 */
export function projectAccount(account: PartyAccount, projectId: RecordId): PartyAccount {
  const isOfProject = (row: { readonly projectId?: RecordId }) => row.projectId === projectId
  const documents = account.documents.filter(isOfProject)
  const documentsById = byId(documents)
  const payments = account.payments.filter(({ invoiceId }) => documentsById.has(invoiceId))
  const spent = movedFrom(documents, account.spent)
  const taken = spentByTaker(spent)
  const entries = account.entries.flatMap((entry) => {
    const lost = recordsWith(entry.bounces ?? NO_ROWS, payments)
    const amount = sumOf(lost, (payment) => payment.amount) + (taken.get(entry.id) ?? 0)
    return amount > 0 ? { ...entry, amount } : NO_ROWS
  })
  return {
    documents,
    payments,
    entries: [...entries, ...spent.flatMap((part) => countedElsewhere(part, account.documents))],
    closings: account.closings.filter(isOfProject),
  }
}

/** No entry tells of what pays another sale or an old debt by itself. It does so once both documents are there. */
function countedElsewhere(part: SpentSince, documents: Rows<InvoiceRecord>): AccountEntry[] {
  const { sourceId, entryId, saleId = '', amount } = part
  const [later] = recordsWith([sourceId, saleId], documents).sort(newestFirst)
  if (entryId || !later?.customerId) return []
  const { date, createdAt, customerId } = later
  const other = byId(documents).get(amount > 0 ? saleId : sourceId)
  const named = other && `فاتورة #${other.number}`
  return [
    {
      id: takerId(part),
      party: 'customer',
      partyId: customerId,
      kind: 'credit',
      amount,
      date,
      createdAt,
      // What had paid a sale that went to another customer stands on his account, and is no document.
      note: amount > 0 ? `حُسب له في ${named ?? 'دين سابق'}` : `سُدّد من ${named ?? 'رصيده'}`,
      href: recordLinks.invoice((other ?? later).id),
    },
  ]
}

export function statementLines(
  { documents, payments, entries, closings }: PartyAccount,
  window: DayWindow | undefined,
  paidBy?: PaymentSettings,
): PartyStatementRow[] {
  const from = window?.from
  const opening = from ? { amount: balanceBefore(documents, entries, payments, from), date: from } : undefined
  return accountLines(documents, entries, { payments, closings, window, opening, paidBy })
}
