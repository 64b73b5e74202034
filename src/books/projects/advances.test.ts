/*
 * Follows an advance from the moment it is taken in: a credit on the client's account, a hold that
 * ties it to the project, and the mark on a payment of the plan. The cases read these back through
 * the same figures that the code uses, and then delete, restore or claim against them. Lists are
 * put into their first load by hand, to show which operations refuse to work on half-read books.
 */
import { deleteEntry, restoreEntry } from '@/books/parties/deleteEntry'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { expectBooksToAgree } from '@/core/accounting/testing/laws'
import { advanceFigures } from '@/core/projects/contract/advances'
import { orphanHolds } from '@/core/projects/contract/holds'
import { aProject, aTranche } from '@/core/projects/testing/fixtures'
import { aCustomer, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { getData, storedRow } from '@/store/state/snapshot'
import { beginFirstLoad, finishFirstLoad } from '@/store/sync/progress'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { useInvoice, useUnpaidInvoices } from '@/store/views/invoices'
import { useUncollected } from '@/store/views/takings'
import { recordAdvance } from './advances'
import { saveClaim } from './claims'
import { removeHold } from './holds'
import { deleteProject } from './projects'

const project = aProject()
const tranche = aTranche({ advance: true })
const received = { project, amount: 20_000, method: 'bank', bankAccountId: 'jumhouria', date: '2024-05-07' }

/**
 * Read afresh at each call, since every write changes the books.
 */
const figures = () => {
  const { projectHolds: holds, ...books } = getData()
  return advanceFigures(project, undefined, { ...books, holds })
}
/**
 * Holds of this project whose credit or sale is no longer in the books.
 */
const orphans = () => {
  const { projectHolds, invoices, entries } = getData()
  return orphanHolds(projectHolds, invoices, entries, project.id)
}

it('takes the money in once, and marks the payment of the plan as received', async () => {
  await openTestBusiness({ projects: [project], tranches: [tranche] })
  const input = { ...received, trancheId: tranche.id, entryId: 'from-the-form' }
  // Both calls carry the same entry id and take turns, so the second finds the entry stored and
  // only gives back its id.
  await Promise.all([recordAdvance(input), recordAdvance(input)])

  // The credit is stored below 0, because it lowers what the client owes.
  expect(getData().entries).toMatchObject([{ amount: -20_000, method: 'bank', bankAccountId: 'jumhouria' }])
  expect(figures()).toMatchObject({ received: 20_000, left: 20_000, usedElsewhere: 0 })
  expect(storedRow('tranches', tranche.id)?.collectedOn).toBe('2024-05-07')
  expectBooksToAgree(getData(), getData().settings)
})

it('leaves the payment of the plan open until all of it is there', async () => {
  // The first 20,000 stay below the planned 30,000. The next 10,000 are added to what was received
  // before, and 20,000 + 10,000 reaches it.
  await openTestBusiness({ projects: [project], tranches: [{ ...tranche, amount: 30_000, pct: undefined }] })
  await recordAdvance({ ...received, trancheId: tranche.id })
  expect(storedRow('tranches', tranche.id)?.collectedOn).toBeUndefined()
  await recordAdvance({ ...received, amount: 10_000, trancheId: tranche.id })
  expect(storedRow('tranches', tranche.id)?.collectedOn).toBe('2024-05-07')
})

it('waits for what he has paid before, where a payment of the plan hangs on it', async () => {
  await openTestBusiness({ projects: [project], tranches: [tranche] })
  // Without the holds, earlier advances would be missing from the sum, and the payment could
  // wrongly stay open.
  beginFirstLoad(['projectHolds'])
  await expect(recordAdvance({ ...received, trancheId: tranche.id })).rejects.toThrow('لم تكتمل قراءة')
  expect(getData().entries).toEqual([])
  // Ends the loading state, so that it does not reach into the next case.
  finishFirstLoad()
})

it('counts for nothing while its credit is deleted, and may then be removed', async () => {
  await openTestBusiness({ projects: [project] })
  const id = await recordAdvance(received)
  // The hold stays behind when its credit goes. It then adds nothing to the advance, and shows up
  // as an orphan.
  const credit = await deleteEntry(id)
  expect(figures().received).toBe(0)
  expect(orphans()).toMatchObject([{ id: `advance_${id}` }])

  if (credit) await restoreEntry(credit)
  // With the credit back in place, the removal leaves the hold alone, and the 20,000 still count.
  await removeHold(`advance_${id}`)
  expect(figures().received).toBe(20_000)
  await deleteEntry(id)
  // While entries are being read, a credit that is not there may simply not have arrived, so the
  // hold must not be removed yet.
  beginFirstLoad(['entries'])
  await expect(removeHold(`advance_${id}`)).rejects.toThrow('لم تكتمل قراءة')
  finishFirstLoad()
  await removeHold(`advance_${id}`)
  expect(orphans()).toEqual([])
})

it('refuses no amount at all, and whatever falls into the closed period', async () => {
  // The books are closed up to and including 31 May, so 7 May is refused and 1 June is the first
  // day that passes.
  await openTestBusiness({ projects: [project], settings: { booksClosedThrough: '2024-05-31' } })
  await expect(recordAdvance({ ...received, amount: 0 })).rejects.toThrow('اكتب مبلغ الدفعة المقدمة.')
  await expect(recordAdvance(received)).rejects.toThrow()
  // Neither the credit nor its hold may be left behind by a refusal.
  expect(getData()).toMatchObject({ entries: [], projectHolds: [] })

  const id = await recordAdvance({ ...received, date: '2024-06-01' })
  expect(storedRow('projectHolds', `advance_${id}`)?.date).toBe('2024-06-01')
})

it('leaves a claim late while the advance waits for the next ones', async () => {
  await openTestBusiness({ projects: [project], customers: [aCustomer({ id: project.customerId })] })
  await recordAdvance({ ...received, amount: 30_000 })
  const [dueDate, items] = ['2024-06-07', [anInvoiceLine({ unitPrice: 20_000 })]]
  // 30% of 20,000 takes 6,000 from the advance and leaves 14,000 due. The other 24,000 of the
  // advance would cover that, but they are kept for later claims and so do not make this one any
  // less late.
  const claim = await saveClaim(anInvoiceInput({ items, dueDate }), { project, recoveryPct: 30 })
  expect(useInvoice.read(claim)?.invoice).toMatchObject({ due: 14_000, uncovered: 14_000, overdue: true })
  expect(useUnpaidInvoices.read('2024-06-10')).toMatchObject([{ invoice: { id: claim } }])
  expect(useUncollected.read(undefined, undefined)).toBe(14_000)
})

it('covers his other debts once the project is deleted', async () => {
  await openTestBusiness({ projects: [project], customers: [aCustomer({ id: project.customerId })] })
  const items = [anInvoiceLine({ unitPrice: 20_000 })]
  // An ordinary sale, outside the project. The 30,000 are more than its 20,000, yet they do not
  // cover it as long as they are tied to the project.
  const sale = await saveInvoice(anInvoiceInput({ items, dueDate: '2024-06-07' }))
  await recordAdvance({ ...received, amount: 30_000 })
  const isLate = () => useInvoice.read(sale)?.invoice.overdue
  expect(isLate()).toBe(true)

  // The project cannot be deleted before the entries are read, since its credits are among them.
  beginFirstLoad(['entries'])
  await expect(deleteProject(project.id)).rejects.toThrow('لم تكتمل قراءة')
  finishFirstLoad()
  await deleteProject(project.id)
  expect(isLate()).toBe(false)
})
