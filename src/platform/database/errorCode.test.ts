/*
 * Checks which thrown values yield a database code and which yield undefined.
 */
import { databaseErrorCode } from './errorCode'

// Only the "firestore/" prefix is stripped, so 'auth/unavailable' matches nothing, though
// 'unavailable' is a code.
it.each([
  { from: "the browser's client", error: { code: 'not-found' }, code: 'not-found' },
  { from: "the phone's client", error: { code: 'firestore/permission-denied' }, code: 'permission-denied' },
  { from: 'somewhere else', error: { code: 'auth/unavailable' }, code: undefined },
  { from: 'a bad argument on the phone', error: new Error('expected an object'), code: undefined },
  { from: 'a throw of nothing', error: null, code: undefined },
])('reads the code of an error from $from', ({ error, code }) => {
  expect(databaseErrorCode(error)).toBe(code)
})
