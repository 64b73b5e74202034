/** What came back in a period, why, and how it was made good. */
import { groupBy } from '@/core/records/lists'
import { cleanText } from '@/core/records/record'
import { summarise } from '@/core/reports/salesSummary'
import type { DueInvoice } from '@/core/sales/dues'
import { moneyAmong } from '@/core/sales/exchangedGoods'
import { paidByInvoice } from '@/core/sales/payment'
import { waivedBackWith } from '@/core/trash/companions'
import { compareText } from '@/core/values/arabicText'
import { sumOf } from '@/core/values/numbers'
import { finish } from '@/features/reports/finish'
import {
  isRefusal,
  link,
  pct,
  pctText,
  qty,
  type Refusal,
  type Report,
  type ReportKit,
} from '@/features/reports/kit'
import { columnsFor, NOTHING, tableOf } from '@/features/reports/table'
import { findParty } from '@/features/reports/target'
import { customerNameOf, heldNote, tradeRows } from './trade'

/**
 * Takes sales and returns of the period together, because the share of sales needs both, and then
 * narrows the rows to the returns for the two tables.
 */
export function buildReturns(kit: ReportKit): Report | Refusal {
  const customer = findParty(kit, 'customer')
  if (isRefusal(customer)) return customer

  const rows = tradeRows(kit, customer?.id)
  const { sales, returns } = summarise(rows, [], kit.decimals, kit.holds(), kit.costScope())
  // Returns of 6 against sales of 55 make about 10.9%. Without sales the share is set to 0 to
  // avoid dividing by zero, even if goods came back.
  const share = sales === 0 ? 0 : returns / sales
  // Newest first, in a new array, so the rows that were summarised keep their order.
  const back = rows.filter(({ type }) => type === 'return').sort((a, b) => compareText(b.date, a.date))
  // Adds up payments by the document they belong to. No period is passed, so money handed back
  // after the period still counts for a return made within it.
  const refunds = paidByInvoice(moneyAmong(kit.ledger.payments, kit.ledger))
  const refundOf = ({ id }: DueInvoice) => refunds.get(id) ?? 0
  // A discount that ended with the goods is no money of his.
  const endedWith = ({ id }: DueInvoice) => waivedBackWith(kit.ledger, id)?.amount ?? 0
  // What was not refunded went to the customer's account, less any discount that was cancelled
  // with the goods. With 30 remaining on a return and 10 of it such a discount, 20 was credited.
  const credited = sumOf(back, (row) => row.remaining - endedWith(row))
  // A blank reason has to come out as undefined here, because both the table and the grouping use
  // ?? to put their own words in its place.
  const reasonOf = ({ returnReason }: DueInvoice) => cleanText(returnReason)

  const document = columnsFor<DueInvoice>(kit)
  const list = tableOf(
    back,
    [
      document.day('التاريخ', 'date', ({ date }) => date),
      document.text('الزبون', 'customer', customerNameOf),
      { ...document.text('المستند', 'number', ({ number }) => number), text: ({ number }) => `#${number}` },
      {
        ...document.text('السبب', 'reason', (row) => reasonOf(row) ?? ''),
        // Shows NOTHING for a missing reason, while the column's value becomes empty text.
        text: (row) => reasonOf(row) ?? NOTHING,
      },
      document.money('القيمة', 'value', ({ total }) => total),
      document.owed('رُدّ نقدًا', undefined, refundOf),
    ],
    ({ id }) => ({ href: kit.href(link.invoice(id)) }),
  )
  // Returns without a reason are gathered in one group under a label. Reasons are compared as
  // cleaned text, so two wordings of one reason stay two rows, and the largest value comes first.
  const reasons = Array.from(
    groupBy(back, (row) => reasonOf(row) ?? 'بدون سبب'),
    ([reason, own]) => ({ reason, count: own.length, value: sumOf(own, ({ total }) => total) }),
  ).sort((a, b) => b.value - a.value)
  const reason = columnsFor<(typeof reasons)[number]>(kit)

  // The table by reason is passed on as a view alone; the digest carries the rows of the list of
  // returns. The refund column has no name there, so refunds reach the digest as the total
  // "refunded".
  return finish(
    kit,
    {
      title: 'الرواجع',
      headline: [
        { label: 'قيمة الرواجع', value: kit.money(returns), tone: returns === 0 ? undefined : 'warn' },
        { label: 'عدد الرواجع', value: qty(back.length) },
        { label: 'من المبيعات', value: pctText(share) },
      ],
      sections: [
        list.view,
        {
          title: 'حسب السبب',
          ...tableOf(reasons, [
            reason.text('السبب', undefined, (each) => each.reason),
            reason.number('العدد', undefined, ({ count }) => count),
            reason.money('القيمة', undefined, ({ value }) => value),
          ]).view,
        },
      ],
      notes: [
        credited !== 0 && `${kit.money(credited)} منها رجعت رصيدًا على حسابات الزبائن.`,
        heldNote(kit, back),
      ],
      href: '/invoices',
    },
    {
      figures: {
        returns: kit.num(returns),
        count: back.length,
        refunded: kit.num(sumOf(back, refundOf)),
        credited: kit.num(credited),
        share_of_sales_pct: pct(share),
      },
      ...list.digest,
    },
  )
}
