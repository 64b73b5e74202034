/*
 * Checks that wholeReport hands back the very same cut view while a collection of the books is
 * missing, and one without the cut once they are all there.
 */
import { JOURNAL_COLLECTIONS } from '@/core/accounting/journal/journalOfLedger'
import { capabilitiesOf } from '@/core/team/capabilities'
import { aReportContext, reportOf } from '@/features/reports/testing/shop'
import { replaceData } from '@/store/state/snapshot'
import { wholeReport } from './wholeReport'

it('waits for the books before it builds a cut report anew', () => {
  const can = capabilitiesOf('owner')
  const { view } = reportOf('sales', { from: '2023-05-20', group_by: 'day' })
  const { ledger } = aReportContext()

  const empty = Object.fromEntries(JOURNAL_COLLECTIONS.map((name) => [name, []]))
  // The undefined is written last, so it wins over the payments of the ledger.
  replaceData({ ...empty, ...ledger, payments: undefined })
  expect(wholeReport(view, can)).toBe(view)
  replaceData({ ...empty, ...ledger })
  expect(wholeReport(view, can)).not.toHaveProperty('truncated')
})
