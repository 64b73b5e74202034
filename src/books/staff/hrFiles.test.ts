/*
 * Runs saveHrFile on one employee's file, with a colleague's file beside it to collide with. An
 * accepted change must touch only the fields it names, and each refusal must leave the stored file
 * as it was.
 */
import { anEmployee, anHrFile } from '@/core/staff/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { saveHrFile } from './hrFiles'

/**
 * Its id doubles as the employee's: saveHrFile is called with it, and `stored` finds the file by
 * it.
 */
const file = anHrFile({ contractKind: 'fixed', contractEnd: '2025-01-01', nationalId: '119', pins: ['4'] })
const colleague = anHrFile({ employeeId: 'other', pins: ['12'] })

beforeEach(() => openTestBusiness({ employees: [anEmployee()], hrFiles: [file, colleague] }))

const stored = () => getData().hrFiles?.find(({ id }) => id === file.id)

it('changes what is named, and keeps the rest of the file', async () => {
  // The Arabic ٧ is stored as 7, and 120 passes beside the colleague's 12 because whole numbers
  // are compared.
  await saveHrFile(file.id, { contractKind: 'open', contractEnd: undefined, pins: ['٧', '120'] })
  expect(stored()).toMatchObject({ contractKind: 'open', nationalId: '119', pins: ['7', '120'] })
  expect(stored()).not.toHaveProperty('contractEnd')
})

it.each([
  { why: 'nobody has', id: 'gone', changes: {}, says: 'هذا الموظف غير موجود.' },
  {
    why: 'a colleague has',
    id: file.id,
    changes: { pins: ['7', '١٢'] },
    says: 'رقم البصمة 12 مسجّل لموظف آخر.',
  },
  { why: 'was deleted', id: file.id, changes: { scheduleId: 'gone' }, says: 'جدول الدوام هذا غير موجود.' },
])('refuses what $why', async ({ id, changes, says }) => {
  await expect(saveHrFile(id, changes)).rejects.toThrow(says)
  expect(stored()).toMatchObject(file)
})

it('never takes files that were withheld for no files', async () => {
  await continueAs('cashier')
  await expect(saveHrFile(file.id, { notes: 'ملاحظة' })).rejects.toThrow('لم تكتمل قراءة ملفات الموظفين')
  // Back to a member who can read the files, since the cashier's snapshot could not show whether
  // this one survived.
  await continueAs('accountant')
  expect(stored()).toMatchObject(file)
})
