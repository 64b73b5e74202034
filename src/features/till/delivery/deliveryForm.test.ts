/*
 * Checks how the delivery form is filled, kept and handed over, using two customers and two zones.
 * The forms start from openedForm, pass through withPhone or withZone, and end in formProblem and
 * detailsOf. Since those functions return forms and leave their input alone, the cases can share
 * the same blank and typed forms.
 */
import { aCustomer } from '@/core/sales/testing/fixtures'
import { detailsOf, formProblem, openedForm, withPhone, withZone } from './deliveryForm'

const HOME = { text: 'السراج', landmark: 'قرب المحطة', zoneId: 'near' }

/**
 * Huda's address points to a zone that is not in the list, and the second zone costs nothing. Fees
 * are in the smallest unit: with 3 decimals, 5_000 is "5" in the form.
 */
const books = {
  customers: [
    aCustomer({ id: 'salem', name: 'سالم', phone: '00218 91 123 4567', addresses: [HOME] }),
    aCustomer({ id: 'huda', name: 'هدى', phone: '0922222222', addresses: [{ ...HOME, zoneId: 'gone' }] }),
  ],
  zones: [
    { id: 'near', name: 'قريبة', fee: 5_000 },
    { id: 'free', name: 'مجانًا', fee: 0 },
  ],
  decimals: 3,
}

const blank = openedForm({}, books)
/**
 * The fee "1" differs from what withZone would write for a free zone, so finding it unchanged
 * proves that the zone was not applied again.
 */
const typed = { ...blank, name: 'أبوسالم', address: 'قرجي', zoneId: 'free', fee: '1' }

// Salem's number is stored with 00218 and typed as 091 in Eastern digits or with 218; all three
// must lead to him. The address " " counts as blank and is filled in. Six digits are one short of
// the least that are looked up.
it.each([
  {
    when: 'is known, in Eastern digits',
    phone: '٠٩١١٢٣٤٥٦٧',
    form: blank,
    gives: {
      phone: '0911234567',
      customerId: 'salem',
      name: 'سالم',
      address: 'السراج',
      zoneId: 'near',
      fee: '5',
    },
  },
  {
    when: 'is known, and an address was typed before',
    phone: '218911234567',
    form: typed,
    gives: { customerId: 'salem', name: 'سالم', address: 'قرجي', landmark: '', zoneId: 'free', fee: '1' },
  },
  {
    when: 'leads to a zone that was deleted since',
    phone: '0922222222',
    form: { ...typed, address: ' ' },
    gives: { customerId: 'huda', address: 'السراج', zoneId: 'free', fee: '1' },
  },
  { when: 'has six digits', phone: '123456', form: blank, gives: { name: '', address: '' } },
])('fills in what is known when the number $when', ({ phone, form, gives }) => {
  expect(withPhone(form, phone, books)).toMatchObject(gives)
})

it('lets go of a customer with his number, but never of the one on the bill', () => {
  const linked = withPhone(blank, '0911234567', books)
  // Only the link goes. The name it brought stays in the form as if it had been typed.
  expect(withPhone(linked, '0955555555', books)).toMatchObject({ customerId: undefined, name: 'سالم' })
  const opened = openedForm({ customerId: 'salem' }, books)
  expect(opened).toMatchObject({ phone: '00218 91 123 4567', address: 'السراج' })
  expect(withPhone(opened, '0955555555', books).customerId).toBe('salem')
})

it('is there again as it was left, until the bill has another customer', () => {
  const delivery = { ...openedForm({ customerId: 'salem' }, books), note: 'الباب الخلفي' }
  // The very same object comes back, because openedFor still matches the bill's customer.
  expect(openedForm({ customerId: 'salem', delivery }, books)).toBe(delivery)
  expect(openedForm({ customerId: 'huda', delivery }, books)).toMatchObject({
    ...{ customerId: 'huda', name: 'هدى', phone: '0922222222', address: 'السراج', note: 'الباب الخلفي' },
  })
})

it('hands over what was typed, and nothing that was not', () => {
  expect(formProblem({ ...blank, phone: '0911', address: 'قرجي' })).toBe('اكتب اسم الزبون.')
  expect(formProblem({ ...blank, name: 'علي', address: ' ' })).toBe('اكتب العنوان.')
  const form = withZone({ ...blank, name: ' علي ', address: ' قرجي ' }, 'near', books)
  expect(formProblem(form)).toBeUndefined()
  const address = { text: 'قرجي', zoneId: 'near' }
  // The fee makes the round trip: withZone wrote 5_000 as "5", and detailsOf reads it back as
  // 5_000.
  expect(detailsOf(form, 3)).toEqual({ name: 'علي', address, zoneId: 'near', fee: 5_000 })
  expect(detailsOf({ ...form, fee: '-2' }, 3).fee).toBe(0)
})
