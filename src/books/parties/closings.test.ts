/*
 * Checks closings, the final invoices that sum up an account or a project, and the line they make
 * on the customer's statement. Most tests build an account through real sales, payments and
 * returns, reckon its figures, save a closing with them and read the statement back. The closing's
 * line has to keep the balance of its paper whatever happens later, and what changed since stands
 * in rows beside it, so that the statement still ends at the true balance. Others cover numbering,
 * restoring, closed periods and the end of a project.
 */
import { clearReceivedCheque } from '@/books/expenses/clearCheque'
import { saveSettings } from '@/books/frame/settings'
import { addPayment, payCustomerAccount } from '@/books/sales/collect'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deletePayment, restorePayment } from '@/books/sales/deletePayment'
import { movePayment } from '@/books/sales/movePayment'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { exchangeAtTill } from '@/books/till/exchangeAtTill'
import { returnClearedCheque } from '@/books/trash/returnedCheques'
import { aCheque } from '@/core/money/testing/fixtures'
import type { AccountClosing } from '@/core/parties/closing'
import { reckon } from '@/core/parties/reckoning'
import { accountBalanceOf } from '@/core/parties/remaining'
import { aProject } from '@/core/projects/testing/fixtures'
import { recordsWith } from '@/core/records/lists'
import { deriveAll } from '@/core/sales/paymentState'
import { aClosing, aCustomer, anInvoice, anInvoiceLine, aPayment } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import type { DeletedPayment } from '@/core/trash/trashItem'
import { isoDay } from '@/core/values/days'
import { getData, storedRow } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { useCustomerLedger } from '@/store/views/parties'
import { deleteClosing, issueClosingNumber, restoreClosing, saveClosing } from './closings'
import { refundCustomerCredit } from './credit'
import { deleteEntry } from './deleteEntry'

/**
 * The retention is a negative line marked `hold`, so the invoice asks for less while the amount
 * stays known as held back.
 */
const claimOn = (projectId: string, retention: number) =>
  anInvoice({
    id: projectId,
    projectId,
    items: [anInvoiceLine(), anInvoiceLine({ unitPrice: -retention, hold: 'retention' })],
  })

beforeEach(() => openTestBusiness({ invoices: [claimOn('villa', 500), claimOn('shop', 300)] }))

// The two seeded claims hold 500 and 300: the whole account gives 800 and the shop alone 300. A
// supplier's closing gets no figure, nor does one that is passed with `held: 0`.
it.each<[string, Partial<AccountClosing>, number | undefined]>([
  ["a customer's whole account", {}, 800],
  ['one project', { projectId: 'shop' }, 300],
  ["a supplier's account", { party: 'supplier' }, undefined],
  ['an account that is said to hold none', { held: 0 }, undefined],
])('notes the retention still held on %s', async (_what, fields, held) => {
  await saveClosing(aClosing(fields))
  expect(getData().closings?.map((closing) => closing.held)).toEqual([held])
})

it.each([
  { party: 'customer', totalSales: 0 },
  { party: 'supplier', totalSales: 5_000 },
] as const)("numbers a $party's closing once, and restores it with that number", async (fields) => {
  await continueAs('accountant')
  const id = await saveClosing({ ...aClosing(fields), id: undefined })
  // Two requests at once must agree on one number, rather than take 1 and 2.
  expect(await Promise.all([issueClosingNumber(id), issueClosingNumber(id)])).toEqual([1, 1])

  const closing = storedRow('closings', id)
  await deleteClosing(id)
  expect(getData()).toMatchObject({ closings: [], trail: [{ docId: id }] })
  // The closing was read after it got its number, so the restored row carries serial 1, and its
  // trail entry goes.
  if (closing) await restoreClosing(closing)
  expect(getData()).toMatchObject({ closings: [{ id, serial: 1 }], trail: [] })
})

it('brings back no closing that its documents no longer bear out', async () => {
  const [sale] = getData().invoices ?? []
  const closing = aClosing({ projectId: 'villa', invoiceIds: ['villa'], totalSales: sale?.total })
  await seed({ closings: [closing] })
  await deleteClosing(closing.id)
  // `anew` takes over the same invoice, so bringing the old closing back would put that invoice on
  // two closings.
  await saveClosing({ ...closing, id: 'anew' })
  await expect(restoreClosing(closing)).rejects.toThrow('فاتورة نهائية أخرى')
  // With the rival gone, the refusals below can come only from the changed invoice.
  await deleteClosing('anew')
  // In turn, the total no longer matches the closing's `totalSales`, and the invoice no longer
  // belongs to its project.
  for (const change of [{ total: 8_000 }, { projectId: 'shop' }]) {
    await seed({ invoices: [{ ...claimOn('villa', 500), ...change }] })
    await expect(restoreClosing(closing)).rejects.toThrow('تغيّرت فواتيرها')
  }
})

// The exchange carries 8,000 from the returned goods to the new ones. A closing that holds one
// side needs a row for it, plus 8,000 beside the return and minus 8,000 beside the new sale; one
// that holds both needs none.
it.each([
  { holds: 'what came back', invoiceIds: ['sold', 'back'], told: [['استبدال بضاعة', 8_000]] },
  { holds: 'the new goods', invoiceIds: ['back-sale'], told: [['استبدال بضاعة', -8_000]] },
  { holds: 'both', invoiceIds: ['sold', 'back', 'back-sale'], told: [] },
])(
  'comes to the same on the statement where it holds $holds of an exchange',
  async ({ invoiceIds, told }) => {
    await openTestBusiness({
      customers: [aCustomer()],
      catalog: [aProduct({ id: 'cap', stock: 1 })],
      invoices: [anInvoice({ id: 'sold', total: 10_000, items: [anInvoiceLine({ unitPrice: 10_000 })] })],
      payments: [aPayment({ invoiceId: 'sold', amount: 10_000 })],
    })
    const back = [{ lineIndex: 0, qty: 1 }]
    const out = [{ productId: 'cap', qty: 1, unitPrice: 8_000 }]
    await exchangeAtTill({ id: 'back', saleId: 'sold', back, out })

    const { invoices, payments } = getData()
    // Reckons just the documents this closing names, though the payments passed in are those of
    // the whole business.
    const figures = reckon(deriveAll(recordsWith(invoiceIds, invoices), payments), payments)
    await saveClosing({ ...aClosing({ ...figures, invoiceIds }), date: isoDay() })
    const { lines = [] } = useCustomerLedger.read('customer-1') ?? {}
    // The closing's line is the one with children, the rows that explain its balance.
    const line = lines.find(({ children }) => children)
    expect(line && line.debit - line.credit).toBe(figures.balance)
    const rows = (line?.children ?? []).filter(({ label }) => label === 'استبدال بضاعة')
    expect(rows.map(({ label, debit, credit }) => [label, debit - credit])).toEqual(told)
    // However the documents are split, the account itself ends at zero.
    expect(lines.at(-1)?.balance).toBe(0)
  },
)

const sell = (unitPrice: number, initialPaid?: number) =>
  saveInvoice(anInvoiceInput({ date: isoDay(), items: [anInvoiceLine({ unitPrice })], initialPaid }))

/**
 * Sells one piece paid in full and takes it back, which leaves its price as credit on the
 * customer's account.
 */
async function payAndBringBack(price: number) {
  const allocations = [{ invoiceId: await sell(price, price), lineIndex: 0, qty: 1 }]
  await createCustomerReturn({ customerId: 'customer-1', customerName: 'سالم' }, { allocations })
}

// `spent` counts only the credit from returned goods. In the second case the advance of 30,000
// raises what was paid to 130,000, yet `spent` stays at 100,000.
it.each([
  { of: 'returned goods', advance: 0, paid: 100_000, spent: 100_000 },
  { of: 'an advance and returned goods', advance: 30_000, paid: 130_000, spent: 100_000 },
])(
  'counts money once that was spent out of $of, on paper and on the statement',
  async ({ advance, paid, spent }) => {
    await openTestBusiness({ customers: [aCustomer()] })
    await payAndBringBack(100_000)
    if (advance) await payCustomerAccount('customer-1', advance)
    await sell(220_000)

    const ledger = useCustomerLedger.read('customer-1')
    const figures = reckon(ledger?.rows ?? [], ledger?.payments, ledger?.spent)
    // The 100,000 was paid for the first sale and then used again for the second; counted twice it
    // would come to 200,000. Counted once, 120,000 stays due, or 90,000 with the advance.
    expect(figures).toMatchObject({ totalPaid: paid, balance: 220_000 - paid })
    expect(Object.values(figures.spent ?? {})).toEqual([spent])
    const invoiceIds = ledger?.rows.map(({ id }) => id)
    await saveClosing({ ...aClosing({ ...figures, invoiceIds }), date: isoDay() })
    const { lines = [] } = useCustomerLedger.read('customer-1') ?? {}
    const line = lines.find(({ children }) => children)
    expect(line && line.debit - line.credit).toBe(figures.balance)
    expect(lines.at(-1)?.balance).toBe(220_000 - 100_000 - advance)
  },
)

describe('the line of a closing on the statement', () => {
  const cheque = aCheque({ id: 'cheque', date: '2024-05-09', number: '77' })
  const clear = () => clearReceivedCheque(cheque, { partyId: 'customer-1', amount: 4_000, method: 'cheque' })
  // Carries the deleted payment from a case's `before` to its `after`, which restores it.
  let deleted: DeletedPayment | undefined

  // Takes the figures from the statement as it stands at that moment, so whatever `before` did is
  // on the paper and whatever `after` does is not.
  async function issue() {
    const { rows = [], payments } = useCustomerLedger.read('customer-1') ?? {}
    await saveClosing({ ...aClosing({ ...reckon(rows, payments), invoiceIds: ['sale'] }), date: isoDay() })
  }

  beforeEach(() =>
    openTestBusiness({
      customers: [aCustomer()],
      cheques: [cheque],
      invoices: [anInvoice({ id: 'sale', total: 10_000, customerId: 'customer-1' })],
    }),
  )

  // `paper` is the balance at issue, and `beside` lists the rows that later events must add, as
  // debit less credit. The sale is 10,000 and the money that comes or goes is 4,000.
  it.each([
    {
      when: 'another phone sends what it had collected before',
      after: () => seed({ payments: [aPayment({ invoiceId: 'sale', amount: 4_000 })] }),
      paper: 10_000,
      beside: [['دفعة', -4_000]],
    },
    {
      when: 'a payment comes back from the trash',
      // The payment is in the trash when the closing is issued, so the paper reads 10,000 and the
      // restored 4,000 stands beside it.
      async before() {
        await addPayment('sale', 4_000, 'cash', '2024-05-09', { id: 'paid' })
        deleted = await deletePayment('paid')
      },
      after: () => deleted && restorePayment(deleted),
      paper: 10_000,
      beside: [['دفعة', -4_000]],
    },
    {
      when: 'the return of a cheque is taken back',
      // The collected 4,000 and its return cancel out on the paper. Deleting the return's entry
      // afterwards lets the payment count again.
      async before() {
        await clear()
        await saveSettings({ booksClosedThrough: '2024-05-31' })
        await returnClearedCheque('cheque')
      },
      after: () => deleteEntry('cheque-returned'),
      paper: 10_000,
      beside: [['دفعة', -4_000]],
    },
    {
      when: 'a cheque comes back',
      before: clear,
      // The paper already counted the cheque and says 6,000, so its return adds 4,000 beside it
      // and the customer owes 10,000 again.
      after: () => returnClearedCheque('cheque'),
      paper: 6_000,
      beside: [['صك مرتجع 77', 4_000]],
    },
    {
      when: 'it comes back from the trash itself, after a cheque and more money',
      before: clear,
      // The closing misses two events while it is deleted or before that, and must come back with
      // its old 6,000. The rows beside it, plus 4,000 and minus 1,000, bring the account to 9,000.
      async after() {
        await returnClearedCheque('cheque')
        const closing = storedRow('closings', 'closing-1')
        await deleteClosing('closing-1')
        await addPayment('sale', 1_000, 'cash', '2024-05-09')
        if (closing) await restoreClosing(closing)
      },
      paper: 6_000,
      beside: [
        ['دفعة', -1_000],
        ['صك مرتجع 77', 4_000],
      ],
    },
    {
      when: 'it comes back from the trash without a payment',
      before: () => addPayment('sale', 4_000, 'cash', '2024-05-09', { id: 'paid' }),
      // The payment that the paper counted no longer exists, so no row can name it. The 4,000 that
      // is missing goes into a general row for what lies outside the closing.
      async after() {
        const closing = storedRow('closings', 'closing-1')
        await deleteClosing('closing-1')
        await deletePayment('paid')
        if (closing) await restoreClosing(closing)
      },
      paper: 6_000,
      beside: [['خارج الفاتورة النهائية', 4_000]],
    },
  ])('says what its paper says when $when', async ({ before, after, paper, beside }) => {
    await before?.()
    await issue()
    await after()

    const { lines = [] } = useCustomerLedger.read('customer-1') ?? {}
    const told = lines.map(({ label, debit, credit }) => [label, debit - credit])
    expect(storedRow('closings', 'closing-1')?.balance).toBe(paper)
    // The order of the rows is left open here; the length check below sees to it that no further
    // row slips in.
    expect(told).toEqual(expect.arrayContaining([['فاتورة نهائية', paper], ...beside]))
    expect(told).toHaveLength(1 + beside.length)
    // The rows must add up to the balance that is worked out separately from the books.
    expect(lines.at(-1)?.balance).toBe(accountBalanceOf(getData(), 'customer-1'))
  })
})

it('goes on saying what its paper says once money that it counts as spent is back on his account', async () => {
  await openTestBusiness({ customers: [aCustomer()] })
  await payAndBringBack(100_000)
  // Of the 100,000 in credit 40,000 is paid out, so the closing is issued at minus 60,000.
  const refund = await refundCustomerCredit('customer-1', 40_000)
  const { rows = [], payments, spent } = useCustomerLedger.read('customer-1') ?? {}
  const invoiceIds = rows.map(({ id }) => id)
  await saveClosing({ ...aClosing({ ...reckon(rows, payments, spent), invoiceIds }), date: isoDay() })
  // Taking the refund back returns 40,000 to his credit. The closing keeps minus 60,000 and a row
  // of minus 40,000 brings the account to minus 100,000.
  await deleteEntry(refund?.entryId ?? '')

  const { lines = [] } = useCustomerLedger.read('customer-1') ?? {}
  expect(lines.map(({ label, debit, credit }) => [label, debit - credit])).toEqual([
    ['فاتورة نهائية', -60_000],
    ['خارج الفاتورة النهائية', -40_000],
  ])
})

it('counts a payment that was moved to him once, however many of the papers name it', async () => {
  const another = aCustomer({ id: 'another' })
  const his = { customerId: another.id, total: 2_000 }
  await openTestBusiness({
    customers: [aCustomer(), another],
    invoices: [anInvoice({ id: 'first', ...his }), anInvoice({ id: 'second', ...his })],
  })
  // One payment of 4,000 covers two invoices of 2,000, so it is stored as a group and has to be
  // moved as a group.
  const { groupId = '' } = await payCustomerAccount(another.id, 4_000)
  await movePayment({ kind: 'group', groupId }, 'customer-1')
  const told = () =>
    useCustomerLedger.read('customer-1')?.lines.map(({ label, debit, credit }) => [label, debit - credit])
  // On the new customer's statement the group is a single row, not one for each invoice it had
  // paid.
  expect(told()).toEqual([['تسديد على الحساب', -4_000]])

  // Closes a single invoice at a time, under an id of its own, so that two closings can draw on
  // the same moved payment.
  const issue = async (id: string) => {
    const { rows = [], payments, spent } = useCustomerLedger.read('customer-1') ?? {}
    const figures = reckon(recordsWith([id], rows), payments, spent)
    await saveClosing({ ...aClosing({ ...figures, id: `of ${id}`, invoiceIds: [id] }), date: isoDay() })
  }
  await seed({ invoices: [anInvoice({ id: 'sale', total: 3_000 })] })
  await issue('sale')
  // The sale takes 3,000 of the 4,000, so its closing stands at zero and 1,000 is left on the
  // payment's row.
  expect(told()).toEqual([
    ['تسديد على الحساب', -1_000],
    ['فاتورة نهائية', 0],
  ])

  await seed({ invoices: [anInvoice({ id: 'typed late', date: '2024-05-01', total: 4_000 })] })
  await issue('typed late')
  // Both papers say they are fully paid, which makes 7,000 out of a payment of 4,000. The row of
  // 3,000 outside them makes up the difference, and the payment has no row left.
  expect(told()).toEqual([
    ['فاتورة نهائية', 0],
    ['فاتورة نهائية', 0],
    ['خارج الفاتورة النهائية', 3_000],
  ])
})

// Saving or restoring a closing sets the project's `closedAt` to the closing's date, and deleting
// the last one clears it.
it('ends its project as long as it stands', async () => {
  const project = aProject()
  await openTestBusiness({ projects: [project] })
  const closing = aClosing({ projectId: project.id })
  const endedOn = () => storedRow('projects', project.id)?.closedAt
  await saveClosing(closing)
  expect(endedOn()).toBe(closing.date)
  await deleteClosing(closing.id)
  expect(endedOn()).toBeUndefined()
  await restoreClosing(closing)
  // A second closing of the same project, so that deleting the first one below must not open the
  // project again.
  await saveClosing({ ...closing, id: 'rest' })
  await deleteClosing(closing.id)
  expect(endedOn()).toBe(closing.date)
})

it('neither moves nor deletes a closing of a closed period', async () => {
  await seed({ closings: [aClosing()], settings: { booksClosedThrough: '2024-05-31' } })
  // June is open, so the refusal comes from the date the closing already has.
  await expect(saveClosing(aClosing({ date: '2024-06-01' }))).rejects.toThrow('الدفاتر مقفلة')
  await expect(deleteClosing('closing-1')).rejects.toThrow('الدفاتر مقفلة')
})
