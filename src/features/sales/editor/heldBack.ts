/** A saved claim names the percent that its client holds back. While its work is changed, the amount follows. */
import { retainedPercent } from '@/core/projects/contract/claims'
import { isRetentionLine } from '@/core/projects/contract/holds'
import { computeTotals } from '@/core/sales/totals'
import { type MoneyAmount, parseMoney, percentOf, toDecimalString } from '@/core/values/money'
import { formFigures } from './formFigures'
import { withLine } from './formLines'
import type { InvoiceForm } from './invoiceForm'

/** The form after a change. An amount that was typed over the percent's own stays. */
export function withRetention(before: InvoiceForm, after: InvoiceForm): InvoiceForm {
  const { saved, decimals, lines } = after
  const held = saved && lines.find(isRetentionLine)
  if (!held || !before.lines.includes(held)) return after

  const pct = retainedPercent(saved.invoice, decimals)
  const [was, is] = [before, after].map((form) => percentOf(workOf(form), pct, decimals))
  if (is === undefined || is === was || parseMoney(held.price, decimals) + (was ?? 0) !== 0) return after
  return { ...after, lines: withLine(lines, { ...held, price: toDecimalString(0 - is, decimals) }) }
}

function workOf(form: InvoiceForm): MoneyAmount {
  const { items, discount } = formFigures(form)
  const work = items.filter((line) => !isRetentionLine(line))
  return computeTotals(work, discount, form.decimals).total
}
