/*
 * Checks which menu entries an employee's row offers, by who is looking and by the employee's
 * state. Each case opens a test business, takes on a role or another's view where it asks for one,
 * and compares the menu's keys. Their order counts: paying, then reaching, then changing.
 */
import { renderHook } from '@testing-library/react-native'

import type { Employee } from '@/core/staff/employee'
import { anEmployee } from '@/core/staff/testing/fixtures'
import type { StaffRole } from '@/core/team/membership'
import { aMembership } from '@/core/team/testing/fixtures'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { startViewAs } from '@/store/writes/viewAs'
import { useEmployeeActions } from './useEmployeeActions'

const PAYING = ['salary', 'advance']
const REACHING = ['call', 'whatsapp']
const CHANGING = ['edit', 'active']

/**
 * What a case leaves out means the owner, not viewing as another, and an employee at work with a
 * phone.
 */
type Situation = {
  readonly who: string
  readonly keys: readonly string[]
  readonly employee?: Partial<Employee>
  readonly role?: StaffRole
  readonly isViewing?: true
}

it.each<Situation>([
  { who: 'the owner', keys: [...PAYING, ...REACHING, ...CHANGING] },
  { who: 'the owner, of one who left,', employee: { active: false }, keys: [...REACHING, ...CHANGING] },
  {
    who: 'the owner, of one without a phone,',
    employee: { phone: undefined },
    keys: [...PAYING, ...CHANGING],
  },
  { who: 'the accountant', role: 'accountant', keys: [...PAYING, ...REACHING] },
  { who: 'an owner who looks at it as another', isViewing: true, keys: REACHING },
])('offers $who $keys', async ({ employee, role, isViewing, keys }) => {
  await openTestBusiness()
  if (role) await continueAs(role)
  if (isViewing) startViewAs(aMembership({ role: 'partner' }))
  const { result, unmount } = renderHook(useEmployeeActions)
  // The case is spread last, so its undefined phone replaces '091'.
  const { menu } = result.current(anEmployee({ phone: '091', ...employee }), { advance: 0, lastPaid: null })
  unmount()
  expect(menu?.map(({ key }) => key)).toEqual(keys)
})
