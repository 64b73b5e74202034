/*
 * Checks which tiles a role is offered, and in which order, for given modules and trade. The keys
 * are joined into one string, so a tile that is missing, added or moved fails the test.
 */
import { capabilitiesOf } from '@/core/team/capabilities'
import type { ModuleId } from '@/core/trade/modules'
import { quickActionsFor } from './quickActionChoice'

const COUNTER: ModuleId[] = ['pos', 'kitchen', 'delivery', 'memberships', 'repairs']

// The featured `pos` comes first although `invoice` precedes it in the table of offers. For
// clothing, `variants` takes the place of `products` only when the module is on and the member is
// the owner: the cashier with the same module keeps `products`.
it.each<{ role: string; businessType?: string; modules: ModuleId[]; keys: string }>([
  { role: 'owner', modules: COUNTER, keys: 'pos invoice expense products reports' },
  {
    role: 'cashier',
    modules: COUNTER,
    keys: 'pos invoice shift kitchen delivery checkin repairs expense products',
  },
  { role: 'accountant', modules: COUNTER, keys: 'expense reports accounting' },
  { role: 'engineer', modules: COUNTER, keys: '' },
  {
    role: 'owner',
    businessType: 'clothing',
    modules: ['variants'],
    keys: 'invoice expense variants reports',
  },
  { role: 'owner', businessType: 'clothing', modules: [], keys: 'invoice expense products reports' },
  { role: 'cashier', businessType: 'clothing', modules: ['variants'], keys: 'invoice expense products' },
])('offers the $role of $businessType with $modules: $keys', ({ role, keys, ...business }) => {
  const tiles = quickActionsFor(capabilitiesOf(role), { ...business, itemsWord: 'الأصناف' })
  expect(tiles.map(({ key }) => key).join(' ')).toBe(keys)
})

// No trade is given, so the products tile stays and takes its label from `itemsWord`, not from the
// table.
it('calls the products what the trade calls them', () => {
  const tiles = quickActionsFor(capabilitiesOf('owner'), { modules: [], itemsWord: 'الأدوية' })
  expect(tiles.find(({ key }) => key === 'products')?.label).toBe('الأدوية')
})
