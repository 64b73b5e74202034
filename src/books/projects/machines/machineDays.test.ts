/*
 * Marks, prices, refuses and frees the days of one machine in a test business, and compares the
 * stored rows. The tests vary one base input, worked. The id is made of the date and the machine,
 * so repeated calls work on the same row, and what a step expects depends on what the earlier ones
 * left there.
 */
import { aMachine, anEquipmentDay, aProject } from '@/core/projects/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { logEquipmentHours, markEquipmentDay, unmarkEquipmentDay } from './machineDays'

const machine = aMachine({ hourlyRate: 10_000 })
const date = '2024-05-07'
const worked = { machine, projectId: 'villa', date, rate: machine.dailyRate }
const id = `${date}_${machine.id}`
const days = () => getData().equipmentDays

beforeEach(() =>
  openTestBusiness({
    projects: [aProject({ id: 'villa' }), aProject({ id: 'school' })],
    equipment: [machine],
  }),
)

it('keeps one day of a machine, on the project where it was marked last', async () => {
  await continueAs('cashier')
  // Started together but run in turn, so the second call decides. It gives neither share nor note,
  // and both go.
  await Promise.all([
    markEquipmentDay({ ...worked, share: 0.5, note: 'حتى الظهر' }),
    markEquipmentDay({ ...worked, projectId: 'school' }),
  ])
  expect(days()).toEqual([expect.objectContaining({ id, projectId: 'school', rate: 300_000 })])
  expect(days()?.[0]).not.toHaveProperty('share')
  expect(days()?.[0]).not.toHaveProperty('note')
})

it('prices hours, and keeps them under a price that is typed over theirs', async () => {
  await markEquipmentDay({ ...worked, share: 0.5 })
  // 7.5 hours × 10,000 = 75,000. Hours make a whole day, so the half share is dropped.
  await logEquipmentHours({ machine, projectId: 'villa', date, hours: 7.5 })
  expect(days()).toMatchObject([{ rate: 75_000, hours: 7.5, hourlyRate: 10_000 }])
  expect(days()?.[0]).not.toHaveProperty('share')

  // The rate equals the stored one, so the hourly price stays. At 80,000 it no longer explains the
  // rate and goes, while hours and meter remain.
  await markEquipmentDay({ ...worked, rate: 75_000, meter: 12 })
  expect(days()).toMatchObject([{ hours: 7.5, hourlyRate: 10_000, meter: 12 }])
  await markEquipmentDay({ ...worked, rate: 80_000 })
  expect(days()).toMatchObject([{ rate: 80_000, hours: 7.5, meter: 12 }])
  expect(days()?.[0]).not.toHaveProperty('hourlyRate')
})

it.each([
  { typed: { rate: Number.NaN }, sentence: 'اكتب سعر اليوم بالأرقام.' },
  { typed: { hours: 25 }, sentence: 'اليوم لا يزيد على 24 ساعة.' },
  { typed: { meter: 999 }, sentence: 'قراءة العداد أقل من القراءة التي قبلها (1,000).' },
])('refuses $typed', async ({ typed, sentence }) => {
  await seed({ equipmentDays: [anEquipmentDay({ date: '2024-05-06', meter: 1_000 })] })
  await expect(markEquipmentDay({ ...worked, ...typed })).rejects.toThrow(sentence)
  // A reading equal to the previous one passes; 999 is below it. The two rows are the seeded day
  // and this one, so the refused calls stored nothing.
  await markEquipmentDay({ ...worked, meter: 1_000 })
  expect(days()).toHaveLength(2)
})

it('leaves a billed day alone, and frees it when its bill is gone', async () => {
  const billed = anEquipmentDay({ projectId: 'villa', expenseId: 'paid', billedOn: date })
  await seed({ expenses: [{ id: 'paid', date, amount: 300_000, method: 'cash' }], equipmentDays: [billed] })
  await expect(markEquipmentDay({ ...worked, projectId: 'school' })).rejects.toThrow(
    'سُجّل إيجار هذا اليوم، فلا يُعدَّل.',
  )
  await expect(unmarkEquipmentDay(id)).rejects.toThrow('احذف الفاتورة أو الدفعة أولًا')
  expect(days()).toEqual([billed])

  // The day still names the expense paid, which does not exist here, so it is no longer settled.
  // Marking it then clears the old marks.
  await openTestBusiness({ equipmentDays: [billed] })
  await markEquipmentDay({ ...worked, projectId: 'school' })
  expect(days()?.[0]).not.toHaveProperty('expenseId')
  await unmarkEquipmentDay(id)
  expect(days()).toEqual([])
})
