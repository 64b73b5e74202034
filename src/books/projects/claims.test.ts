/*
 * Saves claims on a project and follows their two deductions: the retention, a negative line on
 * the sale with a hold beside it, and the recovery, which pays part of the claim out of the
 * advance. Most cases start from the books laid down before each of them, then return, void, edit
 * or delete the sale and read again what is still held. The figures come from the stored rows, so
 * they show whether sale, holds and payments still fit together.
 */
import { payCustomerAccount } from '@/books/sales/collect'
import { duplicateInvoice } from '@/books/sales/copyInvoice'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import type { InvoiceInput } from '@/books/sales/invoiceRecord'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { voidSale } from '@/books/sales/voidSale'
import { expectBooksToAgree } from '@/core/accounting/testing/laws'
import { accountBalanceOf, invoiceRemainingFor } from '@/core/parties/remaining'
import { heldFor } from '@/core/projects/contract/holds'
import { projectFigures, projectInputsOf } from '@/core/projects/projectFigures'
import { aHold, aProject } from '@/core/projects/testing/fixtures'
import { aCustomer, anInvoice, anInvoiceLine, aPartyEntry } from '@/core/sales/testing/fixtures'
import { getData, storedRow } from '@/store/state/snapshot'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { recordAdvance } from './advances'
import { claimPreview, saveClaim } from './claims'

/**
 * Shared by the cases: 5% is held back, and 10% goes towards the advance.
 */
const terms = { project: aProject(), retentionPct: 5, recoveryPct: 10 }

const aForm = (fields: Partial<InvoiceInput> = {}) =>
  anInvoiceInput({ items: [anInvoiceLine({ unitPrice: 200_000 })], ...fields })

// Two credits of the same kind, but only the 15,000 are named by a hold. The 50,000 must never be
// drawn on by a claim.
beforeEach(() =>
  openTestBusiness({
    projects: [terms.project],
    entries: [aPartyEntry({ id: 'advance', amount: -15_000 }), aPartyEntry({ id: 'other', amount: -50_000 })],
    projectHolds: [aHold({ kind: 'advance', entryId: 'advance', amount: 15_000 })],
  }),
)

it('holds the retention back and recovers what is left of the advance, and no other credit', async () => {
  await continueAs('accountant')
  // 5% of 200,000 is 10,000, which leaves 190,000. The recovery at 10% would be more than the
  // 15,000 that are left, so it stops there, and 175,000 remain to be paid.
  expect(claimPreview(aForm(), terms)).toMatchObject({ recovery: 15_000, cap: 'advance', dueNow: 175_000 })
  const id = await saveClaim(aForm(), terms)

  expect(storedRow('invoices', id)).toMatchObject({
    total: 190_000,
    projectId: terms.project.id,
    items: [{}, { name: 'يخصم: مبلغ محجوز حتى التسليم 5%', unitPrice: -10_000, hold: 'retention' }],
  })
  expect(invoiceRemainingFor(getData(), id)).toBe(175_000)
  expect(storedRow('projectHolds', `retention_${id}`)).toMatchObject({ amount: 10_000, invoiceId: id })
  // The recovery is tied by its batch to the payment that it made on the claim.
  expect(storedRow('projectHolds', `recovery_${id}`)).toMatchObject({
    amount: 15_000,
    batchId: getData().payments?.[0]?.batchId,
  })
})

it('leaves the rest of the advance to the next claim, though the client pays all that his account owes', async () => {
  const { project } = terms
  await openTestBusiness({ customers: [aCustomer({ id: project.customerId })], projects: [project] })
  await recordAdvance({ project, amount: 20_000, method: 'cash' })
  const claim = () =>
    saveClaim(aForm({ items: [anInvoiceLine({ unitPrice: 50_000 })] }), { project, recoveryPct: 20 })
  const first = await claim()
  // After the first claim the account owes 50,000 - 20,000 = 30,000, and that is what he pays. The
  // claim itself had 40,000 open after its recovery of 10,000, so 10,000 stay open on it.
  await payCustomerAccount(project.customerId, accountBalanceOf(getData(), project.customerId))
  // The second claim still finds 10,000 of the advance, and 50,000 - 10,000 leaves 40,000.
  const claims = [first, await claim()]
  expect(claims.map((id) => invoiceRemainingFor(getData(), id))).toEqual([10_000, 40_000])
  // Collected are the advance of 20,000 and the payment of 30,000.
  expect(projectFigures(project, projectInputsOf(getData(), project.id))).toMatchObject({
    collected: 50_000,
    owed: 50_000,
    advanceLeft: 0,
  })
})

it('fixes a percent discount before the retention is deducted', async () => {
  // 10% of 200,000 becomes a fixed 20,000. The retention is then 5% of the remaining 180,000, so
  // the total is 180,000 - 9,000.
  const id = await saveClaim(aForm({ discount: { mode: 'percent', value: 10 } }), terms)
  expect(storedRow('invoices', id)).toMatchObject({
    discount: { mode: 'amount', value: 20_000 },
    total: 171_000,
  })
})

it('gives the retention back with the work, and all of it with the last of the work', async () => {
  const id = await saveClaim(aForm(), terms)
  const held = () => heldFor({ projectId: terms.project.id }, getData().invoices, getData().projectHolds).held
  const third = { allocations: [{ invoiceId: id, lineIndex: 0, qty: 0.333 }] }
  const returnId = await createCustomerReturn(anInvoice(), third)
  // A third of the work gives back 0.333 of the 10,000, which is 3,330.
  expect(held()).toBe(6_670)
  // Voiding takes back the rest of the work, and the rest of the retention with it.
  await voidSale(id, 'خطأ')
  expect(held()).toBe(0)
  expectBooksToAgree(getData(), getData().settings)

  // Undoing the earlier return brings back only its own share of the retention.
  await deleteInvoice(returnId ?? '')
  expect(held()).toBe(3_330)
})

it('holds nothing back once the line is removed, and is not copied', async () => {
  const id = await saveClaim(aForm(), terms)
  await expect(duplicateInvoice(id)).rejects.toThrow('المستخلص لا يُنسخ')
  const claim = storedRow('invoices', id)
  // Saved as an ordinary edit without the retention line. The hold is kept, but at 0.
  if (claim) await saveInvoice({ ...claim, items: claim.items.filter(({ hold }) => !hold) })
  expect(storedRow('projectHolds', `retention_${id}`)?.amount).toBe(0)
})

it('writes no hold for a claim that holds nothing back and is paid at once', async () => {
  // Paid in full from the start, the claim leaves nothing for the advance to cover, so no recovery
  // is written either. The one hold is that of the seeded advance.
  await saveClaim(aForm({ initialPaid: 200_000 }), { ...terms, retentionPct: 0 })
  expect(getData()).toMatchObject({ projectHolds: [{ kind: 'advance' }], payments: [{ amount: 200_000 }] })
})

it('gives up half of the retention when half of the work is taken back, and holds it again after an undo', async () => {
  const id = await saveClaim(aForm(), terms)
  const claim = storedRow('invoices', id)
  const held = () => heldFor({ projectId: terms.project.id }, getData().invoices, getData().projectHolds).held
  if (!claim) throw new Error('The claim was not saved.')

  const half = [{ invoiceId: id, lineIndex: 0, qty: 0.5 }]
  const returnId = await createCustomerReturn(claim, { allocations: half })
  // Half of the total after retention, 190,000 / 2, because the return takes its share of the
  // deducted line too.
  expect(storedRow('invoices', returnId ?? '')).toMatchObject({ total: 95_000, projectId: terms.project.id })
  expect(held()).toBe(5_000)

  // Deleting the return undoes it, and the full 10,000 are held again.
  await deleteInvoice(returnId ?? '')
  expect(held()).toBe(10_000)
})

it.each([
  [{ id: 'claim' }, 'المستخلص يُكتب مرة واحدة. عدّل الفاتورة نفسها إن لزم.'],
  [{ taxRate: 5 }, 'لا يمكن كتابة المستخلص مع الضريبة حاليًا. أوقف الضريبة على هذه الفاتورة.'],
])('refuses a form with %j', async (fields, sentence) => {
  await expect(saveClaim(aForm(fields), terms)).rejects.toThrow(sentence)
  // The one hold is the seeded advance, so the refused claim has written none.
  expect(getData().projectHolds).toHaveLength(1)
})
