/*
 * Checks how typed numbers become the digits of a chat link, and how the message is encoded into
 * it.
 */
import { toWhatsAppNumber, whatsappLink } from './whatsappLink'

// "21812345" has 8 digits where code and local number need 11, so it counts as local and gets 218
// in front.
it.each([
  ['٠٩١ 234 5678', '218912345678'],
  ['+218 91 234 5678', '218912345678'],
  ['+218 091 234 5678', '218912345678'],
  ['002180912345678', '218912345678'],
  ['00966 50 123 4567', '966501234567'],
  ['\u202A+20 100 123 4567\u202C', '201001234567'],
  ['+091 234 5678', '218912345678'],
  ['21812345', '21821812345'],
  ['0123456', null],
])('%s is written to as %p', (typed, number) => {
  expect(toWhatsAppNumber(typed)).toBe(number)
})

it('keeps the message inside its one parameter, and asks for the chat when there is no number', () => {
  expect(whatsappLink('a&b=1\n#', '12')).toBe('https://wa.me/?text=a%26b%3D1%0A%23')
})

it('writes to somebody whose name ends in half an emoji', () => {
  // `encodeURIComponent` throws on a lone surrogate, so it must be replaced beforehand.
  expect(whatsappLink('🌹 سالم \uD83C')).toBe(`https://wa.me/?text=${encodeURIComponent('🌹 سالم \uFFFD')}`)
})
