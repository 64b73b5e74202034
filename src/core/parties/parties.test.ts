/*
 * Checks how typed fields become a stored customer or supplier, and how a customer is picked among
 * namesakes. New records, edits and fills go through the same cleaners but treat stored values
 * differently: an edit may replace or clear them, a fill only adds. Strict equality is used for
 * the records, so a cleared field must be gone and not merely undefined.
 */
import { isEmail } from '@/core/records/fieldCleaners'
import { aCustomer, aSupplier } from '@/core/sales/testing/fixtures'
import { customerFill, customerRecord, matchCustomer, supplierRecord } from './parties'

const now = '2024-05-07T10:00:00.000Z'

describe('customerRecord', () => {
  // `phone` is only trimmed and keeps its brackets, while `phone2` loses them and gets Western
  // digits. Terms of 366 days and a limit of -5 are out of range and dropped, but a limit of 0 is
  // kept.
  it.each([
    {
      typed: { phone: ' (091) ', phone2: '(٠٩١)-٢٣٤   ٥٦٧٨' },
      kept: { phone: '(091)', phone2: '091-234 5678' },
    },
    { typed: { email: ' A@B.ly ', taxNumber: ' ١٢/٣ ' }, kept: { email: 'a@b.ly', taxNumber: '12/3' } },
    { typed: { paymentTermsDays: 30.4, creditLimit: 0 }, kept: { paymentTermsDays: 30, creditLimit: 0 } },
    {
      typed: { phone: ' ', phone2: 'n/a', paymentTermsDays: 366, creditLimit: -5, whatsappOptOut: false },
      kept: {},
    },
  ])('stores $typed as $kept', ({ typed, kept }) => {
    const record = customerRecord('new', { name: ' سالم ', ...typed }, undefined, now)
    expect(record).toStrictEqual({ id: 'new', name: 'سالم', createdAt: now, ...kept })
  })

  it('clears the fields that an edit names without a value, and keeps all others', () => {
    const untouched = aCustomer({
      phone: '091',
      whatsappOptOut: true,
      addresses: [{ text: 'الصابري' }],
      createdAt: '2020-01-01T00:00:00.000Z',
      createdBy: 'owner',
    })
    const stored = { ...untouched, email: 'a@b.ly', creditLimit: 500 }
    // An empty text and an explicit undefined both count as named, so both clear. The opt-out
    // isn't named and stays.
    const edit = { name: stored.name, email: '', creditLimit: undefined }
    expect(customerRecord(stored.id, edit, stored, now)).toStrictEqual(untouched)
  })
})

it('fills only what a known customer lacks, and a limit of 0 is not lacking', () => {
  const existing = aCustomer({ city: 'درنة', creditLimit: 0 })
  // The city and the limit of 0 are already stored and win; the blank note is dropped, while terms
  // of 0 days are filled in.
  const told = { phone: ' 091 ', city: 'سرت', creditLimit: 900, paymentTermsDays: 0, note: ' ' }
  expect(customerFill(existing, told)).toStrictEqual({ phone: '091', paymentTermsDays: 0 })
})

it("cleans a supplier's own fields and keeps the kind of his bills", () => {
  const stored = aSupplier({ subcontractor: true, billKind: 'goods' })
  // `billKind` is no form field, so the edit can't touch it; a false flag is removed, not stored.
  const edit = { name: stored.name, currency: ' usd ', subcontractor: false }
  expect(supplierRecord(stored.id, edit, stored, now)).toStrictEqual(
    aSupplier({ currency: 'USD', billKind: 'goods', createdAt: now }),
  )
})

// An empty phone counts as none. A place of -1 finds no candidate and so expects null: the only
// namesake has another phone.
it.each([
  { phones: ['092', '', '091'], phone: '091', place: 2 },
  { phones: ['092', ''], phone: '091', place: 1 },
  { phones: ['092'], phone: '091', place: -1 },
  { phones: ['092', ''], phone: undefined, place: 1 },
  { phones: ['092', '093'], phone: undefined, place: 0 },
])('among namesakes with $phones, takes $phone for the one at $place', ({ phones, phone, place }) => {
  const candidates = phones.map((stored) => aCustomer({ phone: stored }))
  expect(matchCustomer(candidates, phone)).toBe(candidates[place] ?? null)
})

it('tells an e-mail address by its shape', () => {
  expect([' a@mail.co.ly ', 'a@mail', 'a b@mail.ly', 'a@b@mail.ly'].map(isEmail)).toEqual([
    true,
    false,
    false,
    false,
  ])
})
