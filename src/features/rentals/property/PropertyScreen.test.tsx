/*
 * Checks the property page against a test business, from what a cashier may see to what hiding a
 * property changes, and checks the unit form's hook by itself. Each test opens its own data
 * through open, which starts from one property with two flats and one lease and lets the test
 * replace any list.
 */
import { act, fireEvent, render, renderHookAsync, screen } from '@testing-library/react-native'
import { router } from 'expo-router'

import { aLease, aProperty, aRentalUnit } from '@/core/trade/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { PropertyScreen } from './PropertyScreen'
import { useUnitForm } from './useUnitForm'

const house = aProperty()
/**
 * The lease falls on the first flat; the one with the id "empty" has no tenant.
 */
const flats = [aRentalUnit({ rent: 700_000 }), aRentalUnit({ id: 'empty', name: 'شقة 2' })]

const open = (books: object = {}) =>
  openTestBusiness({
    settings: { businessType: 'rentals' },
    properties: [house],
    units: flats,
    leases: [aLease()],
    invoices: [],
    ...books,
  })

it('shows a cashier who lives there, and neither the costs nor a way to change anything', async () => {
  await open()
  await continueAs('cashier')
  render(<PropertyScreen id={house.id} />)
  // Waiting for this text first matters: the absence checks below would also pass on a page that
  // has not been drawn yet.
  expect(await screen.findByText('1 من وحدتين مؤجرة')).toBeTruthy()
  for (const hidden of ['صافي الدخل', 'المصروفات المسجلة على العقار', 'وحدة جديدة', 'مصروف على العقار'])
    expect(screen.queryByText(hidden)).toBeNull()

  const push = jest.spyOn(router, 'push').mockImplementation()
  fireEvent.press(screen.getByText('شقة 2'))
  // Checked before the let flat is pressed, since that press does call push.
  expect(push).not.toHaveBeenCalled()
  fireEvent.press(screen.getByText('مؤجرة · سالم'))
  expect(push).toHaveBeenCalledWith({ pathname: '/lease/[id]', params: { id: 'lease-1' } })
})

it('shows the rent of today while a higher one is agreed for later', async () => {
  const before = { rent: 700_000, rentFrom: '2024-05-01' }
  // The lease itself already carries the new end and the rent of 900,000, while the renewal keeps
  // the 700,000 that holds until the old end in 2099.
  const renewal = { on: '2025-01-01', fromEnd: '2099-04-30', toEnd: '2100-04-30', rent: 900_000, before }
  await open({ leases: [aLease({ endOn: renewal.toEnd, rent: renewal.rent, renewals: [renewal] })] })
  render(<PropertyScreen id={house.id} />)
  expect(await screen.findByText(/700/)).toBeTruthy()
  expect(screen.queryByText(/900/)).toBeNull()
})

it('takes no new units into a hidden property, and shows it again with all it had', async () => {
  await open({ properties: [aProperty({ archived: true, address: 'الصابري' })] })
  render(<PropertyScreen id={house.id} />)
  expect(await screen.findByText('مخفي من قائمة العقارات')).toBeTruthy()
  expect(screen.queryByText('وحدة جديدة')).toBeNull()
  fireEvent.press(screen.getByText('المزيد'))
  // The property still has its two flats, so its menu offers no deletion.
  expect(screen.queryByText('حذف العقار')).toBeNull()
  await act(async () => fireEvent.press(screen.getByText('إظهار العقار في القائمة')))
  expect(getData().properties).toMatchObject([{ name: house.name, address: 'الصابري' }])
  // Showing it again removes the flag instead of storing it as false.
  expect(getData().properties?.[0]).not.toHaveProperty('archived')
})

it('suggests the next name of a kind until the user writes his own', async () => {
  await open()
  const { result } = await renderHookAsync(() =>
    useUnitForm({ propertyId: house.id, units: flats, onClose: () => {} }),
  )
  // Numbers run per kind: the flats reach 2, so the next is 3, while the first shop gets 1.
  expect(result.current.fields.name).toBe('شقة 3')
  await act(async () => result.current.changeKind('shop'))
  expect(result.current.fields.name).toBe('محل 1')
  await act(async () => result.current.type({ name: 'محل الزاوية', area: '40', rent: '0' }))
  // The name is now the user's own, so this change of kind must leave it alone.
  await act(async () => result.current.changeKind('office'))
  await act(async () => result.current.save())
  const saved = getData().units?.find(({ name }) => name === 'محل الزاوية')
  expect(saved).toMatchObject({ kind: 'office', area: 40, propertyId: house.id })
  // A typed rent of 0 is saved as no rent at all.
  expect(saved).not.toHaveProperty('rent')
})
