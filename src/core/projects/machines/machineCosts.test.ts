/*
 * Runs machineHistory over one month for a hired and an own machine, then checks which typed costs
 * are refused. The days and expenses are shared by the cases, and some lie outside the month or
 * name no machine, so that a missing filter would change the sums.
 */
import { anExpense } from '@/core/money/testing/fixtures'
import { aMachine, anEquipmentDay } from '@/core/projects/testing/fixtures'
import { equipmentLogProblem, machineHistory } from './machineCosts'

describe('machineHistory', () => {
  const equipmentId = 'machine-1'
  const days = [
    anEquipmentDay({ date: '2025-03-01', rate: 100, hours: 4 }),
    anEquipmentDay({ date: '2025-03-02', rate: 300, hours: 6, hourlyRate: 50, projectId: 'project-2' }),
    anEquipmentDay({ date: '2025-04-01' }),
  ]
  const expenses = [
    anExpense({ date: '2025-03-02', amount: 70, equipmentId, equipmentLog: 'fuel' }),
    anExpense({ date: '2025-03-05', amount: 20, equipmentId, equipmentLog: 'repair' }),
    anExpense({ date: '2025-03-01', amount: 15, equipmentId }),
    anExpense({ date: '2025-04-01', equipmentId }),
    anExpense({ date: '2025-03-01' }),
  ]
  const march = { from: '2025-03-01', to: '2025-03-31' }

  it("adds a hired machine's rent to what it cost to run", () => {
    const history = machineHistory(aMachine(), days, expenses, march)
    // The expense of 15 has no log kind and counts as service. The April records and the expense
    // without a machine are left out.
    expect(history).toMatchObject({ hours: 10, days: 2, charged: 400, fuel: 70, repair: 20, service: 15 })
    // The cost is 105 + 400 = 505, and 505 / 10 hours = 50.5 rounds to 51. The charge per hour
    // takes the second day alone, 300 / 6 = 50, as the first has hours but no hourly rate.
    expect(history).toMatchObject({ running: 105, cost: 505, costPerHour: 51, chargedPerHour: 50 })
    expect(history.byProject.map(({ projectId }) => projectId)).toEqual(['project-2', 'project-1'])
    // From the newest: the log of 5 March, then log and day of 2 March, then log and day of 1
    // March.
    expect(history.events.map(({ kind }) => kind)).toEqual(['log', 'log', 'day', 'log', 'day'])
  })

  it('leaves what an own machine charged out of its cost', () => {
    expect(machineHistory(aMachine({ owned: true }), days, expenses, march)).toMatchObject({
      charged: 400,
      cost: 105,
    })
  })

  it('has no figure per hour without hours', () => {
    expect(machineHistory(aMachine(), [], expenses)).not.toHaveProperty('costPerHour')
  })
})

it.each([
  { typed: { kind: 'tyres', amount: 5 }, problem: 'اختر نوع التكلفة: وقود، صيانة دورية أو إصلاح.' },
  { typed: { kind: 'fuel', amount: 0 }, problem: 'اكتب التكلفة بالأرقام.' },
  { typed: { kind: 'fuel', amount: 5, liters: 0 }, problem: 'اكتب كمية الوقود باللتر.' },
  { typed: { kind: 'repair', amount: 5, meter: -1 }, problem: 'اكتب قراءة العداد بالأرقام.' },
  { typed: { kind: 'service', amount: 5, meter: 0 }, problem: null },
])('answers the cost $typed with $problem', ({ typed, problem }) => {
  expect(equipmentLogProblem(typed)).toBe(problem)
})
