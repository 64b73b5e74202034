/** The sales tax that customers paid, month by month, and what of it the books still owe. */
import { trialBalance } from '@/core/accounting/statements/trialBalance'
import { ACCOUNT } from '@/core/money/chart'
import { shopChargesTax } from '@/core/reports/offered'
import { monthLabel } from '@/core/reports/reportPeriods'
import { summarise } from '@/core/reports/salesSummary'
import { compareText } from '@/core/values/arabicText'
import { monthOf } from '@/core/values/days'
import { finish } from '@/features/reports/finish'
import { type Report, type ReportKit, row } from '@/features/reports/kit'
import { columnsFor, tableOf } from '@/features/reports/table'
import { bySummary, tradeRows } from './trade'

/**
 * Sets the tax on the sales and returns of the period beside the balance of the tax account. The
 * totals are summarised from all rows at once, not added up from the months.
 */
export function buildTax(kit: ReportKit): Report {
  const rows = tradeRows(kit)
  const { tax, net } = summarise(rows, [], kit.decimals, kit.holds(), kit.costScope())
  // A month is dropped only when both its tax and its net are zero, so untaxed sales still get a
  // row. The newest month comes first.
  const months = bySummary(rows, ({ date }) => monthOf(date), kit.decimals, kit.holds(), kit.costScope())
    .filter(({ summary }) => summary.tax !== 0 || summary.net !== 0)
    .sort((a, b) => compareText(b.key, a.key))
  // No start is given, so this balance takes in everything up to the end of the period and can
  // exceed the tax collected within it. An account without a row owes 0.
  const owed =
    trialBalance(kit.journal(), undefined, kit.period.to).rows.find(
      ({ accountId }) => accountId === ACCOUNT.salesTax,
    )?.closing ?? 0
  const chargesTax = shopChargesTax(kit.ledger)

  const { text, money } = columnsFor<(typeof months)[number]>(kit)
  // The digest keeps the bare month key; the view needs a full day to name the month, hence the
  // added -01.
  const list = tableOf(months, [
    { ...text('الشهر', 'month', ({ key }) => key), text: ({ key }) => monthLabel(`${key}-01`) },
    money('المبيعات', 'net', ({ summary }) => summary.net),
    money('الضريبة', 'tax', ({ summary }) => summary.tax),
  ])

  return finish(
    kit,
    {
      title: 'الضريبة',
      headline: [
        { label: 'الضريبة المحصّلة', value: kit.money(tax) },
        { label: 'المبيعات', value: kit.money(net) },
        chargesTax && {
          label: 'المستحقة في الدفاتر',
          value: kit.money(owed),
          tone: owed > 0 ? 'warn' : undefined,
        },
      ],
      sections: [
        { ...list.view, total: row(['الإجمالي', kit.money(net), kit.money(tax)], { strong: true }) },
      ],
      notes: [!chargesTax && 'لا تُحسب ضريبة على المبيعات.'],
      href: '/accounting',
    },
    {
      figures: { tax: kit.num(tax), net_sales: kit.num(net), owed_in_books: kit.num(owed) },
      ...list.digest,
      notes: [!chargesTax && 'لا تُحسب ضريبة'],
    },
  )
}
