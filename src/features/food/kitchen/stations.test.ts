/*
 * Checks how a stored choice and the stations left off the screens combine into a filter, where
 * undefined means that every dish is shown.
 */
import { effectiveChoice, stationFilter } from './stations'

/**
 * Without the second argument screen is undefined, which counts as shown.
 */
const station = (id: string, screen?: boolean) => ({ id, name: id, categoryIds: [], screen })

it.each([
  { case: 'a chosen one', stations: [station('a'), station('b')], chosen: 'b', filter: ['b'] },
  { case: 'no choice', stations: [station('a'), station('b')], chosen: undefined, filter: undefined },
  { case: 'one that is gone', stations: [station('a'), station('b')], chosen: 'c', filter: undefined },
  { case: 'one left off', stations: [station('a'), station('b', false)], chosen: 'b', filter: ['a'] },
  { case: 'all left off', stations: [station('a', false)], chosen: 'all', filter: undefined },
])('shows of $case: $filter', ({ stations, chosen, filter }) => {
  expect(stationFilter(stations, chosen)).toEqual(filter)
  // Only the first case gives 'b'. In the fourth, b is chosen but left off, so the choice falls
  // back to 'all' while the filter is ['a'].
  expect(effectiveChoice(stations, chosen)).toBe(chosen === 'b' && filter?.[0] === 'b' ? 'b' : 'all')
})
