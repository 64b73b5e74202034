/*
 * Follows a party's optional details from the record into text fields and back into what is
 * written. Most customer cases start from one stored record and the form made of it, and spread
 * changes over a copy, so neither is altered between cases. The rest covers the choices a form
 * offers and the facts shown about a credit limit.
 */
import { aCustomer, aSupplier } from '@/core/sales/testing/fixtures'
import { customerFacts } from './facts'
import {
  customerExtras,
  customerExtrasInput,
  editedOnly,
  filledCount,
  groupSuggestions,
  SHOWN_TO_SELLER,
  supplierExtras,
  supplierExtrasInput,
  termsOptions,
} from './partyForms'

const stored = aCustomer({ city: 'درنة', paymentTermsDays: 20, creditLimit: 0 })
const form = customerExtras(stored, 3)

it("leaves the terms out of a seller's edit, and lets whoever may set them clear them", () => {
  // The two terms must be missing as keys, not merely undefined, for the stored ones to stay as
  // they are.
  expect(Object.keys(customerExtrasInput(form, 3, { terms: false }))).toEqual([...SHOWN_TO_SELLER])
  expect(customerExtrasInput(form, 3, { terms: true })).toMatchObject({
    paymentTermsDays: 20,
    creditLimit: 0,
  })

  const cleared = customerExtrasInput({ ...form, paymentTermsDays: '', creditLimit: ' ' }, 3, { terms: true })
  // Here the keys must be present and hold undefined, which is what tells clearing from leaving
  // alone. A blank limit must not turn into 0, which means cash only.
  expect(cleared).toHaveProperty('paymentTermsDays', undefined)
  expect(cleared).toHaveProperty('creditLimit', undefined)
})

it('writes only the fields that were changed', () => {
  // Both sides are trimmed before they are compared, so the space after the city is no change. At
  // 3 decimals 1.5 is 1,500.
  const changed = { ...form, city: 'درنة ', creditLimit: '1.5' }
  const input = customerExtrasInput(changed, 3, { terms: true })
  expect(editedOnly(input, changed, form)).toEqual({ creditLimit: 1_500 })
})

it('knows no usual currency but a foreign one', () => {
  expect(
    [undefined, 'LYD', 'USD'].map((currency) => supplierExtras(aSupplier({ currency })).currency),
  ).toEqual(['', '', 'USD'])
  const paysLater = supplierExtras(aSupplier({ paymentTermsDays: 30 }))
  expect(supplierExtrasInput(paysLater)).toMatchObject({ paymentTermsDays: 30, currency: '' })
})

it('counts what is filled in, terms only for whoever sees them', () => {
  // City, days and limit make 3. The limit of 0 counts, since its text is not blank; a seller's
  // fields leave only the city.
  expect([filledCount(form), filledCount(form, SHOWN_TO_SELLER)]).toEqual([3, 1])
  expect(filledCount({ ...form, note: '  ' })).toBe(3)
})

// Eight is the unset choice and the seven listed terms. 30 is among those, 20 is added as a ninth,
// and text that is no number adds nothing.
it.each([
  ['', 8, ''],
  ['30', 8, '30'],
  ['٢٠', 9, '20'],
  ['قريبًا', 8, ''],
])('offers for terms of "%s" %d choices', (text, count, current) => {
  const values = termsOptions(text).map(({ value }) => value)
  expect(values).toHaveLength(count)
  expect(values).toContain(current)
})

it('suggests the groups in use first, the largest on top', () => {
  // Trimmed, both spellings of one name make a group of 2, which ties with the other pair and goes
  // first by name. The blank group is dropped, and a suggestion already in use is not repeated.
  const customers = ['ب', 'ج', 'أ', ' أ ', 'ب', ' '].map((group) => ({ group }))
  expect(groupSuggestions(customers, ['د', 'ج'])).toEqual(['أ', 'ب', 'ج', 'د'])
})

// Credit on the account does not widen the limit: at a balance of -100,000 there is still 500
// left, not 600.
it.each([
  { creditLimit: undefined, balance: 0, facts: [] },
  { creditLimit: 0, balance: 5_000, facts: ['سقف الدين نقدًا فقط'] },
  { creditLimit: 500_000, balance: 200_000, facts: ['سقف الدين 500', 'المتبقي من السقف 300'] },
  { creditLimit: 500_000, balance: -100_000, facts: ['سقف الدين 500', 'المتبقي من السقف 500'] },
  { creditLimit: 500_000, balance: 650_000, facts: ['سقف الدين 500', 'تجاوز السقف بـ 150 debt'] },
])(
  'tells of a limit of $creditLimit and a balance of $balance: $facts',
  ({ creditLimit, balance, facts }) => {
    const lines = customerFacts(aCustomer({ creditLimit }), { decimals: 3, symbol: 'د.ل', balance })
    expect(lines.map(({ label, value, tone }) => [label, value, tone].filter(Boolean).join(' '))).toEqual(
      facts,
    )
  },
)
