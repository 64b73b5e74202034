/*
 * Adds up one project's billing and costs from small made-up books and compares them with sums
 * worked out by hand. The books go through `projectInputsOf` into `projectFigures`, so the picking
 * of lists is tested along with the arithmetic. Billing cases build on shared invoices and
 * payments. Three cost cases reuse `books`, where one cost may leave two records, and the same
 * books feed `projectCostRows`, which holds the list to the same rules as the totals.
 */
import type { Books } from '@/core/books'
import type { Expense } from '@/core/expenses/expense'
import { anExpense } from '@/core/money/testing/fixtures'
import {
  aBillFor,
  aClaim,
  aHold,
  aLabourDay,
  anEquipmentDay,
  aProject,
  aRelease,
  aSiteIssue,
  aSubClaim,
  movesFor,
} from '@/core/projects/testing/fixtures'
import { anInvoice, aPartyEntry, aPayment, aSupplier } from '@/core/sales/testing/fixtures'
import { aPayrollEntry } from '@/core/staff/testing/fixtures'
import { aPurchase } from '@/core/stock/testing/fixtures'
import { fundCostLines } from './fund/fundCostLines'
import { projectCostRows } from './projectCosts'
import { projectFigures, projectInputsOf } from './projectFigures'

const projectId = 'project-1'
/**
 * The contract of 5,000 comes from the project itself, so `toBill` has a value even when the books
 * are empty.
 */
const figuresOf = (books: Books) =>
  projectFigures(aProject({ contractValue: 5_000 }), projectInputsOf(books, projectId))

describe('what a project billed', () => {
  // The claim's total is 900, its 100 of retention being kept back. The quote drops out because it
  // is no ledger document, the last invoice because it belongs to no `project-1`.
  const invoices = [
    aClaim(1_000, 100),
    anInvoice({ id: 'return', projectId, type: 'return', total: 50 }),
    anInvoice({ id: 'quote', projectId, type: 'quote' }),
    anInvoice({ id: 'elsewhere' }),
  ]
  const payments = [
    aPayment({ amount: 300, fromBalance: true }),
    aPayment({ invoiceId: 'return', amount: 50 }),
    aPayment({ invoiceId: 'elsewhere' }),
  ]

  it('counts the retention as work, but not as owed', () => {
    // Invoiced is 900 + 100 - 50 = 950. Collected is 300 - 50 = 250, since money paid on a return
    // went back to the client. Owed is (900 - 50) - 250 = 600, without the 100 still held.
    const figures = { invoiced: 950, toBill: 4_050, held: 100, collected: 250, owed: 600, profit: 950 }
    expect(figuresOf({ invoices, payments })).toMatchObject(figures)
  })

  it('counts a release as owed, but not as work', () => {
    const figures = figuresOf({ invoices: [...invoices, aRelease(100)], payments })
    // The release adds 100 to what is billed, so 600 owed becomes 700, but it is left out of the
    // work and profit stays at 950.
    expect(figures).toMatchObject({ invoiced: 950, held: 0, owed: 700, profit: 950 })
  })

  it('asks for nothing that was waived', () => {
    const entries = [aPartyEntry({ kind: 'adjustment', amount: -200 })]
    // The claim asks for 900 and the adjustment waives 200 of it. Nothing was paid, so `collected`
    // must stay 0 while 700 is owed.
    expect(figuresOf({ invoices: [aClaim(1_000, 100)], entries })).toMatchObject({ collected: 0, owed: 700 })
  })

  it('takes payments from credit off the advance', () => {
    const projectHolds = [aHold({ kind: 'advance', entryId: 'entry-1', amount: 1_000 })]
    // The payment of 300 marked `fromBalance` uses up part of the 1,000 advance.
    expect(figuresOf({ invoices, payments, projectHolds, entries: [aPartyEntry()] }).advanceLeft).toBe(700)
  })

  it('earns nothing on tax', () => {
    const sale = anInvoice({ projectId, subtotal: 1_000, taxRate: 10 })
    expect(figuresOf({ invoices: [sale] })).toMatchObject({ invoiced: 1_100, profit: 1_000 })
  })

  it('is all zeros while the books are loading', () => {
    // These two follow from the contract and are checked apart. `byKind` is an object, so it is
    // spread among the other figures before all values are collapsed into one set.
    const { contract, toBill, byKind, ...others } = figuresOf({})
    expect([contract, toBill]).toEqual([5_000, 5_000])
    expect(new Set(Object.values({ ...others, ...byKind }))).toEqual(new Set([0]))
  })
})

describe('what a project cost', () => {
  const date = '2024-05-07'
  // The undefined category overrides the fixture's, so an expense has none unless `fields`, spread
  // last, names one.
  const spent = (id: string, amount: number, fields: Partial<Expense> = {}) =>
    anExpense({ id, amount, date, projectId, categoryId: undefined, ...fields })

  it('leaves a day that moved while it was paid to the project that has it now', () => {
    const moved = { projectId: 'project-2', rate: 300, expenseId: 'paid' }
    const expenses = [spent('paid', 300)]
    for (const days of [{ labourDays: [aLabourDay(moved)] }, { equipmentDays: [anEquipmentDay(moved)] }]) {
      // The expense is filed under this project but its day under another. The day covers all 300,
      // so nothing beyond it is left to count here.
      expect(figuresOf({ expenses, ...days }).costs).toBe(0)
    }
  })

  it('counts what was paid for a day that another phone took off meanwhile', () => {
    const day = aLabourDay({ rate: 300, expenseId: 'paid' })
    // The remaining day counts as 300 of labour, and the expense adds just the 200 that it paid
    // beyond it.
    expect(figuresOf({ expenses: [spent('paid', 500)], labourDays: [day] }).costs).toBe(500)
  })

  const cement = (qty: number) => [{ productId: 'cement', name: 'إسمنت', qty, unitCost: 100 }]
  // Ten units went out and one came back, so the site's net is 1,000 - 100 = 900. The `purchaseId`
  // ties the delivery to its purchase, which then must not count by its own total.
  const siteIssues = [
    aSiteIssue({ id: 'delivery', purchaseId: 'delivered', lines: cement(10) }),
    aSiteIssue({ id: 'return', date: '2024-05-09', direction: 'back', lines: cement(1) }),
  ]
  // The cost is the full 4,000, with the 400 of retention included and also shown as held.
  const subClaim = aSubClaim({ gross: 4_000, retention: 400 })

  // The ids called `deleted` match no record here, so those days count as unpaid or unbilled. The
  // purchase with `toStore` stays out, as stored goods reach a project through an issue.
  const books: Books = {
    siteIssues,
    stockMoves: siteIssues.flatMap(movesFor),
    purchases: [
      aPurchase({
        id: 'delivered',
        date,
        projectId,
        total: 1_000,
        supplierId: 'renamed',
        supplierName: 'الواحة',
      }),
      aPurchase({ id: 'stored', date, projectId, toStore: true }),
      aPurchase({ id: 'plain', date, projectId, total: 200, supplierId: 'renamed' }),
    ],
    labourDays: [aLabourDay({ rate: 50, expenseId: 'wage' }), aLabourDay({ rate: 60, expenseId: 'deleted' })],
    equipmentDays: [
      anEquipmentDay({ rate: 300, expenseId: 'rent' }),
      anEquipmentDay({ rate: 310, entryId: 'deleted' }),
      anEquipmentDay({ rate: 200, owned: true }),
    ],
    categories: [{ id: 'x-subc', name: 'مقاولون', kind: 'expense' }],
    expenses: [
      spent('wage', 50),
      spent('rent', 300),
      spent('goods', 30, { stockPurchase: true, note: 'مسامير' }),
      spent('plasterer', 5, { categoryId: 'x-subc' }),
      spent('tea', 7),
      spent('on-account', 900, { supplierId: 'supplier-1' }),
      spent('elsewhere', 1, { projectId: 'project-2' }),
    ],
    payroll: [
      aPayrollEntry({
        date,
        projectId,
        kind: 'salary',
        employeeName: 'خالد',
        amount: 500,
        deducted: 100,
        net: 400,
      }),
    ],
    subClaims: [subClaim],
    entries: [aBillFor(subClaim)],
  }

  it('counts each cost once, however many records it left', () => {
    // Costs are 1,130 + 510 + 4,005 + 610 + 7 = 6,262. The 900 paid on account stays outside them.
    // Own machines add 200 to `byKind.equipment` and lower `profit`, but not `costs`.
    expect(figuresOf(books)).toMatchObject({
      materials: 900 + 200 + 30,
      siteMaterials: 900,
      materialsCount: 3,
      labour: 50 + 60 + 400,
      labourUnpaid: 60,
      equipment: 610,
      equipmentUnbilled: 310,
      ownEquipment: 200,
      subcontract: 4_005,
      subcontractHeld: 400,
      other: 7,
      supplierPaid: 900,
      costs: 6_262,
      byKind: { materials: 1_130, labour: 510, subcontract: 4_005, equipment: 810, other: 7 },
      profitBeforeOwn: -6_262,
      profit: -6_462,
    })
  })

  it('lists the documents newest first, without the payments of days, under the names of today', () => {
    const suppliers = [aSupplier({ name: 'النور' }), aSupplier({ id: 'renamed', name: 'الواحة الجديدة' })]
    const rows = projectCostRows(projectId, { ...books, suppliers })
    // The return has the latest date. Rows of equal date keep the order in which they were
    // gathered: issues, purchases, expenses, payroll. The wage and rent expenses are absent
    // because their days use them up.
    expect(rows.map(({ label, amount }) => [label, amount])).toEqual([
      ['إرجاع مواد للمخزن', -100],
      ['وارد للموقع · الواحة الجديدة', 1_000],
      ['وارد · الواحة الجديدة', 200],
      ['مسامير', 30],
      ['مقاولون', 5],
      ['مصروف', 7],
      ['دفعة للمورد · النور', 900],
      ['راتب · خالد', 400],
    ])
  })

  it('gives an issue one value everywhere, whatever decimals are shown', () => {
    // The value is 3 × 502.4 = 1,507.2, so a caller that did not round like the others would
    // differ by 0.2.
    const issue = aSiteIssue({ lines: [{ productId: 'sand', name: 'رمل', qty: 3, unitCost: 502.4 }] })
    const issued = { siteIssues: [issue], stockMoves: movesFor(issue) }
    const amounts = [
      projectFigures(aProject(), issued).materials,
      projectCostRows(projectId, issued)[0]?.amount,
      fundCostLines(projectId, issued)[0]?.amount,
    ]
    expect(amounts).toEqual([1_507, 1_507, 1_507])
  })

  it("counts a delivery by its purchase until the issue's moves have arrived", () => {
    // Without moves the issues are incomplete and get no rows. The delivery no longer stands in
    // for its purchase, which counts by its total of 1,000, and the return takes nothing off.
    const waiting = { ...books, stockMoves: [] }
    expect(figuresOf(waiting).materials).toBe(1_000 + 200 + 30)
    expect(projectCostRows(projectId, waiting).filter(({ kind }) => kind === 'issue')).toEqual([])
  })
})
