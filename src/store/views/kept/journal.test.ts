import fc from 'fast-check'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { randomBooks } from '@/core/accounting/testing/randomBooks'
import type { Books } from '@/core/books'
import { anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import { keptJournal } from './journal'

type Row = { readonly id: string }

/** The books with some records missing and some renamed, each list in the database's order. */
function versionOf(books: Books, missing: ReadonlySet<Row>, edits: ReadonlyMap<Row, Row>): Books {
  const lists = Object.entries(books).map(([name, rows]: [string, readonly Row[]]) => [
    name,
    rows
      .filter((row) => !missing.has(row))
      .map((row) => edits.get(row) ?? row)
      .sort((a, b) => (a.id < b.id ? -1 : 1)),
  ])
  return Object.fromEntries(lists)
}

it('is the journal that would be derived from nothing, as records come, change and go', () => {
  const anyStep = fc.record({ pick: fc.nat(), isEdit: fc.boolean() })
  fc.assert(
    fc.property(
      randomBooks,
      fc.array(anyStep, { minLength: 1, maxLength: 12 }),
      ({ books, settings }, steps) => {
        const records: Row[] = Object.values(books).flat()
        const missing = new Set<Row>()
        const edits = new Map<Row, Row>()
        for (const { pick, isEdit } of steps) {
          const record = records[pick % records.length] ?? { id: '' }
          const edited = { ...record, customerName: `اسم ${pick}`, date: '2024-01-05', createdAt: undefined }
          if (isEdit) edits.set(record, edited)
          else if (!missing.delete(record)) missing.add(record)

          const ledger = { ...versionOf(books, missing, edits), settings }
          expect(keptJournal(ledger)).toEqual(journalOfLedger(ledger))
        }
      },
    ),
    { numRuns: 200 },
  )
})

it('posts anew only the document that was paid', () => {
  const invoices = [anInvoice({ id: 'a' }), anInvoice({ id: 'b' })]
  const [untouched] = keptJournal({ invoices })
  const journal = keptJournal({ invoices, payments: [aPayment({ invoiceId: 'b' })] })
  expect(journal.map(({ id }) => id)).toEqual(['invoice:a', 'invoice:b', 'payment:payment-1'])
  expect(journal[0]).toBe(untouched)
})
