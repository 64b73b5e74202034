import type { DerivedInvoice } from '@/core/sales/paymentState'

/** Shown on the preview of a business that has sold nothing yet. */
export const SAMPLE_INVOICE: DerivedInvoice = {
  id: 'preview',
  number: '1042',
  type: 'sale',
  customerName: 'زبون المعرض',
  customerPhone: '0912345678',
  date: '2026-07-25',
  items: [
    { name: 'زيت زيتون 1 لتر', qty: 3, unitPrice: 18_000 },
    { name: 'أرز مصري 5 كغ', qty: 2, unitPrice: 30_000 },
    { name: 'شاي أخضر 500 غ', qty: 1, unitPrice: 20_000 },
  ],
  discount: { mode: 'amount', value: 4_000 },
  subtotal: 134_000,
  total: 130_000,
  paymentType: 'credit',
  createdAt: '',
  updatedAt: '',
  paid: 80_000,
  remaining: 50_000,
  status: 'partial',
  overdue: false,
}
