/** What was sold in a period, what came in for it, and what was earned. */
import { onAccount, sumCreditsIn } from '@/core/parties/balances'
import { debtorKey } from '@/core/parties/debtorAccounts'
import { byId, groupBy } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { coverageNote, flatNote, isEstimate, typedNote } from '@/core/reports/profitNotes'
import {
  netBeforeTax,
  shownProfit,
  sumCollected,
  summarise,
  uncollectedInWindow,
} from '@/core/reports/salesSummary'
import { bucketFor } from '@/core/reports/series'
import { paidWithReturn } from '@/core/sales/builtOn'
import type { DueInvoice } from '@/core/sales/dues'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import { finish } from '@/features/reports/finish'
import { delta, isRefusal, pct, qty, type Refusal, type Report, type ReportKit } from '@/features/reports/kit'
import { findParty } from '@/features/reports/target'
import { SALES_GROUPS, salesSection } from './salesSections'
import { groupOf, heldNote, isOf, previousRows, profitFigure, seriesStart, tradeRows } from './trade'

/**
 * Summarises the rows of the period, gets the money received from collection, and leaves the table
 * to salesSection. Everything that tells of costs hangs on seeCost, in the headline, the notes,
 * the figures and the previous period alike, so a new figure about profit needs the same check.
 */
export function buildSales(kit: ReportKit): Report | Refusal {
  const customer = findParty(kit, 'customer')
  if (isRefusal(customer)) return customer

  const { seeCost } = kit.can
  const rows = tradeRows(kit, customer?.id)
  // The earlier period below is summarised with the same decimals, holds and cost scope, because
  // the changes shown in the headline mean something only when both sides are reckoned alike.
  const summary = summarise(rows, [], kit.decimals, kit.holds(), kit.costScope())
  const earlier = previousRows(kit, customer?.id)
  const previous = earlier && summarise(earlier, [], kit.decimals, kit.holds(), kit.costScope())
  const { coverage, returns, sales, saleCount, tax } = summary
  // The headline and its comparison both use the net without tax. The tax is told separately, in a
  // note and a figure, when there is any.
  const net = netBeforeTax(summary)
  const profit = shownProfit(summary)
  // Divides the sales before returns by the number of sales: 55 over 2 invoices gives 27.5.
  // Without a sale it is 0, not a division by zero.
  const average = saleCount === 0 ? 0 : roundHalfUp(sales / saleCount)
  const { collected, uncollected } = collection(kit, customer?.id)
  // The fallback grouping is a step of time chosen from the length of the series, so a request
  // without a known grouping still gets a table that suits the period.
  const group = groupOf(kit, SALES_GROUPS, bucketFor(seriesStart(kit, rows), kit.period.to))
  const section = salesSection(kit, group, rows, summary)

  // Notes and figures that do not apply are passed as false or spread as nothing, and do not show
  // up in the report.
  return finish(
    kit,
    {
      title: customer ? `المبيعات: ${customer.name}` : 'المبيعات',
      headline: [
        {
          label: 'صافي المبيعات',
          value: kit.money(net),
          delta: delta(kit, net, previous && netBeforeTax(previous)),
        },
        {
          label: 'عدد الفواتير',
          value: qty(saleCount),
          delta: delta(kit, saleCount, previous?.saleCount, 'count'),
        },
        { label: 'المحصّل', value: kit.money(collected), tone: 'paid' },
        seeCost
          ? profitFigure(kit, summary, previous)
          : { label: 'متوسط الفاتورة', value: kit.money(average) },
      ],
      sections: [section.view],
      notes: [
        returns > 0 && `بعد خصم الرواجع ${kit.money(returns)}.`,
        tax > 0 && `وحُصِّلت فوقها ضريبة ${kit.money(tax)}، تُورَّد ولا تُحتسب ضمن الربح.`,
        seeCost && flatNote(coverage, kit.money),
        uncollected > 0 && `من مبيعات الفترة لم يُحصَّل بعد ${kit.money(uncollected)}.`,
        seeCost && coverageNote(coverage, kit.money),
        seeCost && typedNote(coverage, kit.money),
        group !== 'project' && group !== 'seller' && heldNote(kit, rows),
        group === 'customer' && namelessNote(kit, rows),
      ],
      href: '/reports',
    },
    {
      figures: {
        net_sales: kit.num(net),
        ...(returns !== 0 && { sales: kit.num(sales), returns: kit.num(returns) }),
        ...(tax !== 0 && { tax: kit.num(tax) }),
        invoices: saleCount,
        average: kit.num(average),
        collected: kit.num(collected),
        uncollected: kit.num(uncollected),
        ...(seeCost && { gross_profit: kit.num(profit) }),
        ...(seeCost &&
          isEstimate(coverage) && {
            costed_share_pct: pct(coverage.share),
            uncosted_sales: kit.num(coverage.missing),
          }),
      },
      previous: previous && {
        net_sales: kit.num(netBeforeTax(previous)),
        invoices: previous.saleCount,
        gross_profit: seeCost ? kit.num(shownProfit(previous)) : undefined,
      },
      ...section.digest,
    },
  )
}

/** A customer without a name has no row of his own. */
function namelessNote({ money }: ReportKit, rows: readonly DueInvoice[]): string | undefined {
  // Counts the documents that have no debtor key, each by its type and total. When they come to 0
  // the note is left out, as nothing is then missing from the customer table.
  const sold = sumOf(rows, (row) => (debtorKey(row) ? 0 : onAccount(row.type, row.total)))
  return sold === 0 ? undefined : `منها ${money(sold)} مبيعات بلا اسم زبون، وليس لها سطر هنا.`
}

/** Money that came in during the period, for whatever sale, and what is still owed on the period's own. */
function collection({ ledger, period, rows, within }: ReportKit, customerId: string | undefined) {
  // Documents of all dates, not just the period's. uncollectedInWindow is given the period
  // separately and picks out what belongs to it.
  const documents = rows().filter((document) => isOf(document, customerId))
  const stored = byId(ledger.invoices)
  // Looks like a map from id to type, but answers undefined for a document of another customer.
  // That keeps other customers' payments out of the sum when the report is about one of them.
  const typeById = {
    get(id: RecordId) {
      const document = stored.get(id)
      return document && isOf(document, customerId) ? document.type : undefined
    },
  }
  // Chosen by the day of the payment, not of the sale, so money for an older invoice counts in the
  // period in which it came in. Payments that paidWithReturn recognises are left out.
  const received = ledger.payments?.filter(
    (payment) => within(payment.date) && !paidWithReturn(payment, stored),
  )
  const entries = customerId
    ? groupBy(ledger.entries, ({ partyId }) => partyId).get(customerId)
    : ledger.entries
  // The two amounts have different bases: collected is money by its own date, credits from account
  // entries included, while uncollected concerns the period's own sales. They need not add up to
  // the sales.
  return {
    collected: sumCollected(received, typeById) + sumCreditsIn(entries, period.from, period.to),
    uncollected: uncollectedInWindow(documents, period),
  }
}
