import fc from 'fast-check'

import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { anInvoice, anInvoiceLine, aPayment } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { isoDay, isoTime } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { getData } from '@/store/state/snapshot'
import { auditEvents, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { useRepCash, useRepDay, useVanSheet } from '@/store/views/wholesale'
import { handOverRepCash } from './repCash'
import { bookVanShortfall, saveVanLoad } from './vanLoads'

const today = isoDay()
const STOCK = 1_000

/** In these tests the owner himself drives the van. */
let rep: string

async function openBusiness(): Promise<void> {
  const { owner } = await openTestBusiness({ catalog: [aProduct({ id: 'rice', stock: STOCK })] })
  rep = owner.uid
}

const dueNow = () => useRepCash.read(rep)?.due

async function handOver(counted = dueNow()?.expected ?? 0, due = dueNow()): Promise<string> {
  if (!due) throw new Error('His cash has not loaded')
  return handOverRepCash({ ...due, id: due.handoverId, repUid: rep, repName: 'علي', counted })
}

const sell = (qty: number, unitPrice: number) =>
  saveInvoice(
    anInvoiceInput({
      date: today,
      items: [anInvoiceLine({ productId: 'rice', qty, unitPrice })],
      paymentType: 'cash',
      initialPaid: qty * unitPrice,
      initialMethod: 'cash',
    }),
  )

/** A sale of this morning that his phone could not send until now. */
async function receiveLateSale(id: string, total: number): Promise<void> {
  const written = { createdBy: rep, createdAt: isoTime(Date.now() - 1) }
  await seed({
    invoices: [anInvoice({ id, date: today, total, items: [], ...written })],
    payments: [aPayment({ id, invoiceId: id, date: today, amount: total, method: 'cash', ...written })],
  })
}

it('keeps a handover as a closed shift, once, with its difference', async () => {
  await openBusiness()
  await sell(2, 5_000)
  const due = dueNow()
  await handOver(9_000, due)
  // On another phone, the sheet was open all the while.
  await handOver(8_000, due)
  expect(getData().shifts).toMatchObject([
    {
      openedBy: rep,
      openedByName: 'علي',
      repCash: true,
      float: 0,
      counted: 9_000,
      expected: 10_000,
      variance: -1_000,
    },
  ])
  expect(dueNow()?.expected).toBe(0)
  expect(await auditEvents()).toContainEqual(
    expect.objectContaining({ action: 'shift.close', label: 'تسليم نقدية المندوب علي', amount: -1_000 }),
  )
  await expect(handOver(-5)).rejects.toThrow('اكتب المبلغ المستلم.')
  await handOver(0)
  expect(getData().shifts).toHaveLength(2)
})

it('does not ask an owner who starts to drive for what he sold in his shop', async () => {
  await openBusiness()
  const written = { date: '2024-05-07', createdBy: rep, createdAt: '2024-05-07T12:00:00.000Z' }
  await seed({
    invoices: [anInvoice({ id: 'old', items: [], total: 900_000, ...written })],
    payments: [aPayment({ id: 'old', invoiceId: 'old', amount: 900_000, method: 'cash', ...written })],
  })
  await saveVanLoad({ repUid: rep, load: { rice: 10 } })
  await sell(2, 5_000)
  expect(dueNow()?.expected).toBe(10_000)
})

it('agrees on any day: his cash is handed over or with him, and the shelf holds what the books say', async () => {
  const step = fc.oneof(
    fc.record({
      does: fc.constant('sell' as const),
      qty: fc.integer({ min: 1, max: 5 }),
      price: fc.integer({ min: 1, max: 9_000 }),
    }),
    fc.record({ does: fc.constant('late' as const), total: fc.integer({ min: 1, max: 9_000 }) }),
    fc.record({ does: fc.constant('handOver' as const), counted: fc.nat(9_000) }),
  )
  const day = fc.record({ steps: fc.array(step, { maxLength: 6 }), missing: fc.nat(3) })
  await fc.assert(
    fc.asyncProperty(day, async ({ steps, missing }) => {
      await openBusiness()
      const loaded = 50
      await saveVanLoad({ repUid: rep, load: { rice: loaded } })
      for (const [place, action] of steps.entries()) {
        if (action.does === 'sell') await sell(action.qty, action.price)
        else if (action.does === 'late') await receiveLateSale(`late-${place}`, action.total)
        else await handOver(action.counted)
      }
      const handedOver = sumOf(getData().shifts ?? [], ({ expected = 0 }) => expected)
      expect(handedOver + (dueNow()?.expected ?? 0)).toBe(useRepDay.read(rep)?.collected)

      const back = (useVanSheet.read(rep)?.sheet.rows[0]?.expected ?? 0) - missing
      await saveVanLoad({ repUid: rep, back: { rice: back } })
      const rows = useVanSheet.read(rep)?.sheet.rows ?? []
      await bookVanShortfall({ repUid: rep, repName: 'علي', date: today, rows })
      expect(productNow('rice')?.stock).toBe(STOCK - loaded + back)
      await expectStockToHold()
    }),
    { numRuns: 12 },
  )
})
