/*
 * Deletes payments, whole collections and lists of payments in a test business, then reads the
 * store to see which rows are left and which numbers were voided. The rule under test is that a
 * number is voided when the last row that bears it goes, with the total that its paper states.
 * Refusals have to come before the first write, so a refused call leaves the store as it was.
 */
import { addPayment } from '@/books/sales/collect'
import { aCustomer, anInvoice, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { voidMoneyRecord } from './voidMoneyRecord'

describe('voidMoneyRecord', () => {
  it('deletes a whole collection and voids its number once, for its whole amount', async () => {
    // The payment and the entry share both fields: the group id gathers them for deletion, and the
    // number ties them to one paper.
    const receipt = { groupId: 'group', receiptNumber: 12 }
    await openTestBusiness({
      customers: [aCustomer()],
      invoices: [anInvoice()],
      payments: [aPayment(receipt)],
      entries: [aPartyEntry({ ...receipt, amount: -5_000 })],
    })
    const record = { kind: 'group', groupId: 'group' } as const
    // The calls take turns. The second finds no row of the group any more, so it writes no second
    // void.
    await Promise.all([voidMoneyRecord(record), voidMoneyRecord(record)])

    // The entry is stored as -5,000 but adds 5,000 to the 15,000 on the void.
    expect(getData()).toMatchObject({
      payments: [],
      entries: [],
      voids: [{ kind: 'receipt', number: '12', total: 15_000, party: 'سالم' }],
    })
  })

  it('says on the void what the paper says, whether its last parts go together or one by one', async () => {
    const receipt = { groupId: 'group', groupAmount: 30_000, receiptNumber: 12 }
    const part = (id: string) => aPayment({ ...receipt, id, amount: 10_000 })
    await openTestBusiness({ invoices: [anInvoice()], payments: ['first', 'second', 'third'].map(part) })
    await voidMoneyRecord({ kind: 'payment', paymentId: 'first' })
    // Two other parts still bear number 12, so it is not voided yet.
    expect(getData().voids).toEqual([])
    await voidMoneyRecord({ kind: 'group', groupId: 'group' })
    // Only 20,000 was left to delete; the 30,000 comes from the groupAmount that the remaining
    // rows carry.
    expect(getData().voids).toMatchObject([{ number: '12', total: 30_000 }])
  })

  it('touches neither a row nor a number when one payment lies in closed books', async () => {
    const payments = [
      aPayment({ id: 'open', date: '2024-06-01', receiptNumber: 2 }),
      aPayment({ id: 'closed', date: '2024-05-01', receiptNumber: 1 }),
    ]
    await openTestBusiness({
      invoices: [anInvoice()],
      payments,
      settings: { booksClosedThrough: '2024-05-31' },
    })

    // The dates of both payments are checked before anything is written, so the closed one also
    // keeps the open one in place.
    await expect(voidMoneyRecord({ kind: 'payments', paymentIds: ['open', 'closed'] })).rejects.toThrow(
      LedgerRefusal,
    )
    expect(getData().payments).toHaveLength(2)
    expect(getData().voids).toEqual([])
  })

  it('voids the number of a payment whose companion another phone has deleted', async () => {
    await openTestBusiness({
      invoices: [anInvoice()],
      payments: [aPayment({ id: 'left', receiptNumber: 7 })],
    })
    // With one id missing there is no view of the record, hence no voucher to void here. The
    // deletion of the row that is left has to void number 7 itself.
    await voidMoneyRecord({ kind: 'payments', paymentIds: ['gone', 'left'] })
    expect(getData()).toMatchObject({ payments: [], voids: [{ kind: 'receipt', number: '7' }] })
  })

  it('leaves a number alone that two phones have given out, until both receipts are gone', async () => {
    await openTestBusiness({
      invoices: [anInvoice()],
      payments: ['here', 'there'].map((id) => aPayment({ id, receiptNumber: 7 })),
    })
    await voidMoneyRecord({ kind: 'payment', paymentId: 'here' })
    // The payment called there still bears number 7 and is not part of this deletion.
    expect(getData().voids).toEqual([])
    await voidMoneyRecord({ kind: 'payment', paymentId: 'there' })
    expect(getData().voids).toMatchObject([{ kind: 'receipt', number: '7' }])
  })

  it('lets a cashier take back the payment that he has just recorded', async () => {
    await openTestBusiness({ invoices: [anInvoice()] })
    await continueAs('cashier')
    const paymentId = (await addPayment('invoice-1', 4_000)) ?? ''
    // Without this check, the empty list below would also pass if no payment had been recorded.
    expect(getData().payments).toHaveLength(1)

    await voidMoneyRecord({ kind: 'payment', paymentId })
    expect(getData()).toMatchObject({ payments: [], voids: [] })
  })
})
