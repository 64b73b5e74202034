/*
 * Checks that different ways of typing one number, such as '091 234-5678' and '00218 0912345678',
 * come out as the same +218912345678, and that a landline or a number one digit short gives
 * undefined.
 */
import { mobileNumberOf } from './account'

it.each([
  { written: 'as at home', typed: '091 234-5678', number: '+218912345678' },
  { written: 'in Arabic digits', typed: '٠٩١٢٣٤٥٦٧٨', number: '+218912345678' },
  { written: 'with both the country and the zero', typed: '00218 0912345678', number: '+218912345678' },
  { written: 'for Tunisia', typed: '+216 20 123 456', number: '+21620123456' },
  { written: 'one digit short', typed: '091234567', number: undefined },
  { written: 'for a landline', typed: '+218211234567', number: undefined },
])('reads a mobile number written $written', ({ typed, number }) => {
  expect(mobileNumberOf(typed)).toBe(number)
})
