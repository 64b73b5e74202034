/*
 * Checks how reminders are sorted into those to queue, to show at once and to skip, how the queue
 * is cut to its cap, and how the note of handed ids is read and written. All cases hang on one
 * fixed day, with reminders placed a number of days from it. No clock is read, as the present
 * moment is passed in.
 */
import { addDays } from '@/core/values/days'
import { firesAt, fitQueue, forget, queueAction, readHanded, writeHanded } from './handing'
import type { LocalReminder } from './reminder'

const TODAY = '2026-03-30'

const aReminder = (days: number, hour = 9): LocalReminder => {
  const date = addDays(TODAY, days)
  return { id: `due-${date}-${hour}`, date, hour, title: '', body: '', route: '/customers' }
}

// The first case is queued although it was handed before: a coming hour is decided before the note
// is looked at.
it.each([
  { when: 'its hour is still to come', days: 0, hour: 12, handed: true, action: 'queue' },
  { when: 'its hour has passed', days: 0, hour: 9, handed: false, action: 'fire' },
  { when: 'it has been shown today', days: 0, hour: 9, handed: true, action: 'skip' },
  { when: 'its day has passed', days: -1, hour: 23, handed: false, action: 'skip' },
])('gives "$action" when $when', ({ days, hour, handed, action }) => {
  const reminder = aReminder(days, hour)
  const eleven = firesAt({ date: TODAY, hour: 11 })
  const known = new Set(handed ? [reminder.id] : [])
  expect(queueAction(reminder, firesAt(reminder), eleven, TODAY, known)).toBe(action)
})

it('hands over the next sixty, and knows through which day that reaches', () => {
  const twice = (days: number) => [aReminder(days, 20), aReminder(days)]
  // Built from the last day back, with the evening before the morning, so that `fitQueue` has to
  // sort by day and by hour. These are 62 reminders, two for each of 31 days.
  const all = Array.from({ length: 31 }, (_, days) => twice(30 - days)).flat()
  const { kept, coversThrough } = fitQueue(all, TODAY)
  expect([kept.length, kept[0]?.hour, kept.at(-1)?.date]).toEqual([60, 9, addDays(TODAY, 29)])
  // The first one left out falls on day 30, so only day 29 is complete. Without that day's two,
  // all 60 fit and the full thirty days are covered.
  expect(coversThrough).toBe(addDays(TODAY, 29))
  expect(fitQueue(all.slice(2), TODAY).coversThrough).toBe(addDays(TODAY, 30))
  expect(fitQueue(all, TODAY, { cap: -1 })).toEqual({ kept: [], coversThrough: addDays(TODAY, -1) })
})

it('keeps what was handed for today and later', () => {
  // In turn: a past day, an empty entry, one without a separator, one without an id, an id that
  // itself holds the separator, and one id twice, of which the later day stays.
  const stored = `2026-03-29@a,,x,${TODAY}@,${TODAY}@b@c,${TODAY}@d,2026-04-01@d`
  const handed = readHanded(stored, TODAY)
  expect(writeHanded(handed)).toBe(`${TODAY}@b@c,2026-04-01@d`)
  forget(handed, ['d', 'unknown'])
  expect([...handed]).toEqual([['b@c', TODAY]])
  expect(readHanded(undefined, TODAY).size).toBe(0)
})
