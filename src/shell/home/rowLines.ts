/** The second line of the rows on the home screens, and the colour in which it is written. */
import type { DebtorRow } from '@/core/parties/debtors'
import type { OccupancyFigures } from '@/core/rentals/occupancy'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { UnpaidItem, WaitingQuote } from '@/core/sales/waitingLists'
import { counted, NOUNS } from '@/core/values/counted'
import { type DateFormat, daysBetween, formatDay, type IsoDay } from '@/core/values/days'

/**
 * The tone is used as a key into the theme's colours, as in `c[line.tone]` in DebtorsPanel, so a
 * new tone needs a colour of the same name there.
 */
export type RowLine = { readonly text: string; readonly tone: 'muted' | 'debt' | 'warn' | 'paid' }

/**
 * Lateness wins over the invoice count. A debtor flagged overdue but without a `nextDue` counts as
 * zero days late and falls through to the muted text.
 */
export function debtorLine({ overdue, nextDue, invoiceCount }: DebtorRow, today: IsoDay): RowLine {
  // The earlier day goes first: a debt due three days ago gives 3, one due today gives 0 and stays
  // muted.
  const lateDays = overdue && nextDue ? daysBetween(nextDue, today) : 0
  if (lateDays > 0) return { text: `متأخر ${counted(lateDays, NOUNS.day)}`, tone: 'debt' }
  // An earlier balance, or a correction.
  const text = invoiceCount > 0 ? counted(invoiceCount, NOUNS.invoice) : 'على الحساب'
  return { text, tone: 'muted' }
}

function numberedLine(word: string, { number, date }: InvoiceRecord, format?: DateFormat): RowLine {
  return { text: `${word} رقم ${number} · ${formatDay(date, format)}`, tone: 'muted' }
}

export function unpaidLine({ invoice, lateDays }: UnpaidItem, format?: DateFormat): RowLine {
  if (lateDays > 0) return { text: `متأخرة ${counted(lateDays, NOUNS.day)}`, tone: 'debt' }
  return numberedLine('فاتورة', invoice, format)
}

/**
 * Acceptance is tested before expiry, so an accepted quote whose term has run out still reads as
 * accepted.
 */
export function quoteLine({ quote, accepted, expired }: WaitingQuote, format?: DateFormat): RowLine {
  if (accepted) return { text: 'وافق العميل، حوّله إلى فاتورة', tone: 'paid' }
  if (expired) return { text: 'انتهت صلاحيته', tone: 'warn' }
  return numberedLine('عرض', quote, format)
}

export function dueWords(dueDate: IsoDay, today: IsoDay): string {
  // Today goes first here, so the result is negative once the day has passed: -2 is negated below
  // and written as two days late.
  const daysLeft = daysBetween(today, dueDate)
  if (daysLeft < 0) return `متأخر ${counted(-daysLeft, NOUNS.day)}`
  if (daysLeft === 0) return 'يستحق اليوم'
  return daysLeft === 1 ? 'يستحق غدًا' : `يستحق بعد ${counted(daysLeft, NOUNS.day)}`
}

export function occupancyWords({ occupied, total, maintenance }: OccupancyFigures): string {
  // Units under maintenance can't be let, so they leave the total: 5 occupied of 10 with 2 in
  // maintenance reads as 5 of 8, and the 2 are named after it.
  const rented = `${occupied} مؤجرة من ${total - maintenance}`
  return maintenance > 0 ? `${rented} · ${maintenance} تحت الصيانة` : rented
}
