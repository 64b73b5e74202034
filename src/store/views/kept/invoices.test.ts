import fc from 'fast-check'

import { newestFirst } from '@/core/records/record'
import { type InvoiceRecord, isLedgerDoc } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import { deriveAll } from '@/core/sales/paymentState'
import { anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import { invoicesById, invoicesDated, newestInvoices, unsettledDocuments, withPayments } from './invoices'
import { changesBetween } from './keptUp'

const DAYS = ['2024-05-01', '2024-05-02', '2024-05-03', '2024-05-04'] as const

const anyId = fc.constantFrom(...'abcdefgh')
const anyDay = fc.constantFrom(...DAYS)

const anyInvoice = fc
  .record({
    id: anyId,
    type: fc.constantFrom('sale' as const, 'sale' as const, 'return' as const, 'quote' as const),
    date: anyDay,
    dueDate: fc.option(anyDay, { nil: undefined }),
    createdAt: fc.constantFrom(undefined, '2024-05-01T08:00:00.000Z', '2024-05-01T09:00:00.000Z'),
    total: fc.nat(4),
  })
  .map(anInvoice)

const anyPayment = fc
  .record({ id: anyId, invoiceId: anyId, amount: fc.integer({ min: 1, max: 3 }) })
  .map(aPayment)

function anyWrites<Row>(anyRow: fc.Arbitrary<Row>) {
  return fc.record({ put: fc.array(anyRow, { maxLength: 3 }), removed: fc.array(anyId, { maxLength: 2 }) })
}

/** `isSorted` is the database's order; a demo keeps its records as they came. */
function written<Row extends { id: string }>(
  rows: readonly Row[],
  { put, removed }: { put: Row[]; removed: string[] },
  isSorted: boolean,
): readonly Row[] {
  if (put.length + removed.length === 0) return rows
  const byId = new Map([...rows, ...put].map((row) => [row.id, row]))
  const kept = [...byId.values()].filter(({ id }) => !removed.includes(id))
  return isSorted ? kept.sort((a, b) => a.id.localeCompare(b.id)) : kept
}

it('keeps up to date exactly what would be worked out from nothing, whichever versions it was shown', () => {
  const anyStep = fc.record({
    invoices: anyWrites(anyInvoice),
    payments: anyWrites(anyPayment),
    today: fc.oneof({ weight: 5, arbitrary: fc.constant(DAYS[2]) }, { weight: 1, arbitrary: anyDay }),
    isLookedAt: fc.boolean(),
  })
  fc.assert(
    fc.property(fc.array(anyStep, { minLength: 2, maxLength: 20 }), fc.boolean(), (steps, isSorted) => {
      let invoices: readonly InvoiceRecord[] = []
      let payments: readonly Payment[] = []
      for (const { today, isLookedAt, ...writes } of steps) {
        invoices = written(invoices, writes.invoices, isSorted)
        payments = written(payments, writes.payments, isSorted)
        if (!isLookedAt) continue

        const books = { invoices, payments, today }
        const all = deriveAll(invoices, payments, today).sort(newestFirst)
        expect(newestInvoices(invoices).map(withPayments(books))).toEqual(all)
        expect(unsettledDocuments(books)).toEqual(all.filter((row) => isLedgerDoc(row) && row.remaining > 0))
        expect(invoicesById(invoices)).toEqual(new Map(invoices.map((row) => [row.id, row])))
        expect(invoicesDated(invoices, DAYS[1], DAYS[2]).map(({ id }) => id)).toEqual(
          all.filter(({ date }) => date >= DAYS[1] && date <= DAYS[2]).map(({ id }) => id),
        )
      }
    }),
    { numRuns: 300 },
  )
})

it('leaves a derived invoice the same object until its own state changes', () => {
  const invoices = [anInvoice({ id: 'a' }), anInvoice({ id: 'b' }), anInvoice({ id: 'c', dueDate: DAYS[0] })]
  const before = unsettledDocuments({ invoices, payments: [], today: DAYS[0] })
  const after = unsettledDocuments({
    invoices,
    payments: [aPayment({ invoiceId: 'b', amount: 1 })],
    today: DAYS[1],
  })
  expect(after.map((row, at) => row === before[at])).toEqual([true, false, false])
})

describe('a long list', () => {
  const invoices = Array.from({ length: 2_000 }, (_, at) => anInvoice({ id: String(10_000 + at) }))

  it('differs from its last version by the changed records alone, however far apart', () => {
    const [first] = invoices
    const edited = anInvoice({ id: '11000', total: 1 })
    const added = anInvoice({ id: '11998-b' })
    const next = written(invoices, { put: [edited, added], removed: ['10000'] }, true)
    expect(changesBetween(invoices, next)).toEqual({ gone: [first, invoices[1_000]], come: [edited, added] })
  })

  it('is worked out anew after an import', () => {
    const books = { invoices: invoices.slice(0, 10), payments: [], today: DAYS[0] }
    expect(unsettledDocuments(books)).toHaveLength(10)
    expect(unsettledDocuments({ ...books, invoices })).toHaveLength(2_000)
    expect(invoicesById(invoices).size).toBe(2_000)
  })
})
