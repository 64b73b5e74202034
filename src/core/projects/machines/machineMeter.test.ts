/*
 * Checks how a meter reading is worked out from the days of one machine, and which typed hours and
 * readings are refused. The days are listed out of order and include one of another machine, so
 * both the sorting and the filtering matter to the results.
 */
import { aMachine, anEquipmentDay } from '@/core/projects/testing/fixtures'
import { hoursProblem, lastWorked, machineMeter, meterBefore } from './machineMeter'

const machine = aMachine({ meterStart: 1_200 })
const days = [
  anEquipmentDay({ date: '2025-03-03', hours: 5 }),
  anEquipmentDay({ date: '2025-03-01', hours: 8 }),
  anEquipmentDay({ date: '2025-03-02', hours: 6, meter: 1_500 }),
  anEquipmentDay({ date: '2025-03-09', hours: 9, equipmentId: 'another' }),
]

describe('the meter', () => {
  it('runs on from the last reading, which holds the hours of its own day', () => {
    // The 1,500 includes the 6 hours of 2 March, so only the 5 of 3 March are added. The hours are
    // 8 + 6 + 5 = 19.
    expect(machineMeter(machine, days)).toEqual({ meter: 1_505, hours: 19, readOn: '2025-03-02' })
    expect(lastWorked(machine, days)?.date).toBe('2025-03-03')
  })

  it('runs on from the start before any reading, and is unknown without either', () => {
    // Days after 1 March are cut off, the reading of 1,500 with them, which leaves 1,200 + 8.
    expect(meterBefore(machine, days, '2025-03-02')).toBe(1_208)
    expect(machineMeter(aMachine({ meterStart: 0 }), [])).toEqual({ meter: 0, hours: 0 })
    expect(machineMeter(aMachine(), [])).toEqual({ hours: 0 })
  })

  it('accepts a reading that equals the tenths run before it', () => {
    // In floating point 1.1 + 2.2 is slightly more than 3.3, so without rounding the reading of
    // 3.3 would be refused as too low.
    const tenths = [anEquipmentDay({ hours: 1.1 }), anEquipmentDay({ date: '2024-05-08', hours: 2.2 })]
    expect(hoursProblem({ meter: 3.3 }, meterBefore(aMachine(), tenths, '2024-05-09'))).toBeNull()
  })
})

it.each([
  { typed: { hours: 24, meter: 1_208 }, problem: null },
  { typed: { hours: 24.5 }, problem: 'اليوم لا يزيد على 24 ساعة.' },
  { typed: { hours: 0, meter: -1 }, problem: 'اكتب ساعات التشغيل بالأرقام.' },
  { typed: { meter: -1 }, problem: 'اكتب قراءة العداد بالأرقام.' },
  { typed: { meter: 1_207.5 }, problem: 'قراءة العداد أقل من القراءة التي قبلها (1,208).' },
])('answers $typed after a reading of 1208 with $problem', ({ typed, problem }) => {
  expect(hoursProblem(typed, 1_208)).toBe(problem)
})
