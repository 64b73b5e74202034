/*
 * Sets one paper cheque against what may already stand for it: first a typed cheque against a
 * register of one, then a registered cheque against payments and party entries. The tables vary
 * the fields of a matching case, so a failing row points to the condition that broke.
 */
import { aCheque } from '@/core/money/testing/fixtures'
import { anInvoice, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { registeredBefore, takenForCheque } from './chequeDuplicates'

describe('the number of a cheque that is typed', () => {
  // The digits are Arabic-Indic with blanks around them, so a match depends on cleanRef being
  // applied to both numbers.
  const typed = aCheque({ id: 'typed', number: ' ١٠٠٢٠٠ ', partyId: 'salem' })

  // A missing partyId on either side leaves the match open, while two different ones rule it out.
  it.each([
    { registered: 'his', fields: { partyId: 'salem' }, found: true },
    { registered: 'one under a name alone', fields: {}, found: true },
    { registered: 'his, which was cashed', fields: { status: 'cleared' }, found: true },
    {
      registered: 'his, which came back and may be handed in again',
      fields: { status: 'bounced' },
      found: false,
    },
    { registered: "another customer's", fields: { partyId: 'huda' }, found: false },
    { registered: 'one of ours', fields: { kind: 'issued' }, found: false },
    { registered: 'the same record', fields: { id: 'typed' }, found: false },
    { registered: 'one with another number', fields: { number: '100201' }, found: false },
  ] as const)('is found on $registered: $found', ({ fields, found }) => {
    expect(registeredBefore(typed, [aCheque(fields)]) !== undefined).toBe(found)
  })

  it('is no number while it is blank', () => {
    // Two blank numbers would equal each other, so the search must not be reached.
    expect(registeredBefore({ ...typed, number: '' }, [aCheque({ number: '' })])).toBeUndefined()
  })
})

describe('a cheque of 150 that is dated 7 May', () => {
  const cheque = aCheque({ partyId: 'customer-1', amount: 150_000 })
  const paid = { amount: 150_000, method: 'cheque' }
  // One part of a receipt: groupAmount is compared in place of the row's own amount, so a part of
  // 90,000 still matches 150,000.
  const account = { ...paid, groupId: 'g', groupAmount: 150_000 }
  const invoices = [anInvoice(), anInvoice({ id: 'return', type: 'return' })]

  // The limit of seven days is inclusive: 30 April is 7 days before 7 May and matches, 29 April is
  // 8 and does not.
  it.each([
    { money: 'paid on a sale', payments: [paid], isTaken: true },
    { money: 'paid on a sale a week before', payments: [{ ...paid, date: '2024-04-30' }], isTaken: true },
    { money: 'paid long before', payments: [{ ...paid, date: '2024-04-29' }], isTaken: false },
    { money: 'paid in cash', payments: [{ ...paid, method: 'cash' }], isTaken: false },
    { money: 'of another amount', payments: [{ ...paid, amount: 140_000 }], isTaken: false },
    { money: 'that the bank took back', payments: [{ ...paid, bounced: true }], isTaken: false },
    { money: 'given back for a return', payments: [{ ...paid, invoiceId: 'return' }], isTaken: false },
    { money: 'spread over his account', payments: [{ ...account, amount: 90_000 }], isTaken: true },
    { money: 'left as his credit', entries: [{ ...paid, amount: -150_000 }], isTaken: true },
    { money: 'given back of his credit', entries: [paid], isTaken: false },
  ])('may be money $money: $isTaken', ({ isTaken, payments, entries }) => {
    const books = {
      invoices,
      payments: payments?.map(aPayment),
      entries: entries?.map(aPartyEntry),
      cheques: [cheque],
    }
    expect(takenForCheque(cheque, books) !== undefined).toBe(isTaken)
  })

  it('is not what another cheque has brought in, though that was spread over several sales', () => {
    const payments = ['a', 'b'].map((id) => aPayment({ ...account, id, amount: 75_000 }))
    // It names only a, but a and b share the receipt g, so b is ruled out too. By its groupAmount
    // of 150,000, b would otherwise match.
    const cashed = aCheque({ ...cheque, id: 'cashed', status: 'cleared', paymentId: 'a' })
    expect(
      takenForCheque(cheque, { invoices, payments, entries: [], cheques: [cheque, cashed] }),
    ).toBeUndefined()
  })
})
