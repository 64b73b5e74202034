/*
 * Checks how properties and their units are saved, numbered, hidden and deleted. Each test starts
 * from two properties and one flat, already stored with details filled in, so that an edit can
 * show what it keeps and what it clears. Properties and units are tested together because each
 * limits the other: a property cannot go while it has units, and names are compared within one
 * property.
 */
import { aLease, aProperty, aRentalUnit } from '@/core/trade/testing/fixtures'
import { getData, storedRow } from '@/store/state/snapshot'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { deleteProperty, saveProperty } from './properties'
import { addUnits, deleteUnit, saveUnit, setUnitMaintenance } from './units'

const building = aProperty({ address: 'شارع الجمهورية', value: 900_000_000, note: 'مصعد' })
const flat = aRentalUnit({ name: 'شقة 7', rent: 500_000, area: 90, maintenance: true })

beforeEach(() => openTestBusiness({ properties: [building, aProperty({ id: 'other' })], units: [flat] }))

it('hides a property and shows it again, and keeps what the edit does not name', async () => {
  const { id, name } = building
  await saveProperty({ id, name, archived: true })
  expect(storedRow('properties', id)).toMatchObject({ ...building, archived: true })
  // A value of 0 and a blank note are named without content, so both are cleared. The address is
  // not named and stays.
  await saveProperty({ id, name: ' النخيل ', archived: false, value: 0, note: ' ' })
  const { archived, value, note, ...left } = storedRow('properties', id) ?? {}
  expect([archived, value, note]).toEqual([undefined, undefined, undefined])
  expect(left).toMatchObject({ name: 'النخيل', address: building.address })
  await expect(saveProperty({ name: ' ' })).rejects.toThrow('اكتب اسم العقار.')
})

it('numbers new units on from the highest, and gives each name once in a property', async () => {
  // This name carries no number, so it does not count. The highest is the 7 of the seeded flat,
  // and the new units start at 8.
  await saveUnit({ propertyId: building.id, name: 'شقة الحارس' })
  const ids = await addUnits({ propertyId: building.id, kind: 'flat', count: 3, rent: 0 })
  expect(ids.map((id) => storedRow('units', id)?.name)).toEqual(['شقة 8', 'شقة 9', 'شقة 10'])
  expect(storedRow('units', ids[0] ?? '')).not.toHaveProperty('rent')
  expect(await addUnits({ propertyId: building.id, kind: 'flat', count: 0 })).toEqual([])
  await expect(addUnits({ propertyId: 'gone', kind: 'flat', count: 2 })).rejects.toThrow(
    'هذا العقار غير موجود.',
  )

  // Names are compared without the outer spaces. The flat may keep its own name, and another
  // property may use it too.
  const twin = { propertyId: building.id, name: ' شقة 7 ' }
  await expect(saveUnit(twin)).rejects.toThrow('توجد في هذا العقار وحدة باسم «شقة 7».')
  await saveUnit({ ...twin, id: flat.id, rent: 0 })
  await saveUnit({ ...twin, propertyId: 'other' })
  expect(storedRow('units', flat.id)).toMatchObject({ name: 'شقة 7', area: 90 })
  expect(storedRow('units', flat.id)).not.toHaveProperty('rent')
})

it('keeps a property with units, and a unit that was ever let', async () => {
  // Switching the flag off removes the field; no false is stored.
  await setUnitMaintenance(flat.id, false)
  expect(storedRow('units', flat.id)).not.toHaveProperty('maintenance')
  await expect(deleteProperty(building.id)).rejects.toThrow('لهذا العقار وحدات.')
  await deleteUnit(flat.id)
  await deleteProperty(building.id)
  // The trail has two entries, one for the unit and one for the property.
  expect(getData()).toMatchObject({ properties: [{ id: 'other' }], units: [], trail: [{}, {}] })

  // The lease ended long ago, yet it still keeps its unit from being deleted.
  await openTestBusiness({ units: [flat], leases: [aLease({ unitId: flat.id, endedOn: '2019-01-01' })] })
  await expect(deleteUnit(flat.id)).rejects.toThrow('لهذه الوحدة عقود إيجار، فلا تُحذف.')
})

it('is for those who manage the expenses', async () => {
  await continueAs('accountant')
  await saveProperty({ name: 'فيلا' })
  expect(getData().properties).toHaveLength(3)
})
