/*
 * Plays the whole life of a subcontract against a test business: signing, paying an advance,
 * claiming work, releasing retention, deleting and restoring. The helpers sign, payAdvance and
 * claim write through the real operations, and standing reads the same money back from the
 * contract, the supplier's account, the project's costs and the journal. Since the contract and
 * the advance have fixed ids, a later step can find or repeat them. The order of steps within a
 * test matters, because the figures build on one another.
 */
import { deleteExpense } from '@/books/expenses/deleteExpense'
import { saveExpense } from '@/books/expenses/saveExpense'
import { deleteSupplier } from '@/books/parties/suppliers'
import { trashItems } from '@/books/testing/play'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { expectBooksToAgree } from '@/core/accounting/testing/laws'
import { supplierBalancesOf } from '@/core/parties/balances'
import { projectFigures, projectInputsOf } from '@/core/projects/projectFigures'
import type { Subcontract } from '@/core/projects/subcontracts/subcontracts'
import { aProject } from '@/core/projects/testing/fixtures'
import { aSupplier } from '@/core/sales/testing/fixtures'
import { getData, storedRow } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { deleteSubClaim, removeSubClaimRow, type SubClaimInput, saveSubClaim } from './subClaims'
import { deleteSubcontract, type SubcontractInput, saveSubcontract } from './subcontracts'
import { figuresNow } from './subHolds'
import { paySubAdvance, releaseSubRetention } from './subPayments'

const project = aProject()
const supplier = aSupplier()

/**
 * With its fixed id a second call edits the same contract instead of signing another. The spaces
 * around the scope are there to be trimmed on saving.
 */
const sign = (fields: Partial<SubcontractInput> = {}) =>
  saveSubcontract({
    id: 'contract',
    projectId: project.id,
    supplierId: supplier.id,
    scope: ' الكهرباء ',
    value: 1_000_000,
    retentionPct: 5,
    advance: { pct: 10 },
    ...fields,
  })

/**
 * The id is enough, because the operations read the stored contract anew before they write.
 */
const contract = { id: 'contract' }

/**
 * The id becomes that of the expense as well, which is why tests look up and delete the expense
 * 'advance'.
 */
const payAdvance = () => paySubAdvance(contract, { id: 'advance', amount: 100_000, method: 'cash' })

const claim = (fields: Partial<SubClaimInput> = {}) =>
  saveSubClaim(contract, { gross: 200_000, retentionPct: 5, date: '2024-05-07', ...fields })

/**
 * Throws instead of giving undefined, so that a contract missing by mistake stops the test at
 * once.
 */
function signed(): Subcontract {
  const subcontract = storedRow('subcontracts', 'contract')
  if (!subcontract) throw new Error('No contract was signed.')
  return subcontract
}

/** The same money in the contract, on the supplier's account, among the project's costs and in the journal. */
function standing() {
  const books = getData()
  // Runs on each reading, so a test that compares figures also proves that the journal still
  // agrees at that moment.
  expectBooksToAgree(books, books.settings)
  const { claimed, held, advanceLeft, owed } = figuresNow(signed())
  return {
    ...{ claimed, held, advanceLeft, owed },
    onAccount: supplierBalancesOf(books.entries, books.expenses, books.purchases).get(supplier.id) ?? 0,
    cost: projectFigures(project, projectInputsOf(books, project.id)).subcontract,
  }
}

// Gives its promise back, so that Jest waits for the fresh business before a test begins.
beforeEach(() => openTestBusiness({ projects: [project], suppliers: [supplier] }))

it('bills a claim less its retention, which becomes due with the release and is no second cost', async () => {
  await continueAs('accountant')
  await sign()
  await payAdvance()
  const id = await claim({ ref: ' 7 ' })
  // Of 200,000 claimed, 5% or 10,000 is held, and 10% or 20,000 is taken back from the advance,
  // which leaves 80,000 of it. He is owed 200,000 - 10,000 - 100,000 already paid = 90,000.
  const claimed = { claimed: 200_000, cost: 200_000, held: 10_000, advanceLeft: 80_000 }
  expect(standing()).toEqual({ ...claimed, owed: 90_000, onAccount: 90_000 })
  // The bill is 200,000 - 10,000 = 190,000. The advance is not taken off it, because its expense
  // already stands on his account and would count twice.
  expect(storedRow('entries', storedRow('subClaims', id)?.entryId ?? '')).toMatchObject({
    amount: 190_000,
    categoryId: 'x-subc',
    note: 'مستخلص مقاول فرعي رقم 7 · فيلا السراج',
  })

  // One more than is held is refused; the exact 10,000 below passes, since the comparison is
  // strict.
  await expect(releaseSubRetention(contract, { amount: 10_001 })).rejects.toThrow(
    'المبلغ أكبر من المحجوز لهذا المقاول.',
  )
  await releaseSubRetention(contract, { amount: 10_000 })
  // The release adds a bill of 10,000 to his account, yet the cost stays at 200,000: the claim had
  // already counted its full gross value.
  expect(standing()).toEqual({ ...claimed, held: 0, owed: 100_000, onAccount: 100_000 })
})

it('takes back no more of the advance than was paid after a correction of its expense', async () => {
  await sign()
  await payAdvance()
  const paid = storedRow('expenses', 'advance')
  if (!paid) throw new Error('No advance was paid.')
  // The correction goes through the ordinary saving of expenses, and the contract has to follow
  // it.
  await saveExpense({ ...paid, amount: 10_000 })
  await claim()
  expect(standing()).toMatchObject({ advanceLeft: 0, owed: 180_000, onAccount: 180_000 })
  // The agreed 10% of 200,000 would be 20,000, but no more than the 10,000 really paid can be
  // recovered. He is owed 190,000 - 10,000 = 180,000.
  expect(getData().subClaims).toMatchObject([{ recovery: 10_000 }])

  // Without its supplier the expense is no payment to him any more, so the full 190,000 of the
  // bill is owed again.
  await saveExpense({ ...paid, supplierId: undefined })
  expect(standing()).toMatchObject({ advanceLeft: 0, owed: 190_000, onAccount: 190_000 })
})

it('forgets a claim with its bill, and has it back whole from the trash', async () => {
  await sign()
  await payAdvance()
  const id = await claim()
  const before = standing()

  await deleteSubClaim(id)
  // The advance stays paid, so his account shows 100,000 in the business's favour, while owed on
  // the contract is 0 and not negative.
  expect(standing()).toEqual({
    ...{ claimed: 0, cost: 0, held: 0, advanceLeft: 100_000 },
    ...{ owed: 0, onAccount: -100_000 },
  })
  await restoreTrash(await trashItems())
  expect(standing()).toEqual(before)

  // Removing the row for good does nothing while the claim stands with its bill, as it does after
  // the restore.
  await removeSubClaimRow(id)
  expect(standing()).toEqual(before)
})

it('keeps the accounts whole when the bill of a claim returns that was removed for good', async () => {
  await sign()
  const id = await claim()
  await deleteSubClaim(id)
  // Now the bill is in the trash, so the claim and its hold really go.
  await removeSubClaimRow(id)
  expect(getData()).toMatchObject({ subClaims: [], projectHolds: [] })
  await restoreTrash(await trashItems())
  // The bill comes back alone. Its 190,000 is on the account again as an ordinary debt, though the
  // contract knows of no claim, and the books must still agree.
  expect(standing()).toMatchObject({ claimed: 0, held: 0, onAccount: 190_000 })
})

it('deletes a contract only when nothing hangs on it, and his record only after that', async () => {
  await sign()
  const id = await claim()
  await payAdvance()
  // The beginning of the refusal is enough, as toThrow looks for a part of the message.
  const sentence = 'على هذا العقد مستخلصات أو دفعات.'
  await expect(deleteSubcontract('contract')).rejects.toThrow(sentence)
  await deleteSubClaim(id)
  // The claim is gone, but the advance alone still holds the contract.
  await expect(deleteSubcontract('contract')).rejects.toThrow(sentence)
  await deleteExpense('advance')
  // The contract is free of money by now, yet it still names the supplier, so it has to go before
  // him.
  await expect(deleteSupplier(supplier.id)).rejects.toThrow('لهذا المورّد عقد مقاول فرعي على مشروع.')
  await deleteSubcontract('contract')
  await deleteSupplier(supplier.id)
  expect(getData()).toMatchObject({ subcontracts: [], suppliers: [] })
})

it('writes once what a form saves twice', async () => {
  // Both saves start before either has ended, like two quick presses on one form.
  const twice = (save: () => Promise<unknown>) => Promise.all([save(), save()])
  await twice(() => sign())
  await twice(payAdvance)
  await twice(() => claim({ id: 'claim' }))
  const before = standing()
  await twice(() => releaseSubRetention(contract, { id: 'release', amount: 1_000 }))
  // One release of 1,000 moves held from 10,000 to 9,000 and owed from 90,000 to 91,000; a second
  // one would show as 8,000 and 92,000.
  expect(standing()).toEqual({ ...before, held: 9_000, owed: 91_000, onAccount: 91_000 })
  // toMatchObject compares the length of arrays, so a single empty object stands for exactly one
  // row.
  expect(getData()).toMatchObject({ subcontracts: [{}], subClaims: [{}], expenses: [{}] })
})

it('adds a new subcontractor together with his contract, and neither where one is refused', async () => {
  const typed = { supplierId: 'new', newSupplier: { name: 'الأمين', trade: 'سباكة' } }
  await expect(sign({ ...typed, value: 0 })).rejects.toThrow('اكتب قيمة عقد المقاول.')
  await expect(sign({ ...typed, newSupplier: { name: ' ' } })).rejects.toThrow('اكتب اسم المقاول.')
  // Supplier and contract are written in one batch after the checks, so a refusal leaves neither
  // behind.
  expect(getData()).toMatchObject({ subcontracts: [], suppliers: [{ id: supplier.id }] })

  await sign(typed)
  expect(signed()).toMatchObject({ supplierId: 'new', supplierName: 'الأمين' })
  expect(storedRow('suppliers', 'new')).toMatchObject({ ...typed.newSupplier, subcontractor: true })

  // The form offers the id 'newer', but the name is already known: the contract goes to the
  // supplier 'new', and the empty trade does not wipe out his stored one.
  await sign({ id: 'second', supplierId: 'newer', newSupplier: { name: 'الأمين', trade: '' } })
  expect(storedRow('subcontracts', 'second')?.supplierId).toBe('new')
  expect(storedRow('suppliers', 'new')?.trade).toBe('سباكة')
})

it('keeps of an edited contract its day and status, and of its terms only those above 0', async () => {
  await sign({ status: 'done', advance: { amount: 5_000, pct: 10 }, note: 'أول عقد' })
  const { createdAt, advance } = signed()
  // Where both an amount and a percentage are given, the amount wins and the percentage is not
  // stored.
  expect(advance).toEqual({ amount: 5_000 })
  expect(storedRow('suppliers', supplier.id)?.subcontractor).toBe(true)

  // This edit names neither status nor note. The status falls back to the stored one, while the
  // note is dropped.
  await sign({ retentionPct: 0, advance: { amount: 0, pct: 0 } })
  expect(signed()).toMatchObject({ scope: 'الكهرباء', status: 'done', createdAt })
  for (const field of ['retentionPct', 'advance', 'note']) expect(signed()).not.toHaveProperty(field)
})

it.each([
  [{ gross: 0 }, 'اكتب قيمة الأعمال في المستخلص.'],
  [{ retentionPct: 100 }, 'لا يمكن أن يكون المستخلص كله مبلغًا محجوزًا.'],
  [{ date: '2023-12-31' }, '2023'],
])('refuses a claim of %j', async (fields, sentence) => {
  // The closing day itself belongs to the closed period, so a claim dated on it is refused with a
  // message that names the year.
  await seed({ settings: { booksClosedThrough: '2023-12-31' } })
  await sign()
  await expect(claim(fields)).rejects.toThrow(sentence)
  expect(getData()).toMatchObject({ subClaims: [], entries: [], projectHolds: [] })
})

// No contract was ever signed here, which looks the same to the payment as one deleted meanwhile:
// the stored row is not found, and nothing is written.
it('charges nothing to a contract that was deleted meanwhile', async () => {
  await expect(payAdvance()).rejects.toThrow('هذا العقد غير موجود.')
  expect(getData().expenses).toEqual([])
})
