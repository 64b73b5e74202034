/*
 * Checks only how each refusal ends.
 */
import { ServiceError } from '@/store/webService/askService'
import { staffSignInError } from './signInErrors'

/**
 * Built from local time, so it reads 09:05 in whichever zone the test runs.
 */
const until = new Date(2026, 2, 1, 9, 5).toISOString()

// An unreadable end of the lock must read like a missing one.
it.each([
  { error: new ServiceError('locked', { until }), ends: 'حتى الساعة 09:05.' },
  { error: new ServiceError('locked', { until: 'soon' }), ends: 'ربع ساعة.' },
  { error: new ServiceError('locked'), ends: 'ربع ساعة.' },
  { error: new ServiceError('offline'), ends: 'تأكد من الإنترنت وحاول مجددًا.' },
  { error: 'no error at all', ends: 'حاول بعد قليل.' },
])("ends the refusal of a staff member's sign-in with $ends", ({ error, ends }) => {
  expect(staffSignInError(error).slice(-ends.length)).toBe(ends)
})
