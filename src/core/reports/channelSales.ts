/** The sales of a food business by the way their orders came in, and what the delivery apps keep of them. */
import { channelLabel, type OrderChannel } from '@/core/food/kitchen'
import { commissionEstimate, rateOn } from '@/core/money/feeRates'
import { appRailsOf, isAppMethod, type RailSettings } from '@/core/money/rails'
import type { CardSettlement } from '@/core/money/settlement'
import { groupBy, NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { type Payment, paymentsByInvoice } from '@/core/sales/payment'
import type { TypedSettings } from '@/core/trade/businessTypes'
import { wordsFor } from '@/core/trade/words'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import { type DayWindow, isInWindow } from '@/core/values/periods'

export type ChannelRow = {
  /** The channel, the payment method of a delivery app, or "none". */
  readonly key: string
  readonly label: string
  readonly orders: number
  readonly sales: MoneyAmount
  /** The next three are a delivery app's alone. */
  readonly commission?: MoneyAmount
  /** Some of its money has not arrived yet, so that what it keeps is reckoned at its rate. */
  readonly estimated?: boolean
  readonly commissionRate?: number
  /** What is left of the sales. */
  readonly net: MoneyAmount
}

export type ChannelSales = {
  readonly rows: readonly ChannelRow[]
  readonly total: Required<Pick<ChannelRow, 'orders' | 'sales' | 'commission' | 'net'>>
}

type Question = DayWindow & {
  readonly invoices: Rows<InvoiceRecord>
  readonly payments: Rows<Payment>
  readonly settlements?: Rows<CardSettlement>
  readonly settings: RailSettings & TypedSettings
  /** How the caller adds up sales. */
  readonly salesOf?: (invoices: readonly InvoiceRecord[]) => MoneyAmount
}

export const NO_CHANNEL = 'none'

const OWN_CHANNELS: readonly OrderChannel[] = ['dinein', 'takeaway', 'delivery']

const totalOf = (invoices: readonly InvoiceRecord[]) => sumOf(invoices, ({ total }) => total)

export function channelSales(question: Question): ChannelSales {
  const { invoices, payments, settlements, settings, from, to, salesOf = totalOf } = question
  const paymentsOf = (invoice: InvoiceRecord) => paymentsByInvoice(payments).get(invoice.id) ?? NO_ROWS
  const sold = invoices?.filter(({ type, date }) => type === 'sale' && isInWindow(date, { from, to }))
  const byKey = groupBy(sold, (sale) => keyOf(sale, paymentsOf(sale)))
  const settled = settledShares(settlements, payments)

  const names = new Map(appRailsOf(settings).map(({ id, app }) => [id, app]))
  const keys = new Set([
    ...OWN_CHANNELS,
    ...names.keys(),
    ...[...byKey.keys()].filter(isAppMethod),
    'app',
    NO_CHANNEL,
  ])
  const rows = [...keys].flatMap((key): ChannelRow[] => {
    const own = byKey.get(key)
    if (!own) return []
    const sales = salesOf(own)
    const orders = new Set(own.map(({ id, orderId }) => orderId || id)).size
    if (!isAppMethod(key)) {
      const label = key === NO_CHANNEL ? 'غير محدد' : channelLabel(key, undefined, wordsFor(settings)) || key
      return [{ key, label, orders, sales, net: sales }]
    }

    const paid = own.flatMap(paymentsOf).filter(({ method }) => method === key)
    const commission = sumOf(
      paid,
      ({ id, amount, date }) =>
        settled.get(id) ?? commissionEstimate(amount, rateOn({ id: key }, settings, date)),
    )
    return [
      {
        key,
        label: names.get(key) ?? key,
        orders,
        sales,
        commission,
        estimated: paid.some(({ id }) => !settled.has(id)),
        commissionRate: sales > 0 ? commission / sales : 0,
        net: sales - commission,
      },
    ]
  })
  return {
    rows,
    total: {
      orders: sumOf(rows, ({ orders }) => orders),
      sales: sumOf(rows, ({ sales }) => sales),
      commission: sumOf(rows, ({ commission = 0 }) => commission),
      net: sumOf(rows, ({ net }) => net),
    },
  }
}

/** An order of an app belongs to the app that paid for it, whoever wrote it down. */
function keyOf({ channel }: InvoiceRecord, payments: readonly Payment[]): string {
  const app = payments.find(({ method }) => isAppMethod(method))?.method
  if (app && (!channel || channel === 'app')) return app
  return [...OWN_CHANNELS, 'app'].find((known) => known === channel) ?? NO_CHANNEL
}

/** What an app kept of each payment whose money has arrived, in whole units that add up to its fee. */
function settledShares(
  settlements: Rows<CardSettlement>,
  payments: Rows<Payment>,
): ReadonlyMap<RecordId, number> {
  const arrived = (settlements ?? NO_ROWS).filter(({ rail, gross }) => isAppMethod(rail) && gross > 0)
  if (arrived.length === 0) return new Map()
  const amounts = new Map(payments?.map(({ id, amount }) => [id, amount]))
  return new Map(
    arrived.flatMap(({ fee, gross, paymentIds = NO_ROWS }) => {
      let counted = 0
      const feeSoFar = () => roundHalfUp((fee * counted) / gross)
      return paymentIds.flatMap((id) => {
        const amount = amounts.get(id)
        if (amount === undefined) return []
        const before = feeSoFar()
        counted += amount
        return [[id, feeSoFar() - before] as const]
      })
    }),
  )
}
