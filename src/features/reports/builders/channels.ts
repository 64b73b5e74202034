/** What was eaten here, taken away and delivered, and what the delivery apps cost. */
import { type ChannelRow, type ChannelSales, channelSales, NO_CHANNEL } from '@/core/reports/channelSales'
import { summarise } from '@/core/reports/salesSummary'
import { roundHalfUp, roundTo, sumOf } from '@/core/values/numbers'
import type { DayWindow } from '@/core/values/periods'
import { finish } from '@/features/reports/finish'
import { delta, pctText, qty, type Report, type ReportKit } from '@/features/reports/kit'
import { columnsFor, tableOf } from '@/features/reports/table'
import { tradeRows } from './trade'

/**
 * What the columns read, so that the sum of all channels can pass through them like a single
 * channel.
 */
type Shown = Pick<ChannelRow, 'label' | 'orders' | 'sales' | 'commission' | 'commissionRate' | 'net'>

/**
 * No orders gives 0 instead of a division by zero. Sales of 1000 over 3 orders give 333.
 */
const averageOf = ({ orders, sales }: Shown) => (orders > 0 ? roundHalfUp(sales / orders) : 0)

export function buildChannels(kit: ReportKit): Report {
  const { period, args } = kit
  const { rows, total } = salesIn(kit, period)
  // Stays undefined unless a comparison was asked for and the period has a previous one; the
  // headline then hands undefined to delta, and no previous figures are given.
  const before = args.compare && period.previous ? salesIn(kit, period.previous).total : undefined
  // Returns are summed on their own and appear only in a note and a figure. They are not taken off
  // any channel's sales.
  const returns = sumOf(tradeRows(kit), ({ type, total: value }) => (type === 'return' ? value : 0))
  // A commission of 0 still counts as an app; only undefined means there is none. This one flag
  // governs the commission and net columns, the third headline entry and the app figures, so that
  // they come and go together.
  const hasApps = rows.some(({ commission }) => commission !== undefined)
  const isEstimated = rows.some(({ estimated }) => estimated)
  const hasUnknown = rows.some(({ key }) => key === NO_CHANNEL)
  // Sales without a channel go last however large they are, and the others run from the highest
  // sales down. The copy keeps the sort from reordering the rows themselves.
  const channels = [...rows].sort(
    (a, b) => Number(a.key === NO_CHANNEL) - Number(b.key === NO_CHANNEL) || b.sales - a.sales,
  )
  // A fraction, not a percentage: 250 out of 1000 is 0.25, which the digest column turns into 25.
  // With no sales at all the share is 0.
  const shareOf = ({ sales }: Shown) => (total.sales > 0 ? sales / total.sales : 0)
  const all: Shown = { ...total, label: 'المجموع' }

  const { text, number, money } = columnsFor<Shown>(kit)
  const columns = [
    text('نوع الطلب', 'channel', ({ label }) => label),
    number('الطلبات', 'orders', ({ orders }) => orders),
    money('المبيعات', 'sales', ({ sales }) => sales),
    money('متوسط الطلب', 'average_order', averageOf),
    {
      label: 'النسبة',
      kind: 'percent' as const,
      text: (each: Shown) => pctText(shareOf(each)),
      name: 'share_pct',
      value: (each: Shown) => roundHalfUp(shareOf(each) * 100),
    },
    hasApps && {
      label: 'العمولة',
      kind: 'money' as const,
      // A channel without commission shows a blank cell, so it can't be mistaken for an app that
      // charged 0.
      text: ({ commission }: Shown) => (commission === undefined ? '' : kit.money(commission)),
      name: 'commission',
      value: ({ commission }: Shown) => (commission === undefined ? '' : kit.num(commission)),
    },
    hasApps && {
      name: 'commission_pct',
      // The rate is a fraction and is written as a percentage with one decimal, so 0.125 becomes
      // 12.5. This column has no heading, only a name for the digest.
      value: ({ commissionRate }: Shown) =>
        commissionRate === undefined ? '' : roundTo(commissionRate * 100, 1),
    },
    hasApps && money('الصافي', 'net', ({ net }) => net),
  ]
  const { view, digest } = tableOf(channels, columns, ({ key }: ChannelRow) => ({
    tone: key === NO_CHANNEL ? 'warn' : undefined,
  }))

  // The total row is made by sending the sum through the same columns as a table of one row and
  // taking that row, so its cells line up with the list. With a single channel it would only
  // repeat that channel, so it is left out.
  return finish(
    kit,
    {
      title: 'المبيعات حسب نوع الطلب',
      headline: [
        {
          label: 'المبيعات قبل الرواجع',
          value: kit.money(total.sales),
          delta: delta(kit, total.sales, before?.sales),
        },
        {
          label: 'الطلبات',
          value: qty(total.orders),
          delta: delta(kit, total.orders, before?.orders, 'count'),
        },
        hasApps
          ? { label: 'عمولة التطبيقات', value: kit.money(total.commission) }
          : { label: 'متوسط الطلب', value: kit.money(averageOf(all)) },
      ],
      sections: [
        {
          ...view,
          total:
            rows.length > 1
              ? tableOf([all], columns, () => ({ strong: true })).view.rows.slice()[0]
              : undefined,
        },
      ],
      notes: [
        hasUnknown && '«غير محدد»: مبيعات من خارج نقطة البيع، أو قبل تفعيل المنيو.',
        isEstimated && 'عمولة التطبيقات تقديرية حتى استلام مستحقاتها.',
        returns > 0 && `الرواجع في الفترة ${kit.money(returns)}، ولا تُحسب على أنواع الطلبات.`,
      ],
      href: '/reports/channels',
    },
    {
      figures: {
        sales: kit.num(total.sales),
        orders: total.orders,
        average_order: kit.num(averageOf(all)),
        ...(hasApps && {
          app_commission: kit.num(total.commission),
          net_after_commission: kit.num(total.net),
          commission_estimated: Number(isEstimated),
        }),
        ...(returns > 0 && { returns: kit.num(returns) }),
      },
      previous: before && { sales: kit.num(before.sales), orders: before.orders },
      ...digest,
      notes: [
        hasUnknown &&
          '«غير محدد» is what was sold outside the till (the invoice screen, or before the menu).',
        isEstimated &&
          "An app's commission is an estimate at its rate until its dues are received (app_dues).",
      ],
    },
  )
}

/**
 * The present and the previous period both go through here, so they are measured alike. The rows
 * are passed without cutting them to the period, and the two days go along with them.
 */
function salesIn(kit: ReportKit, { from, to }: DayWindow): ChannelSales {
  const { ledger, settings } = kit
  return channelSales({
    invoices: kit.rows(),
    payments: ledger.payments,
    settlements: ledger.settlements,
    settings,
    from,
    to,
    // Sales are worked out by summarise from the invoices that channelSales hands in, with the
    // shop's number of decimals.
    salesOf: (invoices) => summarise(invoices, [], kit.decimals, kit.holds()).sales,
  })
}
