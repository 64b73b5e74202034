/*
 * Holds the two hand-written lists of reports together: each listed kind must stand in exactly one
 * family, and its title must match what the built report calls itself.
 */
import { REPORT_KINDS } from '@/core/reports/reportKinds'
import { reportOf } from '@/features/reports/testing/shop'
import { isListed, LISTED_REPORTS, REPORT_FAMILIES } from './offeredReports'

const listed = REPORT_KINDS.filter(isListed)

it('lists every report once, under the name that it bears itself', () => {
  expect(REPORT_FAMILIES.flatMap(({ kinds }) => kinds).sort()).toEqual([...listed].sort())
  const ownNames = listed.map((kind) => reportOf(kind).view.title.split(':')[0])
  expect(ownNames).toEqual(listed.map((kind) => LISTED_REPORTS[kind].title))
})
