/*
 * Checks which lines lossesOf gives, and in what order.
 */
import { lossesOf } from './losses'

it('counts his open book, his further businesses and those that he works in', () => {
  // Only 'employer' is not his. 'cafe' and 'store' make the two further businesses at index 3,
  // after three lines on his own book; the sign-in line at 4 puts the membership at 5.
  const shops = ['me', 'cafe', 'store', 'employer'].map((uid) => ({ uid, own: uid !== 'employer' }))
  const lines = lossesOf({ userUid: 'me', shops, counts: { invoices: 12, customers: 3 } })

  expect(lines[0]).toBe('دفترك كاملًا، 12 مستندًا و3 زبائن.')
  expect(lines[3]).toContain('، نشاطين، ')
  expect(lines[5]).toContain('عضويتك في نشاط واحد')
})

it('names no business that he does not have', () => {
  expect(lossesOf({ userUid: 'me', shops: [{ uid: 'me', own: true }] })).toHaveLength(4)
})
