/** What the app works out again after every sale, beside the least that any reading of the books must do. */

import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import type { Books } from '@/core/books'
import { customerBalance, supplierBalancesOf } from '@/core/parties/balances'
import { summariseDebtors } from '@/core/parties/debtors'
import { groupBy } from '@/core/records/lists'
import { deriveAll } from '@/core/sales/paymentState'
import { type Benchmark, timeOf } from './measure'
import { bigBook, inNewLists } from './support/bigBook'

const RECORDS = 100_000

/**
 * Looks at records of every kind through the few fields the grouping needs, whichever of them a
 * record has.
 */
type AnyRecord = Partial<Record<'date' | 'customerId' | 'supplierId' | 'partyId', string>>

/**
 * The yardstick: it visits each record once and does no accounting. A sale to `customer-3` on
 * 2024-05-17 goes under `customer-3 2024-05`. Records that name no party are grouped too, under
 * `undefined` and their month, so none is skipped.
 */
function groupByPartyAndMonth(books: Books) {
  const groups = new Map<string, AnyRecord[]>()
  for (const rows of Object.values(books) as (readonly AnyRecord[])[]) {
    for (const row of rows) {
      const key = `${row.customerId ?? row.supplierId ?? row.partyId} ${row.date?.slice(0, 7)}`
      const group = groups.get(key)
      if (group) group.push(row)
      else groups.set(key, [row])
    }
  }
  return groups
}

/**
 * Derives the documents once, and uses them for both the balances and the debtors. Grouping them
 * by customer first makes each balance a lookup instead of a search through all documents. A
 * customer without documents or entries passes `undefined` on to `customerBalance`.
 */
function balancesAndDebtors({ invoices, payments, entries, expenses, purchases, customers = [] }: Books) {
  // The fixed day keeps the work the same whenever the benchmark is run.
  const documents = deriveAll(invoices, payments, '2025-01-01')
  const documentsOf = groupBy(documents, (document) => document.customerId)
  const entriesOf = groupBy(entries, (entry) => entry.partyId)
  return {
    customers: customers.map(({ id }) => customerBalance(documentsOf.get(id), entriesOf.get(id))),
    suppliers: supplierBalancesOf(entries, expenses, purchases),
    debtors: summariseDebtors(documents, entries, new Map(customers.map(({ id, name }) => [id, name]))),
  }
}

const benchmark: Benchmark = async () => {
  const books = bigBook(RECORDS)
  // Every round works on new lists, so that a result remembered for a list of an earlier round
  // cannot spare it the work. Both sides are timed this way.
  const time = (work: (books: Books) => unknown) =>
    timeOf(work, { rounds: 11, prepare: () => inNewLists(books) })

  return [
    {
      what: 'journal, party balances and debtors of 100,000 records',
      theirsMs: await time(groupByPartyAndMonth),
      oursMs: await time((fresh) => [journalOfLedger(fresh), balancesAndDebtors(fresh)]),
      against: 'a loop that groups them by party and month',
      target: { atMostTimesSlower: 15 },
    },
    { what: 'the journal alone', value: await time(journalOfLedger), unit: 'ms' },
    { what: 'party balances and debtors alone', value: await time(balancesAndDebtors), unit: 'ms' },
  ]
}

export default benchmark
