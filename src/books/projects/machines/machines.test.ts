/*
 * Runs the saving, status change, deletion and running costs of machines against a test business
 * and reads the stored rows back. The business is opened anew before each test, with one machine
 * that has a marked day and one, `idle`, that has none. Tests compare whole rows as well as single
 * fields, so a write that touches more than it should shows up.
 */
import { aMachine, anEquipmentDay } from '@/core/projects/testing/fixtures'
import { aSupplier } from '@/core/sales/testing/fixtures'
import { getData, storedRow } from '@/store/state/snapshot'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { deleteEquipment, saveEquipment, setEquipmentStatus } from './machines'
import { logEquipmentCost } from './runningCosts'

/**
 * In maintenance, with a plan in hours and in days, so that a logged service has a status to lift
 * and two dues to move.
 */
const machine = aMachine({
  status: 'maintenance',
  projectId: 'project-1',
  projectRates: { 'project-1': 20_000 },
  serviceEveryHours: 200,
  serviceEveryDays: 60,
  serviceDueHours: 900,
})
/**
 * Reads the row afresh at each call; a value kept from before a write would be stale.
 */
const now = () => storedRow('equipment', machine.id)

beforeEach(() =>
  openTestBusiness({
    suppliers: [aSupplier()],
    equipment: [machine, aMachine({ id: 'idle' })],
    equipmentDays: [anEquipmentDay({ meter: 1_000 })],
  }),
)

it('clears on the server what a form names without a value, and leaves the rest', async () => {
  await continueAs('accountant')
  // An empty `projectRates` counts as no value, so the stored rates go, while the due of 900 hours
  // stays.
  await saveEquipment({ ...machine, projectRates: {}, supplierId: 'supplier-1' })
  expect(now()).toMatchObject({ supplierId: 'supplier-1', serviceDueHours: 900 })
  expect(now()).not.toHaveProperty('projectRates')

  // Status is not named here and so survives; the location loses its outer spaces.
  await setEquipmentStatus(machine.id, { projectId: undefined, location: ' الورشة ' })
  expect(now()).toMatchObject({ status: 'maintenance', location: 'الورشة' })
  expect(now()).not.toHaveProperty('projectId')
  // Working is stored as the absence of a status, not as a value.
  await setEquipmentStatus(machine.id, { status: 'working' })
  expect(now()).not.toHaveProperty('status')
})

it('adds a new lessor together with his machine, and neither where he has no name', async () => {
  const digger = { id: 'digger', name: 'حفار', dailyRate: 300_000, supplierId: 'new' }
  await expect(saveEquipment({ ...digger, newSupplier: { name: ' ' } })).rejects.toThrow('اكتب اسم المؤجر.')
  // Either row would make this defined, so one check covers both the machine and the lessor.
  expect(storedRow('equipment', 'digger') ?? storedRow('suppliers', 'new')).toBeUndefined()

  const typed = { ...digger, newSupplier: { name: 'الأمين' } }
  // Both presses carry the same ids, and the second runs after the first, so it finds the lessor
  // already stored.
  await Promise.all([saveEquipment(typed), saveEquipment(typed)])
  expect(storedRow('equipment', 'digger')).toMatchObject({ supplierId: 'new', supplierName: 'الأمين' })
  // The name is known by now: the crane gets the stored lessor `new`, and no supplier `newer` is
  // added.
  await saveEquipment({ ...typed, id: 'crane', supplierId: 'newer' })
  expect(storedRow('equipment', 'crane')).toMatchObject({ supplierId: 'new', supplierName: 'الأمين' })
  expect(getData().suppliers).toMatchObject([{ name: 'الأمين' }, { id: 'supplier-1' }])
})

it('deletes only a machine that has never worked', async () => {
  await expect(deleteEquipment(machine.id)).rejects.toThrow('لهذه المعدة أيام مسجلة.')
  await deleteEquipment('idle')
  // The refused machine is also unchanged, field for field.
  expect(getData().equipment).toEqual([machine])
})

describe('a running cost', () => {
  const cost = { machine, amount: 50_000, date: '2024-01-10', method: 'cash' } as const

  it('is one expense of the machine and of no project, however often the form is sent', async () => {
    const fuel = { ...cost, id: 'from-the-form', kind: 'fuel', liters: 40, meter: 1_100 } as const
    // The second call finds an expense under this id and returns before it plans another.
    await Promise.all([logEquipmentCost(fuel), logEquipmentCost(fuel)])
    expect(getData().expenses).toEqual([
      expect.objectContaining({
        amount: 50_000,
        categoryId: 'x-eqfuel',
        note: 'وقود حفارة',
        equipmentId: machine.id,
        equipmentMeter: 1_100,
        fuelLiters: 40,
      }),
    ])
    expect(getData().expenses?.[0]).not.toHaveProperty('projectId')
    // The reading of 1,100 stays on the expense, and fuel does not end the maintenance.
    expect(now()).toEqual(machine)
  })

  // No reading is given, so the count starts from the marked day's 1,000: plus 200 is 1,200 hours.
  // Sixty days from 10 January 2024, a leap year, is 10 March. A given `next` replaces only the
  // part that it names, so the hours still follow the plan in the second case.
  it.each([
    { next: undefined, hours: 1_200, on: '2024-03-10' },
    { next: { on: '2024-02-01' }, hours: 1_200, on: '2024-02-01' },
  ])(
    'for a service sends the machine back to work until the next one: $next',
    async ({ next, hours, on }) => {
      await logEquipmentCost({ ...cost, kind: 'service', next })
      expect(now()).toMatchObject({ serviceDueHours: hours, serviceDueOn: on })
      expect(now()).not.toHaveProperty('status')
    },
  )

  it('leaves no due behind where nothing is planned, and no expense of a machine that is gone', async () => {
    // With both intervals cleared there is nothing to plan from, and the old due of 900 must go
    // too.
    await saveEquipment({ ...machine, serviceEveryHours: undefined, serviceEveryDays: undefined })
    await logEquipmentCost({ ...cost, kind: 'service' })
    expect(now()).not.toHaveProperty('serviceDueHours')
    await expect(logEquipmentCost({ ...cost, machine: { id: 'gone' }, kind: 'repair' })).rejects.toThrow(
      'لم تعد هذه المعدة في القائمة.',
    )
    // The one expense is the service above; the repair was refused before anything was written.
    expect(getData().expenses).toHaveLength(1)
  })
})
