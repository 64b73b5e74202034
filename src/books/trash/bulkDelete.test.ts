/*
 * Runs bulk deletions on a test business and compares the books, the trash and the audit trail
 * afterwards with what they should hold. Targets are chosen from the current books, runBulkDelete
 * takes them one document after another, and restoreTrash brings back what went into the trash.
 * One test holds the run against planDeletionWrites, so the two have to change together. The
 * others cover what may cut a run short or leave a document out: a stop, a target that doesn't
 * exist, a refusal, and a member being viewed.
 */
import { payCustomerAccount } from '@/books/sales/collect'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { storedTrash } from '@/books/trash/testing/testTrash'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { type Books, COLLECTIONS } from '@/core/books'
import { anExpense } from '@/core/money/testing/fixtures'
import {
  aClosing,
  aCustomer,
  anInvoice,
  anInvoiceLine,
  aPartyEntry,
  aPayment,
} from '@/core/sales/testing/fixtures'
import { movesGoods } from '@/core/stock/stockMove'
import { aProduct } from '@/core/stock/testing/fixtures'
import { capabilitiesOf } from '@/core/team/capabilities'
import { aMembership } from '@/core/team/testing/fixtures'
import { aLease } from '@/core/trade/testing/fixtures'
import { customerHistoryTargets, targetsByFilter } from '@/core/trash/choosingTargets'
import { planDeletionWrites } from '@/core/trash/deletionPlan'
import { targetsFor } from '@/core/trash/testing/fixtures'
import { isoDay, isoTime } from '@/core/values/days'
import { getData, storedRow } from '@/store/state/snapshot'
import { auditEvents, continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { startViewAs } from '@/store/writes/viewAs'
import { previewBulkDelete, runBulkDelete } from './bulkDelete'
import { restoreTrash } from './restoreTrash'

const invoices = [1, 2, 3, 4, 5].map((serial) => anInvoice({ id: `invoice-${serial}`, number: `${serial}` }))

const allInvoices = targetsFor(...invoices.map(({ id }) => id))

/** A customer who has been through everything: credit spent, goods taken, a receipt, a closing; and an expense. */
async function openBusyBusiness(): Promise<void> {
  await openTestBusiness({
    catalog: [aProduct({ id: 'sugar', trackStock: true, stock: 10 })],
    customers: [aCustomer()],
    entries: [aPartyEntry({ amount: -3_000, method: 'cash', receiptNumber: 1 })],
    expenses: [anExpense({ id: 'expense-1', payoutNumber: 1 })],
    invoices: [anInvoice({ number: 'قديمة' })],
    payments: [aPayment()],
    closings: [aClosing({ invoiceIds: ['invoice-1'], totalSales: 10_000 })],
  })
  // Saved through the real writer rather than seeded, so that the deletion has a genuine stock
  // movement of 2 to undo.
  await saveInvoice({
    type: 'sale',
    date: '2024-05-08',
    customerId: 'customer-1',
    customerName: 'سالم',
    items: [anInvoiceLine({ productId: 'sugar', qty: 2 })],
    paymentType: 'credit',
    initialPaid: 5_000,
  })
  await payCustomerAccount('customer-1', 20_000)
}

/**
 * Reads the books when it is called, so it belongs after openBusyBusiness and before the deletion.
 */
const everything = () => [
  ...customerHistoryTargets(getData(), 'customer-1', true),
  ...targetsFor('expense-1'),
]

/**
 * Stock moves that carry no goods are left out, so one that stays behind or differs after a
 * deletion doesn't count as a difference.
 */
const goodsMoved = ({ stockMoves }: Books) => stockMoves?.filter(movesGoods)

/** A restore is a write, and is stamped as one. */
function withoutStamps(books: Books) {
  // Matches fields such as updatedAt and createdByName, but not createdAt, which a restore has to
  // bring back unchanged. The trip through JSON also drops undefined fields, so that an absent
  // field equals an undefined one.
  const isStamp = (field: string) => /^(updated|createdBy)/.test(field)
  const lists = COLLECTIONS.map((name) => (name === 'stockMoves' ? goodsMoved(books) : books[name]))
  return JSON.parse(JSON.stringify(lists, (field, value) => (isStamp(field) ? undefined : value)))
}

const idsIn = (books: Books) => COLLECTIONS.flatMap((name) => books[name]?.map(({ id }) => id) ?? [])

it.each(['owner', 'manager'] as const)(
  'gives the %s the same books back after deleting and restoring',
  async (role) => {
    await openBusyBusiness()
    if (role !== 'owner') await continueAs(role)
    // Taken before anything is deleted, as the restored books are measured against it.
    const before = getData()

    expect(await runBulkDelete(everything(), { can: capabilitiesOf(role) })).toMatchObject({
      skipped: [],
      failed: [],
    })
    expect(getData()).toMatchObject({
      customers: [],
      invoices: [],
      payments: [],
      entries: [],
      expenses: [],
    })
    expect(goodsMoved(getData())).toEqual([])
    // Back at the 10 it was seeded with: the deleted sale returns its 2.
    expect(storedRow('catalog', 'sugar')?.stock).toBe(10)

    expect((await restoreTrash(await storedTrash(), capabilitiesOf(role))).refused).toEqual([])
    expect(withoutStamps(getData())).toEqual(withoutStamps(before))
    // Only the lines are compared, so accounts and amounts must match while the rest of a journal
    // entry may differ.
    expect(journalOfLedger(getData()).map(({ lines }) => lines)).toEqual(
      journalOfLedger(before).map(({ lines }) => lines),
    )
    // A restored document leaves the trash, so that it can't be brought back twice.
    expect(await storedTrash()).toEqual([])
  },
)

it('writes what the plan of the same deletion says', async () => {
  await openBusyBusiness()
  const before = getData()
  // Each row the plan creates gets the id "new", which is why those rows are compared by their
  // traces further down and not by id.
  const author = {
    newId: () => 'new',
    nowIso: isoTime(),
    by: 'owner',
    role: 'owner',
    source: 'client',
  } as const
  // The plan has to be made from the books as they were, and before the run, since
  // previewBulkDelete reads the current ones.
  const plans = planDeletionWrites(before, previewBulkDelete(everything()).run, author)
  await runBulkDelete(everything())

  const { voids = [], trail = [] } = getData()
  const left = new Set(idsIn(getData()))
  // Reduces a void to its kind and number and an audit event to its collection and label, sorted,
  // so that neither ids nor order matter.
  const tracesOf = (rows: readonly { kind?: string; number?: string; coll?: string; label?: string }[]) =>
    rows.map(({ kind, number, coll, label }) => `${kind ?? coll} ${number ?? label}`).sort()
  // What the plan deletes must be exactly the ids that have gone from the books, across all
  // collections.
  expect(plans.flatMap(({ deletes }) => deletes.map(({ id }) => id)).sort()).toEqual(
    idsIn(before)
      .filter((id) => !left.has(id))
      .sort(),
  )
  expect(tracesOf(plans.flatMap(({ creates }) => creates.map(({ row }) => row)))).toEqual(
    tracesOf([...voids, ...trail]),
  )
  expect(new Map(plans.map(({ trash }) => [trash.id, trash.payload]))).toEqual(
    new Map((await storedTrash()).map(({ id, payload }) => [id, payload])),
  )
})

it('stops between two documents, and sums up those that went in one group and one event', async () => {
  await openTestBusiness({ invoices })
  const onProgress = jest.fn()
  // Looks at the books and not at a counter: with five invoices, it turns true once two have been
  // deleted.
  const shouldStop = () => getData().invoices?.length === 3
  const result = await runBulkDelete([...allInvoices, ...targetsFor('payment-9')], { shouldStop, onProgress })

  // The payment that doesn't exist is in neither list and not in the total of 5; it turns up only
  // as skipped: 1 in the summary event.
  expect(result).toMatchObject({ deleted: allInvoices.slice(0, 2), notReached: allInvoices.slice(2) })
  expect(onProgress.mock.calls.flat()).toEqual([
    { done: 0, total: 5, label: expect.stringContaining('#1') },
    { done: 1, total: 5, label: expect.stringContaining('#2') },
    { done: 2, total: 5, label: '' },
  ])
  const [first, second] = await storedTrash()
  // The group is named after the 5 documents that the run set out to delete, while the summary
  // event counts the 2 that went.
  expect(second).toMatchObject({ groupId: first?.groupId, groupLabel: 'حذف 5 مستندات' })
  const events = await auditEvents()
  // One event for each of the two documents and one for the run as a whole, all with the same
  // reason.
  expect(events.map(({ reason }) => reason)).toEqual(['حذف جماعي', 'حذف جماعي', 'حذف جماعي'])
  expect(events.find(({ coll }) => coll === 'bulk')).toMatchObject({
    docId: `bulk-${isoDay()}`,
    label: 'مستندين',
    amount: 20_000,
    before: { count: 2, skipped: 1 },
  })
})

// A single document is audited as itself, without a summary; two leave just the summary, and a run
// that finds nothing leaves no event.
it.each([
  { run: 'nothing', ids: ['expense-9'], events: [] },
  { run: 'one document', ids: ['expense-1'], events: ['trash trash'] },
  { run: 'several', ids: ['expense-1', 'entry-1'], events: ['delete bulk'] },
])("audits an accountant's run of $run", async ({ ids, events }) => {
  await openTestBusiness({ expenses: [anExpense({ id: 'expense-1' })], entries: [aPartyEntry()] })
  await continueAs('accountant')
  await runBulkDelete(targetsFor(...ids), { can: capabilitiesOf('accountant') })

  expect((await auditEvents()).map(({ action, coll }) => `${action} ${coll}`)).toEqual(events)
})

it('hears a stop that is tapped while it runs', async () => {
  // Enough documents to keep the run busy beyond the moment when the timer is due.
  const many = Array.from({ length: 3_000 }, (_, index) => anInvoice({ id: `invoice-${index}` }))
  await openTestBusiness({ invoices: many })
  let isStopped = false
  // A timer fires only when the run gives way to the event loop. Awaiting nothing but settled
  // promises would hold it back until the last invoice was gone, and notReached would be empty.
  setTimeout(() => {
    isStopped = true
  })
  const { notReached } = await runBulkDelete(targetsByFilter(getData()), { shouldStop: () => isStopped })

  expect(notReached.length).toBeGreaterThan(0)
  // Each invoice is either gone or reported as not reached, so the stop loses none.
  expect(getData().invoices).toHaveLength(notReached.length)
})

it('lists a refused delete with its sentence, and goes on', async () => {
  const customers = [aCustomer(), aCustomer({ id: 'customer-2' })]
  await openTestBusiness({ customers, leases: [aLease({ customerId: 'customer-1' })] })

  // The refusal comes back as data beside the successes: customer-1 has a running lease and stays,
  // and customer-2 after it is still deleted.
  expect(await runBulkDelete(targetsFor('customer-1', 'customer-2'))).toMatchObject({
    deleted: targetsFor('customer-2'),
    failed: [{ target: { id: 'customer-1' }, message: 'لهذا المستأجر عقد إيجار سارٍ. أنهِ العقد أولًا.' }],
  })
})

it('refuses as a whole while a member is viewed', async () => {
  await openTestBusiness({ invoices })
  startViewAs(aMembership())

  // Here the promise itself rejects, instead of listing every invoice under failed.
  await expect(runBulkDelete(targetsByFilter(getData()))).rejects.toThrow('لا يُحفظ شيء في هذا الوضع')
})
