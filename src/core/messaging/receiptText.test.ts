/*
 * Compares the messages of buildReceiptText with what the customer should read. Each case varies
 * one shared sale and passes it through `derived`, so that what is paid and what remains come from
 * deriveAll and are not typed in by hand. The pack case looks only at the item lines.
 */
import { packLine } from '@/core/catalogue/packs'
import { deriveAll } from '@/core/sales/paymentState'
import { anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import { buildReceiptText } from './receiptText'

const settings = {
  decimals: 3,
  currencySymbol: 'د.ل',
  merchantName: 'محل النور',
  merchantNote: 'شكرًا لكم',
  merchantPhone: '0912345678',
}

/**
 * In thousandths, the lines come to 15_000 + 2_500 = 17_500. Less the discount of 2_500 that is
 * 15_000, and 10% tax adds 1_500, which gives 16_500.
 */
const sale = anInvoice({
  id: 'sale',
  number: '12',
  date: '2026-03-07',
  customerName: 'سالم',
  dueDate: '2026-04-07',
  items: [
    { name: 'أرز', qty: 1.5, unitPrice: 10_000 },
    { name: '', qty: 2, unitPrice: 1_250 },
  ],
  subtotal: 17_500,
  discount: { mode: 'amount', value: 2_500 },
  taxRate: 10,
  total: 16_500,
})

const derived = (invoice: typeof sale, paid: number) => {
  // The payment is tied to the sale by its id, so a varied sale must keep the id 'sale'.
  const payments = [aPayment({ invoiceId: 'sale', amount: paid })]
  const [row] = deriveAll([invoice], payments, '2026-03-08')
  if (!row) throw new Error('no sale')
  return row
}

it('writes all that a sale came to, and what is still owed on it', () => {
  expect(buildReceiptText(derived(sale, 6_500), settings)).toBe(`*محل النور*
فاتورة رقم 12
التاريخ: 07/03/2026
الزبون: سالم

• أرز: 1.5 × 10 = 15 د.ل
• صنف: 2 × 1.25 = 2.5 د.ل

المجموع: 17.5 د.ل
الخصم: 2.5 د.ل
الضريبة (10%): 1.5 د.ل
*الإجمالي: 16.5 د.ل*
المدفوع: 6.5 د.ل
*المتبقي: 10 د.ل*
تاريخ الاستحقاق: 07/04/2026

شكرًا لكم
للتواصل: 0912345678`)
})

it('counts and prices a line in the packs that it was sold in', () => {
  const items = [
    { name: 'كولا', ...packLine({ unit: 'حبة', per: 1 / 24 }, 5, 1_250) },
    { name: 'ماء', ...packLine({ unit: 'شدة', per: 6 }, 2, 4_000) },
  ]
  const text = buildReceiptText(derived({ ...sale, items }, 0), settings)
  expect(text.match(/• .*/g)).toEqual(['• كولا: 5 حبة × 1.25 = 6.25 د.ل', '• ماء: 2 شدة × 4 = 8 د.ل'])
})

// Without discount and tax the subtotal would only repeat the total, so that line goes too.
it('leaves out what there is not, and the due day of a sale that is paid', () => {
  const paid = { ...sale, customerName: '', discount: undefined, taxRate: 0, subtotal: 17_500, total: 17_500 }
  const nameless = { ...settings, merchantName: '', merchantNote: '', merchantPhone: '' }
  expect(buildReceiptText(derived(paid, 17_500), nameless)).toBe(`فاتورة رقم 12
التاريخ: 07/03/2026

• أرز: 1.5 × 10 = 15 د.ل
• صنف: 2 × 1.25 = 2.5 د.ل

*الإجمالي: 17.5 د.ل*
المدفوع: 17.5 د.ل`)
})
