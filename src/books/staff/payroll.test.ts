/*
 * Saves and deletes payroll rows around one advance of 300,000, which a salary may take back in
 * part or in full. What is still outstanding decides which deductions pass and which row has to be
 * deleted first. The closed period is checked for edits and deletions alike.
 */
import { anEmployee, aPayrollEntry } from '@/core/staff/testing/fixtures'
import { getData, storedRow } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { deletePayroll, savePayroll } from './payroll'

const writer = { createdAt: '2024-05-07T09:00:00.000Z', createdBy: 'ali', createdByName: 'علي' }
const drawerOf = 'khaled'
const advance = aPayrollEntry({ id: 'advance', kind: 'advance', amount: 300_000, drawerOf, ...writer })
const salary = aPayrollEntry({ id: 'salary', deducted: 200_000 })

beforeEach(() => openTestBusiness({ employees: [anEmployee()], payroll: [advance] }))

it('keeps an advance back from a salary, whose edit is judged without itself', async () => {
  await continueAs('accountant')
  await savePayroll({ ...salary, projectId: 'villa', bankAccountId: 'main' })
  expect(storedRow('payroll', 'salary')).not.toHaveProperty('bankAccountId')
  // Judged without its own earlier 200,000, the salary may deduct the whole 300,000; counted with
  // it, only 100,000 would be left. The project is not named this time and stays.
  await savePayroll({ ...salary, deducted: 300_000 })
  expect(storedRow('payroll', 'salary')).toMatchObject({ net: 700_000, projectId: 'villa' })
  // Under another id the stored salary does count: 300,000 less 300,000 leaves nothing to deduct.
  await expect(savePayroll({ ...salary, id: 'next' })).rejects.toThrow('لا سلفة متبقية')
})

it('pays nobody who is not on the staff', async () => {
  await expect(savePayroll({ ...salary, employeeId: 'gone' })).rejects.toThrow('هذا الموظف غير موجود.')
})

it('deletes an advance only after the salary that took it back, and puts it back as it was', async () => {
  await savePayroll(salary)
  await expect(deletePayroll('advance')).rejects.toThrow('احذف الراتب أولًا')
  await deletePayroll('salary')
  expect(await deletePayroll('advance')).toEqual(advance)
  // The returned row brings its own creation time and writer, so it comes back equal, and its
  // trail entry goes. Only the salary's remains.
  await savePayroll(advance)
  expect(getData()).toMatchObject({ payroll: [advance], trail: [{ docId: 'salary' }] })
})

it('neither moves nor deletes a row of the closed period', async () => {
  await seed({ settings: { booksClosedThrough: '2024-05-31' } })
  // The new day is open, but the row would leave a closed one.
  await expect(savePayroll({ ...advance, date: '2024-06-01' })).rejects.toThrow('الدفاتر مقفلة')
  await expect(deletePayroll('advance')).rejects.toThrow('الدفاتر مقفلة')
})
