/*
 * Checks the labels, amounts and order of the steps that totalsLines returns, for a plain sale, a
 * discounted and taxed one, and a claim.
 */
import { claimView } from '@/core/projects/contract/claims'
import { anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { totalsLines } from './totalsLines'

/**
 * Tax follows the discount: 100000 less 10% is 90000, 5% of that is 4500, and the total is 94500.
 */
const work = anInvoiceLine({ unitPrice: 100_000 })

it.each([
  { document: 'a plain sale', invoice: anInvoice(), lines: [] },
  {
    document: 'a sale with a discount and tax',
    invoice: anInvoice({ items: [work], discount: { mode: 'percent', value: 10 }, taxRate: 5 }),
    lines: ['المجموع 100000', 'الخصم 10% -10000', 'الضريبة 5% 4500', 'الإجمالي 94500'],
  },
  {
    document: 'a claim',
    invoice: anInvoice({
      items: [work, anInvoiceLine({ name: 'محجوز', unitPrice: -5_000, hold: 'retention' })],
    }),
    lines: ['قيمة الأعمال 100000', 'محجوز -5000', 'الإجمالي 95000'],
  },
])('leads from the lines of $document to its total', ({ invoice, lines }) => {
  const steps = totalsLines(invoice, claimView(invoice, []), 3)
  expect(steps.map(({ label, amount }) => `${label} ${amount}`)).toEqual(lines)
})
