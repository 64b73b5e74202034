/*
 * Runs `projectSales` over a sale, a return and a quote filed under one project, with money going
 * both ways, and checks the figures that come out.
 */
import { anExpense } from '@/core/money/testing/fixtures'
import { anInvoice, anInvoiceLine, aPayment } from '@/core/sales/testing/fixtures'
import { projectSales } from './projectSales'

/**
 * Sold and returned in equal number, so its revenue and its cost of 10 × 2,000 both cancel out.
 */
const rice = { productId: 'rice', name: 'أرز', unitPrice: 3_000, costAtSale: 2_000 }
const filed = { projectId: 'villa', total: 0 }

const lists = {
  invoices: [
    anInvoice({
      ...filed,
      id: 'sale',
      date: '2024-05-01',
      total: 32_000,
      items: [
        anInvoiceLine({ ...rice, qty: 10 }),
        anInvoiceLine({ name: 'نقل', productId: undefined, qty: 1, unitPrice: 2_000 }),
      ],
    }),
    anInvoice({
      ...filed,
      id: 'back',
      type: 'return',
      date: '2024-05-03',
      total: 30_000,
      items: [anInvoiceLine({ ...rice, qty: 10 })],
    }),
    anInvoice({ ...filed, id: 'quote', type: 'quote', date: '2024-05-09', total: 9_000 }),
    anInvoice({ id: 'elsewhere', projectId: undefined }),
  ],
  payments: [
    aPayment({ id: 'in', invoiceId: 'sale', date: '2024-05-01', amount: 32_000 }),
    aPayment({ id: 'out', invoiceId: 'back', date: '2024-05-03', amount: 31_000 }),
  ],
  expenses: [
    anExpense({ projectId: 'villa', amount: 500 }),
    anExpense({ id: 'other', projectId: undefined }),
  ],
}

// 32,000 sold less 30,000 returned leaves 2,000 invoiced; 32,000 paid in less 31,000 paid back
// leaves 1,000, hence the share of 0.5. Profit is 2,000 less the 500 spent. The quote of 9,000 and
// the records without a project must change none of this.
it('counts what came back against the project, and lists only what stayed there', () => {
  expect(projectSales('villa', lists)).toMatchObject({
    invoiced: 2_000,
    collected: 1_000,
    collectedShare: 0.5,
    sold: [{ name: 'نقل', qty: 1, total: 2_000 }],
    payments: [{ amount: -31_000 }, { amount: 32_000 }],
    spent: 500,
    profit: 1_500,
    lastSaleOn: '2024-05-03',
  })
})
