/*
 * Sells goods, takes them back in parts through createCustomerReturn and compares the sums of the
 * stored returns with the sale. The table drives the first test: a sale is stored with its
 * computed totals, its pieces come back one after another, and voidSale brings back what is left.
 * The later tests return goods of two sales at once, and change the books between two returns.
 * Returns are awaited in turn, since what is left for one depends on those before it.
 */
import { dueDocument } from '@/core/sales/dues'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { aCustomer, anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { breakdownOf, computeTotals } from '@/core/sales/totals'
import { sumOf } from '@/core/values/numbers'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { createCustomerReturn } from './customerReturn'
import { deleteInvoice } from './deleteInvoice'
import { saveInvoice } from './saveInvoice'
import { voidSale } from './voidSale'

type Sold = Pick<InvoiceRecord, 'discount' | 'taxRate'> & {
  readonly lines: readonly (readonly [unitPrice: number, qty: number])[]
  /** What comes back at a time, as `[line, qty]`. The rest comes back with the void. */
  readonly pieces: readonly (readonly (readonly [lineIndex: number, qty: number])[])[]
  /**
   * The decimals under which the sale is totalled, 3 when left out.
   */
  readonly decimals?: number
  /** Those of the business by the time that the goods come back. */
  readonly shown?: number
  /** So many of the pieces had come back before those were chosen. */
  readonly backBefore?: number
}

/**
 * One unit of the first line. In the first row a single unit bears a tax of 50.5, rounded to 51,
 * so three returns would give back 153, while the tax on the whole 3,030 is 151.5 and rounds to
 * 152. The sums agree just when a later return makes up for the rounding of the earlier ones.
 */
const one = [[0, 1]] as const

// biome-ignore format: a table is read by its columns
const SALES: readonly (Sold & { readonly what: string })[] = [
  { what: 'tax that rounds up each time', lines: [[1_010, 3]], taxRate: 5, pieces: [one, one, one] },
  { what: 'tax that rounds down each time', lines: [[1_009, 3]], taxRate: 5, pieces: [one, one, one] },
  { what: 'a voided rest', lines: [[1_010, 4]], taxRate: 5, pieces: [one, one] },
  { what: 'a discount in percent', lines: [[3_335, 3], [1_115, 2]], taxRate: 7, discount: { mode: 'percent', value: 7 }, pieces: [one, [[1, 1]], [[0, 1], [1, 1]], one] },
  { what: 'a discount of an odd amount', lines: [[10_000, 3]], taxRate: 15, discount: { mode: 'amount', value: 100 }, pieces: [one, one] },
  { what: 'weighed goods', lines: [[3_335, 1], [2_775, 0.9]], taxRate: 5, discount: { mode: 'percent', value: 3 }, pieces: [[[0, 0.5]], [[0, 0.3], [1, 0.3]], [[1, 0.3]], [[0, 0.2]]] },
  { what: 'pieces out of a pack', lines: [[10_000 / 3, 3]], pieces: [one, one, one] },
  { what: 'two decimals', lines: [[3_350, 3]], taxRate: 5, discount: { mode: 'percent', value: 7 }, decimals: 2, pieces: [one, one, one] },
  { what: 'more decimals than are shown by now', lines: [[255, 10], [14_177, 1]], taxRate: 5, discount: { mode: 'percent', value: 7 }, shown: 0, pieces: [one] },
  { what: 'a discount finer than is shown by now', lines: [[10_000 / 12, 12]], discount: { mode: 'percent', value: 7 }, shown: 0, pieces: [[[0, 3]], [[0, 6]]] },
  { what: 'decimals that are hidden between its returns', lines: [[1_250, 12]], shown: 0, backBefore: 1, pieces: [[[0, 3]], [[0, 4]]] },
  { what: 'fewer decimals than are shown by now', lines: [[255, 10], [14_177, 1]], decimals: 0, shown: 3, pieces: [one] },
]

/**
 * Sales and returns alike count as open, and so does a due below 0.
 */
const stillOpen = () => getData().invoices?.filter((document) => dueDocument(document, getData()).due !== 0)

it.each(SALES)('gives back all of a sale piece by piece: $what', async ({ lines, pieces, ...sold }) => {
  // A row without shown falls back to its own decimals, so the setting written later changes
  // nothing there.
  const { decimals = 3, shown = decimals, backBefore = 0, discount, taxRate } = sold
  const items = lines.map(([unitPrice, qty]) => anInvoiceLine({ unitPrice, qty }))
  const { subtotal, total } = computeTotals(items, discount, decimals, taxRate)
  const sale = anInvoice({ id: 'sale', items, discount, taxRate, subtotal, total })
  await openTestBusiness({ customers: [aCustomer()], invoices: [sale], settings: { decimals } })

  for (const [at, piece] of pieces.entries()) {
    // With backBefore at 1, the first 3 of 12 come back under three decimals and the next 4 under
    // none.
    if (at === backBefore) await seed({ settings: { decimals: shown } })
    const allocations = piece.map(([lineIndex, qty]) => ({ invoiceId: 'sale', lineIndex, qty }))
    await createCustomerReturn(sale, { allocations })
  }
  // Of the weighed goods 0.3 of the second line is left here, as 0.6 of its 0.9 has come back.
  if (!dueDocument(sale, getData()).isReturned) await voidSale('sale', 'غلط')

  const returns = getData().invoices?.filter(({ type }) => type === 'return')
  // The four sums are compared one by one, so that a discount too high cannot hide a tax too low.
  // The breakdown uses the decimals of the sale, not those shown by now.
  const figures = (documents: readonly InvoiceRecord[] | undefined) => ({
    subtotal: sumOf(documents, (document) => document.subtotal),
    discount: sumOf(documents, (document) => breakdownOf(document, decimals).discountAmount),
    tax: sumOf(documents, (document) => breakdownOf(document, decimals).taxAmount),
    total: sumOf(documents, (document) => document.total),
  })
  expect(figures(returns)).toEqual(figures([sale]))
  expect(stillOpen()).toEqual([])
})

const NOBODY = { customerId: undefined, customerName: '' }

/**
 * Five at 7,000 less 2,000 come to 33,000, so a single unit is worth 6,600 after its 400 of the
 * discount.
 */
const soldTo = (buyer: Partial<InvoiceRecord> = {}) =>
  anInvoice({
    id: 'sale',
    items: [anInvoiceLine({ unitPrice: 7_000, qty: 5 })],
    discount: { mode: 'amount', value: 2_000 },
    ...buyer,
  })

it('closes two sales whose goods come back together', async () => {
  const saleAt = (id: string, unitPrice: number) =>
    anInvoice({ id, taxRate: 5, items: [anInvoiceLine({ unitPrice, qty: 3 })] })
  const sales = [saleAt('a', 1_010), saleAt('b', 1_009)]
  await openTestBusiness({ customers: [aCustomer()], invoices: sales })

  const allocations = sales.map(({ id }) => ({ invoiceId: id, lineIndex: 0, qty: 1 }))
  // The document handed in has a price of 0, so the amounts have to come from the sales that the
  // allocations name.
  for (const _time of [1, 2, 3]) await createCustomerReturn(saleAt('', 0), { allocations })
  expect(stillOpen()).toEqual([])
})

it.each([
  { since: 'the first return was deleted', happens: () => deleteInvoice('back 0') },
  { since: 'all decimals are shown', happens: () => seed({ settings: { decimals: 3 } }) },
  {
    since: 'its buyer without an account took more',
    // This edits the same sale from 5 units to 9, after two of them have come back.
    happens: () => saveInvoice({ ...soldTo(NOBODY), items: [anInvoiceLine({ unitPrice: 7_000, qty: 9 })] }),
    buyer: NOBODY,
  },
])('gives back no dinar more than a sale came to where $since', async ({ happens, buyer }) => {
  const sale = soldTo(buyer)
  await openTestBusiness({ customers: [aCustomer()], invoices: [sale], settings: { decimals: 0 } })
  const takeBack = (id: string, qty: number) =>
    createCustomerReturn(sale, { id, allocations: [{ invoiceId: 'sale', lineIndex: 0, qty }] })
  await takeBack('back 0', 1)
  await takeBack('back 1', 1)
  await happens()
  await takeBack('back 2', 1)
  // Nine is more than is left in each case (3, 2 and 6 units), so the test counts on the return
  // being cut down to the rest.
  await takeBack('back 3', 9)
  // Both sums are read from the store, because the sale itself may have been edited since.
  const [sold, back] = ['sale', 'return'].map((kind) =>
    sumOf(
      getData().invoices?.filter(({ type }) => type === kind),
      ({ total }) => total,
    ),
  )
  expect(back).toBe(sold)
})
