/*
 * Checks how an invoice form is filled from a saved document, a copy or nothing, and what a new
 * customer, payment type or day does to it. Most tests build a form from fixtures, put it through
 * one or two of the pure steps and compare the fields that should follow or stay. The fixtures'
 * sales are of 7 May 2024, from which presets of 7, 15 and 30 days are counted. Amounts are in
 * thousandths, so 40,000 is typed as 40.
 */
import { aCustomer, anInvoice, anInvoiceLine, aPayment } from '@/core/sales/testing/fixtures'
import { DEFAULT_SETTINGS } from '@/core/settings/settings'
import type { IsoDay } from '@/core/values/days'
import { aForm } from '@/features/sales/editor/testing/fixtures'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { blankLine } from './editLine'
import { addedDebtOf, formFigures } from './formFigures'
import {
  formOf,
  hasUnsavedWork,
  isWholeForm,
  movedToToday,
  saleFormFrom,
  withCustomer,
  withPaymentType,
} from './invoiceForm'

/**
 * Stands in for the repricing that `withCustomer` asks for when the customer's id changes, so that
 * only the other fields can differ.
 */
const samePrices = <Lines>(lines: Lines) => lines

// 22 May is 15 days on, which is a preset. 27 May is 20 days on, which is none, so it stays a day
// of its own.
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

it('makes a sale that was due by the terms of the wrong customer due by those of the right one', async () => {
  const wrong = aCustomer({ paymentTermsDays: 15 })
  const right = aCustomer({ id: 'right', paymentTermsDays: 7 })
  // The terms of the former customer are read from the store, so both must be there before the
  // form changes hands.
  await openTestBusiness({ customers: [wrong, right] })
  const his = (dueDate: IsoDay) => {
    const form = formOf(anInvoice({ dueDate }), 0, DEFAULT_SETTINGS)
    return withCustomer(form, { name: right.name, customer: right }, samePrices).due
  }
  // 15 days are what the wrong customer's terms gave, so they become 7. The 20 days were agreed
  // for this sale alone and stay.
  expect([his('2024-05-22'), his('2024-05-27')]).toEqual([{ preset: 7 }, { day: '2024-05-27' }])
})

// Terms of 0 days make the sale due on its own day. No preset stands for that, so it is held as a
// day.
it.each([
  { paymentTermsDays: 7, due: { preset: 7 } },
  { paymentTermsDays: 0, due: { day: '2024-05-07' } },
  { paymentTermsDays: undefined, due: { preset: 30 } },
])('gives a new sale the terms of its customer: $paymentTermsDays days', ({ paymentTermsDays, due }) => {
  const customer = aCustomer({ paymentTermsDays })
  expect(withCustomer(aForm(), { name: customer.name, customer }, samePrices).due).toEqual(due)
})

// Terms are filled in only where the saved sale was cash and had no due day. Going back to cash
// then clears them, whereas an agreed day outlasts both changes.
it.each([
  { sale: 'paid at once', fields: { paymentType: 'cash' }, due: { preset: 7 }, paidAfterAll: {} },
  {
    sale: 'of which a due day was agreed',
    fields: { paymentType: 'cash', dueDate: '2024-05-22' },
    due: { preset: 15 },
    paidAfterAll: { preset: 15 },
  },
  { sale: 'on credit without a due day', fields: {}, due: {}, paidAfterAll: {} },
] as const)(
  'makes a sale $sale due on $due once it is corrected to credit',
  ({ fields, due, paidAfterAll }) => {
    const customer = aCustomer({ paymentTermsDays: 7 })
    const form = formOf(anInvoice(fields), 10_000, DEFAULT_SETTINGS)
    const owed = withPaymentType(form, 'credit', { customer })
    expect(owed.due).toEqual(due)
    expect(withPaymentType(owed, 'cash', { customer }).due).toEqual(paidAfterAll)
    // A day picked by hand wins over the customer's terms, even when credit is chosen again.
    const picked = { ...owed, due: { day: '2024-06-20' } }
    expect(withPaymentType(picked, 'credit', { customer }).due).toEqual(picked.due)
    // Over the counter nobody had asked for his name.
    const nameless = withPaymentType(form, 'credit', {})
    expect(withCustomer(nameless, { name: customer.name, customer }, samePrices).due).toEqual(due)
  },
)

// The 40 paid from the former customer's account stays with him. Of 70 typed in all, 30 is
// therefore still paid on this sale; with nothing typed, 0 is left. A chosen cash payment stays
// cash.
it.each([
  { said: {}, under: { paymentType: 'credit', paidText: '0' } },
  { said: { paidText: '70' }, under: { paymentType: 'credit', paidText: '30' } },
  { said: { paymentType: 'cash' }, under: { paymentType: 'cash' } },
] as const)(
  'keeps what was said of the payment, $said, for another customer, without the money that stays',
  ({ said, under }) => {
    const fromAccount = [aPayment({ amount: 40_000 })]
    const sale = anInvoice({ total: 100_000 })
    const form = formOf(sale, 40_000, DEFAULT_SETTINGS, { takenBack: 0, adjusted: 0, fromAccount })
    const his = withCustomer({ ...form, ...said }, { name: 'علي' }, samePrices)
    expect(his).toMatchObject(under)
  },
)

it("counts a saved sale once in its own customer's debt, and whole in another's", () => {
  const form = formOf(anInvoice({ total: 100_000 }), 20_000, DEFAULT_SETTINGS)
  expect(addedDebtOf(form)).toBe(0)
  // For another customer none of it is in his debt yet, so the whole unpaid part counts: 100,000
  // less 20,000.
  expect(addedDebtOf({ ...form, party: { id: 'another', name: 'علي' } })).toBe(80_000)
})

// The date moves only if it is still the day of writing. A preset is kept and counts from the new
// date, while a fixed day that has passed is raised to today.
it.each([
  { what: 'of its own day', form: {}, date: '2024-05-09', due: { preset: 30 } },
  {
    what: 'due at once',
    form: { due: { day: '2024-05-07' } },
    date: '2024-05-09',
    due: { day: '2024-05-09' },
  },
  { what: 'given an earlier day', form: { date: '2024-05-02' }, date: '2024-05-02', due: { preset: 30 } },
])('a sale $what, begun on 7 May and taken up on the 9th, is of $date', ({ form, date, due }) => {
  const begun = aForm({ due: { preset: 30 }, ...form })
  expect(movedToToday(begun, '2024-05-07', '2024-05-09')).toEqual({ ...begun, date, due })
})

// Blank lines and `isPaidAsUsual` are left out of the comparison, so neither makes a form worth
// keeping by itself.
it.each([
  { what: 'nothing', form: {}, isWork: false },
  { what: 'nothing but a line begun', form: { lines: [blankLine(), blankLine()] }, isWork: false },
  { what: 'a payment chosen and put back', form: { isPaidAsUsual: undefined }, isWork: false },
  { what: 'a customer', form: { party: { id: 'salem', name: 'سالم' } }, isWork: true },
  { what: 'a note', form: { notes: 'يُسلَّم يوم الأحد' }, isWork: true },
])('a new sale of $what is worth keeping: $isWork', ({ form, isWork }) => {
  const opening = aForm({ lines: [blankLine()], notes: '', isPaidAsUsual: true })
  expect(hasUnsavedWork({ ...opening, ...form }, opening)).toBe(isWork)
})

it('does not take the credit that it finds for a change of a saved sale', () => {
  const opening = formOf(anInvoice(), 0, DEFAULT_SETTINGS)
  expect(hasUnsavedWork({ ...opening, credit: 5_000 }, opening)).toBe(false)
  // The note still counts beside the credit, so leaving out the one doesn't hide the other.
  expect(hasUnsavedWork({ ...opening, credit: 5_000, notes: 'سلّمها علي' }, opening)).toBe(true)
})

// A customer that is passed in gives his present name. Without one the name written on the sale is
// used.
it.each([
  { customer: aCustomer({ name: 'شركة سالم' }), name: 'شركة سالم' },
  { customer: undefined, name: 'سالم' },
])('begins a copy of a sale to سالم under $name', ({ customer, name }) => {
  const terms = { today: '2024-05-08', customer, sellsDevices: () => false }
  expect(saleFormFrom(anInvoice({ customerName: 'سالم' }), DEFAULT_SETTINGS, terms).party.name).toBe(name)
})

it('begins a copy with what its goods came to, though a price has more digits than are shown', () => {
  // The price is 833.33 and so on. Rounded to 833, sixty would come to 49,980 and not 50,000.
  const items = [anInvoiceLine({ qty: 60, unitPrice: 10_000 / 12 })]
  const form = saleFormFrom(anInvoice({ items }), DEFAULT_SETTINGS, {
    today: '2024-05-08',
    sellsDevices: () => false,
  })
  expect(formFigures(form).subtotal).toBe(50_000)
})

// The discount is 0.125, which settings without decimals would round away. The form's texts must
// carry the further digits for the total to stay 2,375.
it('keeps the decimals of a sale that was written with more than are shown by now', () => {
  const items = [anInvoiceLine({ qty: 10, unitPrice: 250 })]
  const discount = { mode: 'amount', value: 125 } as const
  const sale = anInvoice({ items, discount, subtotal: 2_500, total: 2_375 })
  const form = formOf(sale, 0, { ...DEFAULT_SETTINGS, decimals: 0 })
  expect(formFigures(form)).toMatchObject({ discount, total: 2_375 })
})

it('takes no stored form up that lacks what the editor reads now', () => {
  // The trip through JSON drops undefined fields, as storing does. `isWholeForm` must not miss
  // those, but `notes` is a text in every new form, so its absence is refused.
  const { notes, ...older } = JSON.parse(JSON.stringify(aForm()))
  expect(isWholeForm({ ...older, notes })).toBe(true)
  expect(isWholeForm(older)).toBe(false)
})
