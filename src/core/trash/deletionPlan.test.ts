/*
 * Checks the writes planned for a deletion run as plain data, with small books and a fixed author
 * and no store behind them. The order of the ids given to planOf matters, since an earlier target
 * may take rows that a later one names too. The last test covers the single event that sums up a
 * whole run.
 */
import type { Books } from '@/core/books'
import { aCheque, anExpense } from '@/core/money/testing/fixtures'
import { aCustomer, anInvoice, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { aProduct, aStockMove } from '@/core/stock/testing/fixtures'
import { targetsFor } from '@/core/trash/testing/fixtures'
import { planDeletionWrites } from './deletionPlan'
import { preflightDeletes } from './preflight'
import { bulkSummaryAudit, type DeletionAuthor } from './runSummaries'

/**
 * A fixed id and moment keep the plans the same from run to run.
 */
const author: DeletionAuthor = {
  newId: () => 'new',
  nowIso: '2024-06-01T10:00:00.000Z',
  by: 'support',
  role: 'owner',
  source: 'admin',
}

const planOf = (books: Books, ...ids: string[]) => planDeletionWrites(books, targetsFor(...ids), author)

describe('planDeletionWrites', () => {
  it('takes an invoice with all that hangs on it, and gives its goods back to the stock', () => {
    const books: Books = {
      catalog: [aProduct({ id: 'sugar', stock: 5 })],
      invoices: [anInvoice({ number: '7' }), anInvoice({ id: 'invoice-2' })],
      stockMoves: [
        aStockMove({ id: 'move-1', invoiceId: 'invoice-1', productId: 'sugar', qty: -0.1 }),
        aStockMove({ id: 'move-2', invoiceId: 'invoice-1', productId: 'gone', qty: -1 }),
        aStockMove({ id: 'move-3', invoiceId: 'invoice-2', productId: 'sugar', qty: -0.2 }),
      ],
      payments: [aPayment({ fromBalance: true, batchId: 'batch' }), aPayment({ id: 'payment-2' })],
      entries: [aPartyEntry({ batchId: 'batch' })],
      cheques: [aCheque({ id: 'cheque-1', status: 'cleared', paymentId: 'payment-2' })],
    }
    // invoice-1 takes entry-1 along, through the batch that payment-1 shares with it. The later
    // target entry-1 therefore gets no plan, nor does invoice-9, which is not in the books, and so
    // `others` is empty.
    const [first, second, ...others] = planOf(books, 'invoice-1', 'invoice-2', 'entry-1', 'invoice-9')

    expect(first?.deletes.map(({ id }) => id)).toEqual([
      'invoice-1',
      'payment-1',
      'payment-2',
      'entry-1',
      'move-1',
      'move-2',
    ])
    // The move of the product `gone` is deleted but adds no stock, since the catalog does not hold
    // that product. The cheque named payment-2 and no other row stands for it, so it is pending
    // again.
    expect(first?.merges).toEqual([
      { coll: 'cheques', id: 'cheque-1', patch: { status: 'pending' }, unset: ['clearedAt', 'paymentId'] },
      { coll: 'catalog', id: 'sugar', patch: {}, add: { stock: 0.1 } },
    ])
    expect(first?.creates).toMatchObject([
      { coll: 'voids', row: { number: '7', kind: 'sale', party: 'سالم' } },
    ])
    expect(first?.audits).toMatchObject([
      { label: 'فاتورة #7', reason: 'حذف جماعي', before: { number: '7' } },
    ])
    expect(first?.trash).toMatchObject({ source: 'admin', payload: { entries: books.entries } })
    // Stock is summed for each target by itself: this plan adds its own 0.2, not the 0.3 of both
    // invoices.
    expect(second?.merges).toEqual([{ coll: 'catalog', id: 'sugar', patch: {}, add: { stock: 0.2 } }])
    expect(others).toEqual([])
  })

  it('voids a receipt only with the last row that carries it', () => {
    const books: Books = {
      customers: [aCustomer()],
      payments: [aPayment({ receiptNumber: 12 })],
      entries: [aPartyEntry({ receiptNumber: 12, amount: -3_000 })],
    }
    // Both rows carry receipt 12. While entry-1 still stands the number is in use, so the first
    // plan has no void and the second has one, with the entry's -3,000 as a total of 3,000.
    const voids = planOf(books, 'payment-1', 'entry-1').map(({ creates }) =>
      creates.filter(({ coll }) => coll === 'voids'),
    )
    expect(voids).toMatchObject([
      [],
      [{ row: { kind: 'receipt', number: '12', total: 3_000, party: 'سالم' } }],
    ])
  })

  // The money goes in three ways: as the target itself, along with its customer, and as an expense
  // that takes its exchange difference with it. The arrays must match in length, so the other
  // cheque staying untouched is checked too.
  it.each([
    { id: 'entry-1', deleted: ['entry-1'], cheque: 'cheque-1' },
    { id: 'customer-1', deleted: ['customer-1', 'entry-1'], cheque: 'cheque-1' },
    { id: 'expense-1', deleted: ['expense-1', 'entry-fx'], cheque: 'cheque-2' },
  ])('leaves no cheque cleared by money that goes with $id', ({ id, deleted, cheque }) => {
    const books: Books = {
      customers: [aCustomer()],
      expenses: [anExpense({ id: 'expense-1' })],
      entries: [
        aPartyEntry(),
        aPartyEntry({ id: 'entry-fx', party: 'supplier', kind: 'fx', batchId: 'expense-1' }),
      ],
      cheques: [
        aCheque({ id: 'cheque-1', status: 'cleared', paymentId: 'entry-1' }),
        aCheque({ id: 'cheque-2', status: 'cleared', paymentId: 'expense-1' }),
      ],
    }
    expect(planOf(books, id)).toMatchObject([
      {
        deletes: deleted.map((gone) => ({ id: gone })),
        merges: [{ id: cheque }],
        creates: [{ coll: 'trail', row: { docId: id, by: 'support' } }],
      },
    ])
  })
})

// The 45 invoices and the expense make 46, and payment-9, which is not in the books, is the one
// skipped. The amount is 45 × 1,000, to which the expense adds nothing. The opening of the reason
// takes 11 characters, which leaves 489 of the 600 given.
it('sums a run up in one event, with forty labels and a reason of 500 characters at most', () => {
  const invoices = Array.from({ length: 45 }, (_, index) =>
    anInvoice({ id: `invoice-${index}`, total: 1_000 }),
  )
  const books = { invoices, expenses: [anExpense({ id: 'expense-1' })] }
  const preflight = preflightDeletes(
    books,
    targetsFor(...invoices.map(({ id }) => id), 'expense-1', 'payment-9'),
  )
  const event = bulkSummaryAudit(books, preflight, { ...author, reason: 'س'.repeat(600) })

  expect(event).toMatchObject({
    docId: 'bulk',
    label: '46 مستندًا',
    amount: 45_000,
    before: { count: 46, skipped: 1 },
  })
  expect(event.before?.docs).toHaveLength(40)
  expect(event.reason).toBe(`حذف جماعي: ${'س'.repeat(489)}`)
})
