/** The work that both databases are timed on, in Node and in the browser. */
import type { Database, DatabaseBody, QuerySnapshot } from '@/platform/database/types'

export type Operations = Omit<DatabaseBody, 'getDb'>

export const INVOICES = 'users/shop/invoices'

const BATCH_SIZE = 400

/** Ids in no order, as real ones are. */
export function invoiceId(index: number): string {
  return `${(Math.imul(index + 1, 0x9e3779b1) >>> 0).toString(16).padStart(8, '0')}-4c1e-9b7a-${index}`
}

/** They have been through JSON, as those of an import have: a text just put together is slower to read. */
export function someInvoices(count: number) {
  const invoices = Array.from({ length: count }, (_, index) => ({
    id: invoiceId(index),
    number: index + 1,
    type: 'sale',
    date: `2026-${String((index % 12) + 1).padStart(2, '0')}-${String((index % 28) + 1).padStart(2, '0')}`,
    customerId: `customer-${index % 50}`,
    customerName: `زبون رقم ${index % 50}`,
    lines: [
      { name: 'زيت زيتون', qty: 2, unitPrice: 18_500 },
      { name: 'سكر', qty: (index % 5) + 1, unitPrice: 4_250 },
    ],
    total: 37_000 + 4_250 * ((index % 5) + 1),
    createdBy: 'owner',
  }))
  return JSON.parse(JSON.stringify(invoices)) as typeof invoices
}

export type Invoices = ReturnType<typeof someInvoices>

/** Starts the batches of an import, and gives the promises of the server's answers. */
export function startImport(body: Operations, db: Database, invoices: Invoices): Promise<void>[] {
  const collection = body.collection(db, INVOICES)
  const answers: Promise<void>[] = []
  for (let start = 0; start < invoices.length; start += BATCH_SIZE) {
    const batch = body.writeBatch(db)
    for (const invoice of invoices.slice(start, start + BATCH_SIZE)) {
      batch.set(body.doc(collection, invoice.id), invoice)
    }
    answers.push(batch.commit())
  }
  return answers
}

/** Listens until the first result, and takes every document of it, as the store does. */
export async function firstResult(body: Operations, db: Database): Promise<number> {
  const snapshot = await new Promise<QuerySnapshot>((resolve, reject) => {
    const stop = body.onSnapshot(
      body.collection(db, INVOICES),
      (first) => {
        stop()
        resolve(first)
      },
      reject,
    )
  })
  return snapshot.docs.map((doc) => body.sharedData(doc)).length
}

export function expectCount(count: number, expected: number): void {
  if (count !== expected) throw new Error(`Timed work gave ${count} documents instead of ${expected}.`)
}
