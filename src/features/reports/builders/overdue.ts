/** The sales whose day of payment has passed, the longest ago first. */
import type { DueInvoice } from '@/core/sales/dues'
import { compareText } from '@/core/values/arabicText'
import { counted, NOUNS } from '@/core/values/counted'
import { daysBetween } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { finish } from '@/features/reports/finish'
import { isRefusal, link, qty, type Refusal, type Report, type ReportKit, row } from '@/features/reports/kit'
import { columnsFor, tableOf } from '@/features/reports/table'
import { findParty } from '@/features/reports/target'
import { customerNameOf, isOf } from './trade'

/** Late enough to be marked as a debt. */
const LONG_LATE = 60

/**
 * Late sales make the table and the total, and unpaid ones without a due date are just counted for
 * a note. A customer that cannot be settled on ends the report with the refusal.
 */
export function buildOverdue(kit: ReportKit): Report | Refusal {
  const customer = findParty(kit, 'customer')
  if (isRefusal(customer)) return customer

  // Both the late sales and the undated ones are picked from this list, so the note follows the
  // same customer as the table.
  const own = kit.rows().filter((document) => isOf(document, customer?.id))
  // The order matters beyond display, as the first entry is taken below as the oldest.
  const late = own.filter(({ overdue }) => overdue).sort((a, b) => compareText(a.dueDate, b.dueDate))
  // Without a due date a sale cannot be late, so it stays out of the total however old it is.
  // Other types of document are not counted.
  const undated = own.filter(
    ({ type, uncovered, dueDate }) => type === 'sale' && uncovered > 0 && !dueDate,
  ).length
  // Adds what is still uncovered, not the full amount of each sale.
  const total = sumOf(late, ({ uncovered }) => uncovered)
  // Due on 15 May and seen on 20 May gives 5. A missing date falls back to today and so counts as
  // 0 days.
  const daysLate = ({ dueDate = kit.today }: DueInvoice) => daysBetween(dueDate, kit.today)
  // Depends on the sort above. With nothing late it is 0, and the headline then leaves the figure
  // out.
  const oldest = late[0] ? daysLate(late[0]) : 0

  const { text, number, money, day } = columnsFor<DueInvoice>(kit)
  // Exactly 60 days still gets the milder tone; the debt tone starts at 61. The invoice number has
  // a # in the text but stays bare as a value.
  const list = tableOf(
    late,
    [
      text('الزبون', 'customer', customerNameOf),
      { ...text('الفاتورة', 'number', (sale) => sale.number), text: (sale) => `#${sale.number}` },
      day('الاستحقاق', 'due', ({ dueDate }) => dueDate),
      number('أيام التأخير', 'days_late', daysLate),
      money('الباقي', 'remaining', ({ uncovered }) => uncovered),
    ],
    (sale) => ({ tone: daysLate(sale) > LONG_LATE ? 'debt' : 'warn', href: kit.href(link.invoice(sale.id)) }),
  )

  return finish(
    kit,
    {
      title: 'المتأخرات',
      headline: [
        { label: 'إجمالي المتأخر', value: kit.money(total), tone: total > 0 ? 'debt' : 'paid' },
        { label: 'عدد الفواتير', value: qty(late.length) },
        late.length > 0 && { label: 'أقدم تأخير', value: counted(oldest, NOUNS.day), tone: 'warn' },
      ],
      sections: [
        {
          ...list.view,
          total:
            late.length > 0 ? row(['الإجمالي', '', '', '', kit.money(total)], { strong: true }) : undefined,
        },
      ],
      notes: [
        undated > 0 &&
          `${counted(undated, NOUNS.invoice)} غير مدفوعة بدون تاريخ استحقاق، ولا تدخل في المتأخرة.`,
      ],
      href: '/invoices',
    },
    {
      figures: {
        total: kit.num(total),
        count: late.length,
        oldest_days: oldest,
        unpaid_without_due_date: undated || undefined,
      },
      ...list.digest,
    },
  )
}
