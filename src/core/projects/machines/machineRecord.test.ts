/*
 * Checks how a form's input is merged with a stored machine and how a new one gets its first
 * service dates. The difference between a field left out and one named as undefined runs through
 * the cases: the first keeps the stored value, the second clears it. A fixed moment makes the
 * computed dates predictable.
 */
import { aMachine, anEquipmentDay } from '@/core/projects/testing/fixtures'
import { type MachineInput, machineRecord } from './machineRecord'

const moment = { now: '2024-05-07T10:00:00.000Z', today: '2024-05-07' }
const suppliers = [{ id: 'lessor', name: 'شركة الواحة' }]
/**
 * The stored lessor's name differs from the one in `suppliers`, so a test can tell which of the
 * two was taken.
 */
const hired = aMachine({
  supplierId: 'lessor',
  supplierName: 'الاسم القديم',
  location: 'الورشة',
  projectRates: { villa: 20_000, school: 0 },
  serviceEveryDays: 60,
  serviceDueOn: '2024-06-01',
  active: false,
})

/**
 * Name and daily rate are required by MachineInput, so they are filled from the stored machine.
 * Spreading `input` keeps keys whose value is undefined, which the clearing cases rely on.
 */
const edited = (input: Partial<MachineInput>, stored = hired) =>
  machineRecord(
    'machine-1',
    { name: stored.name, dailyRate: stored.dailyRate, ...input },
    stored,
    { suppliers },
    moment,
  )

it('keeps what a form does not name, and takes the name that the lessor has now', () => {
  expect(edited({ name: ' حفارة كبيرة ' })).toEqual({
    ...hired,
    name: 'حفارة كبيرة',
    supplierName: 'شركة الواحة',
    createdAt: moment.now,
  })
})

it.each<{ what: string; input: Partial<MachineInput>; gone: string[] }>([
  { what: 'the lessor', input: { supplierId: undefined }, gone: ['supplierId', 'supplierName'] },
  { what: 'the lessor of what is its own', input: { owned: true }, gone: ['supplierId', 'supplierName'] },
  { what: 'the place', input: { location: '  ' }, gone: ['location'] },
  { what: 'the last rate of a project', input: { projectRates: {} }, gone: ['projectRates'] },
  {
    what: 'the plan',
    input: { serviceEveryDays: undefined, serviceDueOn: undefined },
    gone: ['serviceEveryDays', 'serviceDueOn'],
  },
])('clears $what where it is named without a value', ({ input, gone }) => {
  const left = edited(input)
  for (const field of gone) expect(left).not.toHaveProperty(field)
})

describe('the first service', () => {
  const plan = { serviceEveryHours: 200, serviceEveryDays: 60 }
  // With no stored machine there is nothing to fall back on, and `active` becomes true.
  const added = (input: Partial<MachineInput>, hours?: number) =>
    machineRecord(
      'machine-1',
      { name: 'حفارة', dailyRate: 0, ...plan, ...input },
      undefined,
      { equipmentDays: hours ? [anEquipmentDay({ hours })] : [] },
      moment,
    )

  it.each([
    { from: 'the meter it came with', input: { meterStart: 1_000 }, due: 1_200 },
    { from: 'the hours it has run', input: {}, hours: 8, due: 208 },
    { from: 'no meter at all', input: {}, due: undefined },
    { from: 'what the form says', input: { serviceDueHours: 50 }, due: 50 },
  ])('falls due by hours from $from', ({ input, hours, due }) => {
    // Sixty days from 7 May is 6 July: 24 days left in May, 30 in June and 6 more.
    expect(added(input, hours)).toMatchObject({ serviceDueOn: '2024-07-06', active: true })
    expect(added(input, hours).serviceDueHours).toBe(due)
  })
})
