/*
 * Saves, deletes and refiles through the project functions, then looks at the stored rows. Each
 * test opens a business of its own with just the rows that it needs. Much of what is checked is
 * absence: a cleared field must be gone from the row, and a refused save must leave nothing
 * behind.
 */
import { anExpense } from '@/core/money/testing/fixtures'
import { aProject, aSiteIssue, aTranche } from '@/core/projects/testing/fixtures'
import { aCustomer, anInvoice } from '@/core/sales/testing/fixtures'
import { getData, storedRow } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { deleteProject, saveProject, setCostProject } from './projects'

const villa = aProject({ id: 'villa', site: 'تاجوراء', notes: 'دوران', openedAt: '2024-01-01' })

// The edit names a later opening day, which is ignored, leaves out the site, which stays, and
// names the notes as undefined, which clears them.
it('keeps the opening day and what an edit does not name, and clears what it names without a value', async () => {
  await openTestBusiness({ projects: [villa] })
  const { id, customerId, customerName } = villa
  await saveProject({
    id,
    customerId,
    customerName,
    name: 'العمارة',
    openedAt: '2025-01-01',
    notes: undefined,
  })
  expect(storedRow('projects', id)).toMatchObject({
    name: 'العمارة',
    site: 'تاجوراء',
    openedAt: '2024-01-01',
  })
  expect(storedRow('projects', id)).not.toHaveProperty('notes')
})

it('adds a customer who was typed by name together with his project, and nobody twice', async () => {
  await openTestBusiness({ customers: [aCustomer({ id: 'known', name: 'سالم' })] })
  // Takes the fixture's customer out, so that each save brings its own.
  const { customerId, ...typed } = villa
  const save = (name: string, id: string) =>
    saveProject({ ...typed, id, customerId: `new-${id}`, customerName: name }, { newCustomer: true })

  // The fee of 200 percent is refused, and the customer typed with it must not be added either.
  await expect(
    saveProject(
      { ...typed, customerId: 'refused', customerName: 'خالد' },
      { newCustomer: true, fundTerms: { projectId: villa.id, earn: 'pct', feePct: 200 } },
    ),
  ).rejects.toThrow()
  expect(getData().customers).toHaveLength(1)
  // The first two are one form sent twice. The third types the name of a customer who is already
  // there, so his project goes to `known` and `new-b` is never added.
  await Promise.all([save('خالد', 'a'), save('خالد', 'a'), save('سالم', 'b')])
  expect(getData().customers).toMatchObject([{ id: 'known' }, { id: 'new-a', name: 'خالد' }])
  expect(getData().projects).toMatchObject([{ customerId: 'new-a' }, { customerId: 'known' }])
})

it('unlinks more documents than one batch takes, and deletes only the tranches with the project', async () => {
  const projectId = villa.id
  // The count of 520 is what forces the unlinking into more than one batch.
  await openTestBusiness({
    projects: [villa],
    invoices: Array.from({ length: 520 }, (_, serial) => anInvoice({ id: `sale-${serial}`, projectId })),
    expenses: [anExpense({ id: 'own', projectId }), anExpense({ id: 'other', projectId: 'school' })],
    tranches: [aTranche({ projectId })],
    siteIssues: [aSiteIssue({ projectId })],
  })
  await continueAs('cashier')
  await deleteProject(projectId)
  // Waits until the writes have been answered, so that the checks below see the final state.
  await writesAnswered()

  // The site issue goes on naming the deleted project; it is neither deleted nor unlinked.
  expect(getData()).toMatchObject({ projects: [], tranches: [], siteIssues: [{ projectId }] })
  // Asks whether the field is there at all, since one that is present but undefined would not
  // count as unlinked.
  expect(getData().invoices?.filter((invoice) => !('projectId' in invoice))).toHaveLength(520)
  expect(['own', 'other'].map((id) => storedRow('expenses', id)?.projectId)).toEqual([undefined, 'school'])
})

it('files a cost under another project, or under none', async () => {
  await openTestBusiness({ expenses: [anExpense({ id: 'cement', projectId: 'villa' })] })
  await setCostProject('expenses', 'cement', 'school')
  expect(storedRow('expenses', 'cement')?.projectId).toBe('school')
  // Without a project the field is removed from the cost, not stored empty.
  await setCostProject('expenses', 'cement')
  expect(storedRow('expenses', 'cement')).not.toHaveProperty('projectId')
})
