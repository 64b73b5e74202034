/** The steps from a document's lines to its total. A plain document has none. */
import type { ClaimView } from '@/core/projects/contract/claims'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { breakdownOf } from '@/core/sales/totals'
import type { MoneyAmount } from '@/core/values/money'
import { formatNumber } from '@/core/values/numbers'

type TotalsLine = { readonly label: string; readonly amount: MoneyAmount }

/** A claim's retention is taken out of its lines, and told here instead. */
export function totalsLines(invoice: InvoiceRecord, claim: ClaimView | null, decimals: number): TotalsLine[] {
  const { subtotal, total, discount, taxRate = 0 } = invoice
  const { discountAmount, taxAmount } = breakdownOf(invoice, decimals)
  const retention = claim?.retention ?? 0
  const percent = discount?.mode === 'percent' ? ` ${formatNumber(discount.value)}%` : ''
  const steps = [
    { label: claim?.retentionLabel ?? '', amount: -retention },
    { label: `الخصم${percent}`, amount: -discountAmount },
    { label: taxRate > 0 ? `الضريبة ${formatNumber(taxRate)}%` : 'الضريبة', amount: taxAmount },
  ].filter(({ amount }) => amount !== 0)
  if (steps.length === 0) return []

  const start = { label: retention > 0 ? 'قيمة الأعمال' : 'المجموع', amount: subtotal + retention }
  return [start, ...steps, { label: 'الإجمالي', amount: total }]
}
