/*
 * Checks which modules a trade brings, how requirements pull in others, and that the switches in
 * the settings really take effect in both directions.
 */
import { BUSINESS_TYPES } from './businessTypes'
import { extraModulesFor, hasModule, modulesFor, toggleModule } from './modules'

it.each([
  ['electronics', 'repairs'],
  ['clothing', 'variants'],
  ['wholesale', 'salesReps'],
  ['rentals', 'rentals'],
  ['gym', 'memberships'],
  ['contracting', 'projects'],
] as const)('gives %s the module %s, and a plain shop not', (businessType, id) => {
  expect(hasModule({ businessType }, id)).toBe(true)
  expect(hasModule(undefined, id)).toBe(false)
})

// Attendance brings staff; variants brings purchases, which brings stock. Cheques has no switch,
// so its stored id is ignored here, as is the unknown one.
it('adds what a module needs, and what that needs, in the order of the table', () => {
  const settings = { businessType: 'freelance', modules: ['attendance', 'variants', 'cheques', 'unknown'] }
  expect(modulesFor(settings)).toEqual([
    'stock',
    'purchases',
    'variants',
    'projects',
    'paymentPlans',
    'staff',
    'attendance',
  ])
})

it.each(BUSINESS_TYPES)('has no switch for $id that fails to switch', ({ id: businessType }) => {
  const switches = extraModulesFor({ businessType }).map(({ id }) => id)
  expect(switches.length).toBeGreaterThan(0)
  for (const id of switches) {
    expect(hasModule({ businessType, modules: toggleModule(undefined, id, true) }, id)).toBe(true)
    // Starts with all switches on, so a module that requires this one would bring it back unless
    // it was taken off too.
    expect(hasModule({ businessType, modules: toggleModule(switches, id, false) }, id)).toBe(false)
  }
})

it('keeps the other ids of the list, also those it does not know', () => {
  // Equipment requires projects and goes with it, while menu does not and stays.
  expect(toggleModule(['later', 'projects', 'equipment', 'menu'], 'projects', false)).toEqual([
    'later',
    'menu',
  ])
  expect(toggleModule(['menu'], 'menu', true)).toEqual(['menu'])
})

it('offers the personal space nothing', () => {
  expect(extraModulesFor({ businessType: 'personal' })).toEqual([])
})
