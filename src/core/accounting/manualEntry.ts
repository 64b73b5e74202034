/** Manual entries: the only part of the journal that is written by hand and stored. */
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
