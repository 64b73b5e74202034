/*
 * Pins how a role's capabilities, one person's grants and the permissions screen fit together.
 * Many expectations are written as departures, the names on which a set differs from what the
 * plain role gives, so a table row shows only what the grants changed. A property test then sends
 * random grants through capabilitiesFor and grantsFor and back.
 */
import fc from 'fast-check'

import {
  type Capability,
  type CapabilitySet,
  capabilitiesFor,
  capabilitiesOf,
  type Grants,
  grantable,
  grantCount,
  grantsFor,
  NO_CAPABILITIES,
  PERMISSION_GROUPS,
} from './capabilities'

const ALL = Object.keys(NO_CAPABILITIES) as Capability[]

/**
 * The result follows the order of ALL, not that of the grants, so expected lists must be written
 * in that order.
 */
const departures = (set: CapabilitySet, role: string) =>
  ALL.filter((name) => set[name] !== capabilitiesOf(role)[name])

it('keeps from a manager the team, the wipe and the activity log, and nothing else', () => {
  expect(departures(capabilitiesOf('manager'), 'owner')).toEqual([
    'manageMembers',
    'wipeLedger',
    'seeActivity',
  ])
})

describe('capabilitiesFor', () => {
  it.each([
    {
      who: 'a cashier',
      role: 'cashier',
      grants: { seeReports: true, giveDiscounts: false },
      changed: ['seeReports', 'giveDiscounts'],
    },
    { who: 'a partner', role: 'partner', grants: { sell: false }, changed: ['sell'] },
    { who: 'an owner, who takes none', role: 'owner', grants: { sell: false }, changed: [] },
    { who: 'an engineer, who takes none', role: 'engineer', grants: { sell: true }, changed: [] },
    {
      who: 'a cashier, where they are fixed',
      role: 'cashier',
      grants: { wipeLedger: true, closeAccounts: false, siteWork: true },
      changed: [],
    },
    {
      who: 'a cashier, where they are no booleans',
      role: 'cashier',
      grants: { seeCost: 'yes', sell: 0 },
      changed: [],
    },
  ])('applies the grants of $who', ({ role, grants, changed }) => {
    // The cast lets 'yes' and 0 past the type; capabilitiesFor lays only real booleans over the
    // role.
    expect(departures(capabilitiesFor(role, grants as Grants), role)).toEqual(changed)
  })

  it.each(['member', 'constructor', undefined])('gives the role %s nothing, whatever its grants', (role) => {
    // Identity matters here, since capabilitiesFor recognises an unknown role by comparing with
    // this very object. 'constructor' would find an inherited member in a plain object, but not in
    // a Map.
    expect(capabilitiesFor(role, { sell: true })).toBe(NO_CAPABILITIES)
  })
})

it('stores exactly the grants that bring the wanted capabilities back', () => {
  const anyGrants = fc.dictionary(fc.constantFrom(...ALL), fc.boolean())
  fc.assert(
    fc.property(fc.constantFrom('partner', 'manager', 'cashier', 'accountant'), anyGrants, (role, grants) => {
      const wanted = capabilitiesFor(role, grants)
      // wipeLedger is not grantable, so grantsFor has to drop it; otherwise a cashier's stored
      // keys would hold one name more than his departures.
      const stored = grantsFor(role, { ...wanted, wipeLedger: true })
      expect(capabilitiesFor(role, stored)).toEqual(wanted)
      expect(Object.keys(stored)).toEqual(departures(wanted, role))
    }),
  )
})

it('counts only grants that have an effect', () => {
  // closeAccounts is fixed by the role and is not counted, which leaves one added and one removed.
  expect(grantCount({ seeReports: true, sell: false, closeAccounts: true })).toEqual({ added: 1, removed: 1 })
  expect(grantCount()).toEqual({ added: 0, removed: 0 })
})

it('offers every grantable capability once', () => {
  const offered = PERMISSION_GROUPS.flatMap(({ items }) => items.map(({ key }) => key))
  // Sorting keeps duplicates, so a key offered twice fails just as a missing one does.
  expect(offered.sort()).toEqual(ALL.filter(grantable).sort())
})
