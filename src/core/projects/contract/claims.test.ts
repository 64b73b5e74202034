/*
 * Checks how a claim's work is split into money held back, advance recovered and cash due, and how
 * a stored sale is then numbered, shown, titled and kept from being copied. The split works from
 * typed percents and balances, while the later checks go by the lines, payments and hold rows of
 * the documents. A sale counts as a claim through a retention line or a recovery row, and a
 * release is kept apart from both claims and plain sales.
 */
import fc from 'fast-check'
import { aClaim, aHold, aRelease } from '@/core/projects/testing/fixtures'
import { anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import {
  claimFigures,
  claimNumberOf,
  claimScreenTitle,
  claimTitle,
  claimView,
  copyProblem,
  retentionLineName,
} from './claims'

describe('claimFigures', () => {
  // Retention is 500, so the total is 9,500, and 10% asks for a recovery of 1,000. Only 600 of the
  // advance is left, so the unchanged input is already capped.
  const claim = { gross: 10_000, retentionPct: 5, recoveryPct: 10, advanceLeft: 600, spendable: 5_000 }

  // The recovery is the smallest of what is due, the advance left, the credit, and what cash
  // leaves unpaid. With 9,300 paid, 9,500 - 9,300 = 200 is all that can be recovered, and nothing
  // is due. On a tie at 600 the first cap in the list is named, so the order of that list matters.
  it.each([
    { by: 'nothing', change: { advanceLeft: 1_000 }, recovery: 1_000, dueNow: 8_500, cap: undefined },
    { by: 'the advance left', change: {}, recovery: 600, dueNow: 8_900, cap: 'advance' },
    { by: 'the credit', change: { spendable: 400 }, recovery: 400, dueNow: 9_100, cap: 'credit' },
    { by: 'what cash left over', change: { paidNow: 9_300 }, recovery: 200, dueNow: 0, cap: 'remaining' },
    {
      by: 'the earlier of equal caps',
      change: { spendable: 600 },
      recovery: 600,
      dueNow: 8_900,
      cap: 'advance',
    },
  ])('cuts the recovery by $by', ({ change, recovery, dueNow, cap }) => {
    // toEqual treats an undefined cap like an absent one, which lets the uncapped case share this
    // shape.
    const figures = { gross: 10_000, retention: 500, total: 9_500, recoveryDue: 1_000, recovery, dueNow, cap }
    expect(claimFigures({ ...claim, ...change })).toEqual(figures)
  })

  it("rounds to the business's decimals", () => {
    // 5% of 12,345 is 617.25. With two decimals the last digit of the thousandths must be 0, hence
    // 620 and not 617.
    expect(claimFigures({ ...claim, gross: 12_345, decimals: 2 }).retention).toBe(620)
  })

  it('splits the work into held, recovered and due, whatever percents are typed', () => {
    const amount = fc.integer({ min: -1_000, max: 1e9 })
    // An unbounded double also yields NaN, infinities and percents below 0 or over 100.
    const pct = fc.oneof(fc.double(), fc.double({ min: 0, max: 100 }))
    const input = fc.record({
      gross: amount,
      advanceLeft: amount,
      spendable: amount,
      retentionPct: pct,
      recoveryPct: pct,
    })
    fc.assert(
      fc.property(input, (typed) => {
        // The gross is read from the result, because a negative typed value is raised to 0 there.
        // No cash is generated: with a payment the three parts would no longer add up to the
        // gross.
        const { gross, retention, recovery, dueNow } = claimFigures(typed)
        expect(retention + recovery + dueNow).toBe(gross)
        expect(Math.min(retention, recovery, dueNow)).toBeGreaterThanOrEqual(0)
        // A negative advance or credit counts as 0, so the bound needs the same floor.
        expect(recovery).toBeLessThanOrEqual(Math.max(0, Math.min(typed.advanceLeft, typed.spendable)))
      }),
    )
  })
})

// The plain sale and the release are dated before the claims, so counting either would shift the
// numbers. The ids are chosen against the order too: a-noon sorts before morning but was written
// later. The claim of project-2 starts again from 1, and one without a project gets no number.
it('numbers claims by day and time of writing, passing over plain sales and releases', () => {
  const invoices = [
    aClaim(900, 50, { id: 'a-noon', createdAt: '2024-05-07T12:00:00.000Z' }),
    aClaim(900, 50, { id: 'morning', createdAt: '2024-05-07T08:00:00.000Z' }),
    anInvoice({ id: 'recovery-only', projectId: 'project-1', date: '2024-05-01' }),
    anInvoice({ id: 'plain', projectId: 'project-1', date: '2024-04-01' }),
    aRelease(50, { date: '2024-04-01' }),
    aClaim(900, 50, { id: 'elsewhere', projectId: 'project-2' }),
    aClaim(900, 50, { id: 'no-project', projectId: undefined }),
  ]
  // This sale has no retention line; the recovery row alone makes it a claim.
  const holds = [aHold({ kind: 'recovery', invoiceId: 'recovery-only' })]
  expect(invoices.map(({ id }) => claimNumberOf(id, invoices, holds))).toEqual([3, 2, 1, null, null, 1, null])
})

describe('claimView', () => {
  const payments = [aPayment({ amount: 600, fromBalance: true }), aPayment({ amount: 2_000 })]

  // The stored total is 9,500, and adding the 500 back gives the work. Of 2,600 paid, the 600 from
  // the balance is the recovery, which leaves 2,000 as cash.
  it('shows the work before the retention, and the recovery apart from cash', () => {
    expect(claimView(aClaim(10_000, 500), payments)).toMatchObject({
      kind: 'claim',
      items: [{ name: 'أعمال' }],
      work: 10_000,
      retention: 500,
      retentionLabel: 'محجوز',
      recovery: 600,
      paidCash: 2_000,
    })
  })

  // The same payments count wholly as cash here, since a release doesn't read credit as a
  // recovery.
  it('recovers nothing on a release', () => {
    expect(claimView(aRelease(2_600), payments)).toMatchObject({
      kind: 'release',
      recovery: 0,
      paidCash: 2_600,
    })
  })

  // A release ignores its number and has a different title on screen than on paper. A return gets
  // no title even with a retention line, because only sales have a view.
  it.each([
    { sale: aClaim(900, 50), number: 3, screen: 'مستخلص رقم 3', paper: 'مستخلص رقم 3' },
    { sale: aClaim(900, 50), number: null, screen: 'مستخلص', paper: 'مستخلص' },
    { sale: aRelease(50), number: 3, screen: 'استلام المبلغ المحجوز', paper: 'فاتورة المبلغ المحجوز' },
    { sale: anInvoice(), number: 3, screen: null, paper: null },
    { sale: aClaim(900, 50, { type: 'return' }), number: 3, screen: null, paper: null },
  ])('is titled $screen on the screen and $paper on paper', ({ sale, number, screen, paper }) => {
    expect(claimScreenTitle(sale, [], number)).toBe(screen)
    expect(claimTitle(claimView(sale, []), number)).toBe(paper)
  })
})

it('lets a plain sale be copied, and neither a claim nor a release', () => {
  const documents = [anInvoice(), aClaim(900, 50), aRelease(50)]
  expect(documents.map((document) => copyProblem(document) === null)).toEqual([true, false, false])
  // The lines of this sale show nothing, so the refusal depends on passing the hold rows in. It
  // also relies on the fixture giving the same id on each call.
  const recovery = aHold({ kind: 'recovery', invoiceId: anInvoice().id })
  expect(copyProblem(anInvoice(), [recovery])).not.toBeNull()
})

// A percent that is no number is written as 0, so NaN can't reach the printed line.
it.each([
  [10, '10'],
  [33.335, '33.34'],
  [Number.NaN, '0'],
])('names the retention line of %d percent with %s', (pct, written) => {
  expect(retentionLineName(pct)).toBe(`يخصم: مبلغ محجوز حتى التسليم ${written}%`)
})
