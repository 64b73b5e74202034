/*
 * Checks that drivers are gathered from the team by job and from the employees by title, with ids
 * that tell the two apart.
 */
import { anEmployee } from '@/core/staff/testing/fixtures'
import type { ShopMembership } from '@/core/team/membership'
import { driverEmployeeId, driversOf } from './drivers'

const member = (uid: string, fields: Partial<ShopMembership>): ShopMembership => ({
  uid,
  shopUid: 'shop',
  role: 'cashier',
  ...fields,
})

it('lists members who drive, then employees who are called drivers', () => {
  // A blank name gives way to the email, and with neither the driver is called by the word for
  // driver.
  const roster = [
    member('omar', { job: 'driver', name: ' ', email: 'omar@example.com' }),
    member('nameless', { job: 'driver' }),
    member('huda', { job: 'cashier', name: 'هدى' }),
  ]
  // The title matches despite its article, plural ending and shadda.
  const employees = [
    anEmployee({ id: 'ali', name: 'علي', title: 'كبير السّائقين', phone: '091' }),
    anEmployee({ id: 'left', title: 'سائق', active: false }),
    anEmployee({ id: 'cook', title: 'طباخ' }),
  ]
  const drivers = driversOf(roster, employees)
  expect(drivers.map(({ id, name }) => [id, name, driverEmployeeId(id)])).toEqual([
    ['m:omar', 'omar@example.com', undefined],
    ['m:nameless', 'سائق', undefined],
    ['e:ali', 'علي', 'ali'],
  ])
})
