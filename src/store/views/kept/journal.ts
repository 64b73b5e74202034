/**
 * The journal, kept in parts. A posting rule runs again only when something that it read has changed,
 * and of the sales, which are most of any journal, only the documents that were touched are posted anew.
 */
import type { Journal, JournalEntry } from '@/core/accounting/journal/journalEntry'
import type { JournalInputs } from '@/core/accounting/journal/journalInputs'
import { POSTING_RULES, type PostingRule, postedBy } from '@/core/accounting/journal/journalOf'
import { journalInputsOf, type Ledger } from '@/core/accounting/journal/journalOfLedger'
import { postDocuments, postPayments } from '@/core/accounting/journal/salesPostings'
import { changesBetween } from '@/core/records/changes'
import { NO_ROWS, recordsWith } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { headLength } from '@/core/records/sorted'
import { paymentsByInvoice } from '@/core/sales/payment'
import { compareText } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'
import { whenBooksClose } from '@/store/views/forgetting'
import { isAlike } from '@/store/views/likeness'

type InputName = keyof JournalInputs

type Part = { readonly entries: Journal; readonly reads: readonly InputName[] }

type Kept = { readonly inputs?: JournalInputs; readonly parts: readonly Part[]; readonly journal: Journal }

const NOTHING_KEPT: Kept = { parts: NO_ROWS, journal: NO_ROWS }

/** An entry, its list of lines, and each line. */
const ENTRY_DEPTH = 3

/** These post each document and its payments without a look at any other. They follow each other in the rules. */
const SALES_RULES: readonly PostingRule[] = [postDocuments, postPayments]

/** The rules of each part, in the order of the rules. */
const PART_RULES = POSTING_RULES.flatMap((rule) => {
  if (rule === postDocuments) return [SALES_RULES]
  return SALES_RULES.includes(rule) ? [] : [[rule]]
})

const inOrderOfTime = (a: JournalEntry, b: JournalEntry) =>
  compareText(a.date, b.date) || compareText(a.at, b.at)

const paymentsLast = ({ source }: JournalEntry) => (source === 'payment' ? 1 : 0)

const salesOrder = (a: JournalEntry, b: JournalEntry) =>
  inOrderOfTime(a, b) || paymentsLast(a) - paymentsLast(b) || compareText(a.sourceId, b.sourceId)

function postPart(rules: readonly PostingRule[], inputs: JournalInputs): Part {
  const reads = new Set<InputName>()
  const noting = new Proxy(inputs, {
    get(source, name: InputName) {
      reads.add(name)
      return source[name]
    },
  })
  const entries = postedBy(rules, noting)
  return { entries: rules === SALES_RULES ? [...entries].sort(salesOrder) : entries, reads: [...reads] }
}

/** The documents that changed, or whose payments did; nothing when they are too many to mend. */
function touchedIds(before: JournalInputs, after: JournalInputs): RecordId[] | undefined {
  const invoices = changesBetween(before.invoices, after.invoices)
  const payments = changesBetween(before.payments, after.payments)
  if (!invoices || !payments) return undefined
  const ids = [
    ...invoices.flatMap(({ gone, come }) => [...gone, ...come]).map(({ id }) => id),
    ...payments.flatMap(({ gone, come }) => [...gone, ...come]).map(({ invoiceId }) => invoiceId),
  ]
  return [...new Set(ids)]
}

function salesOf(ids: readonly RecordId[], inputs: JournalInputs): Journal {
  const invoices = recordsWith(ids, inputs.invoices)
  const payments = ids.flatMap((id) => paymentsByInvoice(inputs.payments).get(id) ?? NO_ROWS)
  return postedBy(SALES_RULES, { ...inputs, invoices, payments })
}

function mendEntries(entries: Journal, gone: Journal, come: Journal): Journal {
  const mended = entries.slice()
  const placeOf = (entry: JournalEntry) => headLength(mended, (other) => salesOrder(other, entry) < 0)
  for (const entry of gone) mended.splice(placeOf(entry), 1)
  for (const entry of come) mended.splice(placeOf(entry), 0, entry)
  return mended
}

function mendPart(
  part: Part,
  rules: readonly PostingRule[],
  before: JournalInputs,
  after: JournalInputs,
): Part {
  // Some inputs are built anew each time, the names of the accounts for one.
  const changed = part.reads.filter((name) => !isAlike(before[name], after[name], 1))
  if (changed.length === 0) return part

  const isOnlySelling =
    rules === SALES_RULES && changed.every((name) => name === 'invoices' || name === 'payments')
  const touched = isOnlySelling && touchedIds(before, after)
  if (!touched) return postPart(rules, after)
  return { ...part, entries: mendEntries(part.entries, salesOf(touched, before), salesOf(touched, after)) }
}

/** The days on which two versions of a part first differ; none where they say the same. */
function daysOfParting(before: Journal, after: Journal): IsoDay[] {
  if (before === after) return []
  let at = 0
  while (at < before.length && isAlike(before[at], after[at], ENTRY_DEPTH)) at++
  return [before[at], after[at]].flatMap((entry) => entry?.date ?? [])
}

/** Nearly every change is of today, so only the journal's tail is put together again. */
function rejoined(before: Kept, parts: readonly Part[]): Journal {
  const [day] = parts
    .flatMap(({ entries }, at) => daysOfParting(before.parts[at]?.entries ?? NO_ROWS, entries))
    .sort()
  if (day === undefined) return before.journal

  const headOf = (entries: Journal) => headLength(entries, ({ date }) => date < day)
  const tails = parts.flatMap(({ entries }) => entries.slice(headOf(entries)))
  // The sort is stable, so entries of the same instant stay in the order of their rules.
  return before.journal.slice(0, headOf(before.journal)).concat(tails.sort(inOrderOfTime))
}

let last = NOTHING_KEPT

whenBooksClose(() => {
  last = NOTHING_KEPT
})

/** The same list for as long as none of its entries has changed. */
export function keptJournal(books: Ledger): Journal {
  const inputs = journalInputsOf(books)
  const parts = PART_RULES.map((rules, at) => {
    const part = last.parts[at]
    return last.inputs && part ? mendPart(part, rules, last.inputs, inputs) : postPart(rules, inputs)
  })
  last = { inputs, parts, journal: rejoined(last, parts) }
  return last.journal
}
