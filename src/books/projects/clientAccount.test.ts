/**
 * The life of a contract in any order: what was claimed and not paid is what the client owes, less what he holds
 * back until handover. The test keeps its own count of the work, and reads the money off the raw records.
 */
import fc from 'fast-check'

import { applyCreditToInvoices, refundCustomerCredit } from '@/books/parties/credit'
import { deleteEntry } from '@/books/parties/deleteEntry'
import { payCustomerAccount } from '@/books/sales/collect'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { trashItems } from '@/books/testing/play'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { expectBooksToAgree } from '@/core/accounting/testing/laws'
import { onAccount } from '@/core/parties/balances'
import { accountBalanceOf, creditLackingFor } from '@/core/parties/remaining'
import { clientBalances } from '@/core/projects/close/clientBalance'
import { contractRecoveryPct } from '@/core/projects/contract/contract'
import { heldFor } from '@/core/projects/contract/holds'
import { projectFigures, projectInputsOf } from '@/core/projects/projectFigures'
import { aContract, aProject } from '@/core/projects/testing/fixtures'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { aCustomer, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { sumOf } from '@/core/values/numbers'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { recordAdvance } from './advances'
import { saveClaim } from './claims'
import { saveContract } from './contract'
import { releaseRetention } from './retention'

const project = aProject({ contractValue: 100_000_000 })
const { id: projectId, customerId } = project

/**
 * The contract opens with 10% held back and a 20% advance. It names no recovery percent, so the
 * claim step asks contractRecoveryPct for one.
 */
const BOOKS = {
  customers: [aCustomer({ id: customerId })],
  projects: [project],
  contracts: [aContract({ retentionPct: 10, advance: { pct: 20 } })],
}

/** By the document that brought it: what the client was asked to pay for, and what he keeps of that. */
type Asked = { readonly work: number; readonly held: number }
/**
 * Deleting a document leaves its line here, because the check leaves out whatever is no longer
 * stored. A claim that is deleted and then restored therefore counts again by itself.
 */
const asked = new Map<RecordId, Asked>()

/** A part goes back in quarters, so that no share needs rounding. */
const QUARTERS = 4

type Choice = { readonly pick: number; readonly much: number }

/**
 * The remainder keeps the index inside the list: pick 4 of three rows gives row 1. An empty list
 * gives undefined, which the callers must handle.
 */
const picked = <Row>(rows: readonly Row[] = [], { pick }: Choice) => rows[pick % rows.length]

const STEPS = {
  async agree({ pick, much }: Choice) {
    // Retention runs from 0 to 20% and the advance from 5 to 25%. Leaving out recoveryPct also
    // drops a recovery percent agreed before.
    await saveContract({ projectId, retentionPct: pick * 5, advance: { pct: much * 5 } })
  },
  takeAdvance: ({ much }: Choice) => recordAdvance({ project, amount: much * 5_000_000, method: 'cash' }),
  async claim({ much }: Choice) {
    // Read at the moment of the claim, since an earlier agree step may have changed the terms.
    // After agree with pick 0 the row has no retentionPct, hence the default of 0.
    const terms = storedRow('contracts', projectId)
    const { retentionPct = 0 } = terms ?? {}
    const unitPrice = much * 2_000_000
    const id = await saveClaim(anInvoiceInput({ items: [anInvoiceLine({ qty: QUARTERS, unitPrice })] }), {
      project,
      retentionPct,
      recoveryPct: contractRecoveryPct(terms, project),
    })
    // With much 3 and 10% retention, four units at 6,000,000 make work of 24,000,000, of which
    // 2,400,000 is held.
    const work = unitPrice * QUARTERS
    asked.set(id, { work, held: (work * retentionPct) / 100 })
  },
  async takeBack(choice: Choice) {
    const claim = picked(
      [...asked].filter(([id]) => storedRow('invoices', id)?.type === 'sale'),
      choice,
    )
    // Stops when there is no claim to pick, and also for a release, whose work is 0.
    if (!claim?.[1].work) return
    const [invoiceId, { work, held }] = claim
    const allocations = [{ invoiceId, lineIndex: 0, qty: 1 }]
    const id = await createCustomerReturn({ customerId, customerName: 'سالم' }, { allocations })
    // A quarter goes back with its share of the retention: work of 24,000,000 with 2,400,000 held
    // gives -6,000,000 and -600,000.
    if (id) asked.set(id, { work: -work / QUARTERS, held: -held / QUARTERS })
  },
  async release({ much }: Choice) {
    const amount = much * 300_000
    // The map is filled after the release has succeeded, so a refused one leaves no trace in the
    // count. Less held and no new work means that the client owes that much more.
    asked.set(await releaseRetention({ project, amount }), { work: 0, held: -amount })
  },
  pay: ({ much }: Choice) => payCustomerAccount(customerId, much * 3_000_000),
  payBack: ({ much }: Choice) => refundCustomerCredit(customerId, much * 1_000_000),
  // Moves credit onto invoices, so what the client owes must come out the same before and after.
  spendCredit: () => applyCreditToInvoices(customerId),
  deleteDocument: async (choice: Choice) => deleteInvoice(picked(getData().invoices, choice)?.id ?? ''),
  deleteEntry: async (choice: Choice) => deleteEntry(picked(getData().entries, choice)?.id ?? ''),
  restore: async (choice: Choice) => {
    const item = picked(await trashItems(), choice)
    return item && restoreTrash([item])
  },
}

/** What came in less what went out again. Credit that paid a sale moved no money. */
function moneyReceived(): number {
  const { payments, entries, invoices } = getData()
  const typeOf = (id: RecordId) => byId(invoices).get(id)?.type ?? 'quote'
  // Entries are subtracted, so a negative one counts as money in and a positive one as money out.
  return (
    sumOf(payments, (payment) =>
      payment.fromBalance ? 0 : onAccount(typeOf(payment.invoiceId), payment.amount),
    ) - sumOf(entries, ({ batchId, amount }) => (batchId ? 0 : amount))
  )
}

/**
 * For example, work of 24,000,000 with 2,400,000 held and 3,000,000 received must leave 18,600,000
 * owed.
 */
function expectClientToOweWhatIsLeft() {
  const books = getData()
  const standing = [...asked].filter(([id]) => storedRow('invoices', id))
  const work = sumOf(standing, ([, document]) => document.work)
  const held = sumOf(standing, ([, document]) => document.held)
  const { retained, released } = heldFor({ projectId }, books.invoices, books.projectHolds)
  expect({
    owed: accountBalanceOf(books, customerId),
    held: retained - released,
    invoiced: projectFigures(project, projectInputsOf(books, projectId)).invoiced,
  }).toEqual({ owed: work - held - moneyReceived(), held, invoiced: work })
  expectBooksToAgree(books, books.settings)
  // The client has one project, so its balance can be compared with his whole account, but not
  // while a credit without a project stands on the account or some credit is lacking.
  const hasOtherCredit = books.entries?.some((entry) => entry.amount < 0 && !entry.projectId)
  if (!hasOtherCredit && creditLackingFor(books, customerId) === 0)
    expect(clientBalances(books).get(project.id)).toBe(accountBalanceOf(books, customerId))
}

const aStep = fc.tuple(
  fc.constantFrom(...Object.values(STEPS)),
  fc.record({ pick: fc.nat(4), much: fc.integer({ min: 1, max: 5 }) }),
)

it('owes what was claimed and neither paid nor held back', () =>
  fc.assert(
    fc.asyncProperty(fc.array(aStep, { maxLength: 25, size: 'max' }), async (steps) => {
      // The map outlives a run, while the business is opened afresh, so documents of the previous
      // history must go.
      asked.clear()
      await openTestBusiness(BOOKS)
      for (const [step, choice] of steps) {
        // A refusal is a proper answer to a step that makes no sense at that point; another kind
        // of error fails the test. The check that follows runs after refusals too, so a refused
        // step must leave the books in agreement.
        await Promise.resolve(step(choice)).catch((error) => expect(error).toBeInstanceOf(LedgerRefusal))
        expectClientToOweWhatIsLeft()
      }
    }),
    { numRuns: 40 },
  ))
