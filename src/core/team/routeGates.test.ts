/*
 * Tests which gate, if any, stops a set of capabilities at a path. The first cases fix the
 * matching rules by role, and the later ones run over the whole gate table and the list of named
 * pages, so a newly added page is checked too.
 */
import { addressOf, NAMED_PAGES } from '@/core/pages'
import { capabilitiesFor, capabilitiesOf, NO_CAPABILITIES } from './capabilities'
import { gateFor, ROUTE_GATES } from './routeGates'

describe('gateFor', () => {
  it.each([
    { role: 'accountant', path: '/products', prefix: '/product', why: 'a prefix is plain text' },
    { role: 'cashier', path: '/expenses', prefix: undefined, why: 'he has the capability' },
    { role: 'cashier', path: '/expenses/schedule', prefix: '/expenses/schedule', why: 'the longest decides' },
    { role: 'accountant', path: '/purchases', prefix: undefined, why: 'a longer one also opens' },
    { role: 'engineer', path: '/settings/profile', prefix: undefined, why: 'no gate names it' },
    { role: 'engineer', path: '/cheques', prefix: '/cheques', why: "the books are the office's" },
  ])('$role at $path: $why', ({ role, path, prefix }) => {
    // An undefined prefix means either that no gate matches or that the closest one is satisfied.
    // A shorter gate is not consulted once a longer one matches.
    expect(gateFor(path, capabilitiesOf(role))?.prefix).toBe(prefix)
  })

  it.each(['/accounting', '/purchases', '/reports-costs', '/settings/backup'])(
    'closes %s, which is full of costs, to a manager who may not see them, and to no other',
    (path) => {
      // Only seeCost is taken away, so a gate that appears here must ask for it.
      expect(gateFor(path, capabilitiesFor('manager', { seeCost: false }))).toBeDefined()
      expect(gateFor(path, capabilitiesOf('manager'))).toBeUndefined()
    },
  )

  it('lets no gate hide another', () => {
    // gateFor replaces its choice only for a strictly longer prefix, so the second of two gates
    // with equal prefixes would never be returned and would fail here.
    for (const gate of ROUTE_GATES) expect(gateFor(gate.prefix, NO_CAPABILITIES)).toBe(gate)
  })

  // A gate matches plain text, so a page may fall under one that was never meant for it.
  it.each(NAMED_PAGES)('stops nobody else at $path', ({ path, can }) => {
    const gate = gateFor(addressOf(path), NO_CAPABILITIES)
    // An 'inherited' page makes no gate itself, so one must reach it from another page's prefix.
    // For the rest, the deciding gate must ask for exactly what the page declares.
    if (can === 'inherited') expect(gate).toBeDefined()
    else expect(gate?.can ?? 'everybody').toBe(can)
  })
})
