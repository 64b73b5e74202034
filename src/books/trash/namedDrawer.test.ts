/** A cashier's own record, for which the owner has named the drawer of another: the server takes it back from no cashier. */
import { deleteExpense } from '@/books/expenses/deleteExpense'
import { saveExpense } from '@/books/expenses/saveExpense'
import { deletePayroll, savePayroll } from '@/books/staff/payroll'
import { storedTrash } from '@/books/trash/testing/testTrash'
import { anExpense } from '@/core/money/testing/fixtures'
import { anEmployee } from '@/core/staff/testing/fixtures'
import { capabilitiesOf } from '@/core/team/capabilities'
import { storedRow } from '@/store/state/snapshot'
import { continueAs, continueAsUser, openTestBusiness, takeRefusedWrites } from '@/store/testing/testBusiness'
import { restoreTrash } from './restoreTrash'

/**
 * Both refusals are matched on this fragment alone: the error thrown by the delete and the message
 * that restoreTrash lists.
 */
const PROBLEM = 'من المالك أو المدير'
/**
 * The signed-in cashier and the `can` handed to restoreTrash share these grants, so both describe
 * the same rights.
 */
const grants = { manageExpenses: true, seeCost: true }
const can = { ...capabilitiesOf('cashier'), ...grants }

const expense = anExpense({ id: 'row', method: 'cash' })
/**
 * Has the same id as the expense, so one test body can delete and look up 'row' in either case.
 */
const salary = {
  id: 'row',
  employeeId: anEmployee().id,
  kind: 'salary',
  amount: 9,
  methodId: 'cash',
} as const

// biome-ignore format: a table reads better in rows
const CASES = [
  { name: 'expenses', save: (drawerOf?: string) => saveExpense({ ...expense, drawerOf }), remove: deleteExpense },
  { name: 'payroll', save: (drawerOf?: string) => savePayroll({ ...salary, drawerOf }), remove: deletePayroll },
] as const

// `name` is also the collection that storedRow reads, so it must stay a real collection name.
it.each(CASES)('stays among the $name until the owner deletes it', async ({ name, save, remove }) => {
  await openTestBusiness({ employees: [anEmployee()] })
  const { uid } = await continueAs('cashier', { grants })
  await save()
  await continueAsUser()
  await save('khaled')

  await continueAsUser(uid)
  await expect(remove('row')).rejects.toThrow(PROBLEM)
  // The second save named a drawer but left `createdBy` with the cashier, so the record is still
  // the cashier's own when the delete is refused.
  expect(storedRow(name, 'row')).toMatchObject({ createdBy: uid, drawerOf: 'khaled' })

  await continueAsUser()
  await remove('row')
  const trash = await storedTrash()
  await continueAsUser(uid)
  const { done, refused } = await restoreTrash(trash, can)
  // Comparing both lists at once shows that nothing came back and that each trash item has its own
  // refusal.
  expect([done, refused.map(({ message }) => message)]).toEqual([
    [],
    trash.map(() => expect.stringContaining(PROBLEM)),
  ])
  expect(await takeRefusedWrites()).toEqual([])
})
