/*
 * Moves received money from one customer to another and checks that debts and credit follow it
 * while cash, drawers and card payouts stay as they were. Most expectations are derived from the
 * journal or from what is still owed, and not from the moved rows themselves. The later tests
 * cover the refusals, which must leave the books untouched, and the money that movableMoney does
 * not offer at all.
 */
import { deleteCardSettlement } from '@/books/money/cardSettlements'
import { spendCreditOnInvoice } from '@/books/parties/credit'
import { deleteEntry } from '@/books/parties/deleteEntry'
import { closeShift, openShift } from '@/books/till/shifts'
import { movesCash } from '@/core/accounting/journal/cashMoved'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { aCheque, aSettlement } from '@/core/money/testing/fixtures'
import { accountBalanceOf, creditFor, invoiceRemainingFor } from '@/core/parties/remaining'
import type { MoneyRecordRef } from '@/core/parties/vouchers'
import { aClosing, aCustomer, anInvoice, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { shiftCount } from '@/core/till/drawer'
import { aWorkOrder } from '@/core/trade/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { auditEvents, openTestBusiness, type Seed, seed } from '@/store/testing/testBusiness'
import { useVoucherRefs } from '@/store/views/attachments'
import { keptJournal } from '@/store/views/kept/journal'
import { useOnTheWay } from '@/store/views/takings'
import { addPayment, payCustomerAccount } from './collect'
import { deleteInvoice, restoreInvoice } from './deleteInvoice'
import { movableMoney, movePayment } from './movePayment'

const WRONG = 'customer-1'
const RIGHT = 'customer-2'

let by: string

// The wrong customer owes 3,000 and 2,000, so 5,000 in all, and the right one owes 4,000. The
// balances below start from these figures.
beforeEach(async () => {
  const { owner } = await openTestBusiness({
    customers: [aCustomer(), aCustomer({ id: RIGHT, name: 'علي' })],
    invoices: [
      anInvoice({ id: 'first', total: 3_000 }),
      anInvoice({ id: 'second', total: 2_000 }),
      anInvoice({ id: 'his', customerId: RIGHT, customerName: 'علي', total: 4_000 }),
    ],
  })
  by = owner.uid
})

/**
 * Paid on the account and not on one sale, the money is spread over what he owes and any rest
 * becomes credit. The group id holds these rows together.
 */
const onAccount = async (amount: number): Promise<MoneyRecordRef> => {
  const { groupId = '' } = await payCustomerAccount(WRONG, amount, 'cash', undefined, { note: 'بيد أخيه' })
  return { kind: 'group', groupId }
}

const onFirst = async (amount: number): Promise<MoneyRecordRef> => ({
  kind: 'payment',
  paymentId: (await addPayment('first', amount)) ?? '',
})

/**
 * Counts each shift again from the journal, so that money moved into another shift or counted
 * twice would show.
 */
const drawers = () => {
  const { shifts = [] } = getData()
  return shifts.map((shift) => shiftCount(keptJournal(getData()), shifts, shift))
}

/** By its id, a handover of a rep's cash finds what it has counted. */
const cashMoves = () =>
  keptJournal(getData())
    .filter(movesCash)
    .map(({ id, at, by: whose }) => `${id} ${at} ${whose}`)
    .sort()

/**
 * What each owes, the wrong customer first. Below zero, the business owes him.
 */
const balances = () => [WRONG, RIGHT].map((id) => accountBalanceOf(getData(), id))

// The money meets a debt of 4,000: 2,500 leaves 1,500 open, 6,000 leaves 2,000 as credit, and
// 4,500 leaves 500.
it.each([
  { money: 'on one sale', pay: () => onFirst(2_500), left: 1_500, credit: 0 },
  { money: 'on several sales, with credit left', pay: () => onAccount(6_000), left: 0, credit: 2_000 },
  {
    money: 'that is only credit',
    // The first 5,000 settles both of his sales, so the 4,500 after it is credit from the start,
    // and that is the record to be moved.
    async pay() {
      await onAccount(5_000)
      return onAccount(4_500)
    },
    left: 0,
    credit: 500,
  },
])('moves money $money, and no drawer counts it anew', async ({ pay, left, credit }) => {
  // The payment falls into a shift that is closed before the move, and another is open during it.
  // Neither count may change, nor the id, moment or owner of any cash movement.
  const yesterday = await openShift({ by, float: 0 })
  const record = await pay()
  const [{ expected } = { expected: 0 }] = drawers()
  await closeShift(yesterday, expected, expected)
  await openShift({ by, float: expected })
  const before = { drawers: drawers(), cash: cashMoves(), balances: balances() }

  await movePayment(record, RIGHT)
  expect({ drawers: drawers(), cash: cashMoves() }).toEqual({ drawers: before.drawers, cash: before.cash })
  expect(invoiceRemainingFor(getData(), 'his')).toBe(left)
  expect(creditFor(getData(), RIGHT)).toBe(credit)
  // Works back to the sum that was moved: 4,000 - 1,500 + 0 gives the 2,500 of the first case.
  const moved = 4_000 - left + credit
  const [wrong = 0, right = 0] = before.balances
  expect(balances()).toEqual([wrong + moved, right - moved])

  const after = getData()
  // A second tap changes nothing. A payment is no longer found under its old reference, and a
  // group already belongs to this customer.
  await movePayment(record, RIGHT)
  expect(getData()).toEqual(after)

  // The moved money now stands as entries of one group, which is the reference needed to send it
  // back.
  await movePayment({ kind: 'group', groupId: after.entries?.at(-1)?.groupId ?? '' }, WRONG)
  expect(balances()).toEqual(before.balances)
})

// Of the 3,000 on the first sale he pays 2,000, and his credit of 1,000 covers the rest. With the
// 2,000 gone to another, that credit returns to him.
it('gives back the credit that had paid the rest, voids the printed receipt and tells who had it', async () => {
  await seed({ entries: [aPartyEntry({ amount: -1_000 })] })
  const record = await onFirst(2_000)
  expect(creditFor(getData(), WRONG)).toBe(0)
  const [printed] = movableMoney(record)
  // Stores the same payment again under its own id, now with a printed receipt number. Spread
  // after the fixture, its own fields win.
  await seed({
    payments: [{ ...aPayment(), ...printed, invoiceId: 'first', amount: 2_000, receiptNumber: 7 }],
  })

  const groupId = await movePayment(record, RIGHT)
  // A photo of the transfer stays with it.
  expect(useVoucherRefs.read('group', groupId)).toEqual([`payment:${printed?.id}`])
  expect(creditFor(getData(), WRONG)).toBe(1_000)
  expect(getData().payments).toEqual([])
  expect(getData().voids).toMatchObject([{ kind: 'receipt', number: '7', total: 2_000, party: 'سالم' }])
  // The old number stays with the voided receipt and is not carried over to the moved money.
  expect(getData().entries?.some(({ receiptNumber }) => receiptNumber)).toBe(false)
  expect(await auditEvents()).toMatchObject([
    { action: 'edit', amount: 2_000, before: { customerName: 'سالم' }, after: { customerName: 'علي' } },
  ])
})

// After 5,000 on the account, the further 1,000 is credit, and it is spent on the third sale
// before it moves. That sale is owed again, and the right customer's debt falls from 4,000 to
// 3,000.
it('asks again for what his credit had paid, once that credit is another customer’s', async () => {
  await onAccount(5_000)
  const record = await onAccount(1_000)
  await seed({ invoices: [anInvoice({ id: 'third', total: 1_000 })] })
  await spendCreditOnInvoice(WRONG, 'third', 1_000)
  await movePayment(record, RIGHT)
  expect(invoiceRemainingFor(getData(), 'third')).toBe(1_000)
  expect(balances()).toEqual([1_000, 3_000])
})

// Deleting the sale leaves its 3,000 with the customer, and the whole 5,000 then moves. The
// restored sale must come back unpaid: he owes 5,000 again, and the other is 1,000 ahead.
it('leaves it to its new owner when the sale is restored that it had paid', async () => {
  const record = await onAccount(5_000)
  const deleted = await deleteInvoice('first')
  await movePayment(record, RIGHT)
  if (deleted) await restoreInvoice(deleted)
  expect(balances()).toEqual([5_000, -1_000])
})

const PAID = aPayment({ id: 'paid', invoiceId: 'first', amount: 3_000 })

it('leaves card money covered by its payout, and on the way again once that is deleted', async () => {
  await seed({
    payments: [{ ...PAID, method: 'card' }],
    settlements: [aSettlement({ id: 'payout', gross: 3_000, paymentIds: ['paid'] })],
  })
  // The clearing account and the list of card money on its way are worked out separately and have
  // to agree.
  const cards = () => [
    balancesOf(keptJournal(getData())).get(ACCOUNT.cardClearing) ?? 0,
    useOnTheWay.read()?.summary.total,
  ]
  await movePayment({ kind: 'payment', paymentId: 'paid' }, RIGHT)
  expect(balances()).toEqual([5_000, 1_000])
  // The payout names the money by its id, which the move keeps, so it remains covered.
  expect(cards()).toEqual([0, 0])
  await expect(deleteEntry('paid')).rejects.toThrow('مستحقات بطاقات')
  await deleteCardSettlement('payout')
  expect(cards()).toEqual([3_000, 3_000])

  // A payment without a group takes its own id as the group when it moves, which is why it is
  // found under this reference. Back with the first customer, it lowers his 5,000 to 2,000.
  await movePayment({ kind: 'group', groupId: 'paid' }, WRONG)
  expect([balances(), cards()]).toEqual([
    [2_000, 4_000],
    [3_000, 3_000],
  ])
})

it.each<{ what: string; books: Seed; why: string }>([
  {
    what: 'of a closed period',
    books: { settings: { booksClosedThrough: '2024-06-01' } },
    why: 'الدفاتر مقفلة',
  },
  { what: 'that bounced', books: { payments: [{ ...PAID, bounced: true }] }, why: 'أرجع المصرف' },
  {
    what: 'that a final invoice counts',
    books: { closings: [aClosing({ invoiceIds: ['first'], paymentIds: ['paid'] })] },
    why: 'داخل فاتورة نهائية',
  },
])('refuses money $what, as deleting it does', async ({ books, why }) => {
  // The rows of a case are spread last, so the bounced payment takes the place of the plain one.
  await seed({ payments: [PAID], ...books })
  const before = getData()
  await expect(movePayment({ kind: 'payment', paymentId: 'paid' }, RIGHT)).rejects.toThrow(why)
  expect(getData()).toEqual(before)
})

// Each case adds one circumstance that ties the money to something else. The first differs from a
// payment that can be moved by its note alone.
it.each<[string, Seed]>([
  ['was paid with its sale', { payments: [{ ...PAID, note: 'دفعة أولى' }] }],
  ['came out of credit', { payments: [{ ...PAID, fromBalance: true }] }],
  ['a cheque brought', { payments: [PAID], cheques: [aCheque({ status: 'cleared', paymentId: 'paid' })] }],
  ['was given back', { entries: [aPartyEntry({ amount: 500, groupId: 'paid' })] }],
  ['was given for a project', { entries: [aPartyEntry({ projectId: 'house', groupId: 'paid' })] }],
  [
    'was given for a repair',
    {
      entries: [aPartyEntry({ id: 'paid', groupId: 'paid' })],
      workOrders: [aWorkOrder({ depositIds: ['paid'] })],
    },
  ],
])('does not offer to move what %s', async (_, books) => {
  await seed(books)
  // Some cases store a payment and others a group, so both references are tried and neither may
  // offer anything.
  const records = [
    { kind: 'payment', paymentId: 'paid' },
    { kind: 'group', groupId: 'paid' },
  ] as const
  expect(records.flatMap(movableMoney)).toEqual([])
})
