import { typedPhone } from './fieldCleaners'

it.each([
  { text: '٠٩١ 777-8899', phone: '0917778899' },
  // Copied out of a list of contacts, with its invisible marks.
  { text: '\u202a+218 91 777 8899\u202c', phone: '+218917778899' },
  { text: 'محل 0917778899', phone: undefined },
  { text: '2020', phone: undefined },
  { text: '0917778899 / 0925551234', phone: undefined },
])('takes "$text" for the phone number $phone', ({ text, phone }) => {
  expect(typedPhone(text)).toBe(phone)
})
