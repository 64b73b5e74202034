/** The records among which a deletion of several is chosen, each as one row. */
import type { Books } from '@/core/books'
import type { Expense } from '@/core/expenses/expense'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { customerLabel, documentName, type InvoiceRecord } from '@/core/sales/invoice'
import type { Capability } from '@/core/team/capabilities'
import { compareText } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { customerHistoryTargets } from './choosingTargets'
import {
  type DeleteKind,
  type DeleteTarget,
  KIND_LABEL,
  type RecordOfKind,
  recordOfKind,
  requiredCapability,
  targetLabel,
} from './targets'

export type DeleteCandidate = {
  /**
   * Kind and id together, such as `payment:p`, so that records of two kinds with one id stay
   * apart.
   */
  readonly key: string
  readonly target: DeleteTarget
  readonly title: string
  readonly sub?: string
  /** Empty where the record has no day. */
  readonly date: IsoDay
  /**
   * Without a sign. Absent for a customer, and for a payment, entry or expense of zero.
   */
  readonly amount?: MoneyAmount
  /** Whoever has this may delete it. */
  readonly needs?: Capability
}

/**
 * The entry is passed for entries alone, where the capability may depend on the record as well as
 * on its kind.
 */
const keyed = (target: DeleteTarget, entry?: PartyEntry) => ({
  key: `${target.kind}:${target.id}`,
  target,
  needs: requiredCapability(target.kind, entry),
})

/**
 * ISO days sort as text in the order of time, and an empty day falls behind them all.
 */
const latestFirst = (a: DeleteCandidate, b: DeleteCandidate) => compareText(b.date, a.date)

export function invoiceCandidate(invoice: InvoiceRecord): DeleteCandidate {
  return {
    ...keyed({ kind: 'invoice', id: invoice.id }),
    title: documentName(invoice),
    sub: customerLabel(invoice),
    date: invoice.date,
    amount: invoice.total,
  }
}

export function expenseCandidates(expenses: readonly Expense[]): DeleteCandidate[] {
  // The map makes a new array, so sorting leaves the caller's list as it was.
  return expenses
    .map(({ id, note, date, amount }) => ({
      ...keyed({ kind: 'expense', id }),
      title: note || KIND_LABEL.expense,
      date,
      amount,
    }))
    .sort(latestFirst)
}

/** A customer and all his history. The titles of his history leave his name out: every row would repeat it. */
export function customerCandidates(books: Books, customerId: RecordId): DeleteCandidate[] {
  return customerHistoryTargets(books, customerId, true)
    .map((target) => {
      // Keeps what stands before the first separator, which drops the name after it. A label
      // without a separator stays whole.
      const [title = ''] = targetLabel(books, target).split(' · ')
      const record = recordOfKind(books, target.kind, target.id)
      const date = record && 'date' in record ? record.date : ''
      const entry = target.kind === 'entry' ? byId(books.entries).get(target.id) : undefined
      return { ...keyed(target, entry), title, date, amount: record && amountOf(record) }
    })
    .sort(latestFirst)
}

/**
 * The total is asked for first and is given as it stands, even when zero. Other amounts lose their
 * sign, so -2,000 becomes 2,000, and zero becomes undefined.
 */
function amountOf(record: RecordOfKind<DeleteKind>): MoneyAmount | undefined {
  if ('total' in record) return record.total
  return 'amount' in record ? Math.abs(record.amount) || undefined : undefined
}
