/*
 * Checks the figures of a project's site materials and the printed notes of its issues against one
 * small set of books. Four issues share it: one from the store, one return, one delivered by a
 * purchase and one whose moves are absent. A second set without purchases turns the delivered
 * issue into an orphan. The cases only read these shared records, so a change to one fixture moves
 * the expected totals, order and numbers in both groups.
 */
import { aProject, aSiteIssue, movesFor } from '@/core/projects/testing/fixtures'
import { aPurchase } from '@/core/stock/testing/fixtures'
import { siteIssueSheetTitle, siteIssueSheetView, siteIssueUnprintable } from './siteIssueSheet'
import { moveValue, siteMaterials } from './siteMaterials'

const cement = (qty: number) => ({ productId: 'cement', name: 'إسمنت', unit: 'كيس', qty, unitCost: 1_500 })
/**
 * Its amount is deliberately not 2 × 400 = 800, so a total with 850 in it shows that the amount
 * was used.
 */
const sand = { name: 'رمل', qty: 2, unitCost: 400, amount: 850 }

const issued = aSiteIssue({ id: 'issued', createdAt: '2024-05-07T12:00:00.000Z', lines: [cement(10)] })
const returned = aSiteIssue({ id: 'returned', date: '2024-05-09', direction: 'back', lines: [cement(4)] })
const delivered = aSiteIssue({
  id: 'z',
  createdAt: '2024-05-07T08:00:00.000Z',
  purchaseId: 'purchase',
  lines: [cement(1), sand],
})
/**
 * Its purchase exists but it gets no moves below, which makes it incomplete and not an orphan.
 */
const unmoved = aSiteIssue({ id: 'unmoved', date: '2024-05-01', purchaseId: 'late' })

const lists = {
  siteIssues: [issued, returned, delivered, unmoved],
  stockMoves: [issued, returned, delivered].flatMap(movesFor),
  purchases: [aPurchase({ id: 'purchase' }), aPurchase({ id: 'late' })],
}
const purchaseDeleted = { ...lists, purchases: [] }

describe('siteMaterials', () => {
  // On the site are 10 + 1 - 4 = 7 bags, worth 7 × 1,500 = 10,500. The net is 850 more, because
  // sand has no product and so is never among the held goods.
  it('values what went out and came back, and tells what is still there', () => {
    expect(siteMaterials('project-1', lists)).toMatchObject({
      issued: 15_000 + 1_500 + 850,
      returned: 6_000,
      net: 11_350,
      issues: [returned, issued, delivered, unmoved],
      held: [{ productId: 'cement', name: 'إسمنت', unit: 'كيس', qty: 7, value: 10_500 }],
      incomplete: [{ id: 'unmoved', value: 0 }],
      sitePurchases: new Set(['purchase']),
    })
  })

  // The cement of both issues remains, 15,000 + 1,500; only the 850 of sand goes.
  it('keeps the moves of an issue whose purchase is gone, and drops its shelfless goods', () => {
    const { issued, sitePurchases } = siteMaterials('project-1', purchaseDeleted)
    expect(issued).toBe(16_500)
    expect(sitePurchases.size).toBe(0)
  })

  // The exact products are -2,502.5 and 2,502.5, and both go to the greater whole number.
  it('rounds the half of a move up, whichever way it goes', () => {
    expect([-2.5, 2.5].map((qty) => moveValue({ qty, unitCost: 1_001 }))).toEqual([-2_502, 2_503])
  })
})

describe('the note of an issue', () => {
  // The delivered issue is older than the one from the store, so it is number 1. The incomplete
  // one is older still but takes no number, and the return starts its own count.
  it.each([
    { id: 'z', title: 'إذن صرف مواد للموقع مباشرة رقم 1', total: 2_350 },
    { id: 'issued', title: 'إذن صرف مواد رقم 2', total: 15_000 },
    { id: 'returned', title: 'إذن إرجاع مواد رقم 1', total: 6_000 },
  ])('is printed as $title', ({ id, title, total }) => {
    // No customers are given, so the name has to come from the project.
    const view = siteIssueSheetView(id, { ...lists, projects: [aProject()] })
    expect(view).toMatchObject({ total, projectName: 'فيلا السراج', customerName: 'سالم' })
    expect(view && siteIssueSheetTitle(view)).toBe(title)
    expect(siteIssueUnprintable(id, lists)).toBeNull()
  })

  // Each reason must go with a null view, which keeps the two functions in agreement.
  it.each([
    { id: 'gone', books: lists, reason: 'هذا الإذن غير موجود. ربما حُذف من جهاز آخر.' },
    { id: 'z', books: purchaseDeleted, reason: 'حُذف الوارد الذي ذهب للموقع، فلا يُطبع إذنه.' },
    { id: 'unmoved', books: lists, reason: 'سجل غير مكتمل: لم تصل حركاته للمخزن، فلا يُطبع إذنه.' },
  ])('is not printed: $reason', ({ id, books, reason }) => {
    expect(siteIssueUnprintable(id, books)).toBe(reason)
    expect(siteIssueSheetView(id, books)).toBeNull()
  })
})
