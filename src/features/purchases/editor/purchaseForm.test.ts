/*
 * Checks when a purchase form holds work worth keeping, and what it takes as paid. The first test
 * lays typed fields over a new form and compares the two. The second opens a stored bill, sets its
 * paid-in-full mark and reads the amount from the figures.
 */
import { DEFAULT_SETTINGS } from '@/core/settings/settings'
import { aPurchase } from '@/core/stock/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { formFigures, withPaidInFull } from './formFigures'
import { formOf, hasUnsavedWork, newForm, type PurchaseForm } from './purchaseForm'
import { blankLine } from './purchaseLine'

// Blank lines don't count, however many there are, but a line with only a price does.
it.each<{ what: string; typed: Partial<PurchaseForm>; isWork: boolean }>([
  { what: 'nothing but a line begun', typed: { lines: [blankLine(), blankLine()] }, isWork: false },
  {
    what: 'a supplier taken back',
    typed: { supplier: undefined, isSupplierCleared: true },
    isWork: false,
  },
  { what: 'a day that began meanwhile', typed: { date: isoDay() }, isWork: false },
  { what: 'an earlier day', typed: { date: '2024-05-06' }, isWork: true },
  { what: 'a supplier', typed: { supplier: { id: 'supplier', name: 'النور' } }, isWork: true },
  { what: 'his bill number', typed: { supplierRef: '77' }, isWork: true },
  { what: 'a price without goods', typed: { lines: [{ ...blankLine(), cost: '18' }] }, isWork: true },
])('a new bill of $what is worth keeping: $isWork', ({ typed, isWork }) => {
  const opening = newForm('2024-05-07', DEFAULT_SETTINGS)
  // The untouched form is the measure, though a new bill may move on to the present day.
  expect(hasUnsavedWork({ ...opening, ...typed }, opening)).toBe(isWork)
})

// `owed` is what still counts as paid once the mark is off: nothing of a full payment, but all
// 4000 of a part.
it.each([
  { bill: 'saved as paid', supplierId: 'supplier', paid: 10_000, isPaid: true, owed: 0 },
  {
    bill: 'that was paid, as it named nobody yet',
    supplierId: undefined,
    paid: 10_000,
    isPaid: true,
    owed: 0,
  },
  { bill: 'paid in part', supplierId: 'supplier', paid: 4_000, isPaid: false, owed: 4_000 },
])('leaves what was paid on a bill $bill, until the user says that it is on account', (row) => {
  const { supplierId, paid, isPaid, owed } = row
  const bill = aPurchase({ supplierId, paid })
  const his = { ...formOf(bill, DEFAULT_SETTINGS), supplier: { id: 'supplier', name: 'النور' } }
  expect([his.paidInFull, formFigures(his).paid]).toEqual([isPaid, paid])
  expect(formFigures(withPaidInFull(his, false)).paid).toBe(owed)
  // Setting the mark in between must not lose the part that was paid.
  expect(formFigures(withPaidInFull(withPaidInFull(his, true), false)).paid).toBe(owed)
})
