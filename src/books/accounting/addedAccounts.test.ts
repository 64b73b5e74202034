import { aManualEntry, aManualLine, aTransfer } from '@/core/money/testing/fixtures'
import { aPayrollEntry } from '@/core/staff/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { beginFirstLoad } from '@/store/sync/progress'
import { continueAs, openTestBusiness, type Seed, seed } from '@/store/testing/testBusiness'
import { deleteBankAccount, deleteCustomAccount, saveBankAccount, saveCustomAccount } from './addedAccounts'

const main = { id: 'main', name: 'الرئيسي', last4: '1234' }

const entryOn = (accountId: string) => aManualEntry({ lines: [aManualLine({ accountId })] })

beforeEach(() => openTestBusiness({ settings: { bankAccounts: [main] } }))

describe('bank accounts', () => {
  it('are added last, edited in place and deleted', async () => {
    const id = await saveBankAccount({ name: ' الفرعي ' })
    await saveBankAccount({ id: 'main', name: 'الجاري', last4: ' ' })
    expect(getData().settings?.bankAccounts).toEqual([
      { id: 'main', name: 'الجاري' },
      { id, name: 'الفرعي' },
    ])
    expect(await deleteBankAccount('main')).toBe(true)
    expect(getData().settings?.bankAccounts).toEqual([{ id, name: 'الفرعي' }])
  })

  it.each<{ by: string; books: Seed }>([
    { by: 'one old salary', books: { payroll: [aPayrollEntry({ bankAccountId: 'main' })] } },
    { by: 'a transfer', books: { transfers: [aTransfer({ to: 'bank:main' })] } },
    { by: 'a manual entry', books: { manualEntries: [entryOn('bank:main')] } },
  ])('stay while they are named by $by', async ({ books }) => {
    await seed(books)
    expect(await deleteBankAccount('main')).toBe(false)
    expect(getData().settings?.bankAccounts).toEqual([main])
  })
})

describe('own accounts', () => {
  const loan = { code: ' 2500 ', name: ' قرض ', kind: 'liability' } as const

  it('are kept by the accountant, and stay while an entry names them', async () => {
    await continueAs('accountant')
    const used = await saveCustomAccount(loan)
    const unused = await saveCustomAccount(loan)
    await seed({ manualEntries: [entryOn(used)] })
    expect([await deleteCustomAccount(used), await deleteCustomAccount(unused)]).toEqual([false, true])
    expect(getData().settings?.customAccounts).toEqual([
      { id: used, code: '2500', name: 'قرض', kind: 'liability' },
    ])
  })

  it('cannot take the id of a fixed account', async () => {
    await expect(saveCustomAccount({ ...loan, id: 'cash' })).rejects.toThrow('لا يمكن استخدام هذا المعرّف')
  })
})

it('deletes no account while a part of what might name it is still to come', async () => {
  beginFirstLoad(['manualEntries'])
  await expect(deleteBankAccount('main')).rejects.toThrow('لم تكتمل قراءة الحركات')
  await expect(deleteCustomAccount('own:loan')).rejects.toThrow('لم تكتمل قراءة القيود')
})
