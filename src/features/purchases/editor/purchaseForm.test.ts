import { DEFAULT_SETTINGS } from '@/core/settings/settings'
import { aPurchase } from '@/core/stock/testing/fixtures'
import { formFigures } from './formFigures'
import { formOf, hasUnsavedWork, newForm, type PurchaseForm, withPaidInFull } from './purchaseForm'
import { blankLine } from './purchaseLine'

it.each<{ what: string; typed: Partial<PurchaseForm>; isWork: boolean }>([
  { what: 'nothing but a line begun', typed: { lines: [blankLine(), blankLine()] }, isWork: false },
  {
    what: 'a supplier taken back',
    typed: { supplier: undefined, isSupplierCleared: true },
    isWork: false,
  },
  { what: 'a supplier', typed: { supplier: { id: 'supplier', name: 'النور' } }, isWork: true },
  { what: 'his bill number', typed: { supplierRef: '77' }, isWork: true },
  { what: 'a price without goods', typed: { lines: [{ ...blankLine(), cost: '18' }] }, isWork: true },
])('a new bill of $what is worth keeping: $isWork', ({ typed, isWork }) => {
  const opening = newForm('2024-05-07', DEFAULT_SETTINGS)
  expect(hasUnsavedWork({ ...opening, ...typed }, opening)).toBe(isWork)
})

it('stays paid as its supplier is added to a saved bill, until the user says that it is on account', () => {
  const bill = aPurchase({ supplierId: undefined, paid: 10_000 })
  const his = { ...formOf(bill, DEFAULT_SETTINGS), supplier: { id: 'supplier', name: 'النور' } }
  expect(formFigures(his).paid).toBe(10_000)
  expect(formFigures(withPaidInFull(his, false)).paid).toBe(0)
})
