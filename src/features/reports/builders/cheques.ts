/** The cheques that nobody has cashed yet, those that press first. */
import {
  byDueDate,
  CHEQUE_KIND_LABEL,
  type Cheque,
  type ChequeTotal,
  chequeSummary,
  chequesDue,
  isOpenCheque,
  isOverdueCheque,
} from '@/core/money/cheques'
import { NO_ROWS } from '@/core/records/lists'
import { counted, NOUNS } from '@/core/values/counted'
import { daysBetween, type IsoDay } from '@/core/values/days'
import { finish } from '@/features/reports/finish'
import { link, type Report, type ReportKit } from '@/features/reports/kit'
import { columnsFor, tableOf } from '@/features/reports/table'

/**
 * Turns the ledger's cheques into a headline of totals and two tables. The cheques picked by
 * chequesDue fill the first table and the remaining open ones the second, with the same columns
 * and row look for both. The digest is built once more from the two lists joined, due cheques
 * first, while the totals come from chequeSummary and not from the rows. Everything is measured
 * against the kit's today, and the report's period plays no part.
 */
export function buildCheques(kit: ReportKit): Report {
  const { ledger, today } = kit
  const { pending, overdue, dueThisWeek } = chequeSummary(ledger.cheques, today)
  const due = chequesDue(ledger.cheques, today)
  // The includes test goes by object identity, so it relies on chequesDue handing back the
  // ledger's own objects. The filter makes a new array, so sorting it leaves the ledger's order
  // alone.
  const rest = (ledger.cheques ?? NO_ROWS)
    .filter((cheque) => isOpenCheque(cheque) && !due.includes(cheque))
    .sort(byDueDate)

  const { text, money, day } = columnsFor<Cheque>(kit)
  const columns = [
    {
      ...text('النوع', 'kind', ({ kind }) => (kind === 'received' ? 'in' : 'out')),
      // Must follow the spread, as it replaces the text that came with it: the reader sees the
      // label, while the column's value stays 'in' or 'out'.
      text: ({ kind }: Cheque) => CHEQUE_KIND_LABEL[kind],
    },
    text('الطرف', 'party', ({ partyName }) => partyName),
    text('المصرف والرقم', undefined, ({ bank, number }) => `${bank} #${number}`),
    day('الاستحقاق', 'due', ({ dueDate }) => dueDate),
    money('القيمة', 'amount', ({ amount }) => amount),
    text('الحالة', undefined, ({ dueDate }) => whenDue(dueDate, today)),
  ]
  // With a count of 0 this is false instead of an entry, so the headline is not filled with zeros.
  const pressing = (label: string, { amount, count }: ChequeTotal, tone: 'debt' | 'accent') =>
    count > 0 && { label: `${label} (${count})`, value: kit.money(amount), tone }
  const lookOf = (cheque: Cheque) => ({ tone: toneOf(cheque, today), href: kit.href(partyPage(cheque)) })

  return finish(
    kit,
    {
      title: 'الصكوك',
      headline: [
        { label: 'صكوك لنا معلّقة', value: kit.money(pending.in.amount), tone: 'paid' },
        { label: 'صكوك علينا معلّقة', value: kit.money(pending.out.amount), tone: 'warn' },
        pressing('متأخرة لنا', overdue.in, 'debt'),
        pressing('متأخرة علينا', overdue.out, 'debt'),
        pressing('تستحق لنا خلال أسبوع', dueThisWeek.in, 'accent'),
        pressing('تستحق علينا خلال أسبوع', dueThisWeek.out, 'accent'),
      ],
      sections: [
        { title: 'المستحقة والمتأخرة', ...tableOf(due, columns, lookOf).view },
        { title: 'بقية الصكوك المعلّقة', ...tableOf(rest, columns, lookOf).view },
      ],
      notes: [due.length + rest.length === 0 && 'لا توجد صكوك معلّقة.'],
      href: '/cheques',
    },
    {
      figures: {
        pending_in: kit.num(pending.in.amount),
        pending_out: kit.num(pending.out.amount),
        overdue_in: kit.num(overdue.in.amount),
        overdue_out: kit.num(overdue.out.amount),
        overdue_count: overdue.in.count + overdue.out.count,
        due_7_days_in: kit.num(dueThisWeek.in.amount),
        due_7_days_out: kit.num(dueThisWeek.out.amount),
        due_7_days_count: dueThisWeek.in.count + dueThisWeek.out.count,
      },
      ...tableOf([...due, ...rest], columns).digest,
    },
  )
}

/**
 * The difference is below zero once the due date has passed: 3 days ago gives -3, shown as late by
 * 3 days, and 5 days ahead gives 5. Zero has its own wording.
 */
function whenDue(dueDate: IsoDay, today: IsoDay): string {
  const days = daysBetween(today, dueDate)
  if (days === 0) return 'يستحق اليوم'
  return `${days < 0 ? 'متأخر' : 'بعد'} ${counted(Math.abs(days), NOUNS.day)}`
}

function toneOf(cheque: Cheque, today: IsoDay): 'debt' | 'paid' | 'warn' {
  // Tested before the direction, so a late cheque is marked as debt even when the money is coming
  // in.
  if (isOverdueCheque(cheque, today)) return 'debt'
  return cheque.kind === 'received' ? 'paid' : 'warn'
}

function partyPage({ partyType, partyId }: Cheque): string | undefined {
  // A link needs both the type and the id, so a cheque that lacks either has no page.
  if (!partyType || !partyId) return undefined
  return partyType === 'supplier' ? link.supplier(partyId) : link.customer(partyId)
}
