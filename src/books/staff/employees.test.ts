/*
 * Runs saveEmployee and deleteEmployee against a test business opened anew for each case, then
 * reads the snapshot to see which rows came out. The saving cases follow the national id and the
 * bank details: whether a file is started, rewritten or left alone depends on which keys the input
 * names and on what the open row still holds. The deleting cases turn on the payroll, both when it
 * names the employee and when it has not fully arrived.
 */
import { anEmployee, anHrFile, aPayrollEntry } from '@/core/staff/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { beginFirstLoad } from '@/store/sync/progress'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { deleteEmployee, saveEmployee } from './employees'

/**
 * Names neither private detail, so saving it as it stands never reaches the private file. A case
 * adds the key to bring the file in.
 */
const khaled = { id: 'employee-1', name: 'خالد', salary: 1_000_000 }

/**
 * Two entries for each employee, so `[undefined, undefined]` also proves that there is exactly one
 * row.
 */
const onOpenRow = () => getData().employees?.flatMap((row) => [row.nationalId, row.bankDetails])

beforeEach(() => openTestBusiness())

describe('saveEmployee', () => {
  it.each([
    { fields: { name: ' ' }, says: 'اكتب اسم الموظف.' },
    { fields: { salary: -1 }, says: 'الراتب لا يكون بالسالب.' },
  ])('refuses $fields', async ({ fields, says }) => {
    await expect(saveEmployee({ ...khaled, ...fields })).rejects.toThrow(says)
  })

  it('starts a private file only when there is something private, and keeps that off the row', async () => {
    await continueAs('accountant')
    // Both keys are named, though without a value. They become empty strings, equal to what a
    // missing file gives, so no file is started.
    await saveEmployee({ ...khaled, nationalId: '', bankDetails: undefined })
    expect(getData().hrFiles).toEqual([])
    // The spaces go and the Arabic digits are stored as Latin ones.
    await saveEmployee({ ...khaled, nationalId: ' ١٢٣ ' })
    expect(getData().hrFiles).toMatchObject([{ id: 'employee-1', nationalId: '123' }])
    expect(onOpenRow()).toEqual([undefined, undefined])
  })

  it('writes the file only for a change, and keeps what else it holds', async () => {
    const file = anHrFile({ nationalId: '123', bankDetails: 'حساب 7', pins: ['4'] })
    await seed({ employees: [anEmployee()], hrFiles: [file] })
    await saveEmployee({ ...khaled, nationalId: '123' })
    expect(getData().hrFiles).toEqual([file])
    // Naming the key with undefined clears the number, whereas leaving the key out would keep it.
    // The bank details and the pins are not named, so they stay.
    await saveEmployee({ ...khaled, nationalId: undefined })
    expect(getData().hrFiles).toMatchObject([{ ...file, nationalId: '' }])
  })

  it('moves the details of an old row into the file, the one that is not named too', async () => {
    await seed({ employees: [anEmployee({ nationalId: '123', bankDetails: 'حساب 7' })] })
    // With neither detail named, the save leaves the old row's details where they are.
    await saveEmployee(khaled)
    expect(onOpenRow()).toEqual(['123', 'حساب 7'])
    // One named detail is enough to move both: the new number wins over 123, and the bank details
    // come over from the row.
    await saveEmployee({ ...khaled, nationalId: '456' })
    expect(getData().hrFiles).toMatchObject([{ nationalId: '456', bankDetails: 'حساب 7' }])
    expect(onOpenRow()).toEqual([undefined, undefined])
  })

  it('does not take files that were withheld for no files', async () => {
    await continueAs('cashier')
    await expect(saveEmployee({ ...khaled, nationalId: '1' })).rejects.toThrow(
      'لم تكتمل قراءة ملفات الموظفين',
    )
    // The refusal comes before the batch, so the open row is not written either.
    expect(getData().employees).toEqual([])
  })
})

it('deletes only an employee who was never paid', async () => {
  await seed({ employees: [anEmployee(), anEmployee({ id: 'unpaid' })], payroll: [aPayrollEntry()] })
  await expect(deleteEmployee('employee-1')).rejects.toThrow('أوقفه بدل الحذف')
  await deleteEmployee('unpaid')
  expect(getData()).toMatchObject({ employees: [{ id: 'employee-1' }], trail: [{ docId: 'unpaid' }] })
})

it('deletes nobody by a part of the payroll', async () => {
  await seed({ employees: [anEmployee()] })
  // With the payroll still on its way, finding no entry for him proves nothing.
  beginFirstLoad(['payroll'])
  await expect(deleteEmployee('employee-1')).rejects.toThrow('لم تكتمل قراءة الرواتب')
})
