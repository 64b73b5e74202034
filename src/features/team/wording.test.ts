/*
 * Pins the Arabic wording of a member's row and of an invite, character by character. Members come
 * from the fixture with a few fields replaced, while sign-in details and invites are written out
 * in the cases.
 */
import { aMembership } from '@/core/team/testing/fixtures'
import { grantFigures, inviteState, roleLine, signInLine } from './wording'

// Of the jobs shown, `rep` adds words and `driver` adds none. The owner's title replaces that of
// his role. The escapes are direction isolates, which keep the hyphen beside its letter in Arabic
// text.
it.each([
  { member: { job: 'rep', series: 'B' }, says: 'بائع · مندوب مبيعات · بادئة الفواتير \u2068B-\u2069' },
  { member: { job: 'driver' }, says: 'بائع' },
  { member: { role: 'partner', owner: true }, says: 'صاحب النشاط' },
] as const)('the role line of $member', ({ member, says }) => {
  expect(roleLine(aMembership(member))).toBe(says)
})

// Not every entry counts: `siteWork` yields nothing, and two entries set to true give only +1. The
// minus is the mathematical sign, not a hyphen.
it.each([
  { grants: { seeReports: true, sell: false, closeAccounts: true }, says: '+1 −1' },
  { grants: { sell: false }, says: '−1' },
  { grants: { siteWork: true }, says: '' },
])('counts the grants $grants as "$says"', ({ grants, says }) => {
  expect(grantFigures(aMembership({ grants }))).toBe(says)
})

// A suspended account alone says nothing, because the line stays empty without a way in or a last
// visit.
it.each([
  { details: { disabled: true }, says: '' },
  {
    details: { phone: '+218912345678', lastSignIn: '2026-03-09T12:30:00.000Z', disabled: true },
    says: 'يدخل بـ رقم الهاتف · آخر دخول 09/03/2026 · الحساب موقوف',
  },
])('the sign-in line of $details', ({ details, says }) => {
  expect(signInLine(details)).toBe(says)
})

// An active invite whose day has passed still reads as ending today: day 9 is -1 days from the
// 10th, which is not above 0. Day 12 is 2 days away and takes the dual.
it.each([
  { status: 'used', day: 12, says: 'استُخدم' },
  { status: 'expired', day: 1, says: 'انتهت صلاحيته' },
  { status: 'active', day: 9, says: 'تنتهي اليوم' },
  { status: 'active', day: 10, says: 'تنتهي اليوم' },
  { status: 'active', day: 12, says: 'تنتهي بعد يومين' },
])(
  'on the 10th, an invite that is $status and ends just after midnight of day $day',
  ({ status, day, says }) => {
    // Month 2 is March, as months count from 0. The time is local, so in a zone ahead of UTC the
    // ISO text can carry the day before, and the wording must turn it back into a local day.
    const expiresAt = new Date(2026, 2, day, 0, 30).toISOString()
    expect(inviteState({ status, expiresAt }, '2026-03-10')).toBe(says)
  },
)
