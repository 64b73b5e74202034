/*
 * Plans sales from sheets written as text, with a bar between the cells, against one small set of
 * books. The cases follow a sheet from its headings through the gathering of its rows to the
 * reasons for skipping and the count of new customers. The reading of discounts and the mapping of
 * columns are also tested on their own.
 */
import { aCustomer, anInvoice } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { mapColumns, parseDiscount, planInvoiceImport } from './invoicePlan'

/**
 * Amounts are in thousandths, so 45_000 is a price of 45. The two notes mark references 7 and 8 as
 * imported, one of them in Arabic digits.
 */
const BOOKS = {
  customers: [aCustomer({ id: 'salem', name: 'سالم', phone: '0911234567' })],
  products: [aProduct({ id: 'cement', name: 'إسمنت', barcode: '628', salePrice: 45_000, costPrice: 38_000 })],
  invoices: [anInvoice({ notes: '[استيراد #7]' }), anInvoice({ notes: '[استيراد #٨] من الدفتر' })],
  booksClosedThrough: '2025-12-31',
}
const HEADER =
  'رقم الفاتورة|التاريخ|الزبون|هاتف الزبون|الصنف|الباركود|الكمية|السعر|الخصم|الضريبة|المدفوع|طريقة الدفع'

const plan = (rows: readonly string[]) =>
  planInvoiceImport(
    [HEADER, ...rows].map((row) => row.split('|')),
    BOOKS,
  )

it('gathers the rows of a reference into one sale, and takes from the catalogue what they leave out', () => {
  const { groups, ...counts } = plan([
    '1001|5/1/2026|سالم||||10|||10%|450|نقدا',
    '١٠٠١||||رمل||2|٣٠|5%||500|',
    '1001|||||628||||||',
  ])
  // The last discount, 5%, replaces the 10%, and the last payment, 500, the 450. The lines make 10
  // × 0 + 2 × 30,000 + 1 × 45,000 = 105,000; less 5% that is 99,750, and with 10% tax 109,725.
  expect(groups).toMatchObject([
    {
      ...{ ref: '1001', firstLine: 2, outcome: 'skip', reason: 'السطر 2: بدون اسم' },
      ...{ date: '2026-01-05', customerName: 'سالم', matchedCustomerId: 'salem' },
      ...{ discount: { mode: 'percent', value: 5 }, taxRate: 10, paid: 500_000, method: 'نقدا' },
      items: [
        { name: '', qty: 10, unitPrice: 0 },
        { name: 'رمل', qty: 2, unitPrice: 30_000, costAtSale: 0 },
        { name: 'إسمنت', qty: 1, unitPrice: 45_000, costAtSale: 38_000, matchedProductId: 'cement' },
      ],
      ...{ subtotal: 105_000, total: 109_725 },
    },
  ])
  expect(counts).toMatchObject({ recognised: true, added: 0, skipped: 1, newCustomers: 0 })
})

// Each row but the last has one fault. 31/12/2025 is the closing day itself, which is closed too.
it.each([
  { row: '|5/1/2026|علي||رمل||1|5', reason: 'بدون رقم فاتورة' },
  { row: '٧|5/1/2026|علي||رمل||1|5', reason: 'استُورد من قبل' },
  { row: '8|5/1/2026|علي||رمل||1|5', reason: 'استُورد من قبل' },
  { row: '9|5/1/2026|||رمل||1|5', reason: 'بدون اسم زبون' },
  { row: '9|أمس|علي||رمل||1|5', reason: 'بدون تاريخ' },
  { row: '9|31/2/2026|علي||رمل||1|5', reason: 'لا يوجد يوم 2026-02-31 في التقويم' },
  { row: '9|5/1/2026|علي||رمل||1|', reason: 'السطر 2: بدون سعر' },
  { row: '9|31/12/2025|علي||رمل||1|5', reason: 'في فترة مقفلة' },
  { row: '9|5/1/2026|علي||رمل||1|5', reason: undefined },
])('skips "$row": $reason', ({ row, reason }) => {
  expect(plan([row]).groups[0]?.reason).toBe(reason)
})

it('names the line of the sheet itself where a sale has a fault', () => {
  const rows = [HEADER, '9|5/1/2026|علي||رمل||1|5', '9|||||||'].map((row) => row.split('|'))
  // The numbers are those of the headings and the two rows as they stand in the sheet, where blank
  // lines may lie between.
  const [sale] = planInvoiceImport(rows, BOOKS, 3, [2, 4, 7]).groups
  expect(sale).toMatchObject({ firstLine: 4, reason: 'السطر 7: بدون اسم' })
})

it('counts each new customer once', () => {
  const sale = (ref: number, customer: string) => `${ref}|5/1/2026|${customer}|رمل||1|5`
  // The two spellings of one name are one customer. The other two share a name but not a phone,
  // and neither has the phone of the stored customer, which makes 3.
  const { newCustomers } = plan([sale(1, 'علي|'), sale(2, 'على|'), sale(3, 'سالم|091'), sale(4, 'سالم|092')])
  expect(newCustomers).toBe(3)
})

it.each([
  ['10%', { mode: 'percent', value: 10 }],
  ['٢٫٥٪', { mode: 'percent', value: 2.5 }],
  ['5 د.ل', { mode: 'amount', value: 5_000 }],
  ['(5)', { mode: 'amount', value: -5_000 }],
  ['', undefined],
])('reads the discount "%s"', (cell, discount) => {
  expect(parseDiscount(cell, 3)).toEqual(discount)
})

it('needs a column of references, and finds it by how its heading begins', () => {
  expect(mapColumns(['رقم الهاتف']).ref).toBe(0)
  expect(planInvoiceImport([['الصنف'], ['رمل']], BOOKS)).toMatchObject({ recognised: false, groups: [] })
})
