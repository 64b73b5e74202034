import { deleteEntry } from '@/books/parties/deleteEntry'
import { anOrder } from '@/core/food/testing/fixtures'
import { accountBalanceOf } from '@/core/parties/remaining'
import { aCustomer, anInvoice, anInvoiceLine, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { readCollection } from '@/store/live/reads'
import { getData, storedRow } from '@/store/state/snapshot'
import { auditEvents, continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { createCustomerReturn } from './customerReturn'
import { deleteInvoice, restoreInvoice } from './deleteInvoice'
import { voidSale } from './voidSale'

const items = [anInvoiceLine({ productId: 'sugar', qty: 2, unitPrice: 100_000 })]
const sale = anInvoice({ items, discount: { mode: 'percent', value: 25 } })

const returns = () => getData().invoices?.filter(({ type }) => type === 'return')

describe('voidSale', () => {
  it('takes the goods back and refunds each way, once, leaving the sale as it was', async () => {
    await openTestBusiness({
      invoices: [sale],
      payments: [aPayment({ amount: 40_000 }), aPayment({ id: 'card', method: 'card', amount: 60_000 })],
      catalog: [aProduct({ id: 'sugar', stock: 5 })],
    })
    const [first, second] = [voidSale(sale.id, ' صنف غلط '), voidSale(sale.id, 'صنف غلط')]
    await expect(second).rejects.toMatchObject({ code: 'void_nothing_left' })
    const { id, ...money } = await first

    expect(money).toEqual({ refunded: 100_000, cash: 40_000 })
    expect(returns()).toMatchObject([{ id, total: 150_000, returnReason: 'إلغاء البيع: صنف غلط' }])
    const refunds = getData().payments?.filter(({ invoiceId }) => invoiceId === id)
    expect(refunds?.map(({ method, amount }) => `${method} ${amount}`).sort()).toEqual([
      'card 60000',
      'cash 40000',
    ])
    expect(storedRow('catalog', 'sugar')?.stock).toBe(7)
    expect(storedRow('invoices', sale.id)).toEqual(sale)
    const events = (await auditEvents()).filter(({ coll }) => coll === 'invoices')
    expect(events).toMatchObject([{ action: 'void', amount: 100_000, after: { returnId: id } }])
  })

  it('takes back what a deleted return had, beside all that an earlier void took back', async () => {
    await openTestBusiness({
      customers: [aCustomer()],
      invoices: [{ ...sale, customerId: 'customer-1' }],
      payments: [aPayment({ amount: 150_000 })],
      catalog: [aProduct({ id: 'sugar', stock: 5 })],
    })
    const allocations = [{ invoiceId: sale.id, lineIndex: 0, qty: 0.5 }]
    const single = await createCustomerReturn(
      { customerId: 'customer-1', customerName: 'سالم' },
      { allocations, refundCash: 37_500 },
    )
    await voidSale(sale.id, 'غلط')
    await deleteInvoice(single ?? '')
    await voidSale(sale.id, 'غلط')

    const back = returns()?.map(({ total }) => total)
    expect(back?.sort()).toEqual([112_500, 37_500])
    expect(storedRow('catalog', 'sugar')?.stock).toBe(7)
    expect(accountBalanceOf(getData(), 'customer-1')).toBe(0)
  })

  it.each([
    { discount: 'ends', owed: 0 },
    { discount: 'stays', owed: -50_000 },
  ])('a discount on the account that $discount does so again with a restored return', async (row) => {
    const { discount, owed } = row
    await openTestBusiness({
      customers: [aCustomer()],
      invoices: [{ ...sale, customerId: 'customer-1' }],
      payments: [aPayment({ amount: 100_000 })],
      entries: [aPartyEntry({ id: 'waiver', kind: 'adjustment', amount: -50_000 })],
    })
    const owes = () => accountBalanceOf(getData(), 'customer-1')
    const { id, refunded } = await voidSale(sale.id, 'غلط', { endsDiscount: discount === 'ends' })
    expect([refunded, owes()]).toEqual([100_000, owed])

    const back = await deleteInvoice(id)
    expect([owes(), getData().entries?.length]).toEqual([0, 1])
    if (back) await restoreInvoice(back)
    expect(owes()).toBe(owed)
  })

  it('leaves no debt behind where the discount that a return took back is deleted', async () => {
    await openTestBusiness({
      customers: [aCustomer()],
      invoices: [{ ...sale, customerId: 'customer-1' }],
      entries: [aPartyEntry({ id: 'waiver', kind: 'adjustment', amount: -150_000 })],
    })
    const { id } = await voidSale(sale.id, 'غلط', { endsDiscount: true })
    await expect(deleteEntry('waiver')).rejects.toThrow('رجعت بضاعة هذا الخصم')

    const back = await deleteInvoice(id)
    await deleteEntry('waiver')
    if (back) await restoreInvoice(back)
    expect(accountBalanceOf(getData(), 'customer-1')).toBe(0)
  })

  it.each([
    { id: sale.id, reason: '  ', code: 'void_needs_reason' },
    { id: 'quote', reason: 'غلط', code: 'void_not_a_sale' },
    { id: 'gone', reason: 'غلط', code: 'void_not_a_sale' },
  ])('fails with $code for $id', async ({ id, reason, code }) => {
    await openTestBusiness({ invoices: [sale, anInvoice({ id: 'quote', type: 'quote' })] })
    await expect(voidSale(id, reason)).rejects.toMatchObject({ name: 'LedgerRefusal', code })
  })

  it.each([
    { made: undefined, meat: 5 },
    { made: false, meat: 7 },
  ])('cancels the kitchen’s order, and with made $made leaves $meat of meat', async ({ made, meat }) => {
    const recipe = { uses: [{ productId: 'meat', qty: 2, cost: 1_000 }], absorbed: 0 }
    const items = [
      anInvoiceLine({ productId: 'shawarma', recipe }),
      anInvoiceLine({ productId: 'ice cream', qty: 2 }),
    ]
    const ordered = { name: '', qty: 1, unitPrice: 8_000, station: 'main', round: 1, addedAt: '' }
    const lines = { a: { ...ordered, productId: 'shawarma' }, b: { ...ordered, productId: 'ice cream' } }
    await openTestBusiness({
      invoices: [anInvoice({ orderId: 'order-1', items })],
      orders: [anOrder({ status: 'closed', day: isoDay(), lines })],
      catalog: [
        aProduct({ id: 'meat', stock: 5 }),
        aProduct({ id: 'shawarma', trackStock: false }),
        aProduct({ id: 'ice cream', stock: 5 }),
      ],
    })
    await voidSale(sale.id, 'تأخر', { made })

    expect(['meat', 'ice cream'].map((id) => storedRow('catalog', id)?.stock)).toEqual([meat, 7])
    const marks = { a: { void: { reason: 'تأخر', made: made ?? true } }, b: { void: { made: false } } }
    expect(await readCollection('orders')).toMatchObject([{ status: 'cancelled', lines: marks }])
  })

  it.each([
    { said: 'nothing', options: {}, boards: 10, sinks: 5 },
    { said: 'that what was made to order is made', options: { made: true }, boards: 4, sinks: 5 },
    { said: 'that the other goods are damaged', options: { restock: false }, boards: 10, sinks: 4 },
  ])('puts back what a kitchen was made of and its sink: told $said', async ({ options, boards, sinks }) => {
    const recipe = { uses: [{ productId: 'board', qty: 6, cost: 30_000 }], absorbed: 0 }
    const kitchen = anInvoiceLine({ productId: 'kitchen', costAtSale: 180_000, recipe })
    await openTestBusiness({
      invoices: [anInvoice({ items: [kitchen, anInvoiceLine({ productId: 'sink' })] })],
      catalog: [aProduct({ id: 'board', stock: 4 }), aProduct({ id: 'sink', stock: 4 })],
    })
    await voidSale(sale.id, 'غيّر رأيه', options)
    expect(['board', 'sink'].map((id) => storedRow('catalog', id)?.stock)).toEqual([boards, sinks])
  })
})

describe('above the limit for voids', () => {
  async function openShop({ hasPin = true, limit = 100_000 }) {
    const { shop } = await openTestBusiness({
      invoices: [sale],
      settings: { pos: { voidApprovalOver: limit } },
    })
    const people = hasPin ? { [shop]: { name: 'أمل', role: 'owner' } } : {}
    await privilegedDb.transact((documents) => documents.set(`approvers/${shop}`, { people }))
  }

  it.each([
    { who: 'a manager', role: 'manager', shop: {} },
    { who: 'a cashier where nobody has a PIN', role: 'cashier', shop: { hasPin: false } },
    { who: 'a cashier exactly at the limit', role: 'cashier', shop: { limit: 150_000 } },
    { who: 'a cashier where the limit is off', role: 'cashier', shop: { limit: 0 } },
  ] as const)('$who needs no approval', async ({ role, shop }) => {
    await openShop(shop)
    await continueAs(role)
    await voidSale(sale.id, 'غلط')
    expect(returns()).toHaveLength(1)
  })

  it.each(['reachable', 'unreachable', 'slow'] as const)(
    'a cashier is stopped while the line is %s',
    async (state) => {
      await openShop({})
      await continueAs('cashier')
      await setDatabaseLine(state === 'slow' ? { state, delayMs: 3_600_000 } : { state })
      await expect(voidSale(sale.id, 'غلط')).rejects.toMatchObject({ code: 'void_needs_approval' })
      expect(returns()).toEqual([])
    },
  )

  it('going on without a line reaches the audit trail when the line is back', async () => {
    await openShop({})
    const { uid } = await continueAs('cashier')
    await setDatabaseLine({ state: 'unreachable' })
    await voidSale(sale.id, 'غلط', { approval: { offline: true } })
    await setDatabaseLine({ state: 'reachable' })

    expect(await auditEvents()).toMatchObject([{ action: 'void', by: uid, approval: { offline: true } }])
  })
})
