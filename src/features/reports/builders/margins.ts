/** What each product, customer or document earned, as far as the cost of the goods is known. */
import type { Product } from '@/core/catalogue/product'
import { cleanText } from '@/core/records/record'
import { type CostCoverage, costCoverage } from '@/core/reports/costCoverage'
import { coverageNote, flatNote, isEstimate, typedNote } from '@/core/reports/profitNotes'
import { netBeforeTax, type SalesSummary, shownProfit, summarise } from '@/core/reports/salesSummary'
import type { DueInvoice } from '@/core/sales/dues'
import { taxOf } from '@/core/sales/totals'
import { compareText } from '@/core/values/arabicText'
import { counted, NOUNS } from '@/core/values/counted'
import type { MoneyAmount } from '@/core/values/money'
import { finish } from '@/features/reports/finish'
import {
  delta,
  isRefusal,
  link,
  pct,
  pctText,
  type Refusal,
  type Report,
  type ReportKit,
} from '@/features/reports/kit'
import { columnsFor, NOTHING, tableOf } from '@/features/reports/table'
import { findParty } from '@/features/reports/target'
import {
  bySummary,
  customerNameOf,
  groupOf,
  heldNote,
  previousRows,
  profitFigure,
  soldProducts,
  tradeRows,
} from './trade'

/**
 * One row of the margin table, whichever group was asked for. The profit belongs to the costed
 * part alone, so the cost of the goods is costed less profit, not revenue less profit.
 */
type Earner = {
  readonly name: string
  /**
   * Set for products alone. The quantity column is left out for the other groups.
   */
  readonly qty?: number
  readonly product?: Product
  readonly revenue: MoneyAmount
  /** The part of the revenue whose cost is known. */
  readonly costed: MoneyAmount
  readonly profit: MoneyAmount
  /**
   * Absent where there is no record to open, as with a sale to somebody without an account.
   */
  readonly href?: string
}

/**
 * Ties each group to its column heading and to the function that makes its rows. The three
 * functions are declared further down, which works because function declarations are hoisted.
 */
const GROUPS = {
  product: { heading: 'الصنف', earners: products },
  customer: { heading: 'الزبون', earners: customers },
  invoice: { heading: 'المستند', earners: documents },
} as const

/**
 * Read from the keys of GROUPS, so a new group is added there and nowhere else in this list. The
 * cast is needed because Object.keys gives plain strings.
 */
export const MARGIN_GROUPS = Object.keys(GROUPS) as readonly (keyof typeof GROUPS)[]

/**
 * The revenue that a cost stands against, costed and typed parts together. Margin, cost and the
 * customer and document rows all build on this same base.
 */
const costedOf = ({ costed, typed }: CostCoverage) => costed + typed

/**
 * Divides by the revenue with a known cost, not by all revenue. With sales of 100, of which 60
 * have a cost, and a profit of 15, the margin is 25%, not 15%. Without such a base there is no
 * margin, and undefined keeps that apart from a margin of zero.
 */
const marginOf = (summary: SalesSummary) => {
  const base = costedOf(summary.coverage)
  return base === 0 ? undefined : shownProfit(summary) / base
}

/**
 * Goods that brought in nothing are not counted here: with revenue and costed both 0 and a profit
 * of -5, the row shows a cost of 5 and is a loss.
 */
const isUncosted = ({ costed, revenue }: Earner) => costed === 0 && revenue !== 0

/** Where more came back than was sold, all figures are below zero, and that is no loss. */
const isLoss = (earner: Earner) => !isUncosted(earner) && earner.costed >= 0 && earner.profit < 0

/**
 * Adds up the rows of the period for the headline, then splits the same rows by group for the
 * table, so both speak of the same sales. An unknown customer ends the report early with the
 * refusal.
 */
export function buildMargins(kit: ReportKit): Report | Refusal {
  const customer = findParty(kit, 'customer')
  if (isRefusal(customer)) return customer

  // Both periods go through this one function, with the same decimals, holds and cost scope, so
  // that their profits and margins can be compared.
  const sum = (rows: readonly DueInvoice[]) => summarise(rows, [], kit.decimals, kit.holds(), kit.costScope())
  const rows = tradeRows(kit, customer?.id)
  const summary = sum(rows)
  const earlier = previousRows(kit, customer?.id)
  // Stays undefined when there is no earlier period, and the comparison figures are then left out.
  const before = earlier && sum(earlier)
  const marginBefore = before && marginOf(before)
  const { coverage } = summary
  const revenue = netBeforeTax(summary)
  const profit = shownProfit(summary)
  // Taken from the costed base. With revenue 100, costed 60 and profit 15 the cost is 45; starting
  // from revenue would give 85 and count sales of unknown cost as cost.
  const cost = costedOf(coverage) - profit
  // The headline needs a number, so a missing margin reads as 0 here. The earlier margin stays
  // undefined instead, so that no change is worked out against a made-up zero.
  const margin = marginOf(summary) ?? 0

  const group = groupOf(kit, MARGIN_GROUPS, 'product')
  const earners = GROUPS[group].earners(kit, rows)
  const losses = earners.filter(isLoss).length
  const { text, goods, money, share } = columnsFor<Earner>(kit)
  const list = tableOf(
    earners,
    [
      text(GROUPS[group].heading, group, ({ name }) => name),
      group === 'product' && goods('الكمية', undefined, ({ qty = 0, product }) => ({ qty, product })),
      money('الإيراد', 'revenue', (each) => each.revenue),
      {
        ...money('التكلفة', undefined, (each) => each.costed - each.profit),
        // A cost of 0 would read as goods that were free, so a row without any known cost says so
        // in words.
        text: (each) => (isUncosted(each) ? 'بلا تكلفة' : kit.money(each.costed - each.profit)),
      },
      {
        ...money('الربح', 'profit', (each) => each.profit),
        text: (each) => (isUncosted(each) ? NOTHING : kit.money(each.profit)),
        // The same distinction for the value: a word in place of a number, since 0 would claim
        // that the profit is known to be nothing.
        value: (each) => (isUncosted(each) ? 'no_cost' : kit.num(each.profit)),
      },
      {
        ...share('الهامش', 'margin_pct', (each) => (each.costed === 0 ? 0 : each.profit / each.costed)),
        // Guards the division when nothing is costed. Where more came back than was sold both
        // figures are negative, and -15 / -60 still gives 25%.
        text: (each) => (each.costed === 0 ? NOTHING : pctText(each.profit / each.costed)),
      },
    ],
    (each) => ({ tone: isLoss(each) ? 'debt' : undefined, href: kit.href(each.href) }),
  )
  // Kept in a variable because the view and the digest both carry it.
  const note = coverageNote(coverage, kit.money)

  return finish(
    kit,
    {
      title: 'هامش الربح',
      headline: [
        { label: 'الإيراد بدون ضريبة', value: kit.money(revenue) },
        { label: isEstimate(coverage) ? 'تكلفة ما له تكلفة' : 'التكلفة', value: kit.money(cost) },
        profitFigure(kit, summary, before, 'مجمل الربح'),
        {
          label: 'الهامش',
          value: pctText(margin),
          delta: delta(
            kit,
            pct(margin),
            marginBefore === undefined ? undefined : pct(marginBefore),
            'points',
          ),
        },
      ],
      sections: [list.view],
      notes: [
        losses > 0 && lossNote(group, losses),
        note,
        flatNote(coverage, kit.money),
        typedNote(coverage, kit.money),
        group !== 'customer' && heldNote(kit, rows),
      ],
      href: '/reports',
    },
    {
      figures: {
        revenue: kit.num(revenue),
        cost: kit.num(cost),
        profit: kit.num(profit),
        margin_pct: pct(margin),
        ...(isEstimate(coverage) && {
          costed_share_pct: pct(coverage.share),
          uncosted_sales: kit.num(coverage.missing),
        }),
        below_cost: losses || undefined,
      },
      previous: before && {
        profit: kit.num(shownProfit(before)),
        margin_pct: marginBefore === undefined ? undefined : pct(marginBefore),
      },
      ...list.digest,
      notes: [note],
    },
  )
}

/**
 * Products have a sentence of their own. For the other groups the key doubles as the name of the
 * noun, so a new group needs an entry in NOUNS too.
 */
function lossNote(group: keyof typeof GROUPS, count: number): string {
  if (group === 'product') return `${counted(count, NOUNS.product)} انباعت بأقل من تكلفتها.`
  return `${counted(count, NOUNS[group])} بخسارة.`
}

/**
 * Turns the uncosted revenue round into the costed part: 100 sold with 40 uncosted leaves 60. A
 * product that the catalogue no longer knows keeps its row but gets no link.
 */
function products(kit: ReportKit, rows: readonly DueInvoice[]): Earner[] {
  return soldProducts(kit, rows).map(({ key, uncosted, ...sold }) => ({
    ...sold,
    costed: sold.revenue - uncosted,
    product: kit.names().product(key),
    href: kit.names().product(key) && link.product(key),
  }))
}

/**
 * Groups by account, then by the written name, then under an empty key. Sales without an account
 * thus share a row when their cleaned names match, and nameless ones share a single row. The link
 * depends on the key being a known customer, because it may be just a name. Largest revenue comes
 * first.
 */
function customers(kit: ReportKit, rows: readonly DueInvoice[]): Earner[] {
  const keyOf = ({ customerId, customerName }: DueInvoice) => customerId || cleanText(customerName) || ''
  return bySummary(rows, keyOf, kit.decimals, kit.holds(), kit.costScope())
    .map(({ key, rows: own, summary }) => ({
      name: own[0] ? customerNameOf(own[0]) : '',
      revenue: netBeforeTax(summary),
      costed: costedOf(summary.coverage),
      profit: shownProfit(summary),
      href: kit.names().customer(key) === undefined ? undefined : link.customer(key),
    }))
    .sort((a, b) => b.revenue - a.revenue)
}

/**
 * One row for each document, newest first. The rows are copied before sorting, as sort would
 * otherwise reorder the caller's list.
 */
function documents(kit: ReportKit, rows: readonly DueInvoice[]): Earner[] {
  return [...rows]
    .sort((a, b) => compareText(b.date, a.date))
    .map((document) => {
      // Turns the revenue of a return negative: a total of 110 with 10 tax becomes -100. The
      // costed part and the profit are used with the sign that costCoverage gives them.
      const isReturn = document.type === 'return'
      // Asked with a single document, so that each row has its own coverage and not a share of the
      // whole.
      const coverage = costCoverage([document], kit.decimals, kit.costScope(), kit.holds())
      return {
        name: `${isReturn ? 'راجع' : 'فاتورة'} #${document.number}، ${customerNameOf(document)}`,
        revenue: (document.total - taxOf(document, kit.decimals)) * (isReturn ? -1 : 1),
        costed: costedOf(coverage),
        profit: coverage.profit,
        href: link.invoice(document.id),
      }
    })
}
