/*
 * Checks which cheques a tab keeps and how it orders them.
 */
import { aCheque } from '@/core/money/testing/fixtures'
import { chequesOnTab } from './chequeTabs'

/**
 * Each id is its due day, so the expected lists read as days. The input is out of order on purpose
 * of the sorting.
 */
const cheques = (
  [
    ['bounced', '01'],
    ['pending', '20'],
    ['cleared', '05'],
    ['cancelled', '30'],
    ['pending', '10'],
  ] as const
).map(([status, day]) => aCheque({ id: day, status, dueDate: `2024-06-${day}` }))

it.each([
  { tab: 'all', days: ['10', '20', '30', '05', '01'] },
  { tab: 'closed', days: ['30', '01'] },
] as const)('"$tab" lists the pending by nearest due day, then the others by latest', ({ tab, days }) => {
  expect(chequesOnTab(cheques, tab).map(({ id }) => id)).toEqual(days)
})
