/*
 * Checks which pages the account tab offers to a role, in a personal space and with given modules.
 * The roles pass through the real `capabilitiesOf`, so a change in capabilities or route gates can
 * fail these tests as well as a change in the page list.
 */
import { capabilitiesOf } from '@/core/team/capabilities'
import type { ShopRole } from '@/core/team/membership'
import { accountPagesFor } from './accountPages'

type Business = Parameters<typeof accountPagesFor>[1]

/**
 * Reduces the groups to their paths under each title. An empty group is dropped by
 * `accountPagesFor`, so its title is missing here too.
 */
function pathsFor(role: ShopRole, business: Partial<Business> = {}) {
  const groups = accountPagesFor(capabilitiesOf(role), { placeDetails: '', modules: [], ...business })
  return Object.fromEntries(groups.map(({ title, pages }) => [title, pages.map(({ path }) => path)]))
}

it.each<{ role: ShopRole; offered: ReturnType<typeof pathsFor> }>([
  {
    role: 'cashier',
    offered: {
      الدفتر: ['/documents', '/cheques', '/products', '/expenses', '/attachments', '/trash'],
      النشاط: ['/team'],
    },
  },
  { role: 'engineer', offered: { النشاط: ['/team'] } },
])('offers a $role no page that would refuse him', ({ role, offered }) => {
  // Compares the whole object, so an extra group fails as well, and the order of paths within a
  // group counts.
  expect(pathsFor(role)).toEqual(offered)
})

it('offers the personal space its own pages, and none of a business', () => {
  const paths = Object.values(pathsFor('owner', { isPersonal: true })).flat()
  expect(paths.filter((path) => !path.startsWith('/personal/'))).toEqual([
    '/attachments',
    '/settings/backup',
    '/settings/delete-business',
  ])
})

it.each([
  { modules: ['delivery'], isOffered: true },
  { modules: ['deliveryApps'], isOffered: true },
  { modules: ['pos'], isOffered: false },
] as const)('leads to the settings of deliveries with $modules: $isOffered', ({ modules, isOffered }) => {
  // Either of the two delivery modules is enough to offer the page.
  const paths = Object.values(pathsFor('owner', { modules })).flat()
  expect(paths.includes('/settings/delivery')).toBe(isOffered)
})
