/*
 * Checks the figures of subcontracts and their claims on one small set of books, in which a claim
 * and two hold rows have lost the bill or expense they rest on. No test changes `books`: one that
 * needs other lists spreads it into a new object, so the tests can run in any order.
 */
import { anExpense } from '@/core/money/testing/fixtures'
import type { ProjectHold } from '@/core/projects/contract/holds'
import { aBillFor, aHold, aProject, aSubClaim, aSubcontract } from '@/core/projects/testing/fixtures'
import { aPartyEntry, aSupplier } from '@/core/sales/testing/fixtures'
import { subClaimSheetView } from './subClaimSheet'
import { subClaimFigures, subClaimNote, subcontractCost } from './subClaims'
import { subcontractFigures, subcontractProblem, subcontractRecoveryPct } from './subcontracts'
import { heldForSupplier, orphanSubRows, subHoldIndex } from './subHolds'

/**
 * The party has to be the supplier, for `aHold` then picks supplier-1 as `partyId`, and the
 * figures take in a row only under its `subcontractId`.
 */
const aRow = (fields: Partial<ProjectHold>) =>
  aHold({ party: 'supplier', subcontractId: 'subcontract-1', ...fields })

const subcontract = aSubcontract({ value: 90_000, retentionPct: 10, advance: { pct: 10 } })
/**
 * The 999 differs from the 1,000 in this claim's recovery row, so the totals show which was read:
 * the row wins.
 */
const first = aSubClaim({ id: 'first', date: '2024-03-01', gross: 10_000, retention: 1_000, recovery: 999 })
const second = aSubClaim({
  id: 'second',
  date: '2024-04-01',
  gross: 20_000,
  retention: 2_000,
  recovery: 2_000,
})
/**
 * Dated between the other two, but with no bill in `entries`. If it were counted, retained and
 * recovered would each be 700 too high.
 */
const billDeleted = aSubClaim({ id: 'bill-deleted', date: '2024-03-15', retention: 700, recovery: 700 })
const releaseBill = aPartyEntry({
  id: 'release',
  party: 'supplier',
  kind: 'bill',
  amount: 500,
  hold: 'release',
})
const paidToHim = { supplierId: 'supplier-1', projectId: 'project-1' }

/**
 * The newest claim stands first here, while the figures must give the claims back by date. The 77
 * went to the same supplier on another project and must stay out of `paid`.
 */
const books = {
  subcontracts: [subcontract],
  subClaims: [second, billDeleted, first],
  entries: [aBillFor(first), aBillFor(second), releaseBill],
  expenses: [
    anExpense({ id: 'advance', amount: 9_000, ...paidToHim }),
    anExpense({ id: 'payment', amount: 4_000, ...paidToHim }),
    anExpense({ id: 'elsewhere', amount: 77, ...paidToHim, projectId: 'project-2' }),
  ],
  holds: [
    aRow({ id: 'advance', kind: 'advance', expenseId: 'advance', amount: 9_000 }),
    aRow({ id: 'advance-deleted', kind: 'advance', expenseId: 'gone', amount: 333 }),
    aRow({ id: 'recovery', kind: 'recovery', subClaimId: 'first', amount: 1_000 }),
    aRow({ id: 'retention-lost', kind: 'retention', subClaimId: 'bill-deleted', amount: 700 }),
    aRow({ id: 'release', kind: 'release', entryId: 'release', amount: 500 }),
  ],
}

describe('a subcontract', () => {
  it('counts only the claims and rows whose document is in the books', () => {
    // Recovered is 1,000 from the row of `first` and 2,000 from `second`, which has no row and
    // uses its own figure. Billed is 9,000 + 18,000 for the claims and 500 for the release. Less
    // the 13,000 paid, 14,500 is owed.
    expect(subcontractFigures(subcontract, books)).toEqual({
      value: 90_000,
      claimed: 30_000,
      pct: 33.3,
      retained: 3_000,
      released: 500,
      held: 2_500,
      advanceAgreed: 9_000,
      advancePaid: 9_000,
      recovered: 3_000,
      advanceLeft: 6_000,
      billed: 27_500,
      paid: 13_000,
      owed: 14_500,
      claims: [first, second],
    })
    expect(subcontractCost('project-1', books)).toBe(30_000)
    expect(subcontractRecoveryPct(subcontract)).toBe(10)
  })

  it('lists the others as orphans', () => {
    const { holds, claims } = orphanSubRows(books)
    expect(holds.map(({ id }) => id)).toEqual(['advance-deleted', 'retention-lost'])
    expect(claims).toEqual([billDeleted])
    expect(orphanSubRows(books, 'project-2')).toEqual({ holds: [], claims: [] })
  })

  it('recovers nothing of an advance whose expense was deleted', () => {
    // The claims still take back 3,000, but recovery is capped at the advance paid. Without the
    // cap the advance left would be -3,000.
    const figures = subcontractFigures(subcontract, { ...books, expenses: [] })
    expect(figures).toMatchObject({ advancePaid: 0, recovered: 0, advanceLeft: 0 })
  })

  it.each([
    { filter: { supplierId: 'supplier-1', projectId: 'project-1' }, retained: 3_000, released: 500 },
    { filter: { supplierId: 'supplier-2' }, retained: 0, released: 0 },
    { filter: { projectId: 'project-2' }, retained: 0, released: 0 },
  ])('holds back $retained for $filter', ({ filter, retained, released }) => {
    expect(heldForSupplier(filter, books)).toEqual({ retained, released, held: retained - released })
  })

  // The first check that fails answers, so without a supplier the value of 0 goes unmentioned. NaN
  // is not above 0 and is refused with it; exactly 100% is allowed.
  it.each([
    { typed: { value: 0 }, problem: 'اختر المقاول.' },
    { typed: { supplierId: 's', value: Number.NaN }, problem: 'اكتب قيمة عقد المقاول.' },
    {
      typed: { supplierId: 's', value: 1, advancePct: 101 },
      problem: 'نسبة الدفعة المقدمة لا تزيد على 100%.',
    },
    { typed: { supplierId: 's', value: 1, retentionPct: 100 }, problem: null },
  ])('typed as $typed gives $problem', ({ typed, problem }) => {
    expect(subcontractProblem(typed)).toBe(problem)
  })
})

describe("a subcontractor's claim", () => {
  it.each([
    { by: 'the advance left', change: {}, recovery: 1_500, capped: true },
    { by: 'a typed 0', change: { recovery: 0 }, recovery: 0, capped: false },
    { by: 'the bill', change: { advanceLeft: 20_000, recoveryPct: 100 }, recovery: 9_000, capped: true },
  ])('has its recovery set by $by', ({ change, recovery, capped }) => {
    // 20% of 10,000 asks for 2,000, which the 1,500 left cuts down. At 100% with 20,000 left, the
    // 10,000 asked for is cut to the bill of 9,000. A typed 0 counts as a figure, not as a missing
    // one.
    const input = { gross: 10_000, retentionPct: 10, recoveryPct: 20, advanceLeft: 1_500, ...change }
    const figures = {
      gross: 10_000,
      retention: 1_000,
      bill: 9_000,
      recovery,
      dueNow: 9_000 - recovery,
      capped,
    }
    expect(subClaimFigures(input)).toEqual(figures)
  })

  it.each([
    { why: 'a row that finds the bill through the claim', row: { amount: 800 }, held: 800 },
    { why: 'its own figure where the row says 0', row: { amount: 0 }, held: 1_000 },
    { why: 'nothing on a bill that is a release', row: { kind: 'release' as const }, held: undefined },
  ])('holds $why', ({ row, held }) => {
    // The row has no `entryId`, so only its claim leads to the bill. The claim's own retention is
    // 1,000, which a row above 0 replaces.
    const index = subHoldIndex([aBillFor(first)], [aRow({ subClaimId: 'first', ...row })], [first])
    expect(index.retention.get(first.entryId)).toBe(held)
  })

  it('is printed beside the live claims before it', () => {
    const names = {
      projects: [aProject({ site: ' ' })],
      suppliers: [aSupplier({ name: 'النور', trade: ' كهرباء ' })],
    }
    // The claim without a bill falls between the two dates yet takes no number, so this one is 2.
    // Net is gross less retention and recovery: 20,000 - 2,000 - 2,000. The strict comparison also
    // fails on a key set to undefined, so the blank site must leave no key.
    expect(subClaimSheetView('second', { ...books, ...names })).toStrictEqual({
      claimId: 'second',
      number: 2,
      date: '2024-04-01',
      projectName: 'فيلا السراج',
      supplierName: 'النور',
      trade: 'كهرباء',
      scope: 'الكهرباء',
      value: 90_000,
      retentionPct: 10,
      previous: { gross: 10_000, retention: 1_000, recovery: 1_000, net: 8_000 },
      current: { gross: 20_000, retention: 2_000, recovery: 2_000, net: 16_000 },
      toDate: { gross: 30_000, retention: 3_000, recovery: 3_000, net: 24_000 },
      pct: 33.3,
    })
    expect(subClaimSheetView('bill-deleted', books)).toBeNull()
  })

  it("notes the subcontractor's own number only where he gave one", () => {
    expect(subClaimNote('فيلا', ' 7/أ ')).toBe('مستخلص مقاول فرعي رقم 7/أ · فيلا')
    expect(subClaimNote('فيلا', ' ')).toBe('مستخلص مقاول فرعي · فيلا')
  })
})
