/*
 * Checks when a voucher number is recorded as void and when that record is taken away again.
 * Receipts, payouts and sales count separately, so the same number may stand in several of them,
 * and both tables turn on keeping these apart.
 */
import { anExpense, aTransfer } from '@/core/money/testing/fixtures'
import { aCustomer, anInvoice, aPartyEntry, aPayment, aSupplier, aVoid } from '@/core/sales/testing/fixtures'
import type { WriteBatch } from '@/platform/database/types'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { together } from './together'
import { unvoidDocument, unvoidMoney, voidIfLastOfSerial } from './voids'

// Each record meets the same books, where receipt 12 is on a payment, receipt 3 on an entry and
// payout 4 on a transfer. The advance has receipt 4, which that payout does not hold, so it is
// voided, and its amount of -2,000 is noted as a total of 2,000.
it.each([
  {
    row: 'the only payment of a receipt',
    record: aPayment({ receiptNumber: 12 }),
    voids: [{ kind: 'receipt', number: '12', total: 10_000, party: 'سالم' }],
  },
  {
    row: 'a payment whose receipt an entry still carries',
    record: aPayment({ receiptNumber: 3 }),
    voids: [],
  },
  {
    row: 'an advance whose number only a payout shares',
    record: aPartyEntry({ id: 'advance', receiptNumber: 4, amount: -2_000 }),
    voids: [{ kind: 'receipt', number: '4', total: 2_000, party: 'سالم' }],
  },
  {
    row: 'an expense whose payout a transfer still carries',
    record: anExpense({ payoutNumber: 4 }),
    voids: [],
  },
  {
    row: "a supplier's payment",
    record: anExpense({ payoutNumber: 5, supplierId: 'supplier-1' }),
    voids: [{ kind: 'payout', number: '5', party: 'شركة الواحة' }],
  },
  { row: 'a row that its caller voids', record: aPayment({ receiptNumber: 12 }), byCaller: true, voids: [] },
])('voids the voucher of $row, or leaves it', async ({ record, byCaller, voids }) => {
  await openTestBusiness({
    customers: [aCustomer()],
    suppliers: [aSupplier()],
    invoices: [anInvoice()],
    payments: [aPayment({ receiptNumber: 12 })],
    entries: [aPartyEntry({ receiptNumber: 3 })],
    transfers: [aTransfer({ payoutNumber: 4 })],
  })
  await together((writes) => voidIfLastOfSerial(writes, getData(), record, byCaller))

  // An empty list here demands that no void was written, as the lengths must match too.
  expect(getData().voids).toMatchObject(voids)
})

it.each([
  {
    paper: 'receipt',
    // The receipt number is a numeral here, while the void keeps it as the text '12'.
    unvoid: (writes: WriteBatch) => unvoidMoney(writes, { receiptNumber: 12 }),
    left: ['payout', 'sale'],
  },
  {
    paper: 'document',
    unvoid: (writes: WriteBatch) => unvoidDocument(writes, { number: '12' }),
    left: ['payout', 'receipt'],
  },
])('gives a restored $paper its number back, and no other paper of that number', async ({ unvoid, left }) => {
  // Three voids differ only in their kind, so a lookup by number alone would remove them all.
  const kinds = ['payout', 'receipt', 'sale'] as const
  await openTestBusiness({ voids: kinds.map((kind) => aVoid({ id: kind, kind, number: '12' })) })
  await together(unvoid)

  expect(getData().voids?.map(({ kind }) => kind)).toEqual(left)
})
