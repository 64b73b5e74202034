/** Part of a sale had come back when its price was put right. */
import { saveClosing } from '@/books/parties/closings'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { expectBooksToAgree } from '@/core/accounting/testing/laws'
import { accountBalanceOf } from '@/core/parties/remaining'
import { aClosing, aCustomer, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { breakdownOf } from '@/core/sales/totals'
import { isoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { createCustomerReturn, type ReturnRequest } from './customerReturn'
import { deleteInvoice, restoreInvoice } from './deleteInvoice'
import type { InvoiceInput } from './invoiceRecord'
import { saveInvoice } from './saveInvoice'
import { voidSale } from './voidSale'

/**
 * Ten pieces on one line, so a price of 12,500 makes a sale of 125,000, and four pieces coming
 * back are worth 50,000 of it.
 */
const cloth = (unitPrice: number) => [anInvoiceLine({ name: 'قماش', qty: 10, unitPrice })]
const percent = (value: number) => ({ mode: 'percent', value }) as const
const amount = (value: number) => ({ mode: 'amount', value }) as const

/**
 * A second call with the same id corrects the stored sale. The input is built from the fixture
 * again, so a field given only the first time, such as a discount, has to be repeated or it is
 * dropped.
 */
const sell = (fields: Partial<InvoiceInput>) =>
  saveInvoice(anInvoiceInput({ id: 'sale', date: isoDay(), items: cloth(12_500), ...fields }))

/**
 * Takes the customer from the stored sale, so `sell` has to run first. The request is spread last,
 * which lets a test replace the allocations and bring back goods of two sales in one return.
 */
async function bringBack(qty: number, request: Partial<ReturnRequest> = {}): Promise<string> {
  const { customerId, customerName = '' } = storedRow('invoices', 'sale') ?? {}
  const allocations = [{ invoiceId: 'sale', lineIndex: 0, qty }]
  return (await createCustomerReturn({ customerId, customerName }, { allocations, ...request })) ?? ''
}

/**
 * Reads the account of this one customer. Tests that sell to nobody look at refusals or at the
 * return itself instead.
 */
const owes = () => accountBalanceOf(getData(), 'customer-1')

const returns = () => getData().invoices?.filter(({ type }) => type === 'return')

beforeEach(() => openTestBusiness({ customers: [aCustomer()] }))

/**
 * `sold` shapes the first sale and `edit` its correction. `left` is the balance between the
 * correction and the return of the rest: at 10,000 a piece, 100,000 less 40,000 leaves 60,000.
 * With 50,000 refunded in cash it is 110,000.
 */
type Case = {
  readonly to: string
  readonly sold?: Partial<InvoiceInput>
  readonly refund?: number
  readonly edit: Partial<InvoiceInput>
  /** For the six that he still has. */
  readonly left: number
}

// biome-ignore format: a table is read by its columns
const cases: readonly Case[] = [
  { to: 'a lower price', edit: { items: cloth(10_000) }, left: 60_000 },
  { to: 'a price below what had come back', edit: { items: cloth(2_000) }, left: 12_000 },
  { to: 'a higher price', edit: { items: cloth(15_000) }, left: 90_000 },
  { to: 'a discount', edit: { discount: amount(10_000) }, left: 69_000 },
  { to: 'no discount', sold: { discount: percent(10) }, edit: {}, left: 75_000 },
  { to: 'an odd price with tax', sold: { taxRate: 5 }, edit: { items: cloth(3_333), taxRate: 7, discount: percent(3) }, left: 20_756 },
  { to: 'a lower price, though money went back with them', refund: 50_000, edit: { items: cloth(10_000) }, left: 110_000 },
]

describe.each(cases)('a sale that is corrected to $to', ({ sold, refund, edit, left }) => {
  it.each(['in pieces', 'with the void'])(
    'leaves nothing to anybody once the rest is back %s',
    async (how) => {
      await sell(sold ?? {})
      await bringBack(4, { refundCash: refund })
      await sell(edit)
      expect(owes()).toBe(left)

      // One, two and three are the six pieces still out. Separate returns round separately, so the
      // odd price shows whether their parts still add up to the sale, while the void takes the
      // rest at once.
      if (how === 'in pieces') for (const qty of [1, 2, 3]) await bringBack(qty)
      else await voidSale('sale', 'غلط')
      // Nothing was paid on the sale, so cash handed out with the first return remains his debt
      // after all goods are back.
      expect(owes()).toBe(refund ?? 0)
      const figures = (documents: ReturnType<typeof returns>) => ({
        subtotal: sumOf(documents, ({ subtotal }) => subtotal),
        discount: sumOf(documents, (document) => breakdownOf(document).discountAmount),
        tax: sumOf(documents, (document) => breakdownOf(document).taxAmount),
      })
      const sale = storedRow('invoices', 'sale')
      // A balance of zero could hide errors that cancel out, so subtotal, discount and tax of the
      // returns must match the sale one by one.
      expect(figures(returns())).toEqual(figures(sale && [sale]))
      expectBooksToAgree(getData(), getData().settings)
    },
  )
})

it('counts anew only what came back of the corrected one of two sales', async () => {
  await sell({})
  await sell({ id: 'other' })
  const allocations = ['sale', 'other'].map((invoiceId) => ({ invoiceId, lineIndex: 0, qty: 4 }))
  await bringBack(4, { allocations })
  await sell({ items: cloth(10_000) })
  // One return holds both sales: four pieces at the new 10,000 and four at the untouched 12,500.
  expect(returns()).toMatchObject([{ total: 40_000 + 50_000 }])
  for (const id of ['sale', 'other']) await voidSale(id, 'غلط')
  expect(owes()).toBe(0)
})

it('takes what came back along to another project, unless a final invoice holds it on the first', async () => {
  await sell({ projectId: 'house' })
  await bringBack(4)
  await sell({ projectId: 'hall' })
  expect(returns()).toMatchObject([{ projectId: 'hall' }])
  // The closing names the sale, which from then on can't leave this project.
  await saveClosing(aClosing({ projectId: 'hall', invoiceIds: ['sale'] }))
  await expect(sell({ projectId: 'house' })).rejects.toThrow('داخل فاتورة نهائية')
})

it('has the return deleted before a sale leaves the project of another whose goods came back beside its own', async () => {
  await sell({})
  await sell({ id: 'other' })
  const allocations = ['sale', 'other'].map((invoiceId) => ({ invoiceId, lineIndex: 0, qty: 4 }))
  const id = await bringBack(4, { allocations })
  // Kept as a function because the same move is tried twice: refused while the shared return
  // stands, and accepted once it is deleted.
  const move = () => sell({ projectId: 'house' })
  await expect(move()).rejects.toThrow('احذف المرتجع أولًا')
  const deleted = await deleteInvoice(id)
  await move()
  await expect(deleted && restoreInvoice(deleted)).rejects.toThrow('تغيّرت فاتورة بيعها')
})

it('brings a return back from the trash at what its sale says by then, and on its project', async () => {
  await sell({ projectId: 'house' })
  const deleted = await deleteInvoice(await bringBack(4))
  await sell({ projectId: 'hall', items: cloth(10_000) })
  if (deleted) await restoreInvoice(deleted)
  // The return was worth 50,000 when deleted. It comes back at 4 × 10,000, so 100,000 less 40,000
  // is owed.
  expect(owes()).toBe(60_000)
  expect(returns()).toMatchObject([{ projectId: 'hall' }])
})

it('has the return deleted first where money went back to somebody without an account', async () => {
  await sell({ customerId: undefined, customerName: '', initialPaid: 125_000 })
  const id = await bringBack(4, { refundCash: 50_000 })
  // The four pieces would now be worth 40,000 though 50,000 was paid out for them, and without a
  // customer there is no account to carry the difference.
  const correct = () =>
    sell({ customerId: undefined, customerName: '', items: cloth(10_000), paidInAll: 100_000 })
  await expect(correct()).rejects.toThrow('احذف المرتجع أولًا')
  const deleted = await deleteInvoice(id)
  await correct()
  await expect(deleted && restoreInvoice(deleted)).rejects.toThrow('تغيّرت فاتورة بيعها')
})

it('takes more goods onto a discounted sale from which money went back to somebody without an account', async () => {
  // The discount of 5,000 over 125,000 gives the four returned pieces 2,000 of it, hence the
  // refund of 48,000.
  const nobody = { customerId: undefined, customerName: '', discount: amount(5_000) }
  await sell({ ...nobody, initialPaid: 120_000 })
  await bringBack(4, { refundCash: 48_000 })
  const [back] = returns() ?? []
  const items = [...cloth(12_500), anInvoiceLine({ name: 'خيط', unitPrice: 10_000 })]
  // Spread over 135,000 of goods, the same discount would give those pieces about 1,852 and make
  // the return worth more than was refunded. The stored return must therefore stay exactly as it
  // was.
  await sell({ ...nobody, items, paidInAll: 130_000 })
  expect(returns()).toEqual([back])
})
