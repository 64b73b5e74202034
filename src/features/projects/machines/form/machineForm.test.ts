/*
 * Checks how typed texts become the saved input, above all when a service interval moves the next
 * service and when it leaves it alone.
 */
import { aMachine } from '@/core/projects/testing/fixtures'
import { machineInputOf, openMachineForm } from './machineForm'

const today = '2024-05-07'
const machine = aMachine({ serviceEveryHours: 200, serviceEveryDays: 60, serviceDueHours: 900 })

/**
 * Opens the stored machine as texts, lays the typed ones over them and converts the whole, so each
 * case names only what the user changed.
 */
const changed = (typed: object, meter?: number) =>
  machineInputOf({ ...openMachineForm(machine, 3), ...typed }, { machine, meter, today, decimals: 3 })

it('leaves the next service where it is while its intervals stay as they were', () => {
  // The two fields are set aside because this case does not judge them. toEqual then fails on a
  // due date or due hours with a value: counting anew would give 800 + 200 = 1_000.
  const { supplierId, hourlyRate, ...named } = changed({ name: 'حفارة كبيرة' }, 800)
  expect(named).toEqual({
    name: 'حفارة كبيرة',
    owned: false,
    dailyRate: 300_000,
    serviceEveryHours: 200,
    serviceEveryDays: 60,
  })
})

// Due hours are the meter plus the interval: 800 + 250 = 1_050, or 900 + 250 = 1_150 with the
// reading typed in Arabic digits. Thirty days from 7 May is 6 June.
it.each([
  { typed: { everyHours: '250' }, meter: 800, due: { serviceDueHours: 1_050 } },
  { typed: { everyHours: '250', meterNow: '٩٠٠' }, due: { meterStart: 900, serviceDueHours: 1_150 } },
  { typed: { everyDays: '30' }, due: { serviceDueOn: '2024-06-06' } },
  { typed: { everyDays: '0' }, due: { serviceEveryDays: undefined, serviceDueOn: undefined } },
])('counts a changed interval from now: $typed', ({ typed, meter, due }) => {
  const named = changed(typed, meter)
  expect(named).toMatchObject(due)
  // The key itself must be there even when its value is undefined, because machineInputOf leaves
  // it out altogether for an unchanged interval.
  for (const field of Object.keys(due)) expect(named).toHaveProperty(field)
})

it('names no lessor for a machine of the business, and plans nothing where nothing is typed', () => {
  const typed = { ...openMachineForm(undefined, 3), isOwn: true, supplierId: 'lessor' }
  const added = machineInputOf(typed, { today, decimals: 3 })
  expect(added).toMatchObject({ owned: true, supplierId: undefined, dailyRate: 0 })
  expect(added).not.toHaveProperty('serviceDueOn')
})
