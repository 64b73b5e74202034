import { DEFAULT_SETTINGS } from '@/core/settings/settings'
import { hasUnsavedWork, newForm, type PurchaseForm } from './purchaseForm'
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
