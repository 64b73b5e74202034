/*
 * Pins the wording and urgency of a machine's next service, the order of alerts and the planning
 * of the service after it. The lists of days are empty, so the meter rests on the machine's own
 * `meterStart`, and `today` is fixed to keep results off the clock.
 */
import { aMachine } from '@/core/projects/testing/fixtures'
import { nextService, serviceAlerts, serviceLine, serviceState } from './machineService'

const today = '2025-03-01'
/**
 * Called without a number it leaves the meter unknown, so the line names the due reading instead
 * of the hours left.
 */
const atMeter = (meterStart?: number) => ({ serviceDueHours: 1_000, meterStart })

it.each([
  { fields: atMeter(974.5), state: 'ok', line: 'الصيانة بعد 25.5 ساعة تشغيل' },
  { fields: atMeter(975), state: 'soon', line: 'الصيانة بعد 25 ساعة تشغيل' },
  { fields: atMeter(1_000), state: 'due', line: 'الصيانة الآن' },
  { fields: atMeter(1_002), state: 'due', line: 'الصيانة فاتت بـ ساعتين' },
  { fields: atMeter(), state: 'ok', line: 'الصيانة عند 1,000 ساعة على العداد' },
  { fields: { serviceDueOn: '2025-03-09' }, state: 'ok', line: 'الصيانة يوم 09/03/2025' },
  { fields: { serviceDueOn: '2025-03-08' }, state: 'soon', line: 'الصيانة يوم 08/03/2025' },
  { fields: { serviceDueOn: '2025-02-28' }, state: 'due', line: 'الصيانة فات موعدها 28/02/2025' },
  {
    fields: { ...atMeter(995), serviceDueOn: today },
    state: 'due',
    line: 'الصيانة بعد 5 ساعات تشغيل أو اليوم',
  },
])('is $state and reads $line', ({ fields, state, line }) => {
  const service = serviceState(aMachine(fields), [], today)
  expect(service?.state).toBe(state)
  expect(service && serviceLine(service)).toBe(line)
})

it('alerts of machines in service only, the due ones first', () => {
  const machines = [
    aMachine({ name: 'أ', ...atMeter(990) }),
    aMachine({ name: 'ج', ...atMeter(1_000) }),
    aMachine({ name: 'ب', ...atMeter(1_000) }),
    aMachine({ name: 'retired', ...atMeter(1_000), active: false }),
    aMachine({ name: 'fine', ...atMeter(1) }),
    aMachine({ name: 'unplanned' }),
  ]
  // Two machines are due with 0 hours left, so their names decide; the one with 10 hours left is
  // merely soon and follows them.
  expect(serviceAlerts(machines, [], today).map(({ name }) => name)).toEqual(['ب', 'ج', 'أ'])
})

it('plans the next service by hours only where the meter is known', () => {
  const plan = { serviceEveryHours: 250, serviceEveryDays: 29.5 }
  // A meter of 0 is a known reading, so hours are planned; 29.5 days round up to 30.
  expect(nextService(plan, 0, today)).toStrictEqual({ serviceDueHours: 250, serviceDueOn: '2025-03-31' })
  expect(nextService(plan, undefined, today)).toStrictEqual({ serviceDueOn: '2025-03-31' })
  expect(nextService({}, 5, today)).toStrictEqual({})
})
