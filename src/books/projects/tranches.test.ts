import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { trancheViews } from '@/core/projects/contract/tranches'
import { aProject, aTranche } from '@/core/projects/testing/fixtures'
import { aPartyEntry } from '@/core/sales/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { invoiceTranche, saveTranche, setTrancheCollected } from './tranches'

const project = aProject({ contractValue: 150_000 })
const stored = aTranche({ amount: undefined, pct: 30, dueOn: '2024-01-01' })
const state = () => {
  const { tranches, invoices, payments } = getData()
  return trancheViews(tranches, project, invoices, payments)[0]?.state
}

it('bills a tranche once, from the credit of the client, and again when that sale is deleted', async () => {
  const entries = [aPartyEntry({ amount: -45_000, partyId: project.customerId })]
  await openTestBusiness({ projects: [project], tranches: [stored], entries })
  const [first, second] = await Promise.allSettled([
    invoiceTranche(stored, project),
    invoiceTranche(stored, project),
  ])
  expect(second).toMatchObject({ reason: { message: 'فُوترت هذه الدفعة من قبل.' } })
  expect(getData().invoices).toMatchObject([
    { total: 45_000, paymentType: 'credit', dueDate: isoDay(), projectId: project.id },
  ])
  expect(state()).toBe('collected')

  await deleteInvoice(first.status === 'fulfilled' ? first.value : '')
  expect(state()).toBe('planned')
  await invoiceTranche(stored, project)
  expect(getData().invoices).toHaveLength(1)
})

it('changes what was agreed, and leaves the sale and the day of collection alone', async () => {
  await openTestBusiness({ tranches: [{ ...stored, invoiceId: 'sale', note: 'بعد الصب' }] })
  await setTrancheCollected(stored.id, '2024-02-01')
  await saveTranche({ id: stored.id, projectId: project.id, label: ' الأولى ', amount: 5_000, pct: 10 })
  const changed = storedRow('tranches', stored.id)
  expect(changed).toMatchObject({
    label: 'الأولى',
    amount: 5_000,
    invoiceId: 'sale',
    collectedOn: '2024-02-01',
    note: 'بعد الصب',
  })
  expect(changed).not.toHaveProperty('pct')
  expect(changed).not.toHaveProperty('dueOn')

  await setTrancheCollected(stored.id)
  expect(storedRow('tranches', stored.id)).not.toHaveProperty('collectedOn')
})

it.each([
  { tranche: aTranche({ advance: true }), sentence: 'الدفعة المقدمة لا تُفوتر' },
  { tranche: aTranche({ amount: undefined, pct: 30 }), sentence: 'أو قيمة العقد إن كانت بالنسبة.' },
])('does not bill where $sentence', async ({ tranche, sentence }) => {
  await openTestBusiness({ tranches: [tranche] })
  await expect(invoiceTranche(tranche, aProject({ contractValue: undefined }))).rejects.toThrow(sentence)
  expect(getData().invoices).toEqual([])
})
