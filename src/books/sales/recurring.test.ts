/*
 * Drives recurring invoices from end to end against a test business: rows are seeded or saved,
 * runDueRecurring is called with a chosen day or with none, and the resulting sales and row are
 * read back from the store. One group covers what a run issues, skips or leaves due, the other
 * what saving, pausing, deleting and restoring do to a row. Two fields carry most of the state:
 * nextRunOn is the day that is due, and claimedOn with claimedBy marks a day as taken. Each test
 * starts from a new business with one customer, so order between tests does not matter.
 */
import { deleteCustomer, restoreCustomer } from '@/books/parties/customers'
import { aPromotion } from '@/core/catalogue/testing/fixtures'
import { aRecurringInvoice } from '@/core/expenses/testing/fixtures'
import type { RecurringInvoice } from '@/core/sales/recurring'
import { firstRunOn } from '@/core/sales/rhythm'
import { aCustomer, anInvoice } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { aLease, aPriceList } from '@/core/trade/testing/fixtures'
import { isoDay, monthEnd } from '@/core/values/days'
import { switchShop } from '@/store/session/switching'
import { getData, storedRow, subscribeData } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { requireUid } from '@/store/writes/paths'
import { whileReplacingBooks } from '@/store/writes/replacingBooks'
import { deleteRecurring, restoreRecurring, saveRecurring, setRecurringActive } from './recurringInvoices'
import { runDueRecurring } from './runDueRecurring'

const ID = 'recurring-1'
const DUE = '2025-01-05'

const row = () => storedRow('recurring', ID)

const seedRow = (fields: Partial<RecurringInvoice> = {}) => seed({ recurring: [aRecurringInvoice(fields)] })

beforeEach(() => openTestBusiness({ customers: [aCustomer()] }))

describe('a run', () => {
  // Due since 2025-01-05 and run on 2025-03-20, the monthly row has missed 5 January, 5 February
  // and 5 March, yet one sale dated DUE comes out and the next day is 5 April. The weekly row goes
  // on from DUE in steps of seven days: eleven weeks lead to 2025-03-23, the first such day after
  // the run. It also ends with a claim on that day in the name of 'rhythm', which a plain monthly
  // row does not get.
  it.each([
    { rhythm: 'monthly', fields: {}, next: { nextRunOn: '2025-04-05' } },
    {
      rhythm: 'weekly',
      fields: { everyWeeks: 1 },
      next: { nextRunOn: '2025-03-23', claimedOn: '2025-03-23', claimedBy: 'rhythm' },
    },
  ])("of a $rhythm row issues one sale for all it missed, at today's price", async ({ fields, next }) => {
    await seed({ catalog: [aProduct({ salePrice: 7_000 })] })
    // The line's own price of 1 must lose to the catalogue: 2 × 7,000 gives the total of 14,000.
    await seedRow({ ...fields, lines: [{ productId: 'product', name: 'قديم', qty: 2, unitPrice: 1 }] })
    const { created } = await runDueRecurring('2025-03-20')

    expect(getData().invoices).toMatchObject([
      { id: created[0]?.invoiceId, date: DUE, total: 14_000, recurringId: ID },
    ])
    // Picking the three fields out makes the monthly case strict as well: a claim left on its row
    // would show up here and fail the comparison.
    const { nextRunOn, claimedOn, claimedBy } = row() ?? {}
    expect({ nextRunOn, claimedOn, claimedBy }).toEqual(next)
  })

  // Only the first line takes the customer's price; the other three stay at 9,000. For the friend,
  // 7,125 becomes 7,130, the lines add up to 34,130, and 5% tax makes 35,836.5, which is rounded
  // to 35,840. The dealer comes to 35,000 × 1.05 = 36,750, and the customer without an id to
  // 37,000 × 1.05 = 38,850.
  it.each([
    { who: 'a customer with a price of his own', customerId: 'friend', price: 7_130, total: 35_840 },
    { who: 'a wholesale customer', customerId: 'dealer', price: 8_000, total: 36_750 },
    { who: 'one known by name alone', price: 10_000, total: 38_850 },
  ])('asks of $who what a new invoice would, with the tax agreed', async ({ customerId, price, total }) => {
    const today = isoDay()
    await openTestBusiness({
      settings: { businessType: 'clothing', decimals: 2, defaultTaxRate: 14, wholesalePrices: true },
      customers: [aCustomer({ id: 'friend' }), aCustomer({ id: 'dealer', group: 'جملة' })],
      priceLists: [aPriceList({ kind: 'customer', customerId: 'friend', prices: { product: 7_125 } })],
      // Those are the till's.
      promotions: [aPromotion({ from: today, to: today, pct: 50 })],
      catalog: [
        aProduct({ salePrice: 10_000, wholesalePrice: 8_000 }),
        aProduct({ id: 'service', salePrice: 0, trackStock: false }),
      ],
    })
    const line = { productId: 'product', name: 'أرز', qty: 1, unitPrice: 9_000 }
    // Each line after the first has its own reason to keep 9,000: a price touched by hand, a
    // product whose sale price is 0, and no product at all. The rate of 5 differs from the shop's
    // 14, so the total shows which one was used.
    await seedRow({
      customerId,
      taxRate: 5,
      lines: [
        line,
        { ...line, priceTouched: true },
        { ...line, productId: 'service' },
        { ...line, productId: undefined },
      ],
    })
    await runDueRecurring()
    const [sale] = getData().invoices ?? []
    expect(sale?.items.map(({ unitPrice }) => unitPrice)).toEqual([price, 9_000, 9_000, 9_000])
    expect(sale).toMatchObject({ taxRate: 5, total })
  })

  // The shop's 5% would have made 52,500 of the 50,000.
  it('stays without tax where none was agreed, whatever the shop charges by now', async () => {
    await seed({ settings: { defaultTaxRate: 5 } })
    await seedRow()
    await runDueRecurring(DUE)
    expect(getData().invoices).toMatchObject([{ total: 50_000 }])
  })

  // The seven days count from the sale's date: 5 January gives 12 January.
  it('asks for its money by the terms agreed with the customer', async () => {
    await seed({ customers: [aCustomer({ paymentTermsDays: 7 })] })
    await seedRow({ customerId: 'customer-1' })
    await runDueRecurring(DUE)
    expect(getData().invoices).toMatchObject([{ date: DUE, dueDate: '2025-01-12' }])
  })

  it('issues each row once while others overlap it', async () => {
    await seed({ recurring: ['a', 'b', 'c'].map((id) => aRecurringInvoice({ id })) })
    // Both runs start before either has finished, so they compete for the same three rows. The ids
    // are sorted below because the order of issue is not part of the rule.
    await Promise.all([runDueRecurring(DUE), runDueRecurring(DUE)])
    expect(
      getData()
        .invoices?.map(({ recurringId }) => recurringId)
        .sort(),
    ).toEqual(['a', 'b', 'c'])
  })

  // The claim bears the user's own uid, as an interrupted run would leave it. Where the sale is
  // already in the books, with the row's id and the due day, none is created. Both cases must end
  // with one invoice and the row moved on to 2025-02-05.
  it.each([
    { died: 'before its sale', invoices: [], issued: 1 },
    { died: 'after its sale', invoices: [anInvoice({ recurringId: ID, date: DUE })], issued: 0 },
  ])('takes up its own claim after a run that died $died', async ({ invoices, issued }) => {
    await seed({ invoices })
    await seedRow({ claimedOn: DUE, claimedBy: requireUid() })
    expect((await runDueRecurring(DUE)).created).toHaveLength(issued)
    expect([getData().invoices?.length, row()?.nextRunOn]).toEqual([1, '2025-02-05'])
  })

  it("passes by another's claim and a lease's row, and everything while the books are replaced", async () => {
    await seed({ leases: [aLease()], recurring: [aRecurringInvoice({ id: 'lease-1' })] })
    await seedRow({ claimedOn: DUE, claimedBy: 'partner' })
    await runDueRecurring(DUE)
    // The row is seeded again without the partner's claim, so that it would be due and only the
    // replacing of the books holds it back.
    await seedRow()
    await whileReplacingBooks(() => runDueRecurring(DUE))
    expect(getData().invoices).toEqual([])
  })

  it('names the customer as he is called now', async () => {
    await seed({ customers: [aCustomer({ name: 'شركة سالم', phone: '0920000000' })] })
    await seedRow({ customerPhone: '0910000000' })
    await runDueRecurring(DUE)
    expect(getData().invoices).toMatchObject([{ customerName: 'شركة سالم', customerPhone: '0920000000' }])
  })

  // The row must come out of the first run unchanged, with no claim left and nextRunOn still on 5
  // January. That is why the run after the restore can issue the sale under its old date.
  it('bills nobody who was deleted, and makes good for it once he is restored', async () => {
    await seedRow()
    await deleteCustomer('customer-1')
    await runDueRecurring('2025-01-20')
    expect([getData().invoices, row()]).toEqual([[], aRecurringInvoice()])

    await restoreCustomer({ customer: aCustomer(), entries: [] })
    await runDueRecurring('2025-01-20')
    expect(getData().invoices).toMatchObject([{ customerId: 'customer-1', date: DUE }])
  })

  // On 4 February the only day due is 5 January, which is closed, so the row is reported and left
  // as it was. From 5 February there is an open day to bill. Opening the books again afterwards
  // does not bring January back: the one sale is dated 2025-02-05.
  it('reports a row of the closed period, which stays due until its next run', async () => {
    await seed({ settings: { booksClosedThrough: DUE } })
    await seedRow()
    expect((await runDueRecurring('2025-02-04')).skipped).toMatchObject([
      { id: ID, reason: expect.stringContaining('الدفاتر مقفلة') },
    ])
    expect(row()).toEqual(aRecurringInvoice())

    await runDueRecurring('2025-02-05')
    await seed({ settings: {} })
    await runDueRecurring('2025-02-05')
    expect(getData().invoices).toMatchObject([{ date: '2025-02-05' }])
    expect(row()).toMatchObject({ nextRunOn: '2025-03-05' })
  })

  it('stops where another business is opened between its claim and its sale', async () => {
    await seedRow()
    // The listener fires on changes of the data, so the shop is switched as soon as the claim
    // shows in the row and before the sale is written.
    const stop = subscribeData(() => row()?.claimedOn && switchShop('another'))
    const { skipped } = await runDueRecurring(DUE)
    stop()
    expect(skipped).toMatchObject([{ reason: expect.stringContaining('فُتح نشاط آخر') }])
  })

  it('gives its claim up when the sale cannot be written', async () => {
    // A row without lines makes the sale fail after the claim. The row must then equal the seeded
    // one, or the claim would stay behind on it.
    await seedRow({ lines: undefined })
    expect((await runDueRecurring(DUE)).skipped).toHaveLength(1)
    expect(row()).toEqual(aRecurringInvoice({ lines: undefined }))
  })
})

describe('a schedule', () => {
  // The input leaves out nextRunOn, because saving works that day out itself.
  const { nextRunOn: _chosen, ...input } = aRecurringInvoice()

  it('keeps its next day until its rhythm changes', async () => {
    await seedRow()
    // The added line has only a blank for a name and is dropped on saving. The line that stays
    // gets a costAtSale of 0.
    await saveRecurring({ ...input, lines: [...input.lines, { name: ' ', qty: 1, unitPrice: 1 }] })
    expect(row()).toMatchObject({ nextRunOn: DUE, lines: [{ name: 'صيانة', costAtSale: 0 }] })

    await seedRow({ nextRunOn: firstRunOn(input) })
    await saveRecurring({ ...input, dayOfMonth: 20 })
    expect(row()).toMatchObject({ nextRunOn: firstRunOn({ ...input, dayOfMonth: 20 }) })
  })

  it('does not bill a month again whose invoice is out when its day or its rhythm changes', async () => {
    const today = isoDay()
    // The day of the month is held to 28, so the test also works on the 29th to the 31st.
    await seedRow({ nextRunOn: today, dayOfMonth: Math.min(Number(today.slice(-2)), 28) })
    await runDueRecurring()
    await saveRecurring({ ...input, dayOfMonth: 28 })
    // Running up to the end of the month would reach the new day, the 28th, if the change had made
    // this month due again.
    await runDueRecurring(monthEnd(today))
    expect(getData().invoices).toMatchObject([{ date: today }])

    const nextRunOn = row()?.nextRunOn
    await saveRecurring({ ...input, dayOfMonth: 28, everyMonths: 3 })
    expect(row()).toMatchObject({ nextRunOn, claimedOn: nextRunOn, claimedBy: 'rhythm' })
  })

  // Pausing merges into the row and leaves the tax alone. A saved rate of 0 must remove the field
  // itself, not store a zero.
  it('has its tax until that is taken out', async () => {
    await saveRecurring({ ...input, taxRate: 5 })
    await setRecurringActive(ID, false)
    expect(row()).toMatchObject({ taxRate: 5 })
    await saveRecurring({ ...input, taxRate: 0 })
    expect(row()).not.toHaveProperty('taxRate')
  })

  it('is not overwritten by a form that was opened before another phone changed or deleted it', async () => {
    const opened = aRecurringInvoice()
    const save = () => saveRecurring({ ...input, active: undefined, note: 'اشتراك', opened })
    // A run and a pause since the form was opened do not count as a conflict. The save goes
    // through and keeps the stored next day and the pause, as the form sends no value for active.
    await seedRow({ nextRunOn: '2025-02-05', lastRunOn: DUE, active: false })
    await save()
    expect(row()).toMatchObject({ note: 'اشتراك', nextRunOn: '2025-02-05', active: false })

    const lines = [{ name: 'صيانة', qty: 1, unitPrice: 150_000 }]
    // A changed price does count, and the refused save must leave the other phone's lines in
    // place.
    await seedRow({ lines })
    await expect(save()).rejects.toThrow('تغيّر هذا المستند في مكان آخر')
    expect(row()).toEqual(aRecurringInvoice({ lines }))

    await deleteRecurring(ID)
    await expect(save()).rejects.toThrow('غير موجودة')
    expect(row()).toBeUndefined()
  })

  it('resumes from today, and can be deleted and put back', async () => {
    await seedRow({ active: false })
    // DUE is long past, so resuming moves the row to the first run from today.
    await setRecurringActive(ID, true)
    const deleted = await deleteRecurring(ID)
    expect(row()).toBeUndefined()
    if (deleted) await restoreRecurring(deleted)
    expect(row()).toMatchObject({ active: true, nextRunOn: firstRunOn(input) })
  })

  // No recurring row is seeded here. The message about the lease therefore also shows that the
  // lease is checked before the row is looked up.
  it('of a lease is changed through the lease alone', async () => {
    await seed({ leases: [aLease({ id: ID })] })
    await expect(saveRecurring(input)).rejects.toThrow('عقد إيجار')
    await expect(setRecurringActive(ID, false)).rejects.toThrow('عقد إيجار')
    await expect(deleteRecurring(ID)).rejects.toThrow('عقد إيجار')
  })
})

// The row claims a run in 2026, but its latest sale is of 2025-02-05. The run goes by the sale,
// issues 2025-03-05 and sets both days back: lastRunOn to the day of the run, nextRunOn to
// 2025-04-05.
it('bills again from the last sale after a clock that ran ahead had run the row', async () => {
  await seed({ invoices: [anInvoice({ recurringId: ID, date: '2025-02-05' })] })
  await seedRow({ lastRunOn: '2026-02-05', nextRunOn: '2026-03-05' })
  await runDueRecurring('2025-03-20')
  expect(
    getData()
      .invoices?.map(({ date }) => date)
      .sort(),
  ).toEqual(['2025-02-05', '2025-03-05'])
  expect(row()).toMatchObject({ lastRunOn: '2025-03-20', nextRunOn: '2025-04-05' })
})
