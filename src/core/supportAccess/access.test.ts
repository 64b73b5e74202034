/*
 * Checks the Arabic wording of support access, and when an access or a request still holds. Times
 * are built from local parts and compared with a fixed day or moment, so the results depend
 * neither on the clock nor on the time zone.
 */
import { isolate } from '@/core/values/arabicText'
import {
  activeNow,
  hoursText,
  memberRequestText,
  narrowHoursOptions,
  pendingNow,
  scopesText,
  untilText,
} from './access'

/**
 * The month counts from 0, so 2 is March. Every time falls five minutes past its hour.
 */
const localTime = (day: number, hour: number) => new Date(2026, 2, day, hour, 5).toISOString()

// Without scopes the text is that of `ledger` alone.
it.each([
  { given: 'nothing', scopes: undefined, text: 'الفواتير والزبائن' },
  { given: 'two, out of order', scopes: ['staff', 'ledger'], text: 'الفواتير والزبائن والموظفون والرواتب' },
  {
    given: 'three',
    scopes: ['settings', 'activity', 'staff'],
    text: 'الإعدادات، سجل النشاط، والموظفون والرواتب',
  },
])('names the scopes of $given', ({ scopes, text }) => {
  expect(scopesText(scopes)).toBe(text)
})

// A request below the smallest choice is offered as it stands: 0.5 gives only 0.5.
it('offers no longer a time than was asked for, and never speaks of no hour at all', () => {
  expect([48, 100, 0.5].map(narrowHoursOptions)).toEqual([[1, 24], [1, 24, 72], [0.5]])
  expect([0.4, 1.5, 24].map(hoursText)).toEqual(['ساعة واحدة', 'ساعتين', '24 ساعة'])
})

it.each([
  { time: 'today', until: localTime(10, 9), text: 'الساعة 09:05' },
  { time: 'just past midnight', until: localTime(11, 0), text: 'الساعة 00:05 يوم 11/03/2026' },
  { time: 'that cannot be read', until: 'soon', text: '' },
])('tells an end $time', ({ until, text }) => {
  expect(untilText(until, '2026-03-10')).toBe(text)
})

// An end that can't be read counts as not yet reached, while one equal to now is over.
it.each([
  { time: 'lies ahead', until: localTime(10, 13), holds: true },
  { time: 'is this very moment', until: localTime(10, 12), holds: false },
  { time: 'cannot be read', until: '', holds: true },
])('judges an access and a request whose end $time', ({ until, holds }) => {
  const now = Date.parse(localTime(10, 12))
  expect(activeNow({ active: { until, reason: '' } }, now)).toBe(holds)
  expect(pendingNow({ pending: { expiresAt: until } }, now)).toBe(holds)
  // A request alone never counts as an access, whatever its end.
  expect(activeNow({ pending: { expiresAt: until } }, now)).toBe(false)
})

// `constructor` is a name that plain objects inherit, so a bare lookup of role names would find
// something for it. Such a role has to be left out of the sentence.
it.each([
  {
    member: { name: ' علي ', email: 'a@b.ly', role: 'manager' },
    words: `علي (${isolate('a@b.ly')}) إلى فريقك بدور مدير`,
  },
  { member: { email: 'a@b.ly', role: 'constructor' }, words: `${isolate('a@b.ly')} إلى فريقك` },
  { member: {}, words: 'شخص إلى فريقك' },
])('asks to add $member', ({ member, words }) => {
  expect(memberRequestText(member, 'نقل')).toBe(`يطلب فريق سابرل إضافة ${words}، بسبب: نقل.`)
})
