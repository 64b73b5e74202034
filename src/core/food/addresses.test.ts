/*
 * Checks how a customer's saved addresses are merged and how one is written on a single line.
 */
import { addressesWith, addressLine } from './addresses'

it('keeps the five newest addresses, each once however it is written', () => {
  const saved = ['شارع الجمهورية', 'ب', 'ج', 'د', 'ه'].map((text) => ({ text }))
  // The new spelling differs in its spaces and last letter but normalizes to the same key, so it
  // replaces the first address and the count stays at five.
  expect(addressesWith(saved, { text: ' شارع  الجمهوريه ', zoneId: 'a' })).toEqual([
    { text: 'شارع  الجمهوريه', zoneId: 'a' },
    ...saved.slice(1),
  ])
  // A sixth address pushes out the last one, and a blank landmark leaves no field behind.
  expect(addressesWith(saved, { text: 'جديد', landmark: ' ' })).toEqual([
    { text: 'جديد' },
    ...saved.slice(0, 4),
  ])
  expect(addressesWith(saved, { text: ' ' })).toBe(saved)
})

it.each([
  { place: { text: ' السراج ', landmark: 'قرب المسجد' }, line: 'السراج، قرب المسجد' },
  { place: { address: 'السراج', landmark: ' ' }, line: 'السراج' },
  { place: undefined, line: '' },
])('writes an address on one line: "$line"', ({ place, line }) => {
  expect(addressLine(place)).toBe(line)
})
