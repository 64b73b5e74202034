/*
 * Checks which texts yield an invite code and how long a stored invite stays readable. The stored
 * cases also look at the device key itself, because reading a stale or malformed entry has to
 * remove it as well as return null.
 */
import { kv } from '@/platform/device/kv'
import { parseScanned } from './inviteCode'
import { getPendingInvite, setPendingInvite } from './pendingInvite'

it.each([
  { given: 'the code as shown', text: 'K7P4-M2XY', code: 'K7P4M2XY' },
  { given: 'small letters and spaces', text: ' k7p4 m2xy ', code: 'K7P4M2XY' },
  { given: 'a link', text: 'https://example.com/join/?from=a&code=k7p4-m2xy&x=1', code: 'K7P4M2XY' },
  { given: 'a link with another parameter', text: 'https://example.com/?barcode=K7P4M2XY', code: null },
  { given: 'seven characters', text: 'K7P4M2X', code: null },
  { given: 'nine characters', text: 'K7P4M2XYZ', code: null },
  { given: 'nothing', text: undefined, code: null },
])('reads $code out of $given', ({ text, code }) => expect(parseScanned(text)).toBe(code))

describe('the pending invite', () => {
  const KEY = 'sabrel.invite.pending'

  afterEach(() => jest.useRealTimers())

  it('is kept for just under an hour', () => {
    jest.useFakeTimers()
    setPendingInvite('K7P4M2XY')
    jest.advanceTimersByTime(3_599_999)
    expect(getPendingInvite()).toBe('K7P4M2XY')
    // This brings the age to exactly 3,600,000 ms. Freshness is a strict less-than, so an age
    // equal to the limit is already too old.
    jest.advanceTimersByTime(1)
    expect(getPendingInvite()).toBeNull()
    expect(kv.get(KEY)).toBeNull()
  })

  // The first two throw while being read, the third has a number for its code, and the last has no
  // time.
  it.each(['{', 'null', '{"code":5,"at":9e15}', '{"code":"K7P4M2XY"}'])('drops %s', (stored) => {
    kv.set(KEY, stored)
    expect(getPendingInvite()).toBeNull()
    expect(kv.get(KEY)).toBeNull()
  })
})
