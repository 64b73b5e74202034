import { aCustomer, anInvoice } from '@/core/sales/testing/fixtures'
import { DEFAULT_SETTINGS } from '@/core/settings/settings'
import { aForm } from '@/features/sales/editor/testing/fixtures'
import { addedDebtOf } from './formFigures'
import { formOf, withCustomer } from './invoiceForm'

const samePrices = <Lines>(lines: Lines) => lines

it.each([
  { dueDate: '2024-05-22', due: { preset: 15 } },
  { dueDate: '2024-05-27', due: { day: '2024-05-27' } },
  { dueDate: undefined, due: {} },
])(
  'opens a sale of 7 May that is due on $dueDate, and keeps that for another customer',
  ({ dueDate, due }) => {
    const form = formOf(anInvoice({ dueDate }), 0, DEFAULT_SETTINGS)
    expect(form.due).toEqual(due)
    expect(withCustomer(form, { name: 'علي' }, samePrices).due).toEqual(due)
  },
)

it.each([
  { paymentTermsDays: 7, due: { preset: 7 } },
  { paymentTermsDays: 0, due: { day: '2024-05-07' } },
  { paymentTermsDays: undefined, due: { preset: 30 } },
])('gives a new sale the terms of its customer: $paymentTermsDays days', ({ paymentTermsDays, due }) => {
  const customer = aCustomer({ paymentTermsDays })
  expect(withCustomer(aForm(), { name: customer.name, customer }, samePrices).due).toEqual(due)
})

it("counts a saved sale once in its own customer's debt, and whole in another's", () => {
  const form = formOf(anInvoice({ total: 100_000 }), 20_000, DEFAULT_SETTINGS)
  expect(addedDebtOf(form)).toBe(0)
  expect(addedDebtOf({ ...form, party: { id: 'another', name: 'علي' } })).toBe(80_000)
})
