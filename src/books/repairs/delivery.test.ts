/** Repairs in any order: one sale for a device, and what its customer paid and owes is what he was billed. */
import fc from 'fast-check'

import { saveProduct } from '@/books/catalogue/saveProduct'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { saveCount } from '@/books/stock/adjustments'
import { type FoundDifference, onFoundDifferences } from '@/books/stock/foundDifferences'
import { leaveAsFound } from '@/books/stock/settleCounts'
import { expectStockToHold } from '@/books/stock/testing/laws'
import { nextMoment } from '@/books/testing/nextMoment'
import { trashItems } from '@/books/testing/play'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { expectBooksToAgree } from '@/core/accounting/testing/laws'
import { accountBalanceOf } from '@/core/parties/remaining'
import type { RecordId } from '@/core/records/record'
import { aCustomer } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { aWorkOrder } from '@/core/trade/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { productNow } from '@/store/views/kept/products'
import { deliverWorkOrder, takeWorkOrderDeposit } from './delivery'
import { saveWorkOrder, setWorkOrderLines } from './workOrders'

/**
 * Delivers repair tickets in a test business and checks the sale, the payments, the customer's
 * account and the stock that result. The first tests each fix one situation with its numbers. The
 * last one plays random steps on two tickets, swallows refusals, and then holds the books to the
 * rules in expectSoundRepairs. Each test, and each random run, opens its own business, because the
 * snapshot is shared by everything that reads it.
 */
const part = { productId: 'screen', name: 'شاشة', qty: 1, unitPrice: 60_000, kind: 'part' } as const
const labour = { name: 'تركيب', qty: 1, unitPrice: 20_000, kind: 'labour' } as const

const { id, customerId } = aWorkOrder()
const screen = aProduct({ id: 'screen', trackStock: true, stock: 0, costPrice: 45_000, warrantyMonths: 3 })

/**
 * The first ticket comes to 80,000: a part of 60,000 and labour of 20,000. The screen starts at a
 * stock of 0, so a delivery takes it below zero.
 */
const BOOKS = {
  customers: [aCustomer({ id: customerId })],
  catalog: [screen],
  workOrders: [aWorkOrder({ lines: [part, labour] }), aWorkOrder({ id: 'other', number: '2' })],
}

describe('a delivery of 80 with a deposit of 30', () => {
  // What is owed is 80,000 less the deposit of 30,000 and the money handed over now: 50,000 leaves
  // 0 and 40,000 leaves 10,000. The -1 is raised to 0, which leaves 50,000. The sale is a cash one
  // just where nothing is left.
  it.each([
    { paidNow: 50_000, paymentType: 'cash', owed: 0 },
    { paidNow: 40_000, paymentType: 'credit', owed: 10_000 },
    { paidNow: -1, paymentType: 'credit', owed: 50_000 },
  ])('and $paidNow now', async ({ paidNow, paymentType, owed }) => {
    await openTestBusiness(BOOKS)
    await takeWorkOrderDeposit(id, { amount: 30_000 })
    const saleId = await deliverWorkOrder(id, { paidNow, method: 'card' })
    const { invoices, payments, entries } = getData()
    expect(invoices).toMatchObject([
      { id: saleId, total: 80_000, paymentType, notes: 'تذكرة صيانة رقم 1: هاتف', workOrderId: id },
    ])
    expect(invoices?.[0]?.items).toMatchObject([
      { costAtSale: 45_000, warrantyUntil: expect.any(String) },
      { costAtSale: 0 },
    ])
    // The deposit counts as a payment of the sale: 40,000 now and 30,000 from credit make 70,000,
    // which is 80,000 less the 10,000 owed.
    expect(sumOf(payments, ({ amount }) => amount)).toBe(80_000 - owed)
    // The deposit stands as -30,000 on the account until the sale uses it up, after which the
    // entries cancel out.
    expect(sumOf(entries, ({ amount }) => amount)).toBe(0)
    expect(accountBalanceOf(getData(), customerId)).toBe(owed)
    expect(productNow('screen')?.stock).toBe(-1)
  })
})

// Five boxes of 40 are 200 pieces. The line noted as a box becomes 40 pieces at 1,500, the later
// one stays a single piece, and 159 are left. The total is 60,000 + 20,000 + 1,500.
it('takes a whole box for the part that was noted before its pieces were counted, and one for that noted since', async () => {
  await openTestBusiness({ ...BOOKS, catalog: [{ ...screen, unit: 'علبة', stock: 5 }] })
  await saveProduct({ id: 'screen', name: 'شاشة', unit: 'حبة' }, undefined, { unitsInOne: 40 })
  await setWorkOrderLines(id, [part, labour, { ...part, unitPrice: 1_500 }])
  const saleId = await deliverWorkOrder(id)
  expect(productNow('screen')?.stock).toBe(159)
  const items = [{ qty: 40, unitPrice: 1_500 }, { qty: 1 }, { qty: 1, unitPrice: 1_500 }]
  expect(storedRow('invoices', saleId ?? '')).toMatchObject({ items, total: 81_500 })
  await expectStockToHold()
})

// The sale is planned before anything is written, so a closed day or a payment one over the total
// leaves the ticket as it was, with its single log row.
it('delivers nothing where the sale is refused', async () => {
  await openTestBusiness({ ...BOOKS, settings: { booksClosedThrough: isoDay() } })
  await expect(deliverWorkOrder(id)).rejects.toThrow()
  expect(storedRow('workOrders', id)).toMatchObject({ status: 'received', log: [{}] })
  await openTestBusiness(BOOKS)
  await expect(deliverWorkOrder(id, { paidNow: 80_001 })).rejects.toThrow('أكبر من المتبقي')
  expect([getData().invoices, storedRow('workOrders', id)?.status]).toEqual([[], 'received'])
})

// The ticket still names a customer who has no row. Exactly one new account must be opened, and it
// owes the full 80,000, as nothing was paid.
it('opens a new account for a customer who was deleted while his device was in the shop', async () => {
  await openTestBusiness({ ...BOOKS, customers: [] })
  await deliverWorkOrder(id)
  const [customer, another] = getData().customers ?? []
  expect([customer, another]).toMatchObject([{ name: 'سالم' }, undefined])
  expect(accountBalanceOf(getData(), customer?.id ?? '')).toBe(80_000)
})

it('asks of a part that may have been fitted before the shelf was counted, but not where its device came in later', async () => {
  let asked: readonly FoundDifference[] = []
  const end = onFoundDifferences((found) => {
    asked = found
  })
  const costAnchor = { qty: 10, cost: 45_000 }
  await openTestBusiness({ ...BOOKS, catalog: [{ ...screen, stock: 10, costAnchor }] })
  await saveCount([{ productId: 'screen', counted: 9 }])
  // The next ticket must come in later than the count, or it could not be told apart from one
  // whose part was already off the shelf.
  await nextMoment()
  const typed = { customerName: 'سالم', device: 'هاتف', fault: 'شاشة' }
  await deliverWorkOrder(await saveWorkOrder({ ...typed, lines: [part] }))
  // Its part was still on the shelf when 9 were counted, so the delivery takes 9 to 8 and nothing
  // is asked.
  expect([asked, productNow('screen')?.stock]).toEqual([[], 8])

  // This device came in before the count, so its part may already be missing from the 9. The
  // delivery takes one more off the 8, and leaving the count as found brings it back to 8.
  await deliverWorkOrder(id)
  await leaveAsFound(asked)
  expect(productNow('screen')?.stock).toBe(8)
  await expectStockToHold()
  end()
})

type Choice = { readonly ticket: RecordId; readonly much: number }

const STEPS = {
  deposit: ({ ticket, much }: Choice) => takeWorkOrderDeposit(ticket, { amount: much * 10_000 }),
  // The remainder picks how many lines stay: none for 0 and 3, the part alone for 1 and 4, both
  // for 2 and 5. A quantity of 0 is therefore never passed on.
  lines: ({ ticket, much }: Choice) =>
    setWorkOrderLines(ticket, [{ ...part, qty: much }, labour].slice(0, much % 3)),
  // Pays from 0 to 75,000, which can exceed the total. A single screen at 60,000 makes the highest
  // one a refusal.
  deliver: ({ ticket, much }: Choice) => deliverWorkOrder(ticket, { paidNow: much * 15_000 }),
  rename: ({ ticket, much }: Choice) =>
    saveWorkOrder({ id: ticket, customerName: `سالم ${much}`, device: 'هاتف', fault: 'شاشة' }),
  deleteSale: ({ ticket }: Choice) => deleteInvoice(storedRow('workOrders', ticket)?.invoiceId ?? ''),
  async restore({ much }: Choice) {
    const items = await trashItems()
    // With an empty trash the divisor is 1, which picks index 0 and finds nothing, so the step
    // does nothing. A plain remainder by 0 would give NaN.
    const item = items[much % Math.max(1, items.length)]
    if (item) await restoreTrash([item])
  },
}

/**
 * Just two tickets, so that even a short run often comes back to the same one.
 */
const step = fc.record({
  does: fc.constantFrom(...(Object.keys(STEPS) as (keyof typeof STEPS)[])),
  ticket: fc.constantFrom(id, 'other'),
  much: fc.integer({ min: 0, max: 5 }),
})

it('bills each device once, whatever is done in which order', async () => {
  await fc.assert(
    fc.asyncProperty(fc.array(step, { minLength: 4, maxLength: 14 }), async (steps) => {
      await openTestBusiness(BOOKS)
      for (const { does, ...choice } of steps) {
        try {
          await STEPS[does](choice)
        } catch (error) {
          // A refusal is a fair answer to a random step. Any other error fails the run.
          if (!(error instanceof LedgerRefusal)) throw error
        }
      }
      expectSoundRepairs()

      const before = getData()
      // A ticket whose sale still stands must refuse another delivery. One whose sale was deleted
      // is passed over, since it may be billed anew.
      for (const { id: ticket } of before.workOrders ?? []) {
        if (
          storedRow('workOrders', ticket)?.invoiceId &&
          before.invoices?.some((row) => row.workOrderId === ticket)
        )
          await expect(deliverWorkOrder(ticket)).rejects.toThrow('من قبل')
      }
      // Compares by identity: a refused delivery must not even replace the list with an equal one.
      expect(getData().invoices).toBe(before.invoices)
    }),
    { numRuns: 40 },
  )
})

function expectSoundRepairs(): void {
  const books = getData()
  const { invoices = [], payments, entries, workOrders = [], customers = [] } = books
  const ofTickets = invoices.map(({ workOrderId }) => workOrderId)
  expect(new Set(ofTickets).size).toBe(ofTickets.length)

  // Counts money that came in from outside. Payments out of credit are left out, as that money was
  // counted when the deposit came in, and so are entries that carry a batchId. Deposits are
  // negative, so subtracting them adds. A deposit of 30,000 without a sale gives 30,000 received
  // and -30,000 owed, matching no invoices.
  const received =
    sumOf(payments, ({ amount, fromBalance }) => (fromBalance ? 0 : amount)) -
    sumOf(entries, ({ amount, batchId }) => (batchId ? 0 : amount))
  // Summed over all customers, because a renamed ticket may end up on another account.
  const owed = sumOf(customers, (customer) => accountBalanceOf(books, customer.id))
  expect(received + owed).toBe(sumOf(invoices, ({ total }) => total))

  const fitted = sumOf(invoices, ({ items }) =>
    sumOf(items, ({ productId, qty }) => (productId === screen.id ? qty : 0)),
  )
  // Negating 0 gives -0, which toBe tells apart from 0, hence the separate case.
  expect(productNow(screen.id)?.stock).toBe(fitted === 0 ? 0 : -fitted)
  expect(workOrders).toHaveLength(2)
  expectBooksToAgree(books, books.settings)
}
