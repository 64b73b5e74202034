import { aRecurringInvoice } from '@/core/expenses/testing/fixtures'
import { NO_ROWS } from '@/core/records/lists'
import { aProduct } from '@/core/stock/testing/fixtures'
import {
  dueSchedules,
  healHolds,
  holdPatch,
  leaseHoldPatch,
  priceLines,
  recurringProblem,
  scheduleTotal,
} from './recurring'

const runDay = aRecurringInvoice().nextRunOn

it('lists the due rows that nobody has claimed for their day, oldest first', () => {
  const rows = [
    { id: 'held', claimedOn: runDay, claimedBy: 'rhythm' },
    { id: 'running', claimedOn: runDay, claimedBy: 'user-1' },
    { id: 'lease', claimedOn: runDay, claimedBy: 'lease' },
    { id: 'old claim', claimedOn: '2024-12-05', claimedBy: 'user-1' },
    { id: 'paused', active: false },
    { id: 'tomorrow', nextRunOn: '2025-01-06' },
    { id: 'oldest', nextRunOn: '2024-11-05' },
  ].map(aRecurringInvoice)
  expect(dueSchedules(rows, runDay).map((row) => row.id)).toEqual(['oldest', 'held', 'old claim'])
})

describe('holds', () => {
  const held = { claimedOn: runDay, claimedBy: 'rhythm' }

  it.each([
    {
      row: 'a weekly row held for an older day',
      fields: { everyWeeks: 1, ...held, claimedOn: '2024-12-29' },
      patch: held,
      heals: true,
    },
    { row: 'a weekly row in order', fields: { everyWeeks: 1, ...held }, patch: null, heals: false },
    {
      row: 'a row that turned monthly',
      fields: held,
      patch: { claimedOn: undefined, claimedBy: undefined },
      heals: false,
    },
    { row: "a lease's row", fields: { everyMonths: 3, claimedBy: 'lease' }, patch: null, heals: false },
  ])('treats $row', ({ fields, patch, heals }) => {
    const row = aRecurringInvoice(fields)
    expect(holdPatch(row)).toStrictEqual(patch)
    expect(healHolds([row])).toEqual(heals ? [row] : [])
  })

  it("writes a lease's hold once", () => {
    const patch = leaseHoldPatch(aRecurringInvoice(held))
    expect(patch).toEqual({ claimedOn: runDay, claimedBy: 'lease' })
    expect(leaseHoldPatch(aRecurringInvoice({ ...patch }))).toBeNull()
  })
})

describe('recurringProblem', () => {
  const line = { name: 'صيانة', qty: 1, unitPrice: 0 }

  it('passes a free line and ignores a blank one', () => {
    expect(
      recurringProblem(aRecurringInvoice({ lines: [line, { name: ' ', qty: 0, unitPrice: -1 }] })),
    ).toBeNull()
  })

  it.each([
    { fields: { customerId: undefined, customerName: ' ' }, says: 'اختر لمن' },
    { fields: { cadence: 'yearly', everyWeeks: 2 }, says: 'كم أسبوعًا' },
    { fields: { everyWeeks: 1, everyMonths: 2 }, says: 'كم شهرًا' },
    { fields: { dayOfMonth: 31 }, says: 'اليوم من 1 إلى 28' },
    { fields: { cadence: 'yearly' }, says: 'شهر الفاتورة السنوية' },
    { fields: { lines: [{ ...line, name: '' }] }, says: 'أضف صنفًا' },
    {
      fields: {
        lines: [
          { ...line, unitPrice: -1 },
          { ...line, qty: 0 },
        ],
      },
      says: 'كمية أكبر من صفر',
    },
    { fields: { lines: [{ ...line, unitPrice: Number.NaN }] }, says: 'السعر سالبًا' },
    { fields: { nextRunOn: '2025-1-5' }, says: 'تاريخ أول فاتورة' },
  ] as const)('refuses with $says', ({ fields, says }) => {
    expect(recurringProblem(aRecurringInvoice(fields))).toContain(says)
  })
})

it("sells a product at today's price, and a deleted one as it was stored", () => {
  const catalog = [aProduct({ id: 'water', name: 'ماء', salePrice: 900, costPrice: 600 })]
  const gone = { productId: 'gone', name: 'غاز', qty: 1.5, unitPrice: 333 }
  const books = { catalog, customers: NO_ROWS, priceLists: NO_ROWS }
  const lines = [{ ...gone, productId: 'water' }, gone]
  expect(priceLines({ lines }, books, { decimals: 3 })).toStrictEqual([
    { productId: 'water', name: 'ماء', qty: 1.5, unitPrice: 900, costAtSale: 600 },
    { ...gone, costAtSale: 0 },
  ])
  expect(scheduleTotal([gone, gone])).toBe(1_000)
})
