/*
 * Checks the library's filters against a fixed "today" of 15 January 2025, so that the previous
 * month lies in another year.
 */
import { anAttachment } from '@/core/records/testing/fixtures'
import { type DateFilter, filteredDocuments } from './libraryFilters'

/**
 * Chosen for the edges: 90 days before 15 January 2025 is 17 October 2024, which still counts,
 * while the 16th does not. December 2023 shares only its month number with last month.
 */
const days = ['2024-12-31', '2025-01-02', '2024-10-17', '2024-10-16', '2023-12-05']
const documents = days.map((day) => anAttachment({ id: day, createdAt: `${day}T10:00:00.000Z` }))

it.each<{ date: DateFilter; found: string[] }>([
  { date: 'all', found: days },
  { date: 'month', found: ['2025-01-02'] },
  { date: 'last-month', found: ['2024-12-31'] },
  { date: 'quarter', found: ['2024-12-31', '2025-01-02', '2024-10-17'] },
  { date: 'year', found: ['2025-01-02'] },
])('narrows to "$date" in January', ({ date, found }) => {
  const question = { text: '', kind: 'all', date } as const
  const shown = filteredDocuments(documents, question, new Map(), '2025-01-15')
  expect(shown?.map(({ id }) => id)).toEqual(found)
})

it('finds a photo by the record that it belongs to, and tells loading from none', () => {
  // The stored name has a hamza and the search below has none, yet they must match.
  const words = new Map([['2024-12-31', ['زبون', 'أحمد']]])
  const ask = (text: string, kind: 'image' | 'pdf') => ({ text, kind, date: 'all' }) as const
  expect(filteredDocuments(documents, ask('احمد', 'image'), words, '2025-01-15')).toEqual([documents[0]])
  expect(filteredDocuments(documents, ask('احمد', 'pdf'), words, '2025-01-15')).toEqual([])
  // Undefined stands for still loading and must not turn into an empty list.
  expect(filteredDocuments(undefined, ask('', 'pdf'), words, '2025-01-15')).toBeUndefined()
})
