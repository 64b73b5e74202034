/*
 * Checks rules that must hold for any books, on randomly generated ones, instead of fixed figures.
 * The first test compares the journal with the rest of the books and makes sure that the runs
 * together reach every account. The second deletes one record with what belongs to it, then checks
 * that only its effect is gone and that the remaining books still agree.
 */
import fc from 'fast-check'
import { JOURNAL_COLLECTIONS, journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import type { Books } from '@/core/books'
import { ACCOUNT } from '@/core/money/chart'
import { settledPaymentIds } from '@/core/money/settlement'
import type { RecordId, StoredRecord } from '@/core/records/record'
import { expectBooksToAgree, expectOnlyOwnEffectGone } from './laws'
import { randomBooks } from './randomBooks'

/**
 * Any of these fields ties a record to another. `batchId` also ties together records that share
 * the same batch.
 */
const LINKS = ['invoiceId', 'purchaseId', 'siteIssueId', 'purchaseReturnId', 'returnId', 'batchId'] as const

type Linked = StoredRecord & { readonly [Link in (typeof LINKS)[number]]?: RecordId }

/** The records that a user can delete by themselves. The others go with their owner. */
function deletable(books: Books): Linked[] {
  // One filled link is enough to leave a record out. Payments are added afterwards without this
  // test, so a linked payment can be picked too.
  const standsAlone = (record: Linked) => LINKS.every((link) => !record[link])
  const lists = [...JOURNAL_COLLECTIONS, 'purchaseReturns' as const]
    .filter((name) => name !== 'projectHolds' && name !== 'subClaims')
    .map((name): readonly Linked[] => books[name] ?? [])
  return [...lists.flat().filter(standsAlone), ...(books.payments ?? [])]
}

/** Deletes a record with all that was written for it. Holds and sub-claims stay behind as dead links. */
function without(books: Books, record: Linked): Books {
  const { projectHolds, subClaims, ...owned } = books
  const records: Linked[] = Object.values(owned).flat()
  const gone = new Set([record])
  // A Set also visits what is added during the loop, so the deletion spreads: a record tied to the
  // first one goes, then whatever is tied to that. Nothing is added twice, so the loop ends.
  for (const { id, batchId } of gone) {
    for (const other of records) {
      // The check on `batchId` keeps records without a batch from matching each other through
      // `undefined`.
      if (LINKS.some((link) => other[link] === id) || (batchId && other.batchId === batchId)) gone.add(other)
    }
  }
  const kept = Object.entries(owned).map(([name, rows]) => [name, rows.filter((row) => !gone.has(row))])
  return { ...Object.fromEntries(kept), projectHolds, subClaims }
}

describe('the journal of random books', () => {
  it('agrees with the parties, the money, the stock and its own statements', () => {
    // Gathered over all the runs, since a single set of books need not touch every account.
    const accountsUsed = new Set<string>()
    fc.assert(
      fc.property(randomBooks, ({ books, settings }) => {
        expectBooksToAgree(books, settings)
        for (const { lines } of journalOfLedger({ ...books, settings })) {
          for (const { accountId } of lines) accountsUsed.add(accountId)
        }
      }),
      { numRuns: 2_000 },
    )
    // A law proves nothing about an account that the books never reach.
    expect(Object.values(ACCOUNT).filter((accountId) => !accountsUsed.has(accountId))).toEqual([])
  })

  it('loses the effect of a deleted record and nothing else, and still agrees', () => {
    fc.assert(
      fc.property(randomBooks, fc.nat(), ({ books, settings }, pick) => {
        const records = deletable(books)
        // The remainder turns any number into a valid index. With no records it is NaN, the lookup
        // gives `undefined`, and the case is discarded.
        const record = records[pick % records.length]
        if (!record) return fc.pre(false)

        const after = without(books, record)
        // The books refuse to delete a payment that a payout covers.
        const kept = new Set(after.payments?.map(({ id }) => id))
        fc.pre([...settledPaymentIds(after.settlements)].every((id) => kept.has(id)))

        expectOnlyOwnEffectGone(books, after, settings)
        expectBooksToAgree(after, settings)
      }),
      { numRuns: 1_000 },
    )
  })
})
