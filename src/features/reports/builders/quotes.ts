/** The quotes that still wait for an answer, the first to expire first. */

import type { DueInvoice } from '@/core/sales/dues'
import { compareText } from '@/core/values/arabicText'
import { addDays, type IsoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { finish } from '@/features/reports/finish'
import { isRefusal, link, qty, type Refusal, type Report, type ReportKit } from '@/features/reports/kit'
import { columnsFor, tableOf } from '@/features/reports/table'
import { findParty } from '@/features/reports/target'
import { customerNameOf, isOf } from './trade'

/**
 * The keys are the states that stateOf can return, and each gives a row its word and its colour. A
 * new state needs an entry here and a branch there.
 */
const STATES = {
  accepted: { word: 'مقبول', tone: 'paid' },
  expired: { word: 'منتهي', tone: 'warn' },
  expiring: { word: 'ينتهي قريبًا', tone: 'accent' },
  open: { word: 'مفتوح', tone: undefined },
} as const

/**
 * Stands in for a quote without a last day. As text it comes after the other four-digit years, so
 * such a quote never expires and sorts to the end.
 */
const LAST_DAY = '9999-12-31'

/**
 * The order of the checks matters: an accepted quote stays accepted even when its last day has
 * passed, so it is never counted as expired or expiring.
 */
function stateOf({ quoteStatus, ...quote }: DueInvoice, today: IsoDay): keyof typeof STATES {
  const validUntil = quote.validUntil || LAST_DAY
  if (quoteStatus === 'accepted') return 'accepted'
  // Days in ISO form compare correctly as text. The last day itself still counts as valid: with
  // today at 2024-05-20, a quote valid until the 19th is expired, one from the 20th to the 27th is
  // expiring, and one until the 28th is open.
  if (validUntil < today) return 'expired'
  return validUntil <= addDays(today, 7) ? 'expiring' : 'open'
}

export function buildQuotes(kit: ReportKit): Report | Refusal {
  const customer = findParty(kit, 'customer')
  if (isRefusal(customer)) return customer

  // No period is applied, so a waiting quote is listed however old it is. Quotes that became an
  // invoice or were declined drop out. Quotes that end on the same day are ordered newest first,
  // and the state is worked out once here so that counts, colours and totals share it.
  const quotes = kit
    .rows()
    .filter(
      (row) =>
        row.type === 'quote' &&
        !row.convertedToId &&
        row.quoteStatus !== 'declined' &&
        isOf(row, customer?.id),
    )
    .sort(
      (a, b) =>
        compareText(a.validUntil || LAST_DAY, b.validUntil || LAST_DAY) || compareText(b.date, a.date),
    )
    .map((quote) => ({ ...quote, state: stateOf(quote, kit.today) }))
  const count = (state: keyof typeof STATES) => quotes.filter((quote) => quote.state === state).length
  const expired = count('expired')
  // Leaves out the expired quotes, just as the count shown beside it does. Accepted quotes are
  // still part of both.
  const openTotal = sumOf(quotes, ({ state, total }) => (state === 'expired' ? 0 : total))

  const { text, day, money } = columnsFor<(typeof quotes)[number]>(kit)
  const list = tableOf(
    quotes,
    [
      text('الزبون', 'customer', customerNameOf),
      { ...text('العرض', 'number', ({ number }) => number), text: ({ number }) => `#${number}` },
      day('التاريخ', undefined, ({ date }) => date),
      day('صالح حتى', 'valid_until', ({ validUntil }) => validUntil),
      money('القيمة', 'total', ({ total }) => total),
      text('الحالة', 'state', ({ state }) => STATES[state].word),
    ],
    ({ id, state }) => ({ tone: STATES[state].tone, href: kit.href(link.invoice(id)) }),
  )

  // The figures overlap on purpose of their names: "open" is everything not expired, so it
  // includes the quotes counted again under expiring_7_days and accepted_not_invoiced. They must
  // not be added up.
  return finish(
    kit,
    {
      title: 'عروض الأسعار',
      headline: [
        { label: 'عروض مفتوحة', value: qty(quotes.length - expired) },
        { label: 'قيمتها', value: kit.money(openTotal) },
        expired > 0 && { label: 'منتهية ولم تتحوّل', value: qty(expired), tone: 'warn' },
      ],
      sections: [list.view],
      href: '/invoices',
    },
    {
      figures: {
        open: quotes.length - expired,
        open_total: kit.num(openTotal),
        expiring_7_days: count('expiring'),
        expired,
        accepted_not_invoiced: count('accepted'),
      },
      ...list.digest,
    },
  )
}
