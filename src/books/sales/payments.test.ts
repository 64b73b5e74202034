/*
 * Follows a customer's money through the books: collected, spent from credit, refunded, lowered,
 * deleted, restored, and numbered on vouchers. The tests start with two open sales of customer-1,
 * 10,000 and 20,000, so most sums below are parts of 30,000. They call the booking functions and
 * then read the store, the balances derived from it, or the voucher as it would be shown. What a
 * voucher says is left depends on when things happened, so the order of the calls, and the pauses
 * between some of them, belong to what is tested.
 */
import { currentSeries } from '@/books/frame/numbering'
import { creditOf, refundCustomerCredit, spendCreditOnInvoice } from '@/books/parties/credit'
import { addAdjustment, addCredit, setOpeningBalance } from '@/books/parties/entries'
import { nextMoment } from '@/books/testing/nextMoment'
import { aCheque, anExpense, aSettlement, aTransfer } from '@/core/money/testing/fixtures'
import { accountBalanceOf, invoiceRemainingFor } from '@/core/parties/remaining'
import { type MoneyRecordRef, moneyRecordView } from '@/core/parties/vouchers'
import { firstPaymentId } from '@/core/sales/payment'
import { aCustomer, anInvoice, anInvoiceLine, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { getData, publishRows, storedRow } from '@/store/state/snapshot'
import { auditEvents, continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { addPayment, payCustomerAccount, settleCustomerDebt } from './collect'
import { createCustomerReturn } from './customerReturn'
import { deletePayment, restorePayment } from './deletePayment'
import { getPaymentsFor } from './paymentsOf'
import { reducePayments } from './reducePayments'
import { saveInvoice } from './saveInvoice'
import { anInvoiceInput } from './testing/fixtures'
import {
  issueGroupPayout,
  issuePaymentPayoutNumber,
  issuePayoutNumber,
  issueReceiptNumber,
  issueTransferPayoutNumber,
  issueVoucherSerial,
} from './voucherNumbers'

const DAY = '2024-06-01'

// The newer sale is seeded first, so paying the oldest first can't come from the order of the
// rows. The quote is older than both and must not draw any money; the return belongs to another
// customer.
beforeEach(() =>
  openTestBusiness({
    customers: [aCustomer()],
    invoices: [
      anInvoice({ id: 'new', number: '2', date: '2024-05-09', total: 20_000 }),
      anInvoice({ id: 'old', number: '1', date: '2024-05-01', total: 10_000 }),
      anInvoice({ id: 'quote', type: 'quote', date: '2024-04-01' }),
      anInvoice({ id: 'return', type: 'return', customerId: 'customer-2' }),
    ],
  }),
)

describe('collecting', () => {
  it('refuses money for a document that is gone', async () => {
    await expect(addPayment('gone', 1_000)).rejects.toThrow('حُذف هذا المستند')
  })

  // 4,000 of 10,000 leaves 6,000. The 9,000 after it is more than is owed and notes 0, not -3,000;
  // being cash, it drops the bank account. Money on a return notes nothing as owed, and an amount
  // of 0 writes no row, which is why three rows are expected after four calls.
  it('notes what a sale still owes, and keeps a bank account only where the money reaches one', async () => {
    await addPayment('old', 4_000, 'bank', DAY, { bankAccountId: 'sahel', id: 'a' })
    await addPayment('old', 9_000, 'cash', DAY, { bankAccountId: 'sahel', id: 'b' })
    await addPayment('return', 1_000, 'cash', DAY, { id: 'c' })
    expect(await addPayment('old', 0)).toBeUndefined()
    expect(getData().payments?.map((row) => [row.remainingAtIssue, row.bankAccountId])).toEqual([
      [6_000, 'sahel'],
      [0, undefined],
      [undefined, undefined],
    ])
  })

  // The rest noted is that of the whole account: 30,000 - 14,000 = 16,000, the same on both
  // payments. Of 35,000, the 5,000 beyond the sales becomes an entry, negative because it is in
  // the customer's favour.
  it.each([
    { amount: 14_000, paid: [10_000, 4_000], credit: undefined, remainingAtIssue: 16_000 },
    { amount: 30_000, paid: [10_000, 20_000], credit: undefined, remainingAtIssue: 0 },
    { amount: 35_000, paid: [10_000, 20_000], credit: -5_000, remainingAtIssue: 0 },
  ])(
    '$amount on the account pays the oldest sale first',
    async ({ amount, paid, credit, remainingAtIssue }) => {
      await continueAs('cashier')
      const { payments, groupId } = await payCustomerAccount('customer-1', amount)
      const shared = { groupId, remainingAtIssue }
      expect(payments.map(({ id }) => storedRow('payments', id))).toMatchObject([
        { invoiceId: 'old', amount: paid[0], note: 'تسديد على الحساب', ...shared },
        { invoiceId: 'new', amount: paid[1], ...shared },
      ])
      expect(getData().entries).toMatchObject(
        credit ? [{ amount: credit, note: 'دفعة مقدّمة', ...shared }] : [],
      )
    },
  )

  // With the old balance he owes 39,000. The first 35,000 covers the sales and 5,000 of that
  // balance. The 9,000 meets the last 4,000, so all of it is noted as a settlement, although 5,000
  // is too much. With nothing owed any more, the 1,000 is an advance.
  it('beyond his sales pays his old balance, and only then is an advance', async () => {
    await seed({ entries: [aPartyEntry({ kind: 'opening', amount: 9_000 })] })
    const collected = [
      await payCustomerAccount('customer-1', 35_000),
      await payCustomerAccount('customer-1', 9_000),
    ]
    collected.push(await payCustomerAccount('customer-1', 1_000))
    expect(collected.map(({ creditEntry }) => [creditEntry?.amount, creditEntry?.note])).toEqual([
      [-5_000, 'تسديد على الحساب'],
      [-9_000, 'تسديد على الحساب'],
      [-1_000, 'دفعة مقدّمة'],
    ])
  })

  it('gives a receipt that says what the account owed only while all that it was given for stands', async () => {
    // Pays 10,000 on the old sale and 16,000 on the new one, which leaves 4,000.
    const { payments, groupId = '' } = await payCustomerAccount('customer-1', 26_000)
    const receipt = () => moneyRecordView(getData(), { kind: 'group', groupId })?.fields[0]
    const whole = { amount: 26_000, remaining: 4_000 }
    expect(receipt()).toMatchObject(whole)

    // One of the two payments is gone, so the receipt adds up to 16,000 and no longer says what
    // the account owed. Restoring the payment brings that figure back.
    const deleted = await deletePayment(payments[0]?.id ?? '')
    expect(receipt()).toMatchObject({ amount: 16_000, remaining: undefined })
    if (deleted) await restorePayment(deleted)
    expect(receipt()).toMatchObject(whole)
    // Lowering a payment breaks the receipt just as deleting one does: 25,000 is not the sum for
    // which 4,000 was left.
    await reducePayments('new', 1_000)
    expect(receipt()).toMatchObject({ amount: 25_000, remaining: undefined })
  })

  // 40,000 against 30,000 leaves a credit of 10,000. Had both calls seen the same open sales, each
  // would have put its whole 20,000 on them and no credit would remain.
  it('twice in one instant never pays a sale twice', async () => {
    await Promise.all([payCustomerAccount('customer-1', 20_000), payCustomerAccount('customer-1', 20_000)])
    expect(creditOf('customer-1')).toBe(10_000)
  })

  it('for chosen sales records no more than they owe', async () => {
    // The quote, the missing id and the repeated one add nothing, and the payments follow the
    // dates of the sales, not the order of the list. Of the 99,000 only 30,000 is recorded; the
    // rest does not become an advance.
    expect(await settleCustomerDebt(['new', 'quote', 'gone', 'old', 'old'], 99_000)).toMatchObject([
      { invoiceId: 'old', amount: 10_000, remainingAtIssue: 0 },
      { invoiceId: 'new', amount: 20_000, remainingAtIssue: 0 },
    ])
  })
})

it('pays his open sale out of what he paid too much and paid goods that he brought back, then his next one', async () => {
  await seed({
    payments: [
      aPayment({ invoiceId: 'old', amount: 13_000 }),
      aPayment({ id: 'part', invoiceId: 'new', amount: 15_000 }),
    ],
  })
  const customer = { customerId: 'customer-1', customerName: 'سالم' }
  // Half of the old sale is worth 5,000, which joins the 3,000 he had paid too much. Of those
  // 8,000 the new sale takes the 5,000 it still lacks, and 3,000 stays as credit.
  await createCustomerReturn(customer, { allocations: [{ invoiceId: 'old', lineIndex: 0, qty: 0.5 }] })
  expect([invoiceRemainingFor(getData(), 'new'), creditOf('customer-1')]).toEqual([0, 3_000])

  const items = [anInvoiceLine({ unitPrice: 30_000 })]
  // Saving the next sale spends that credit without a call of its own: 30,000 - 3,000 = 27,000.
  const id = await saveInvoice(anInvoiceInput({ ...customer, items, date: '2024-05-10' }))
  expect(['new', id].map((sale) => invoiceRemainingFor(getData(), sale))).toEqual([0, 27_000])
  expect(accountBalanceOf(getData(), 'customer-1')).toBe(27_000)
  expect(creditOf('customer-1')).toBe(0)
})

it('pays out of returned goods only what is left after the sales he still owes', async () => {
  await seed({ payments: [aPayment({ invoiceId: 'old', amount: 10_000 })] })
  const customer = { customerId: 'customer-1', customerName: 'سالم' }
  // Brings back the whole old sale, worth 10,000, while 20,000 is owed on the new one. Taken
  // together he still owes 10,000, so there is nothing to pay out.
  await createCustomerReturn(customer, { allocations: [{ invoiceId: 'old', lineIndex: 0, qty: 1 }] })
  expect(await refundCustomerCredit('customer-1', 99_000)).toBeUndefined()

  // 15,000 against the 10,000 still owed leaves 5,000 in his favour. The refund stops there,
  // whatever was asked for, and the account ends at 0.
  await addPayment('new', 15_000)
  const refund = await refundCustomerCredit('customer-1', 99_000)
  expect(storedRow('entries', refund?.entryId ?? '')?.amount).toBe(5_000)
  expect(accountBalanceOf(getData(), 'customer-1')).toBe(0)
})

describe('lowering what was paid', () => {
  it('takes from the newest payment first, gives credit back, reopens a cheque and voids a receipt', async () => {
    await seed({
      entries: [aPartyEntry({ amount: -6_000 })],
      payments: [aPayment({ invoiceId: 'old', amount: 4_000, date: DAY, receiptNumber: 3 })],
      cheques: [aCheque({ status: 'cleared', paymentId: 'payment-1' })],
    })
    // The old sale is now paid in full, 6,000 from credit in May and 4,000 by cheque in June, the
    // June payment being the newer.
    await spendCreditOnInvoice('customer-1', 'old', 6_000, '2024-05-02')
    await continueAs('accountant')

    // The 4,000 goes first and as a whole, which voids its receipt and puts its cheque back to
    // pending. The other 1,000 comes off the credit payment and returns to the customer's credit.
    await reducePayments('old', 5_000)
    expect(getData()).toMatchObject({
      payments: [{ amount: 5_000 }],
      cheques: [{ status: 'pending' }],
      voids: [{ kind: 'receipt', number: '3' }],
    })
    expect(creditOf('customer-1')).toBe(1_000)

    // More than the 5,000 that is left is asked for. The payments stop at 0, and the log records
    // the 5,000 that was really taken. The spent credit leaves no entry behind, so the first
    // -6,000 stands alone.
    await reducePayments('old', 9_000)
    expect(getData()).toMatchObject({ payments: [], entries: [{ amount: -6_000 }] })
    expect(await auditEvents()).toContainEqual(
      expect.objectContaining({ label: 'دفعات فاتورة #1', before: { paid: 5_000 }, after: { paid: 0 } }),
    )
  })

  // The numbered receipt first says that nothing is left. Lowered to 4,000 it must say 6,000, and
  // the payment that settles the sale afterwards must not turn that back into 0.
  it('leaves no receipt that calls the sale settled, whatever is paid later', async () => {
    const id = (await addPayment('old', 10_000)) ?? ''
    await issueReceiptNumber(id)
    await reducePayments('old', 6_000)
    await addPayment('old', 6_000)
    const receipt = moneyRecordView(getData(), { kind: 'payment', paymentId: id })?.fields[0]
    expect(receipt).toMatchObject({ amount: 4_000, remaining: 6_000 })
  })

  // Of 10,000, goods for 5,000 came back and 2,000 stays paid, so 3,000 is owed. Without the
  // return it would read 8,000.
  it('leaves a receipt with what is owed for the goods that did not come back', async () => {
    const back = anInvoice({ id: 'back', type: 'return', returnOfId: 'old', total: 5_000 })
    const id = (await addPayment('old', 10_000)) ?? ''
    await seed({ invoices: [back] })
    await reducePayments('old', 8_000)
    const receipt = moneyRecordView(getData(), { kind: 'payment', paymentId: id })?.fields[0]
    expect(receipt).toMatchObject({ amount: 2_000, remaining: 3_000 })
  })

  it('is refused, like a deletion, once the bank has paid the card takings out', async () => {
    // The settlement names this payment, which ties it to money that the bank has already paid
    // out. Even lowering it by 1 is refused.
    await seed({
      payments: [aPayment({ invoiceId: 'old' })],
      settlements: [aSettlement({ paymentIds: ['payment-1'] })],
    })
    await expect(reducePayments('old', 1)).rejects.toThrow('مستحقات بطاقات')
    await expect(deletePayment('payment-1')).rejects.toThrow('مستحقات بطاقات')
  })
})

describe('vouchers', () => {
  it('give a whole collection one receipt, which is void only while all its rows are gone', async () => {
    const [first = '', second = ''] = (await payCustomerAccount('customer-1', 30_000)).payments.map(
      ({ id }) => id,
    )
    // Both numbers are asked for at once, and the two rows still share number 1, as they come from
    // one collection.
    expect(await Promise.all([issueReceiptNumber(first), issueReceiptNumber(second)])).toEqual([1, 1])

    // The second row still carries the receipt, so nothing is void yet. The void is written when
    // that row goes too.
    await deletePayment(first)
    expect(getData().voids).toEqual([])
    const deleted = await deletePayment(second)
    expect(getData().voids).toMatchObject([{ kind: 'receipt', number: '1', party: 'سالم' }])

    // One row is enough to bring the receipt back: its void disappears and the number is 1 again,
    // while the first payment stays deleted.
    if (deleted) await restorePayment(deleted)
    expect(getData()).toMatchObject({
      voids: [],
      payments: [{ receiptNumber: 1 }],
      trail: [{ docId: first }],
    })
  })

  // Until a voucher has its number, what is left is worked out from the books: later events don't
  // count, but corrections of what came before do. The number then fixes the figure.
  describe('tell, until their number fixes it, what is left', () => {
    const pay = async (paymentId: string, amount: number) => {
      await addPayment('new', amount, 'cash', DAY, { id: paymentId })
      return { kind: 'payment', paymentId } as const
    }
    const collect = async (amount: number) => {
      const { groupId = '' } = await payCustomerAccount('customer-1', amount)
      return { kind: 'group', groupId } as const
    }
    // Each case makes a history and returns the voucher to look at, together with the rest it must
    // show.
    it.each<[string, () => Promise<MoneyRecordRef>, number]>([
      [
        'after this payment, whatever was paid later',
        async () => {
          // 20,000 - 5,000 = 15,000. The later 4,000 would make it 11,000 and must not count.
          const receipt = await pay('a', 5_000)
          await pay('b', 4_000)
          return receipt
        },
        15_000,
      ],
      [
        'after this payment, whatever came back, was paid out or was waived later',
        async () => {
          // The waiver from before the payment counts: 30,000 - 12,000 - 5,000 = 13,000, less than
          // the 15,000 that the sale alone would show.
          await addAdjustment('customer', 'customer-1', -12_000)
          const receipt = await pay('a', 5_000)
          // Moves the clock on, so that what follows is later than the payment and can't be taken
          // for part of the same moment.
          await nextMoment()
          const allocations = [{ invoiceId: 'new', lineIndex: 0, qty: 1 }]
          await createCustomerReturn({ customerId: 'customer-1', customerName: 'سالم' }, { allocations })
          await refundCustomerCredit('customer-1', 5_000)
          await addAdjustment('customer', 'customer-1', -3_000)
          return receipt
        },
        13_000,
      ],
      [
        'of a sale whose quantity was corrected',
        async () => {
          // Sold as 3 and corrected to 1, the sale comes to 10,000, of which 4,000 was paid with
          // it. The voucher follows the corrected total, not the 30,000 at the time of payment.
          const items = [anInvoiceLine({ qty: 3 })]
          const id = await saveInvoice(anInvoiceInput({ items, initialPaid: 4_000 }))
          await saveInvoice(anInvoiceInput({ id, items: [anInvoiceLine()] }))
          return { kind: 'payment', paymentId: firstPaymentId(id) }
        },
        6_000,
      ],
      [
        'once an older payment was deleted',
        async () => {
          // With the older payment gone, 20,000 - 4,000 = 16,000 is left; counting it still would
          // give 11,000.
          const { paymentId } = await pay('a', 5_000)
          const receipt = await pay('b', 4_000)
          await deletePayment(paymentId)
          return receipt
        },
        16_000,
      ],
      [
        'on the account, once an older payment was deleted',
        async () => {
          // The same for the whole account: 30,000 - 4,000 = 26,000 once the 5,000 is gone.
          const { paymentId } = await pay('a', 5_000)
          const receipt = await collect(4_000)
          await deletePayment(paymentId)
          return receipt
        },
        26_000,
      ],
      [
        'on the account after this money, whatever was bought, paid or waived later',
        async () => {
          // 30,000 - 4,000 = 26,000. The collection, credit, sale and waiver after the pause all
          // leave it as it is.
          const receipt = await collect(4_000)
          await nextMoment()
          await collect(6_000)
          await addCredit('customer', 'customer-1', -3_000)
          await saveInvoice(anInvoiceInput())
          await addAdjustment('customer', 'customer-1', -2_000)
          return receipt
        },
        26_000,
      ],
      [
        'on the account of a previous balance that was typed later',
        async () => {
          // A previous balance is older than the payment even when it is typed later, so it does
          // count: 30,000 + 50,000 - 4,000 = 76,000.
          const receipt = await collect(4_000)
          await nextMoment()
          await setOpeningBalance('customer', 'customer-1', 50_000)
          return receipt
        },
        76_000,
      ],
    ])('%s', async (_what, recorded, remaining) => {
      const receipt = await recorded()
      // Reads the voucher anew at every call, once before it has a number and once after.
      const told = () => moneyRecordView(getData(), receipt)?.fields[0].remaining
      expect(told()).toBe(remaining)
      await issueVoucherSerial(receipt, { manageExpenses: false })
      // Another collection after the numbering, to show that the figure no longer moves.
      await collect(1_000)
      expect(told()).toBe(remaining)
    })
  })

  // The id matches no payment, so no number is used up on it: the call is refused with a message
  // to try again in a moment.
  it('are refused for money that the books no longer hold', async () => {
    const gone = { kind: 'payment', paymentId: 'deleted-elsewhere' } as const
    await expect(issueVoucherSerial(gone, { manageExpenses: true })).rejects.toThrow(
      'لم يُحفظ التسجيل بعد. حاول بعد لحظة.',
    )
  })

  // The first member numbers without a series. The manager has one of his own and starts it at 1,
  // so the two receipts numbered 1 differ by their series, and the void of his must carry it too.
  it('carry the letter of the member who numbers them beside the whole number', async () => {
    await seed({ payments: [aPayment({ invoiceId: 'old' }), aPayment({ id: 'his', invoiceId: 'new' })] })
    await issueReceiptNumber('payment-1')
    await continueAs('manager')
    await issueReceiptNumber('his')
    expect([storedRow('payments', 'payment-1')?.series, storedRow('payments', 'his')]).toMatchObject([
      undefined,
      { receiptNumber: 1, series: currentSeries() },
    ])

    await deletePayment('his')
    expect(getData().voids).toMatchObject([{ kind: 'receipt', number: `${currentSeries()}-1` }])
  })

  // A payment on a return, an expense, a transfer and a refund take 1 to 4 from one series. Asking
  // again for the rent gives its 2 back, and an unknown id gives undefined. Receipts count apart,
  // so the overpaid sale gets 1.
  it('count all money going out in one series, whoever wrote the record', async () => {
    await seed({
      payments: [
        aPayment({ invoiceId: 'return' }),
        aPayment({ id: 'overpaid', invoiceId: 'old', amount: 12_000 }),
      ],
      entries: [aPartyEntry()],
      expenses: [anExpense({ id: 'rent' })],
      transfers: [aTransfer({ id: 'drawing' })],
    })
    await continueAs('cashier')
    const refund = await refundCustomerCredit('customer-1', 1_000)
    expect([
      await issuePaymentPayoutNumber('payment-1'),
      await issuePayoutNumber('rent'),
      await issueTransferPayoutNumber('drawing'),
      await issueGroupPayout(refund?.groupId ?? ''),
      await issuePayoutNumber('rent'),
      await issuePayoutNumber('gone'),
      await issueReceiptNumber('overpaid'),
    ]).toEqual([1, 2, 3, 4, 2, undefined, 1])
    // 12,000 on a sale of 10,000 leaves 0, not -2,000.
    expect(storedRow('payments', 'overpaid')?.remainingAtIssue).toBe(0)
  })
})

// Spending credit writes a payment and an entry that uses the credit up. If only the payment were
// deleted, the customer would lose his 6,000; if only the payment came back, he could spend them
// twice.
it('deletes and restores a payment from credit together with its entry', async () => {
  await seed({ entries: [aPartyEntry({ amount: -6_000 })] })
  await spendCreditOnInvoice('customer-1', 'old', 6_000)
  const deleted = await deletePayment(getData().payments?.[0]?.id ?? '')
  expect(creditOf('customer-1')).toBe(6_000)
  if (deleted) await restorePayment(deleted)
  expect(creditOf('customer-1')).toBe(0)
})

it("reads a document's payments from the database while the store has none yet", async () => {
  await seed({ payments: [aPayment({ invoiceId: 'old' }), aPayment({ id: 'other', invoiceId: 'new' })] })
  // Undefined stands for rows that have not arrived, unlike an empty list. The payments must then
  // come from the database, and only those of the document asked for.
  publishRows('payments', undefined)
  expect(await getPaymentsFor('old')).toMatchObject([{ id: 'payment-1' }])
})
