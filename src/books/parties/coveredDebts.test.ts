/*
 * Checks how money that names no sale (discounts, advances, returned goods, previous balances) is
 * shared out among a customer's sales, and what of it stays his credit. Each test starts with a
 * business of two customers, acts through the same functions that the books use, and reads the
 * result back from the store's views. A negative entry lowers what the customer owes, a positive
 * one raises it. The order of the steps is the point of most cases: what has settled a sale should
 * stay on it when older debts are typed, corrected or deleted later.
 */
import { applyCustomerImport } from '@/books/imports/importParties'
import { recordAdvance } from '@/books/projects/advances'
import { addPayment, payCustomerAccount } from '@/books/sales/collect'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { deletePayment } from '@/books/sales/deletePayment'
import { movePayment } from '@/books/sales/movePayment'
import { reducePayments } from '@/books/sales/reducePayments'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { trashItems } from '@/books/testing/play'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { voidMoneyRecord } from '@/books/trash/voidMoneyRecord'
import { aProject } from '@/core/projects/testing/fixtures'
import { aCustomer, anInvoiceLine, aPartyEntry } from '@/core/sales/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { getData, storedRow } from '@/store/state/snapshot'
import {
  continueAs,
  continueAsUser,
  openTestBusiness,
  seed,
  takeRefusedWrites,
} from '@/store/testing/testBusiness'
import { useInvoice, useOpenLedger, useUnpaidInvoices } from '@/store/views/invoices'
import { useDebtors } from '@/store/views/parties'
import { applyCreditToInvoices, CREDIT_SPENT, creditOf, refundCustomerCredit } from './credit'
import { deleteEntry } from './deleteEntry'
import { addAdjustment, addCredit, setOpeningBalance } from './entries'

/**
 * Read once, so that all due days in a test count from the same day.
 */
const TODAY = isoDay()

/**
 * Shared by all tests and not reset between them: each call of the mocked clock moves it on by one
 * millisecond, so later steps get later stamps.
 */
let now = Date.now()

beforeEach(() => {
  // What is written within one millisecond has no order.
  jest.spyOn(Date, 'now').mockImplementation(() => ++now)
  return openTestBusiness({ customers: [aCustomer(), aCustomer({ id: 'customer-2', name: 'هدى' })] })
})
afterEach(() => jest.restoreAllMocks())

/** On account, due so many days from now. */
function sell(unitPrice: number, dueIn: number) {
  const items = [anInvoiceLine({ unitPrice })]
  // The sale is dated 30 days before it falls due. With dueIn at -20 it was made 50 days ago and
  // is 20 days late, so a smaller dueIn makes a sale both older and sooner due.
  const dueDate = addDays(TODAY, dueIn)
  return saveInvoice(anInvoiceInput({ items, date: addDays(TODAY, dueIn - 30), dueDate }))
}

/**
 * The due amount is what the sale still asks. The uncovered part is what remains of that once a
 * waiting advance is counted, so the two differ while an advance is too small to settle the sale.
 * An unknown id gives undefined in all three, which does not equal SETTLED.
 */
const stateOf = (id: string) => {
  const { due, uncovered, overdue } = useInvoice.read(id)?.invoice ?? {}
  return { due, uncovered, overdue }
}

const SETTLED = { due: 0, uncovered: 0, overdue: false }

it('asks a workshop for nothing that was taken off against what the shop owes it', async () => {
  const first = await sell(627_808, -20)
  const second = await sell(800_000, -10)
  const offset = await addAdjustment('customer', 'customer-1', -560_000)
  // The whole 560,000 falls on the older sale: 627,808 - 560,000 = 67,808.
  expect(stateOf(first)).toEqual({ due: 67_808, uncovered: 67_808, overdue: true })

  await payCustomerAccount('customer-1', 800_000)
  // The payment covers 800,000 of the 867,808 that both sales still asked, and this takes off the
  // last 67,808.
  await addAdjustment('customer', 'customer-1', -67_808)
  expect([first, second].map(stateOf)).toEqual([SETTLED, SETTLED])
  expect([useDebtors.read(), useUnpaidInvoices.read(TODAY)]).toEqual([[], []])

  const later = await sell(210_000, 20)
  expect(useDebtors.read()).toMatchObject([{ remaining: 210_000, invoiceCount: 1, overdue: false }])
  await payCustomerAccount('customer-1', 210_000)
  expect(getData().payments?.filter(({ invoiceId }) => invoiceId === later)).toMatchObject([
    { amount: 210_000, remainingAtIssue: 0 },
  ])
  expect(useDebtors.read()).toEqual([])

  // He owes it again as soon as it is not taken off any more.
  await deleteEntry(offset ?? '')
  // All the sales had been settled with the help of this offset, so without it exactly its 560,000
  // is owed, and late.
  expect(useDebtors.read()).toMatchObject([{ remaining: 560_000, overdue: true }])
})

it('pays another sale with what goods that he brought back are worth, and lets him spend the rest', async () => {
  const unpaid = await sell(40_000, -2)
  const paid = await sell(90_000, 20)
  await addPayment(paid, 90_000)
  const customer = { customerId: 'customer-1', customerName: 'سالم' }
  // The goods were fully paid, so their 90,000 is free: 40,000 settles the unpaid sale and 50,000
  // is left to spend.
  await createCustomerReturn(customer, { allocations: [{ invoiceId: paid, lineIndex: 0, qty: 1 }] })
  expect(creditOf('customer-1')).toBe(50_000)
  expect(stateOf(unpaid)).toEqual(SETTLED)
  expect(useUnpaidInvoices.read(TODAY)).toEqual([])
  expect(useOpenLedger.read()?.length).toBe(2)
})

it('pays the rest of a sale from the advance that covers it, until the payment is undone', async () => {
  const id = await sell(200_000, -2)
  // This advance belongs to a project. It counts in his credit but does not cover a sale outside
  // that project, so only the 150,000 below lowers the uncovered part to 50,000.
  await seed({ entries: [aPartyEntry({ id: 'held', amount: -300_000, projectId: 'villa' })] })
  await addCredit('customer', 'customer-1', -150_000)
  const open = { due: 200_000, uncovered: 50_000, overdue: true }
  expect(stateOf(id)).toEqual(open)

  // Paying the uncovered 50,000 is what makes the advance settle the other 150,000, so his credit
  // goes from 450,000 to 300,000.
  const paid = (await addPayment(id, 50_000)) ?? ''
  expect(stateOf(id)).toEqual(SETTLED)
  expect(storedRow('payments', paid)?.remainingAtIssue).toBe(0)
  expect(creditOf('customer-1')).toBe(300_000)

  // Undoing the payment must undo both halves: the sale asks for 200,000 again and the 150,000 is
  // credit once more. Voiding the payment further down has to end the same way.
  await deletePayment(paid)
  expect([stateOf(id), creditOf('customer-1')]).toEqual([open, 450_000])
  await restoreTrash(await trashItems())
  expect([stateOf(id), creditOf('customer-1')]).toEqual([SETTLED, 300_000])
  await voidMoneyRecord({ kind: 'payment', paymentId: paid })
  expect([stateOf(id), creditOf('customer-1')]).toEqual([open, 450_000])

  // If he pays the sale in full, the advance is not needed and stays whole.
  await addPayment(id, 200_000)
  expect([stateOf(id), creditOf('customer-1')]).toEqual([SETTLED, 450_000])
})

it('gives the advance back that settled two sales, once the last payment on account is deleted', async () => {
  const sales = [await sell(50_000, -2), await sell(50_000, -1), await sell(50_000, 0)]
  const asked = () => [...sales.map((id) => stateOf(id).due), creditOf('customer-1')]
  await addCredit('customer', 'customer-1', -70_000)
  // 80,000 in cash and 70,000 in advance make up the 150,000 of the three sales. The first payment
  // settles the first sale, the second puts 30,000 on the second sale, and the advance does the
  // rest.
  const { payments } = await payCustomerAccount('customer-1', 80_000)
  expect(asked()).toEqual([0, 0, 0, 0])

  await deletePayment(payments[1]?.id ?? '')
  // Without those 30,000 the advance no longer closes the account, so all 70,000 of it comes back,
  // also what had settled the third sale.
  expect(asked()).toEqual([0, 50_000, 50_000, 70_000])
  await restoreTrash(await trashItems())
  expect(asked()).toEqual([0, 0, 0, 0])
})

it('restores an undone payment with the advance that settled another sale, though a third is in the trash', async () => {
  const [first = '', second = '', third = ''] = [
    await sell(10_000, -2),
    await sell(40_000, -1),
    await sell(20_000, 0),
  ]
  await addCredit('customer', 'customer-1', -60_000)
  const { payments } = await payCustomerAccount('customer-1', 10_000)
  await deletePayment(payments[0]?.id ?? '')
  // The second sale goes to the trash too and stays there, so its 40,000 of the advance has
  // nothing to settle when the payment returns.
  await deleteInvoice(second)
  const items = await trashItems()
  const restored = await restoreTrash(items.filter(({ kind }) => kind === 'payment'))
  expect(restored).toMatchObject({ refused: [], notes: [] })
  // Of the 60,000 advance, 20,000 settles the third sale again and 40,000 remains credit.
  expect([stateOf(first).due, stateOf(third).due, creditOf('customer-1')]).toEqual([0, 0, 40_000])
})

it('restores an undone payment without the advance that was spent since', async () => {
  const id = await sell(200_000, -2)
  await addCredit('customer', 'customer-1', -150_000)
  await deletePayment((await addPayment(id, 50_000)) ?? '')
  // The new sale takes 100,000 of the advance that the deletion had set free. The 50,000 left
  // cannot close the first sale beside its restored payment, so it stays credit and a note says
  // so.
  await sell(100_000, 20)
  const { notes } = await restoreTrash(await trashItems())
  expect(notes).toEqual([expect.stringContaining(CREDIT_SPENT)])
  expect([stateOf(id).due, creditOf('customer-1')]).toEqual([150_000, 50_000])
})

it('keeps the money that was received when such a sale is lowered, and gives the credit back', async () => {
  const id = await sell(200_000, 20)
  await addCredit('customer', 'customer-1', -150_000)
  await addPayment(id, 10_000)
  // The advance of 150,000 cannot close a remainder of 190,000, so it waits. The next 40,000
  // brings the remainder down to 150,000, and then it is used up.
  expect([stateOf(id).due, creditOf('customer-1')]).toEqual([190_000, 150_000])
  await addPayment(id, 40_000)
  expect([stateOf(id).due, creditOf('customer-1')]).toEqual([0, 0])

  const sale = storedRow('invoices', id)
  const items = sale?.items.map((line) => ({ ...line, unitPrice: 100_000 })) ?? []
  // The stored sale is spread into the input with its id, so this edits that sale instead of
  // adding one.
  await saveInvoice(anInvoiceInput({ ...sale, items }))
  await reducePayments(id, 100_000)
  // Payments with fromBalance were taken from credit. The others are money that was really
  // received, and these must survive the lower price.
  const received = getData().payments?.filter(({ fromBalance }) => !fromBalance)
  // The default sort compares numbers as text, which gives the right order here as both have five
  // digits.
  expect(received?.map(({ amount }) => amount).sort()).toEqual([10_000, 40_000])
  // The sale now costs 100,000 and 50,000 was received, so it needs just 50,000 of the advance and
  // gives 100,000 back.
  expect(creditOf('customer-1')).toBe(100_000)
})

it('leaves a waiver on the sale that it settled, though the next one falls due before that', async () => {
  const waived = await sell(100_000, 25)
  await addAdjustment('customer', 'customer-1', -100_000)
  const items = [anInvoiceLine({ unitPrice: 100_000 })]
  // Saved directly because sell() would date it 30 days back. It is due today, 25 days before the
  // waived one, and must still not draw the waiver to itself.
  const next = await saveInvoice(anInvoiceInput({ items, date: TODAY, dueDate: TODAY }))
  expect([waived, next].map((id) => stateOf(id).due)).toEqual([0, 100_000])
})

it('tells the same remainder on the first receipt as on the sale', async () => {
  await addAdjustment('customer', 'customer-1', -40_000)
  const items = [anInvoiceLine({ unitPrice: 100_000 })]
  // The waiver was there before the sale: 100,000 - 40,000 - 30,000 leaves 30,000, and the receipt
  // has to name that figure, not 70,000.
  const id = await saveInvoice(anInvoiceInput({ items, initialPaid: 30_000 }))
  expect(stateOf(id).due).toBe(30_000)
  expect(getData().payments).toMatchObject([{ amount: 30_000, remainingAtIssue: 30_000 }])
})

it('takes what he pays of a raised debt for no credit', async () => {
  await addAdjustment('customer', 'customer-1', 100_000)
  // The payment only meets the debt that was raised by hand, so nothing is left over and the next
  // sale asks its full 70,000.
  await payCustomerAccount('customer-1', 100_000)
  expect(creditOf('customer-1')).toBe(0)
  expect(stateOf(await sell(70_000, 20)).due).toBe(70_000)
})

// The same two steps in either order leave him 5,000 ahead. It is credit only where he paid
// 100,000 with 95,000 owed; a discount given after he paid is no money of his. The next sale costs
// 70,000 - 5,000 = 65,000 either way.
it.each([
  { what: 'paid in spite of a discount on it is credit', steps: ['discount', 'pay'], credit: 5_000 },
  { what: 'had paid before he got one is none', steps: ['pay', 'discount'], credit: 0 },
])('what of an old debt he $what, and his next sale costs him as much less', async ({ steps, credit }) => {
  await setOpeningBalance('customer', 'customer-1', 100_000)
  for (const step of steps) {
    if (step === 'pay') await payCustomerAccount('customer-1', 100_000)
    else await addAdjustment('customer', 'customer-1', -5_000)
  }
  expect(creditOf('customer-1')).toBe(credit)
  expect(stateOf(await sell(70_000, 20)).due).toBe(65_000)
})

it('leaves a discount on the sale that it settled when his previous balance is typed late', async () => {
  const sale = await sell(100_000, -2)
  await addAdjustment('customer', 'customer-1', -5_000)
  await addPayment(sale, 95_000)
  await setOpeningBalance('customer', 'customer-1', 50_000)
  expect(stateOf(sale)).toEqual(SETTLED)
  // A debt added by mistake and taken off again must not shift the earlier discount either.
  for (const mistake of [20_000, -20_000]) await addAdjustment('customer', 'customer-1', mistake)
  expect(stateOf(sale)).toEqual(SETTLED)

  await addAdjustment('customer', 'customer-1', -10_000)
  // The previous balance is down to 40,000 after the new discount, so 5,000 of these 45,000 is
  // credit.
  await payCustomerAccount('customer-1', 45_000)
  expect([stateOf(sale), creditOf('customer-1')]).toEqual([SETTLED, 5_000])
})

it('lowers a previous balance that is typed late by its discount, and not the next sale, once an advance was spent', async () => {
  await addCredit('customer', 'customer-1', -100_000)
  // The advance is paid out in full, so it leaves nothing behind. The discount then cancels the
  // 50,000 balance exactly, and the next sale has no claim on it.
  await refundCustomerCredit('customer-1', 100_000)
  await setOpeningBalance('customer', 'customer-1', 50_000)
  await addAdjustment('customer', 'customer-1', -50_000)
  expect(stateOf(await sell(80_000, 20)).due).toBe(80_000)
})

/**
 * This sets the balance and does not add to it: a second call replaces the amount of the first.
 */
const owedBefore = (amount: number) => setOpeningBalance('customer', 'customer-1', amount)

it.each([
  { how: 'is corrected', raise: () => owedBefore(150_000) },
  {
    how: 'is corrected, and he had been given back what he paid beyond the lower one',
    // Runs before the sale is made: he pays 20,000 with nothing owed and gets it back, which must
    // not count as money towards the higher balance.
    payMore: async () => {
      await payCustomerAccount('customer-1', 20_000)
      await refundCustomerCredit('customer-1', 20_000)
    },
    raise: () => owedBefore(150_000),
  },
  {
    how: 'comes with a file',
    // An import reaches the balance by another way than typing it, and has to leave the sale alone
    // just the same.
    raise: () =>
      applyCustomerImport([{ outcome: 'update', name: 'سالم', existingId: 'customer-1', opening: 150_000 }]),
  },
])(
  'leaves a discount on the sale that it settled when a previous balance that he paid $how',
  async (given) => {
    await owedBefore(100_000)
    await payCustomerAccount('customer-1', 100_000)
    await given.payMore?.()
    const sale = await sell(50_000, -2)
    await addAdjustment('customer', 'customer-1', -50_000)
    await given.raise()
    expect(stateOf(sale)).toEqual(SETTLED)
    // 150,000 less the 100,000 that he paid. The rest belongs to the previous balance and to no
    // sale, so the invoice count is 0.
    expect(useDebtors.read()).toMatchObject([{ remaining: 50_000, invoiceCount: 0 }])
  },
)

it.each([
  {
    money: 'was moved from another customer',
    free: async () => {
      // The other customer owes nothing, so his whole 50,000 can move, and it settles the sale of
      // 50,000.
      const { groupId = '' } = await payCustomerAccount('customer-2', 50_000)
      await movePayment({ kind: 'group', groupId }, 'customer-1')
    },
  },
  {
    money: 'was paid too much on another sale',
    free: async (other: string) => {
      // Lowering the paid sale from 200,000 to 150,000 frees the same 50,000.
      await saveInvoice(anInvoiceInput({ id: other, items: [anInvoiceLine({ unitPrice: 150_000 })] }))
    },
  },
])('leaves a sale settled by money that $money when his previous balance is typed late', async ({ free }) => {
  const other = await sell(200_000, -2)
  await addPayment(other, 200_000)
  const sale = await sell(50_000, -2)
  await free(other)
  await owedBefore(20_000)
  await owedBefore(30_000)
  expect(stateOf(sale)).toEqual(SETTLED)

  // Only the previous balance, last set to 30,000, is still owed, so this payment closes the
  // account with nothing over.
  await payCustomerAccount('customer-1', 30_000)
  expect([stateOf(sale), useDebtors.read(), creditOf('customer-1')]).toEqual([SETTLED, [], 0])
})

it.each([
  { what: 'a discount', settle: () => addAdjustment('customer', 'customer-1', -5_000) },
  {
    what: 'money moved to him',
    settle: async () => {
      const { groupId = '' } = await payCustomerAccount('customer-2', 5_000)
      await movePayment({ kind: 'group', groupId }, 'customer-1')
    },
  },
])('leaves a sale settled by $what when one of an earlier day is typed', async ({ settle }) => {
  const sale = await sell(100_000, 0)
  await addPayment(sale, 95_000)
  await settle()
  // Older than the first sale by two days, it would come first if the 5,000 were shared out anew.
  // It has to ask its full 30,000 instead.
  const earlier = await sell(30_000, -2)
  expect([stateOf(sale), stateOf(earlier).due]).toEqual([SETTLED, 30_000])
})

it('leaves a discount on the sale that it settled when a later one lowers his previous balance', async () => {
  const sale = await sell(10_000, 0)
  await addAdjustment('customer', 'customer-1', -10_000)
  await owedBefore(70_000)
  const earlier = await sell(10_000, -2)
  // The sale already has its own discount, so this one lowers the previous balance from 70,000 to
  // 20,000 and passes the earlier sale by.
  await addAdjustment('customer', 'customer-1', -50_000)
  expect([stateOf(sale), stateOf(earlier).due]).toEqual([SETTLED, 10_000])

  // 20,000 of the balance and 10,000 of the earlier sale make exactly 30,000.
  await payCustomerAccount('customer-1', 30_000)
  expect([stateOf(earlier), creditOf('customer-1')]).toEqual([SETTLED, 0])
})

it('pays no sale with the worth of goods that a previous balance had taken, once that is corrected', async () => {
  await owedBefore(30_000)
  const first = await sell(90_000, -2)
  await payCustomerAccount('customer-1', 100_000)
  const customer = { customerId: 'customer-1', customerName: 'سالم' }
  await createCustomerReturn(customer, { allocations: [{ invoiceId: first, lineIndex: 0, qty: 1 }] })
  // He owed 120,000, paid 100,000 and brought back goods worth 90,000, so he is 70,000 ahead and
  // this sale asks 20,000.
  const sale = await sell(90_000, 20)
  // The extra 30,000 stays on the balance and is not charged to the sale, which keeps asking
  // 20,000. Together they make the 50,000 paid next.
  await owedBefore(60_000)
  expect(stateOf(sale).due).toBe(20_000)

  await payCustomerAccount('customer-1', 50_000)
  expect([stateOf(sale), creditOf('customer-1')]).toEqual([SETTLED, 0])
})

it.each([
  { what: 'sale', remove: (sale: string) => deleteInvoice(sale) },
  {
    what: 'payment',
    // The payment taken from credit is the one that carries the 20,000 advance onto the sale.
    remove: () => deletePayment(getData().payments?.find(({ fromBalance }) => fromBalance)?.id ?? ''),
  },
])('restores a $what with the credit that it took before his previous balance was typed', async (given) => {
  await addCredit('customer', 'customer-1', -20_000)
  const sale = await saveInvoice(anInvoiceInput({ items: [anInvoiceLine({ unitPrice: 100_000 })] }))
  await owedBefore(50_000)
  await given.remove(sale)
  // The balance typed in between must not claim the 20,000 while the row is in the trash: 100,000
  // - 20,000 is still 80,000 after the restoring.
  expect(await restoreTrash(await trashItems())).toMatchObject({ refused: [], notes: [] })
  expect(stateOf(sale).due).toBe(80_000)
})

it('settles what is asked again for a discount, though his previous balance was typed before that', async () => {
  const sale = await sell(100_000, -2)
  for (const discount of [-10_000, -10_000]) await addAdjustment('customer', 'customer-1', discount)
  await addPayment(sale, 80_000)
  await owedBefore(50_000)
  // This takes back half of the discounts. They had settled the sale, so the sale asks for 10,000
  // again, although the 50,000 balance is also open.
  await addAdjustment('customer', 'customer-1', 10_000)
  expect(stateOf(sale).due).toBe(10_000)

  await payCustomerAccount('customer-1', 60_000)
  expect([stateOf(sale), creditOf('customer-1')]).toEqual([SETTLED, 0])
})

it('asks for a sale again once the credit that paid it is gone, not the money for a debt typed since', async () => {
  const advance = await payCustomerAccount('customer-1', 50_000)
  const sale = await sell(50_000, -2)
  await applyCreditToInvoices('customer-1')
  await owedBefore(100_000)
  const later = await payCustomerAccount('customer-1', 100_000)

  // Voiding the later money reopens the previous balance alone. The sale was paid from the first
  // payment and depends on that one only.
  await voidMoneyRecord({ kind: 'group', groupId: later.groupId ?? '' })
  expect(stateOf(sale)).toEqual(SETTLED)
  await voidMoneyRecord({ kind: 'group', groupId: advance.groupId ?? '' })
  expect(stateOf(sale).due).toBe(50_000)
})

it('leaves a discount on the previous balance, though that was mistyped for a moment', async () => {
  await owedBefore(100_000)
  await addAdjustment('customer', 'customer-1', -50_000)
  const sale = await sell(80_000, 20)
  // For a moment the balance is 40,000 lower than its discount. That excess must not stay on the
  // sale once the right amount is typed again.
  await owedBefore(10_000)
  await owedBefore(100_000)
  expect(stateOf(sale).due).toBe(80_000)
})

it('pays no discount out: once a sale gets cheaper and comes back, he has had what he paid', async () => {
  const sale = await sell(100_000, 20)
  await addAdjustment('customer', 'customer-1', -5_000)
  await addPayment(sale, 95_000)
  const items = [anInvoiceLine({ unitPrice: 80_000 })]
  await saveInvoice({ ...anInvoiceInput(), ...storedRow('invoices', sale), items })
  // He paid 95,000 for what now costs 80,000, so 15,000 is his. The discount of 5,000 is not added
  // to that.
  expect(creditOf('customer-1')).toBe(15_000)
  await refundCustomerCredit('customer-1', 15_000)

  const allocations = [{ invoiceId: sale, lineIndex: 0, qty: 1 }]
  await createCustomerReturn({ customerId: 'customer-1', customerName: 'سالم' }, { allocations })
  // Of his 95,000 he has had 15,000 back, which leaves 80,000 for the returned goods.
  expect(creditOf('customer-1')).toBe(80_000)
})

// In the first case the 100,000 was there before the mistake. In the second he paid 120,000, and
// 20,000 of it had gone to the mistaken debt.
it.each([
  { who: 'had left 100', before: () => addCredit('customer', 'customer-1', -100_000), credit: 100_000 },
  {
    who: 'paid it with his sale',
    before: () => sell(100_000, 20),
    pay: () => payCustomerAccount('customer-1', 120_000),
    credit: 20_000,
  },
])('gives a customer who $who his money back once a debt typed by mistake is taken off', async (given) => {
  await given.before()
  await addAdjustment('customer', 'customer-1', 20_000)
  await given.pay?.()
  await addAdjustment('customer', 'customer-1', -20_000)
  expect(creditOf('customer-1')).toBe(given.credit)
  // A discount beyond what he owes is not money that he paid, so his credit does not grow by it.
  await addAdjustment('customer', 'customer-1', -5_000)
  expect(creditOf('customer-1')).toBe(given.credit)
})

describe('a sale that was paid from his credit', () => {
  const CUSTOMER = { customerId: 'customer-1', customerName: 'سالم' }
  const advance = () => addCredit('customer', 'customer-1', -90_000)

  // Each row leaves 90,000 to spend by another way, and returns the id that its own take needs to
  // undo exactly that. The balances in two of the rows are cleared before the advance is given, so
  // they must not change the outcome.
  it.each([
    { credit: 'an advance', give: advance, take: (id = '') => deleteEntry(id) },
    {
      credit: 'an advance, where he had paid a previous balance',
      give: async () => {
        await setOpeningBalance('customer', 'customer-1', 100_000)
        await payCustomerAccount('customer-1', 100_000)
        return advance()
      },
      take: (id = '') => deleteEntry(id),
    },
    {
      credit: 'an advance, where most of a previous balance had been waived',
      give: async () => {
        await setOpeningBalance('customer', 'customer-1', 100_000)
        await addAdjustment('customer', 'customer-1', -90_000)
        await payCustomerAccount('customer-1', 10_000)
        return advance()
      },
      take: (id = '') => deleteEntry(id),
    },
    {
      credit: 'what he paid beyond his debt',
      give: async () => (await payCustomerAccount('customer-1', 90_000)).groupId,
      take: (groupId = '') => voidMoneyRecord({ kind: 'group', groupId }),
    },
    {
      credit: 'a receipt for more than its sale',
      give: async () => addPayment(await sell(10_000, 30), 100_000),
      take: (id = '') => deletePayment(id),
    },
    {
      credit: 'goods that came back',
      give: async () => {
        const sale = await sell(90_000, 30)
        await addPayment(sale, 90_000)
        return createCustomerReturn(CUSTOMER, { allocations: [{ invoiceId: sale, lineIndex: 0, qty: 1 }] })
      },
      take: (id = '') => deleteInvoice(id),
    },
  ])('asks for its money again without $credit, until that is restored', async ({ give, take }) => {
    const id = await give()
    const sale = await sell(80_000, -2)
    await applyCreditToInvoices('customer-1')
    expect(stateOf(sale)).toEqual(SETTLED)

    await take(id)
    // The whole sale is open again, not just a part, since the credit was its only payment.
    expect(stateOf(sale)).toEqual({ due: 80_000, uncovered: 80_000, overdue: true })
    expect(useUnpaidInvoices.read(TODAY)?.map(({ invoice }) => invoice.id)).toContain(sale)

    expect((await restoreTrash(await trashItems())).refused).toEqual([])
    // 90,000 of credit less the 80,000 of the sale.
    expect([stateOf(sale), creditOf('customer-1')]).toEqual([SETTLED, 10_000])
  })

  it('asks for it again where the sale that had left the credit is edited, and takes it', async () => {
    const first = await sell(10_000, 30)
    // 80,000 of this receipt is more than its own sale costs, and that settles the other one.
    await addPayment(first, 90_000)
    const sale = await sell(80_000, -2)
    await applyCreditToInvoices('customer-1')
    const items = [anInvoiceLine({ unitPrice: 90_000 })]
    // At 90,000 the first sale needs its whole receipt, so the 80,000 is withdrawn from the
    // second.
    await saveInvoice({ ...anInvoiceInput(), ...storedRow('invoices', first), items })
    expect([first, sale].map((id) => stateOf(id).due)).toEqual([0, 80_000])
    expect(useUnpaidInvoices.read(TODAY)?.map(({ invoice }) => invoice.id)).toEqual([sale])
  })

  it('stays paid where a cashier takes back the money that he had collected', async () => {
    const { uid } = await continueAs('cashier')
    const { groupId = '' } = await payCustomerAccount('customer-1', 90_000)
    await continueAsUser()
    const sale = await sell(80_000, -2)

    // Back to the same cashier by his uid, so he is voiding money that he himself took.
    await continueAsUser(uid)
    await expect(voidMoneyRecord({ kind: 'group', groupId })).rejects.toThrow('ممن يملك حذف الدفعات')
    expect([stateOf(sale), creditOf('customer-1')]).toEqual([SETTLED, 10_000])
    // The refusal comes before anything is sent to the database, so no write was turned down
    // there.
    expect(await takeRefusedWrites()).toEqual([])
  })

  it('asks for it again once the previous balance is put right that had been in his favour', async () => {
    await setOpeningBalance('customer', 'customer-1', -80_000)
    const sale = await sell(80_000, -2)
    await applyCreditToInvoices('customer-1')
    await setOpeningBalance('customer', 'customer-1', 80_000)
    expect(stateOf(sale)).toEqual({ due: 80_000, uncovered: 80_000, overdue: true })
    // 80,000 of the corrected balance and 80,000 of the sale.
    expect(useDebtors.read()).toMatchObject([{ remaining: 160_000 }])
    // Bringing back what the trash holds must not pay the sale again from a credit that no longer
    // exists.
    await restoreTrash(await trashItems())
    expect(stateOf(sale).due).toBe(80_000)
  })
})

describe('money that becomes free on a paid sale', () => {
  let paid = ''
  let open = ''

  // The last number in the list is his credit; those before it are the due amounts in the order of
  // the ids.
  const asked = (...ids: string[]) => [...ids.map((id) => stateOf(id).due), creditOf('customer-1')]

  // Changes the price and keeps the other stored fields, the id among them, so the payments stay
  // on the sale.
  function priceAt(id: string, unitPrice: number) {
    const items = [anInvoiceLine({ unitPrice })]
    return saveInvoice({ ...anInvoiceInput(), ...storedRow('invoices', id), items })
  }

  beforeEach(async () => {
    paid = await sell(100_000, 20)
    open = await sell(50_000, 25)
    await addPayment(paid, 100_000)
  })

  it('pays the open one before a new one, until the price is raised again', async () => {
    // 20,000 of the receipt is now too much and goes to the open sale at once: 50,000 - 20,000 =
    // 30,000, with no credit left.
    await priceAt(paid, 80_000)
    expect(asked(paid, open)).toEqual([0, 30_000, 0])
    const next = await sell(20_000, 30)
    expect(asked(open, next)).toEqual([30_000, 20_000, 0])

    const { payments } = await payCustomerAccount('customer-1', 40_000)
    expect(payments.map(({ amount }) => amount)).toEqual([30_000, 10_000])
    expect(asked(paid, open, next)).toEqual([0, 0, 10_000, 0])
    // The dearer sale takes its 20,000 back from the open one. The payment of 40,000 stays where
    // it was put.
    await priceAt(paid, 100_000)
    expect(asked(paid, open, next)).toEqual([0, 20_000, 10_000, 0])
  })

  it('is left to be spent once the open one is paid, and comes back whole from a deletion', async () => {
    const payment = await addPayment(open, 50_000)
    await priceAt(paid, 80_000)
    // The open sale is already paid, so the freed 20,000 is spent on this one. When that payment
    // is deleted, the 20,000 does not move over to it.
    const next = await sell(20_000, 30)
    await deletePayment(payment ?? '')
    const before = [0, 50_000, 0, 0]
    expect(asked(paid, open, next)).toEqual(before)

    const remove = [
      () => deleteInvoice(next),
      () => deletePayment(getData().payments?.find(({ fromBalance }) => fromBalance)?.id ?? ''),
    ]
    for (const removed of remove) {
      // The first deleted payment is still in the trash. Its group is noted so that only what this
      // round removes is restored.
      const known = (await trashItems()).map(({ groupId }) => groupId)
      await removed()
      // Once nothing else holds the 20,000, it goes to the open sale: 50,000 - 20,000 = 30,000.
      expect(asked(open)).toEqual([30_000, 0])
      await restoreTrash((await trashItems()).filter(({ groupId }) => !known.includes(groupId)))
      expect(asked(paid, open, next)).toEqual(before)
    }
  })

  it('leaves a receipt to say what is still owed, where he pays a part and his credit another', async () => {
    await addPayment(open, 50_000)
    await priceAt(paid, 80_000)
    const items = [anInvoiceLine({ unitPrice: 70_000 })]
    const next = await saveInvoice(anInvoiceInput({ items, initialPaid: 10_000 }))
    // 70,000 less 10,000 in cash and 20,000 of freed credit. The receipt has to count both, though
    // it is for the cash alone.
    expect(asked(next)).toEqual([40_000, 0])
    const told = getData().payments?.filter(
      ({ invoiceId, fromBalance }) => invoiceId === next && !fromBalance,
    )
    expect(told).toMatchObject([{ amount: 10_000, remainingAtIssue: 40_000 }])
  })

  // 20,000 of the 30,000 went to the raised price and 10,000 to the open sale. When the first sale
  // is lost, those 20,000 move on and leave 20,000 due; the 100,000 receipt made out for the lost
  // sale does not become his credit.
  it.each([
    { why: 'is deleted', lose: () => deleteInvoice(paid) },
    {
      why: 'is given to another customer',
      lose: () =>
        saveInvoice({ ...anInvoiceInput(), ...storedRow('invoices', paid), customerId: 'customer-2' }),
    },
  ])('pays the next one where a sale that he had paid on his account $why', async ({ lose }) => {
    await priceAt(paid, 120_000)
    await payCustomerAccount('customer-1', 30_000)
    expect(asked(paid, open)).toEqual([0, 40_000, 0])
    await lose()
    expect(asked(open)).toEqual([20_000, 0])
  })

  it('is forgotten once it is paid out: a later advance waits for his next sales', async () => {
    await payCustomerAccount('customer-1', 50_000)
    await priceAt(paid, 80_000)
    // The freed 20,000 is paid out, so it may not come back as a claim on the later advance: that
    // stays at 30,000, and the new sale has no offset.
    await refundCustomerCredit('customer-1', 20_000)
    await addCredit('customer', 'customer-1', -30_000)
    await saveInvoice(anInvoiceInput({ skipAutoCredit: true }))
    const [next] = useOpenLedger.read()?.filter(({ due }) => due > 0) ?? []
    expect([next?.offset, creditOf('customer-1')]).toEqual([0, 30_000])
  })

  const project = aProject({ customerId: 'customer-1' })
  const bringBack = (invoiceId: string, refundCash?: number) =>
    createCustomerReturn(
      { customerId: 'customer-1', customerName: 'سالم' },
      { allocations: [{ invoiceId, lineIndex: 0, qty: 1 }], refundCash },
    )

  // The totals add up the open sale and one more. They are lowest for the project, where the
  // returned goods had first paid the open 50,000 and the rest went to the project's sale.
  it.each([
    {
      why: 'has paid an old debt',
      use: async () => {
        await setOpeningBalance('customer', 'customer-1', 100_000)
        await bringBack(paid)
      },
      asked: 60_000,
    },
    {
      why: 'was given back before the price fell',
      use: async () => {
        const items = [anInvoiceLine({ qty: 2, unitPrice: 30_000 })]
        const sale = await saveInvoice(anInvoiceInput({ items, initialPaid: 60_000 }))
        await bringBack(sale, 30_000)
        const cheaper = [anInvoiceLine({ qty: 2, unitPrice: 25_000 })]
        await saveInvoice({ ...anInvoiceInput(), ...storedRow('invoices', sale), items: cheaper })
      },
      asked: 55_000,
    },
    {
      why: 'was spent on a project',
      use: async () => {
        await bringBack(paid)
        const items = [anInvoiceLine({ unitPrice: 80_000 })]
        await saveInvoice(anInvoiceInput({ items, projectId: project.id }))
      },
      asked: 10_000,
    },
  ])('pays no more once it $why: later advances wait until he spends them', async ({ use, asked }) => {
    await use()
    // Without the automatic credit, the sale shows what it is asked before any advance is applied
    // to it.
    const next = await saveInvoice(anInvoiceInput({ skipAutoCredit: true }))
    const dues = () => sumOf([open, next], (id) => stateOf(id).due ?? 0)
    expect(dues()).toBe(asked)
    await addCredit('customer', 'customer-1', -30_000)
    expect(dues()).toBe(asked)
    // Advances given after the freed money was used must leave the total as it was, whether they
    // are for the account or for a project.
    await recordAdvance({ project, amount: 40_000, method: 'cash' })
    expect(dues()).toBe(asked)
  })

  it('pays a sale of his project, and is not paid out before that', async () => {
    await payCustomerAccount('customer-1', 50_000)
    await saveInvoice(anInvoiceInput({ projectId: 'villa', skipAutoCredit: true }))
    // The freed 5,000 goes to the project's sale, the only one open, and halves it to 5,000.
    // Nothing is left as credit, so the refund below gives undefined.
    await priceAt(paid, 95_000)
    const [claim] = useOpenLedger.read()?.filter(({ projectId }) => projectId) ?? []
    expect([claim?.due, claim?.uncovered, creditOf('customer-1')]).toEqual([5_000, 5_000, 0])
    expect(await refundCustomerCredit('customer-1', 5_000)).toBeUndefined()
  })
})
