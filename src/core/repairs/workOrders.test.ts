/*
 * These tests pin down the rules of a repair ticket: its charge and dates, what is left of a
 * deposit, the moves allowed by hand, the lines of the final sale, and the checks on typed input.
 * Tickets and books come from fixtures, and each case overrides only the fields it is about. Days
 * and amounts are fixed, so the results do not depend on the clock.
 */
import { anInvoice, aPartyEntry } from '@/core/sales/testing/fixtures'
import { aWorkOrder } from '@/core/trade/testing/fixtures'
import {
  deliveryItems,
  depositOf,
  intakeProblem,
  lineProblem,
  reachedAt,
  statusChoices,
  ticketFigures,
  type WorkOrder,
} from './workOrders'

/**
 * The spaces around the name are there for the billing test, which expects them trimmed.
 */
const screen = { productId: 'screen', name: ' شاشة ', qty: 1, unitPrice: 120_000, kind: 'part' } as const
/**
 * Two at 15,000 make 30,000, which with the screen's 120,000 gives the planned 150,000.
 */
const fitting = { productId: 'fitting', name: 'تركيب', qty: 2, unitPrice: 15_000, kind: 'labour' } as const

describe('ticketFigures of a device taken in on 1 May, on 10 May', () => {
  const books = {
    entries: [aPartyEntry({ id: 'first', amount: -50_000 }), aPartyEntry({ id: 'second', amount: -30_000 })],
    invoices: [anInvoice({ id: 'sale' })],
  }
  // The last id has no entry in the books. It must add nothing, leaving 50,000 + 30,000 = 80,000.
  const depositIds = ['first', 'second', 'deleted']
  // Delivery on 4 May stops the count of days at 3, although today is 10 May.
  const delivered = { status: 'delivered', deliveredAt: '2024-05-04T10:00:00.000Z' } as const

  // Each case states only the figures it is about. Deposits of 80,000 against an estimate of
  // 60,000 leave 0 due, not -20,000. A promise is late from the day after it, and only while the
  // ticket is open.
  it.each<{ with: string; ticket: Partial<WorkOrder>; figures: object }>([
    {
      with: 'lines, which replace the estimate',
      ticket: { lines: [screen, fitting], estimate: 90_000, depositIds },
      figures: { planned: 150_000, deposit: 80_000, due: 70_000 },
    },
    {
      with: 'deposits above the estimate',
      ticket: { lines: [], estimate: 60_000, depositIds },
      figures: { planned: 60_000, due: 0 },
    },
    {
      with: 'the repair given up, which costs only what is billed',
      ticket: { lines: [], estimate: 90_000, depositIds, unrepaired: true },
      figures: { planned: 0, deposit: 80_000, due: 0 },
    },
    { with: 'a promise for today', ticket: { promisedOn: '2024-05-10' }, figures: { late: false, days: 9 } },
    { with: 'a promise for yesterday', ticket: { promisedOn: '2024-05-09' }, figures: { late: true } },
    {
      with: 'its delivery behind it',
      ticket: { ...delivered, promisedOn: '2024-05-02', invoiceId: 'sale' },
      figures: { late: false, days: 3, invoiceMissing: false, invoice: { id: 'sale' } },
    },
    {
      with: 'its sale deleted',
      ticket: { ...delivered, invoiceId: 'deleted' },
      figures: { invoiceMissing: true },
    },
    { with: 'nothing billed', ticket: delivered, figures: { invoiceMissing: false } },
  ])('with $with', ({ ticket, figures }) => {
    // Today is passed in, because ticketFigures would otherwise take the current day.
    expect(
      ticketFigures(aWorkOrder({ date: '2024-05-01', ...ticket }), books, 3, '2024-05-10'),
    ).toMatchObject(figures)
  })
})

it('counts a deposit only while he has not had it back, or all of it once it paid the repair', () => {
  // Credits are negative and debts positive. The order matters, since the tests below cut this
  // list and expect earlier rows to be settled first.
  const entries = [
    aPartyEntry({ id: 'old debt', kind: 'opening', amount: 200_000 }),
    aPartyEntry({ id: 'first', amount: -50_000 }),
    aPartyEntry({ id: 'given back', amount: 20_000 }),
  ]
  const deposits = { depositIds: ['first'] }
  // Without the last row nothing has been given back, and the old debt of 200,000 does not eat
  // into the deposit.
  expect(depositOf(deposits, entries.slice(0, 2))).toBe(50_000)
  // Giving back 20,000 leaves 50,000 - 20,000 = 30,000.
  expect(depositOf(deposits, entries)).toBe(30_000)
  // An invoiceId returns the full amount paid before the account is looked at.
  expect(depositOf({ ...deposits, invoiceId: 'sale' }, entries)).toBe(50_000)

  // The credit with which the books began went first.
  const had = aPartyEntry({ id: 'had', kind: 'opening', amount: -100_000 })
  // These 100,000 use up exactly the opening credit, so the later deposit of 50,000 stays whole.
  const spent = aPartyEntry({ id: 'spent', amount: 100_000 })
  expect(depositOf(deposits, [had, aPartyEntry({ id: 'first', amount: -50_000 }), spent])).toBe(50_000)
})

it('is never moved into or out of "delivered" by hand', () => {
  expect(statusChoices('checking')).toEqual(['received', 'waiting', 'ready'])
  expect(statusChoices('delivered')).toEqual([])
})

it('knows when a status was last reached', () => {
  // The same status is entered twice, so the later time must win; a status never entered gives
  // null.
  const log = ['2024-05-02T08:00:00.000Z', '2024-05-03T08:00:00.000Z'].map(
    (at) => ({ status: 'ready', at }) as const,
  )
  expect([reachedAt({ log }, 'ready'), reachedAt({ log }, 'waiting')]).toEqual([
    '2024-05-03T08:00:00.000Z',
    null,
  ])
})

it('bills parts at their cost and labour at none', () => {
  // The cost function answers 70,000 for any product, so the 0 on the fitting shows that labour
  // never asks it. The line with quantity 0 is left out of the sale.
  expect(deliveryItems({ lines: [screen, fitting, { ...screen, qty: 0 }] }, () => 70_000)).toEqual([
    { productId: 'screen', name: 'شاشة', qty: 1, unitPrice: 120_000, costAtSale: 70_000 },
    { productId: 'fitting', name: 'تركيب', qty: 2, unitPrice: 15_000, costAtSale: 0 },
  ])
})

// The first case sits on both limits: a zero estimate and a promise for the intake day itself are
// accepted. NaN is refused because the default of 0 replaces only undefined.
it.each([
  { typed: { estimate: 0, promisedOn: '2024-05-01' }, problem: null },
  { typed: { customerName: ' ' }, problem: 'اكتب اسم الزبون.' },
  { typed: { device: '' }, problem: 'اكتب نوع الجهاز.' },
  { typed: { fault: undefined }, problem: 'اكتب العطل كما وصفه الزبون.' },
  { typed: { estimate: Number.NaN }, problem: 'التكلفة التقديرية غير صحيحة.' },
  { typed: { promisedOn: '2024-04-30' }, problem: 'موعد التسليم قبل تاريخ الاستلام.' },
])('judges an intake with $typed', ({ typed, problem }) => {
  expect(intakeProblem({ ...aWorkOrder({ date: '2024-05-01' }), ...typed })).toBe(problem)
})

// A price of zero is allowed, but a missing one is not: unlike the estimate, it has no default.
it.each([
  { typed: { unitPrice: 0 }, problem: null },
  { typed: { name: ' ' }, problem: 'اكتب اسم القطعة أو المصنعية.' },
  { typed: { qty: 0 }, problem: 'الكمية يجب أن تكون أكثر من صفر.' },
  { typed: { unitPrice: undefined }, problem: 'السعر غير صحيح.' },
])('judges a line with $typed', ({ typed, problem }) => {
  expect(lineProblem({ ...screen, ...typed })).toBe(problem)
})
