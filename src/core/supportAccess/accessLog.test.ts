/*
 * Checks the sentences, the emergency mark and the order of the support log. The table gives only
 * the fields that matter to a case and the exact sentence they must yield; one helper fills in the
 * rest of the row. All cases read the same small map of sessions, so a row reaches a session's
 * facts only through its `sid`.
 */
import { isolate } from '@/core/values/arabicText'
import { isEmergencyRow, logRowText, type SupportLogRow, type SupportSession, sortLog } from './accessLog'

/**
 * `fields` is spread last, so a case may replace even the event and the time. One that names no
 * event is a viewing.
 */
const aRow = (fields: Partial<SupportLogRow>): SupportLogRow => ({
  event: 'view',
  at: '2026-03-10T10:00:00.000Z',
  ...fields,
})

/**
 * Serves two tests: its ending is told where the row has none, and its basis marks an emergency.
 * 's2' is left out on purpose as a `sid` without a session.
 */
const sessions = new Map<string, SupportSession>([['s1', { endedBy: 'expiry', basis: 'emergency' }]])

it.each<[string, Partial<SupportLogRow>, string]>([
  [
    'a document before a count, unbroken at its hyphen',
    { adminName: 'سالم', coll: 'invoices', docLabel: 'B-12', count: 3 },
    `اطّلع سالم من فريق سابرل على الفواتير (${isolate('B-\u206012')})`,
  ],
  [
    'the team once where no person is named',
    { coll: 'stockMoves', count: 3 },
    'اطّلع فريق سابرل على حركات المخزون (3\u00A0مرات)',
  ],
  ['an unknown collection by its name', { coll: 'drones' }, 'اطّلع فريق سابرل على drones'],
  ['an ending that stands in the reason', { event: 'end', reason: 'merchant', sid: 's1' }, 'أنهيتَ الاطّلاع'],
  ['an ending that only the session knows', { event: 'end', sid: 's1' }, 'انتهى الاطّلاع وحده'],
  [
    'both secrets where none is named',
    { event: 'reveal' },
    'كُشف الرقم الوطني وبيانات الحساب المصرفي للموظف موظف.',
  ],
  [
    'the bank details alone',
    { event: 'reveal', fields: ['bankDetails'], docLabel: 'علي', reason: 'راتب' },
    'كُشفت بيانات الحساب المصرفي للموظف علي. السبب: راتب',
  ],
  [
    'a member known by his address',
    { event: 'request', member: { name: 'a@b.ly', role: 'manager' }, reason: 'نقل' },
    `طلب فريق سابرل إضافة ${isolate('a@b.ly')} إلى فريقك بدور مدير: نقل`,
  ],
  ['a role that has no label', { event: 'member.role', member: { role: 'pilot' } }, 'غيّر فريق سابرل دور عضو'],
  [
    'a known kind of link',
    { event: 'link.revoke', docLabel: 'statement' },
    'ألغى فريق سابرل رابطًا شاركته (كشف حساب)',
  ],
  [
    'a deletion in a locked period',
    { event: 'delete', adminName: 'سالم', count: 2, reason: 'مكرر', overrideLock: true, lockReason: 'خطأ' },
    'حذف سالم من فريق سابرل مستندين من دفترك بطلبك. السبب: مكرر. بعضها داخل فترة مقفلة: خطأ',
  ],
  ['an event of a later version', { event: 'teleport' }, 'اطّلاع من فريق سابرل'],
])('tells %s', (_, fields, text) => {
  // The whole string must match, so the invisible word joiner and the no-break space count too.
  expect(logRowText(aRow(fields), sessions)).toBe(text)
})

it('knows an emergency by the row or by its session', () => {
  const rows = [{ emergency: true }, { sid: 's1' }, { sid: 's2' }].map(aRow)
  expect(rows.map((row) => isEmergencyRow(row, sessions))).toEqual([true, true, false])
})

it('sorts by the latest opening, with unreadable times last', () => {
  const unreadable = aRow({ at: 'never' })
  const recent = aRow({})
  // Its `at` is years older than that of `recent`, so only `lastAt`, 11:00 against 10:00, can put
  // it first.
  const reopened = aRow({ at: '2020-01-01T00:00:00.000Z', lastAt: '2026-03-10T11:00:00.000Z' })
  expect(sortLog([unreadable, recent, reopened])).toEqual([reopened, recent, unreadable])
})
