/*
 * Checks that the link of a report becomes the right route, or null. The table runs its links as
 * an owner, through the shared record targets as well as the paths that reports add, and the
 * closing test varies the member's capabilities and tries pages still to be built. Routes are
 * compared as plain values, so nothing is rendered.
 */
import { COMING_PAGES } from '@/core/pages'
import { capabilitiesOf, NO_CAPABILITIES } from '@/core/team/capabilities'
import { reportTarget } from './reportTarget'

const owner = capabilitiesOf('owner')

// Parameters with an empty value fall away, as `to=` does. A link is split at every `?` and only
// its first two parts are read, so the `?x` after the query is lost.
it.each([
  { link: '/invoice?id=a%2Fb', route: { pathname: '/invoice/[id]', params: { id: 'a/b' } } },
  {
    link: '/ledger?account=bank%3A1&from=2024-05-01&to=',
    route: { pathname: '/ledger/[accountId]', params: { accountId: 'bank:1', from: '2024-05-01' } },
  },
  { link: '/ledger?from=2024-05-01', route: '/ledger' },
  {
    link: '/statement?id=s&type=supplier',
    route: { pathname: '/statement/[id]', params: { id: 's', party: 'supplier' } },
  },
  { link: '/statement?id=c&type=other', route: { pathname: '/statement/[id]', params: { id: 'c' } } },
  { link: '/style?id=s', route: { pathname: '/style/[id]', params: { id: 's' } } },
  { link: '/purchases?from=%D8%A3?x', route: '/purchases?from=%D8%A3' },
  { link: '/accounting', route: '/accounting' },
  { link: '/accounting/', route: null },
  { link: '/support', route: null },
  { link: '', route: null },
])('opens $link for the owner', ({ link, route }) => {
  expect(reportTarget(link, owner)).toEqual(route)
})

it('leads nobody to a page that is closed to him, or that is still to be built', () => {
  expect(reportTarget('/ledger?account=cash', capabilitiesOf('cashier'))).toBeNull()
  expect(reportTarget('/invoices', NO_CAPABILITIES)).toBe('/invoices')
  const coming = COMING_PAGES.map(({ path }) => reportTarget(`${path}?id=1`, owner))
  expect(coming.filter(Boolean)).toEqual([])
})
