/*
 * Checks the words of the trash: the countdown to the final deletion, and the lines told after a
 * restore or a purge. The countdowns share one current day and 15 days of keeping, so only the day
 * of the deletion or a purge time of its own changes the text.
 */
import { aTrashItem } from '@/core/trash/testing/fixtures'
import { trashGroups } from '@/core/trash/trashItem'
import { countdownOf, purgeLines, restoreLines } from './trashWords'

// Deleted 12 days ago leaves 15 - 12 = 3 days, which is not urgent yet; 13 days ago leaves 2,
// which is. A term long over reads as today and not as a negative number. In the last case purgeAt
// wins over the 15 days.
it.each([
  { deleted: '2026-03-20', text: 'يُحذف نهائيًا بعد 15 يومًا', isUrgent: false },
  { deleted: '2026-03-08', text: 'يُحذف نهائيًا بعد 3 أيام', isUrgent: false },
  { deleted: '2026-03-07', text: 'يُحذف نهائيًا بعد يومين', isUrgent: true },
  { deleted: '2026-01-01', text: 'يُحذف نهائيًا اليوم', isUrgent: true },
  {
    deleted: '2026-03-20',
    purgeAt: '2026-03-21T12:00:00.000Z',
    text: 'يُحذف نهائيًا بعد يوم واحد',
    isUrgent: true,
  },
])('counts down: $text', ({ deleted, purgeAt, text, isUrgent }) => {
  const groups = trashGroups([aTrashItem({ deletedAt: `${deleted}T12:00:00.000Z`, purgeAt })])
  expect(groups.map((group) => countdownOf(group, 15, '2026-03-20'))).toEqual([{ text, isUrgent }])
})

it('names refusals and missing money after every restore, and after a purge only when nothing went', () => {
  const refused = [{ item: aTrashItem({ label: 'دفعة' }), message: 'داخل فترة مقفلة' }]
  const notes = ['فاتورة #1: لم تعد دفعتها']
  const partly = { done: [aTrashItem()], refused, notes }
  expect(restoreLines(partly)).toEqual(['استُعيد مستند واحد', ...notes, 'دفعة: داخل فترة مقفلة'])
  expect(purgeLines(partly)).toEqual(['حُذف نهائيًا مستند واحد'])
  expect(purgeLines({ done: [], refused })).toEqual(['دفعة: داخل فترة مقفلة'])
})
