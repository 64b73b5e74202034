/** The cheques that nobody has cashed yet, those that press first. */
import {
  byDueDate,
  CHEQUE_KIND_LABEL,
  type Cheque,
  chequeSummary,
  chequesDue,
  isOpenCheque,
  isOverdueCheque,
} from '@/core/money/cheques'
import { NO_ROWS } from '@/core/records/lists'
import { counted, NOUNS } from '@/core/values/counted'
import { daysBetween, type IsoDay } from '@/core/values/days'
import { finish, link, type Report, type ReportKit } from '@/features/reports/kit'
import { columnsFor, tableOf } from '@/features/reports/table'

export function buildCheques(kit: ReportKit): Report {
  const { ledger, today } = kit
  const summary = chequeSummary(ledger.cheques, today)
  const due = chequesDue(ledger.cheques, today)
  const rest = (ledger.cheques ?? NO_ROWS)
    .filter((cheque) => isOpenCheque(cheque) && !due.includes(cheque))
    .sort(byDueDate)

  const { text, money, day } = columnsFor<Cheque>(kit)
  const columns = [
    {
      ...text('النوع', 'kind', ({ kind }) => (kind === 'received' ? 'in' : 'out')),
      text: ({ kind }: Cheque) => CHEQUE_KIND_LABEL[kind],
    },
    text('الطرف', 'party', ({ partyName }) => partyName),
    text('المصرف والرقم', undefined, ({ bank, number }) => `${bank} #${number}`),
    day('الاستحقاق', 'due', ({ dueDate }) => dueDate),
    money('القيمة', 'amount', ({ amount }) => amount),
    text('الحالة', undefined, ({ dueDate }) => whenDue(dueDate, today)),
  ]
  const lookOf = (cheque: Cheque) => ({ tone: toneOf(cheque, today), href: kit.href(partyPage(cheque)) })

  return finish(
    kit,
    {
      title: 'الصكوك',
      headline: [
        { label: 'صكوك لنا معلّقة', value: kit.money(summary.pendingIn), tone: 'paid' },
        { label: 'صكوك علينا معلّقة', value: kit.money(summary.pendingOut), tone: 'warn' },
        summary.overdueCount > 0 && {
          label: `متأخرة (${summary.overdueCount})`,
          value: kit.money(summary.overdue),
          tone: 'debt',
        },
        summary.dueThisWeekCount > 0 && {
          label: `تستحق خلال أسبوع (${summary.dueThisWeekCount})`,
          value: kit.money(summary.dueThisWeek),
          tone: 'accent',
        },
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
        pending_in: kit.num(summary.pendingIn),
        pending_out: kit.num(summary.pendingOut),
        overdue: kit.num(summary.overdue),
        overdue_count: summary.overdueCount,
        due_7_days: kit.num(summary.dueThisWeek),
        due_7_days_count: summary.dueThisWeekCount,
      },
      ...tableOf([...due, ...rest], columns).digest,
    },
  )
}

function whenDue(dueDate: IsoDay, today: IsoDay): string {
  const days = daysBetween(today, dueDate)
  if (days === 0) return 'يستحق اليوم'
  return `${days < 0 ? 'متأخر' : 'بعد'} ${counted(Math.abs(days), NOUNS.day)}`
}

function toneOf(cheque: Cheque, today: IsoDay): 'debt' | 'paid' | 'warn' {
  if (isOverdueCheque(cheque, today)) return 'debt'
  return cheque.kind === 'received' ? 'paid' : 'warn'
}

function partyPage({ partyType, partyId }: Cheque): string | undefined {
  if (!partyType || !partyId) return undefined
  return partyType === 'supplier' ? link.supplier(partyId) : link.customer(partyId)
}
