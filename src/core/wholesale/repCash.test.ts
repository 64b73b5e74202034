import type { JournalEntry } from '@/core/accounting/journal/journalEntry'
import { aShift } from '@/core/money/testing/fixtures'
import { handoversOn, repCashDue } from './repCash'

const at = (time: string) => `2024-05-07T${time}Z`
const handover = (time: string, openedBy = 'rep') =>
  aShift({ id: time, repCash: true, openedBy, closedAt: at(time) })
const shifts = [
  handover('14:00:00.000'),
  handover('10:00:00.000'),
  handover('16:00:00.000', 'another'),
  aShift({ openedBy: 'rep', closedAt: at('17:00:00.000') }),
]
const took = (time: string, debit: number, by = 'rep'): JournalEntry => ({
  id: `payment:${time}`,
  source: 'payment',
  sourceId: time,
  date: '2024-05-07',
  at: at(time),
  by,
  memo: '',
  lines: [{ accountId: 'cash', accountName: 'الخزينة', kind: 'asset', debit, credit: 0 }],
})
const journal = [took('14:00:00.000', 1), took('14:00:00.001', 20), took('15:00:00.000', 300, 'owner')]

it.each([
  { since: 'his last handover', handedOver: shifts, from: at('14:00:00.001'), expected: 20 },
  { since: 'the start of the day without one', handedOver: [], from: at('00:00:00.000'), expected: 21 },
])("counts the rep's own cash from $since", ({ handedOver, from, expected }) => {
  const due = repCashDue(journal, handedOver, 'rep', at('00:00:00.000'), at('18:00:00.000'))
  expect(due).toMatchObject({ from, expected })
})

it("lists a day's handovers, newest first", () => {
  expect(handoversOn(shifts, '2024-05-07', 'rep').map(({ id }) => id)).toEqual([
    '14:00:00.000',
    '10:00:00.000',
  ])
  expect(handoversOn(shifts, '2024-05-07')).toHaveLength(3)
  expect(handoversOn(shifts, '2024-05-08')).toEqual([])
})
