/*
 * Different spellings must meet in one key; 2181234567 has only seven digits after 218, too few to
 * drop it.
 */
import { phoneKey } from './phoneKey'

it.each([
  ['00218 91 234 5678', '912345678'],
  ['+218 091 234 5678', '912345678'],
  ['٠٩١٢٣٤٥٦٧٨', '912345678'],
  ['2181234567', '2181234567'],
  ['000', ''],
])('the key of %s is %p', (phone, key) => {
  expect(phoneKey(phone)).toBe(key)
})
