/** The books of a café with 250 sales a day, written as its tills write them: one batch for each sale. */
import { anInvoice, anInvoiceLine, aPayment } from '@/core/sales/testing/fixtures'
import { aProduct, aStockMove } from '@/core/stock/testing/fixtures'
import { addDays, type IsoDay } from '@/core/values/days'

export const SALES_OF_A_YEAR = 91_250
const SALES_A_DAY = 250
const PRODUCTS = 120

type Row = { readonly id: string }

/** The records of one batch, each with the name of its collection. */
export type BatchOfRecords = readonly (readonly [collection: string, record: Row])[]

/** Whole numbers below a limit, from a fixed seed. */
function dice(): (limit: number) => number {
  let state = 20_240_507
  return (limit) => {
    state = (state * 48_271) % 2_147_483_647
    return state % limit
  }
}

/** As many sales as asked for, the last of them on `lastDay`; before the first, the products. */
export function* cafeBatches(sales: number, lastDay: IsoDay): Generator<BatchOfRecords> {
  const roll = dice()
  const hex = (digits: number) =>
    roll(16 ** digits)
      .toString(16)
      .padStart(digits, '0')
  const newId = () => `${hex(4)}${hex(4)}-${hex(4)}-4${hex(3)}-a${hex(3)}-${hex(6)}${hex(6)}`
  const stamps = (createdAt: string) => ({
    createdAt,
    updatedAt: createdAt,
    createdBy: 'cashier',
    createdByName: 'أمل الورفلي',
    updatedBy: 'cashier',
    updatedByName: 'أمل الورفلي',
  })

  const products = Array.from({ length: PRODUCTS }, (_, at) =>
    aProduct({ id: newId(), name: `مشروب ${at}`, costPrice: 500 + at * 25, salePrice: 1_500 + at * 50 }),
  )
  yield products.map((product) => ['catalog', product])

  const firstDay = addDays(lastDay, -Math.floor((sales - 1) / SALES_A_DAY))
  for (let sale = 0; sale < sales; sale++) {
    const date = addDays(firstDay, Math.floor(sale / SALES_A_DAY))
    const secondOfDay = 7 * 3600 + Math.floor((sale % SALES_A_DAY) * 216 + roll(200))
    const createdAt = new Date(Date.parse(date) + secondOfDay * 1000 + roll(1000)).toISOString()
    const id = newId()
    // Ten lines on every three sales, so that a year has some 487,000 records.
    const items = Array.from({ length: 2 + (sale % 3 === 0 ? 2 : 1) }, () => {
      const product = products[roll(PRODUCTS)] ?? aProduct()
      return anInvoiceLine({
        productId: product.id,
        name: product.name,
        qty: 1 + roll(2),
        unitPrice: product.salePrice,
        costAtSale: product.costPrice,
      })
    })
    const invoice = anInvoice({
      id,
      number: String(sale + 1),
      customerId: undefined,
      customerName: '',
      date,
      items,
      paymentType: 'cash',
      ...stamps(createdAt),
    })
    yield [
      ['invoices', invoice],
      [
        'payments',
        aPayment({ id: newId(), invoiceId: id, amount: invoice.total, date, ...stamps(createdAt) }),
      ],
      ...items.map(
        ({ productId = '', qty }, at) =>
          [
            'stockMoves',
            aStockMove({
              id: `${id}-${at}`,
              productId,
              qty: -qty,
              date,
              reason: 'sale',
              invoiceId: id,
              ...stamps(createdAt),
            }),
          ] as const,
      ),
    ]
  }
}
