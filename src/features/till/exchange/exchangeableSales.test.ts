/*
 * Checks which sales exchangeableSales finds for a query, and in which order, against one fixed
 * set of invoices. Each case runs with the same day, a customer whose name differs from the one on
 * the sales, and a device whose serial was changed after its sale.
 */
import { aCustomer, anInvoice } from '@/core/sales/testing/fixtures'
import { aSerialUnit } from '@/core/stock/testing/fixtures'
import { exchangeableSales } from './exchangeableSales'

/**
 * With DAYS_BACK at 30 the window opens on 2024-05-01. Sale A-112 is just inside it, and sale ١٢
 * of the day before can be found only by its number.
 */
const TODAY = '2024-05-30'

const line = (name: string, fields = {}) => ({ productId: name, name, qty: 2, unitPrice: 10_000, ...fields })

/**
 * The id equals the number, so the expected lists read as receipt numbers. createdAt follows the
 * date because the results are sorted by it.
 */
const sale = (number: string, date: string, fields = {}) =>
  anInvoice({
    id: number,
    number,
    date,
    createdAt: `${date}T09:00:00.000Z`,
    items: [line('قميص')],
    ...fields,
  })

const laptop = { id: 'laptop', serial: 'AB1005' }

/**
 * Sale 4 has no productId on its line, so it is never offered. The return takes back both pieces
 * of sale 5 and of the second line of sale 3, which leaves sale 3 with its first line alone.
 */
const INVOICES = [
  sale('8', '2024-02-01', { items: [line('لابتوب', { units: [laptop] })] }),
  sale('A-112', '2024-05-01'),
  sale('١٢', '2024-04-30'),
  sale('أ-7', '2024-03-02'),
  sale('ب-7', '2024-03-01'),
  sale('3', '2024-05-29', { customerId: undefined, customerName: '', items: [line('حذاء'), line('جورب')] }),
  sale('4', '2024-05-30', { items: [line('هدية', { productId: undefined })] }),
  sale('5', '2024-05-30', { items: [line('معطف')] }),
  anInvoice({
    id: 'back',
    number: '1',
    type: 'return',
    date: TODAY,
    items: [line('معطف', { sourceId: '5', sourceLine: 0 }), line('جورب', { sourceId: '3', sourceLine: 1 })],
  }),
]

it.each([
  { query: ' ', why: 'the last 30 days, the newest first', found: ['3', 'A-112'] },
  { query: '12', why: 'the number, however old', found: ['١٢'] },
  { query: '١١٢', why: 'the digits of a number with letters', found: ['A-112'] },
  { query: '7', why: 'the number in every series', found: ['أ-7', 'ب-7'] },
  { query: 'أ-7', why: 'the number as the receipt writes it', found: ['أ-7'] },
  { query: 'ا٧', why: 'the same without dash and hamza', found: ['أ-7'] },
  { query: 'ab-1005', why: 'the whole number of a device, however old', found: ['8'] },
  { query: 'AB1006', why: 'the same once it was put right', found: ['8'] },
  { query: 'AB100', why: 'no part of one', found: [] },
  { query: 'سالم', why: 'the customer', found: ['A-112'] },
  { query: 'النخيل', why: 'the name that the customer bears now', found: ['A-112'] },
  { query: 'حذاء', why: 'a piece', found: ['3'] },
  { query: 'جورب', why: 'no piece that has come back', found: [] },
  { query: '5', why: 'no sale that has come back', found: [] },
])('finds by "$query" $why', ({ query, found }) => {
  const customers = [aCustomer({ name: 'شركة النخيل' })]
  const units = [aSerialUnit({ ...laptop, serial: 'AB1006' })]
  const sales = exchangeableSales(INVOICES, query, TODAY, customers, units)
  // Comparing arrays checks the order as well as the ids.
  expect(sales.map(({ sale: { id } }) => id)).toEqual(found)
})
