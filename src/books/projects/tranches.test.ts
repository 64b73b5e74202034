/*
 * Runs the payment plan of a project through saving, billing and collecting, and reads the outcome
 * from the stored rows or from the state that trancheViews derives. Billing is the delicate part:
 * it must happen once per tranche, also under a double press, after a deletion, or while the sales
 * are still loading. Other tests show which fields an edit replaces and which it leaves alone.
 */
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { trashItems } from '@/books/testing/play'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { trancheViews } from '@/core/projects/contract/tranches'
import { aProject, aTranche } from '@/core/projects/testing/fixtures'
import { aCustomer, aPartyEntry } from '@/core/sales/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { getData, storedRow } from '@/store/state/snapshot'
import { beginFirstLoad } from '@/store/sync/progress'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { invoiceTranche, saveTranche, setTrancheAdvance, setTrancheCollected } from './tranches'

const project = aProject({ contractValue: 150_000 })
/**
 * The amount is emptied so that the percentage counts: 30% of 150,000 is 45,000.
 */
const stored = aTranche({ amount: undefined, pct: 30, dueOn: '2024-01-01' })
const state = () => {
  const { tranches, invoices, payments, entries } = getData()
  return trancheViews(tranches, project, invoices, payments, entries)[0]?.state
}

it('bills a tranche once, from the credit of the client, and again when that sale is deleted', async () => {
  // The client has paid 45,000 ahead, exactly the price of the tranche.
  const entries = [aPartyEntry({ amount: -45_000, partyId: project.customerId })]
  const customers = [aCustomer({ id: project.customerId })]
  await openTestBusiness({ customers, projects: [project], tranches: [stored], entries })
  // Both calls start together. allSettled keeps the refusal of the second, where Promise.all would
  // reject and lose the id of the first.
  const [first, second] = await Promise.allSettled([
    invoiceTranche(stored, project),
    invoiceTranche(stored, project),
  ])
  expect(second).toMatchObject({ reason: { message: 'فُوترت هذه الدفعة من قبل.' } })
  // The tranche was due on a day long past, but its sale falls due today.
  expect(getData().invoices).toMatchObject([
    { total: 45_000, paymentType: 'credit', dueDate: isoDay(), projectId: project.id },
  ])
  // No payment was recorded for the sale; the credit of the client covers it.
  expect(state()).toBe('collected')
  const { id, projectId, dueOn } = stored
  // The label may change after billing because the percentage is the same 30. An amount of 50,000
  // would part the plan from its sale of 45,000 and is refused.
  await saveTranche({ id, projectId, label: 'بعد الصب', pct: 30, dueOn })
  await expect(saveTranche({ id, projectId, label: 'بعد الصب', amount: 50_000 })).rejects.toThrow(
    'مبلغ فاتورتها',
  )

  await deleteInvoice(first.status === 'fulfilled' ? first.value : '')
  expect(state()).toBe('planned')
  // The new sale takes the same id as the deleted one, derived from the id of the tranche. That is
  // why the copy in the trash is refused below and cannot stand beside it as a second bill.
  await invoiceTranche(stored, project)
  expect(getData().invoices).toHaveLength(1)
  expect((await restoreTrash(await trashItems())).refused).toMatchObject([
    { message: expect.stringContaining('سُجّل هذا من جديد') },
  ])
})

it('changes what was agreed, and leaves the sale and the day of collection alone', async () => {
  await openTestBusiness({ tranches: [{ ...stored, invoiceId: 'sale', note: 'بعد الصب' }] })
  await setTrancheCollected(stored.id, '2024-02-01')
  await setTrancheAdvance(stored.id, true)
  // Amount and percentage are both given, and the amount wins. The missing due day is cleared,
  // while note and advance, which are not named either, last.
  await saveTranche({ id: stored.id, projectId: project.id, label: ' الأولى ', amount: 5_000, pct: 10 })
  const changed = storedRow('tranches', stored.id)
  expect(changed).toMatchObject({
    label: 'الأولى',
    amount: 5_000,
    invoiceId: 'sale',
    collectedOn: '2024-02-01',
    note: 'بعد الصب',
    advance: true,
  })
  expect(changed).not.toHaveProperty('pct')
  expect(changed).not.toHaveProperty('dueOn')

  // Without a day the collection is undone.
  await setTrancheCollected(stored.id)
  const named = { id: stored.id, projectId: project.id, label: 'الأولى', amount: 5_000 }
  // Here advance and note are named, so false and a blank text remove them, unlike an edit that
  // leaves them out.
  await saveTranche({ ...named, advance: false, note: ' ' })
  for (const field of ['collectedOn', 'advance', 'note']) {
    expect(storedRow('tranches', stored.id)).not.toHaveProperty(field)
  }
})

it('does not take a tranche for unbilled while a new phone still loads the sales', async () => {
  await openTestBusiness({ tranches: [{ ...stored, invoiceId: 'sale' }] })
  // The tranche names a sale that is not in the store yet. Taking that for a deleted sale would
  // bill the client twice.
  beginFirstLoad(['invoices'])
  await expect(invoiceTranche(stored, project)).rejects.toThrow('لم تكتمل قراءة الفواتير')
})

// An advance is refused whatever its price; a percentage without a contract value gives no price
// above 0.
it.each([
  { tranche: aTranche({ advance: true }), sentence: 'الدفعة المقدمة لا تُفوتر' },
  { tranche: aTranche({ amount: undefined, pct: 30 }), sentence: 'أو قيمة العقد إن كانت بالنسبة.' },
])('does not bill where $sentence', async ({ tranche, sentence }) => {
  await openTestBusiness({ tranches: [tranche] })
  await expect(invoiceTranche(tranche, aProject({ contractValue: undefined }))).rejects.toThrow(sentence)
  expect(getData().invoices).toEqual([])
})
