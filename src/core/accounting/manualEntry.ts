/** Manual entries: the only part of the journal that is written by hand and stored. */
import { ACCOUNT } from '@/core/money/chart'
import type { StoredRecord } from '@/core/records/record'
import { formatDay, type IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'

export type ManualEntryLine = {
  /** Empty on a line of the form whose account is not chosen yet. */
  readonly accountId: string
  readonly accountName: string
  readonly debit: MoneyAmount
  readonly credit: MoneyAmount
}

export type ManualEntry = StoredRecord & {
  /** Given at the first save and never changed. Entries from before the numbering have none. */
  readonly number?: string
  readonly date: IsoDay
  readonly memo: string
  readonly lines: readonly ManualEntryLine[]
}

type TypedLine = Omit<ManualEntryLine, 'accountName'>

const hasAmount = (line: TypedLine) => line.debit > 0 || line.credit > 0

/** The lines that take part in an entry: those with an account and an amount. */
export function completeLines<Line extends TypedLine>(lines: readonly Line[]): Line[] {
  return lines.filter((line) => line.accountId && hasAmount(line))
}

/** The totals under the form. An amount counts as soon as it is typed, before its account is chosen. */
export function manualEntryTotals(lines: readonly TypedLine[]): {
  debit: MoneyAmount
  credit: MoneyAmount
  difference: MoneyAmount
} {
  const begun = lines.filter((line) => line.accountId || hasAmount(line))
  const debit = sumOf(begun, (line) => line.debit)
  const credit = sumOf(begun, (line) => line.credit)
  return { debit, credit, difference: Math.abs(debit - credit) }
}

export function manualEntryProblem(
  entry: Pick<ManualEntry, 'date' | 'memo'> & { readonly lines: readonly TypedLine[] },
  closedThrough?: IsoDay,
): string | null {
  if (!entry.memo.trim()) return 'اكتب سببًا للقيد، فقيد بلا سبب لا يمكن مراجعته.'

  const lines = completeLines(entry.lines)
  if (lines.length < 2) return 'القيد يحتاج طرفين على الأقل: حساب مدين وحساب دائن.'
  if (lines.some((line) => line.debit > 0 && line.credit > 0)) {
    return 'كل سطر إمّا مدين أو دائن، لا الاثنين معًا.'
  }
  if (manualEntryTotals(lines).difference !== 0) {
    return 'المدين لا يساوي الدائن. لا يمكن ترحيل قيد غير متوازن.'
  }
  if (closedThrough && entry.date <= closedThrough) {
    return `الدفاتر مقفلة حتى ${formatDay(closedThrough)}. اختر تاريخًا بعده، أو اطلب من صاحب النشاط فتح الفترة.`
  }
  return null
}

const CUSTOMERS = 'لا يغيّر هذا القيد حساب أي زبون. لتصحيح حساب زبون افتح صفحته.'

/** The accounts that add up records of their own. An entry by hand moves the sum, and none of the records. */
const SUMS_OF_RECORDS: ReadonlyMap<string, string> = new Map([
  [ACCOUNT.receivable, CUSTOMERS],
  [ACCOUNT.customerCredit, CUSTOMERS],
  [ACCOUNT.customerCustody, CUSTOMERS],
  [ACCOUNT.payable, 'لا يغيّر هذا القيد حساب أي مورّد. لتصحيح حساب مورّد افتح صفحته.'],
  [ACCOUNT.staffAdvances, 'لا يغيّر هذا القيد سلفة أي موظف. سلف الموظف تُسجَّل وتُحذف من صفحته.'],
  [ACCOUNT.inventory, 'لا يغيّر هذا القيد كمية أي صنف ولا تكلفته. لتصحيح الكميات استعمل الجرد.'],
  [ACCOUNT.leaseDeposits, 'لا يغيّر هذا القيد تأمين أي مستأجر. يُسوّى التأمين من صفحة العقد.'],
])

/** What the writer of these lines may not expect, each once. It stops nobody. */
export function manualEntryCautions(lines: readonly Pick<ManualEntryLine, 'accountId'>[]): string[] {
  return [...new Set(lines.flatMap(({ accountId }) => SUMS_OF_RECORDS.get(accountId) ?? []))]
}

/** `series` is the letter of the staff member who writes the entry; the owner has none. */
export function manualEntryNumber(series: string | undefined, serial: number): string {
  return series ? `${series}-ق-${serial}` : `ق-${serial}`
}

export function manualEntryLabel(entry: Pick<ManualEntry, 'number'>): string {
  return entry.number || 'بدون رقم'
}

/** How the entry reads in the journal. */
export function manualEntryMemo({ number, memo }: Pick<ManualEntry, 'number' | 'memo'>): string {
  return number ? `قيد ${number}: ${memo}` : memo
}
