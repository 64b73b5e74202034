/*
 * Renders the invoice page over a seeded test business and checks the Arabic texts, the controls
 * on offer and the records stored afterwards. A test first opens the business with its books, then
 * switches to another user if it needs one, and only then renders, with the parameters of the
 * address passed as `opening`. Stored money is in thousandths of a dinar, so 1_500_000 reads as
 * 1,500 on the page. Views and data are also read directly, to show that the books changed along
 * with the screen.
 */
import { act, fireEvent, fireEventAsync, renderAsync, screen, waitFor } from '@testing-library/react-native'
import { router } from 'expo-router'

import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { DEFAULT_PAYMENT_METHODS } from '@/core/money/paymentMethods'
import { aShift } from '@/core/money/testing/fixtures'
import { aCustomer, anInvoice, anInvoiceLine, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { aMembership } from '@/core/team/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { madeHref } from '@/features/sales/rows/invoiceCommands'
import { openAlerts } from '@/platform/device/alerts'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { getData } from '@/store/state/snapshot'
import { auditEvents, continueAs, openTestBusiness, type Seed, seed } from '@/store/testing/testBusiness'
import { useSalesCollectedTwice, useSalesReturnedTwice } from '@/store/views/invoices'
import { setMyPin } from '@/store/webService/approvals'
import { startViewAs } from '@/store/writes/viewAs'
import { InvoiceScreen } from './InvoiceScreen'
import type { InvoiceParams } from './useInvoicePage'

/**
 * The fixtures share default ids. An invoice made without an id is found under `sale.id`, and a
 * payment without an `invoiceId` counts towards this sale, so changing those defaults would break
 * many tests here.
 */
const sale = anInvoice({ total: 1_500_000 })

/**
 * Shows the document with the id of `sale`, whatever was seeded. Tests about other ids call
 * `renderAsync` themselves.
 */
const open = (opening: InvoiceParams) => renderAsync(<InvoiceScreen id={sale.id} opening={opening} />)
/**
 * `getByRole` throws if there is no such button, so each press also asserts that the button is
 * there.
 */
const button = (name: string) => screen.getByRole('button', { name })
const press = (name: string) => fireEventAsync.press(button(name))

describe('an address that asks for a sheet', () => {
  // Each label belongs to a field inside one sheet, so finding the field is the sign that this
  // sheet is open.
  const FIELDS = { collect: 'المبلغ المدفوع', cancel: 'سبب الإلغاء' }
  // Runs after the business is opened. The owner needs no step, because the business opens as his.
  const become = {
    owner: async () => {},
    cashier: () => continueAs('cashier'),
    'cashier without payments': () => continueAs('cashier', { grants: { managePayments: false } }),
    'viewing owner': async () => startViewAs(aMembership({ role: 'manager' })),
  }

  it.each([
    { who: 'owner', asks: 'cancel', opens: true },
    { who: 'cashier', asks: 'collect', opens: true },
    { who: 'cashier', asks: 'cancel', opens: false },
    { who: 'cashier without payments', asks: 'collect', opens: false },
    { who: 'viewing owner', asks: 'collect', opens: false },
    { who: 'viewing owner', asks: 'cancel', opens: false },
  ] as const)('$asks, for the $who: opens $opens', async ({ who, asks, opens }) => {
    await openTestBusiness({ invoices: [sale] })
    await become[who]()
    // The key is computed: `asks` of 'collect' gives `{ collect: '1' }`, as the address would.
    await open({ [asks]: '1' })

    // Checked first, so that a missing field means that the sheet was refused and not that the
    // page failed to appear.
    expect(screen.getByText('فاتورة #1')).toBeTruthy()
    expect(screen.queryByLabelText(FIELDS[asks]) !== null).toBe(opens)
  })
})

it('writes lines as they add up to the total, also where whole dinars are shown by now', async () => {
  // Three lines of 1.4 make 4.2. Rounded to whole dinars each would read 1, and the column would
  // no longer add up to its total.
  const items = ['أرز', 'سكر', 'شاي'].map((name) => anInvoiceLine({ name, unitPrice: 1_400 }))
  const settings = { decimals: 0 }
  await openTestBusiness({ settings, invoices: [anInvoice({ items, subtotal: 4_200, total: 4_200 })] })
  await open({})
  // The two escapes are the invisible direction marks around a written number. A plain string has
  // to match the whole text, so they can't be left out.
  expect(screen.getAllByText('\u20661.4\u2069')).toHaveLength(3)
})

it('tells the weight of what was bought by amount as scales show it', async () => {
  // 20 dinars at 35 a kilo buy 0.571429 kg. The page cuts this to three decimals, while the stored
  // quantity stays as fine as it was.
  const items = [anInvoiceLine({ unit: 'كغ', qty: 0.571429, unitPrice: 35_000 })]
  await openTestBusiness({ invoices: [anInvoice({ items, subtotal: 20_000, total: 20_000 })] })
  await open({})
  expect(screen.getByText(/^0\.571 كغ/)).toBeTruthy()
})

it('says once that a payment came out of his credit', async () => {
  // The note repeats what the row's title already says, and the row leaves out such a note. Two
  // matches would mean that it was written again as the subtitle.
  const payment = aPayment({ invoiceId: sale.id, fromBalance: true, note: 'من الرصيد' })
  await openTestBusiness({ invoices: [sale], payments: [payment] })
  await open({})
  expect(screen.getAllByText(/من الرصيد/)).toHaveLength(1)
})

it.each([
  { spent: 0, says: /^دُفع زيادةً 100 .*وهي رصيد له/ },
  { spent: 40_000, says: /^دُفع زيادةً 100 .*حُسبت له في حسابه/ },
])(
  'says what became of 100 that he paid beyond it, of which he has spent $spent',
  async ({ spent, says }) => {
    // He pays 1,600 on a sale of 1,500, so 100 is over. With nothing spent it is still called his
    // credit; once 40 of it is used, the page says instead that it was counted in his account.
    await openTestBusiness({
      customers: [aCustomer()],
      invoices: [sale],
      payments: [aPayment({ amount: sale.total + 100_000 })],
      entries: [aPartyEntry({ kind: 'credit', amount: spent })],
    })
    await open({})
    expect(screen.getByText(says)).toBeTruthy()
  },
)

it('names the sales between which money has moved, and calls the one that it paid in part so', async () => {
  const goods = anInvoiceLine({ unitPrice: 100_000 })
  const back = { type: 'return', items: [{ ...goods, sourceId: 'returned', sourceLine: 0 }] } as const
  // 'cheaper' cost 80 and was paid 100, which leaves 20. 'returned' leaves its whole 100. Together
  // 120 goes towards the 400 of 'later', which is therefore paid in part.
  await openTestBusiness({
    customers: [aCustomer()],
    invoices: [
      anInvoice({ id: 'cheaper', number: '1', total: 80_000, date: '2024-05-01' }),
      anInvoice({ id: 'returned', number: '2', total: 100_000, items: [goods], date: '2024-05-02' }),
      anInvoice({ id: 'back', number: '1', total: 100_000, date: '2024-05-03', ...back }),
      anInvoice({ id: 'later', number: '3', total: 400_000, date: '2024-05-08' }),
    ],
    payments: ['cheaper', 'returned'].map((id) => aPayment({ id, invoiceId: id, amount: 100_000 })),
  })
  const says = {
    cheaper: /دُفع زيادةً 20 .*، حُسب منها في الفاتورة #3\./,
    returned: /ما زاد له فيها حُسب في الفاتورة #3\./,
    later: /غير مسددة · مدفوعة جزئيًا.*الرصيد من الفاتورتين #1 و#2\./,
  }
  // Each page is unmounted before the next is rendered, so that `screen.root` holds the words of
  // one document only. Matching on the root also finds sentences that are spread over several
  // texts.
  for (const [id, words] of Object.entries(says)) {
    await renderAsync(<InvoiceScreen id={id} opening={{}} />)
    expect(screen.root).toHaveTextContent(words)
    await screen.unmountAsync()
  }
})

it('says beside what a new sale leaves open what he owes in all', async () => {
  const his = { customerId: 'c', customerName: 'أحمد' }
  // The two sales share one customer: 1,500 of this one and 500 of the older one make the 2,000
  // owed on the account.
  await openTestBusiness({
    customers: [aCustomer({ id: 'c' })],
    invoices: [{ ...sale, ...his }, anInvoice({ id: 'older', total: 500_000, ...his })],
  })
  await open({ saved: '1' })
  expect(screen.getByText(/^المتبقي على أحمد: 1,500 /)).toBeTruthy()
  expect(screen.getByText(/^المتبقي على الحساب: 2,000 /)).toBeTruthy()
})

describe('a document that was just made from another', () => {
  it.each([
    { when: 'as he made it', payments: [], isMade: true, offered: true },
    {
      when: 'that somebody else has collected on',
      payments: [{ createdBy: 'amal' }],
      isMade: true,
      offered: false,
    },
    {
      when: 'that he has collected on together with others',
      payments: [{ groupId: 'collected' }],
      isMade: true,
      offered: false,
    },
    { when: 'that only the address calls new', payments: [], isMade: false, offered: false },
  ])('can be taken back without the right to delete: one $when', async ({ payments, isMade, offered }) => {
    await openTestBusiness()
    // The cashier's uid is known only after the switch, so the sale that he is to have made is
    // seeded after it.
    const { uid: createdBy } = await continueAs('cashier')
    // A case's own fields are spread last, so `{ createdBy: 'amal' }` replaces the cashier as the
    // one who collected.
    await seed({
      invoices: [{ ...sale, createdBy }],
      payments: payments.map((payment) => aPayment({ createdBy, ...payment })),
    })
    // Called for its effect and not for the address it returns: it remembers that this sale was
    // just made here. Without it, `saved: '1'` in the address isn't enough to offer the undo.
    if (isMade) madeHref(sale.id)
    await open({ saved: '1' })

    expect(screen.getByText('حُفظت الفاتورة #1')).toBeTruthy()
    expect(screen.queryByRole('button', { name: 'تراجع' }) !== null).toBe(offered)
    // The same address is opened a second time. The offer holds for one opening only, so coming
    // back later must not bring the undo button again.
    await screen.unmountAsync()
    await open({ saved: '1' })
    expect(screen.queryByRole('button', { name: 'تراجع' })).toBeNull()
  })
})

it('opens, for money that was collected with that of other sales, the one receipt of it all', async () => {
  // Replaced so that the press navigates nowhere and the target can be read. It is restored at the
  // end, or later tests would get the replacement too.
  const push = jest.spyOn(router, 'push').mockImplementation()
  await openTestBusiness({ invoices: [sale], payments: [aPayment({ groupId: 'collected' })] })
  await open({ saved: 'edited' })
  await press('إيصال القبض')
  // The receipt is addressed by the group's id and not by the payment's, since one receipt covers
  // all the sales collected together.
  expect(push).toHaveBeenCalledWith(expect.objectContaining({ params: { kind: 'group', id: 'collected' } }))
  push.mockRestore()
})

it.each([
  { limit: 2_000_000, warning: undefined },
  { limit: 1_999_000, warning: /^تتجاوز هذه الفاتورة سقف الدين: الرصيد بعدها 2,000 / },
])('warns before a quote becomes more debt than $limit', async ({ limit: creditLimit, warning }) => {
  // An opening debt of 500 and the quote's 1,500 make 2,000. A limit of exactly 2,000 is not
  // exceeded; one of 1,999 is.
  await openTestBusiness({
    customers: [aCustomer({ creditLimit })],
    invoices: [{ ...sale, type: 'quote' }],
    entries: [aPartyEntry({ kind: 'opening', amount: 500_000 })],
  })
  await open({})
  expect(screen.getByText('تحويل إلى فاتورة')).toBeTruthy()
  // Where no warning is expected, the search falls back to a looser pattern, so that any mention
  // of the debt limit fails the test.
  expect(screen.queryByText(warning ?? /سقف الدين/) !== null).toBe(Boolean(warning))
})

it('says which receipt for several sales is lowered, before it deletes the payment of one', async () => {
  const receipt = { groupId: 'collected', receiptNumber: 7 }
  // Receipt 7 covers 200 on this sale and 300 on another, 500 in all. Deleting the first payment
  // lowers it to 300.
  await openTestBusiness({
    invoices: [sale, { ...sale, id: 'other' }],
    payments: [
      aPayment({ ...receipt, id: 'his', amount: 200_000 }),
      aPayment({ ...receipt, id: 'others', invoiceId: 'other', amount: 300_000 }),
    ],
  })
  await open({})
  const row = screen.getByRole('button', { name: /نقد/ })
  // Reaches the row's delete action the way a screen reader does, without a swipe. The alert is
  // only read and not confirmed, so nothing is deleted.
  fireEvent(row, 'accessibilityAction', { nativeEvent: { actionName: 'delete' } })
  expect(openAlerts().at(-1)).toMatchObject({
    title: 'حذف هذه الدفعة؟',
    message: expect.stringMatching(
      /رقم 7 بمبلغ 500 .* هذا المستند وغيره\. .* يصير 300 .* ولا تُحسب للزبون 200 /,
    ),
  })
})

it('warns of a debt that was collected twice, until the user says that both payments are true', async () => {
  // Each payment covers the full 1,500, so the sale is paid twice and the surplus is 1,500.
  const payments = ['mine', 'hers'].map((id) => aPayment({ id, amount: sale.total }))
  await openTestBusiness({ invoices: [sale], payments })
  await open({})
  expect(screen.getByText(/أكثر من مرة، بزيادة 1,500 /)).toBeTruthy()
  // The view is read outside the page, to show that the list of such sales agrees with the
  // warning.
  expect(useSalesCollectedTwice.read()).toMatchObject([{ id: sale.id }])

  await press('دفعها الزبون فعلًا')
  await waitFor(() => expect(screen.queryByText(/أكثر من مرة/)).toBeNull())
  // Once the user has confirmed, the sale leaves this view too, although both payments remain.
  expect(useSalesCollectedTwice.read()).toEqual([])
})

it('warns of goods that came back twice, until one of the returns is deleted', async () => {
  // Both returns name the same line of the same sale, and that is how more comes back than was
  // sold.
  const items = [anInvoiceLine({ sourceId: sale.id, sourceLine: 0 })]
  const returns = ['mine', 'hers'].map((id) => anInvoice({ id, type: 'return', items }))
  await openTestBusiness({ invoices: [sale, ...returns] })
  await open({})
  expect(screen.getByText(/رجع من هذه الفاتورة أكثر مما بيع فيها/)).toBeTruthy()
  expect(useSalesReturnedTwice.read()).toMatchObject([{ id: sale.id }])

  // The deletion doesn't come from a press on the page, so `act` is needed to let the page render
  // again before it is checked.
  await act(() => deleteInvoice('hers'))
  expect(screen.queryByText(/أكثر مما بيع/)).toBeNull()
  expect(useSalesReturnedTwice.read()).toEqual([])
})

describe('the payment sheet', () => {
  // `books` is spread last, so a test can add settings or payments and can also replace the
  // invoices.
  async function openSheet(books: Seed = {}) {
    await openTestBusiness({ invoices: [sale], ...books })
    await open({ collect: '1' })
  }
  const type = (text: string) => fireEventAsync.changeText(screen.getByLabelText('المبلغ المدفوع'), text)

  it('takes no more than remains, into the first bank account, and can be undone', async () => {
    const bankAccounts = [
      { id: 'first', name: 'الوحدة' },
      { id: 'second', name: 'الجمهورية' },
    ]
    const paymentMethods = [...DEFAULT_PAYMENT_METHODS, { id: 'custody-1', label: 'عهدة علي' }]
    await openSheet({ settings: { bankAccounts, paymentMethods } })
    expect(screen.queryByRole('radio', { name: 'عهدة علي' })).toBeNull()

    // One thousandth more than the 1,500 that remain is enough to disable the button.
    await type('1500.001')
    expect(button('تسجيل الدفعة')).toBeDisabled()
    // Arabic digits and the Arabic decimal mark are read as 500.5, which is stored as 500_500 and
    // leaves 999.5.
    await type('٥٠٠٫٥')
    await fireEventAsync.press(screen.getByRole('radio', { name: 'تحويل مصرفي' }))
    await press('تسجيل الدفعة')

    await screen.findByText('سُجّلت دفعة 500.5 د.ل من سالم')
    expect(screen.getByText('الرصيد الآن: 999.5 د.ل')).toBeTruthy()
    // No account was picked in the sheet, yet the transfer is booked to the first one in the
    // settings.
    expect(getData().payments).toMatchObject([{ amount: 500_500, bankAccountId: 'first', date: isoDay() }])

    await press('تراجع')
    await waitFor(() => expect(screen.queryByText(/سُجّلت دفعة/)).toBeNull())
    expect(getData().payments).toEqual([])
  })

  it('pays off a rest that the decimals cannot write', async () => {
    // After 0.25 is paid, 1,499.75 remains, which whole dinars can't show. Nothing is typed, so
    // the amount that the sheet proposes has to settle the exact rest.
    await openSheet({ settings: { decimals: 0 }, payments: [aPayment({ amount: 250 })] })
    await press('تسجيل الدفعة')
    await screen.findByText('الرصيد الآن: مسدَّد')
  })

  it('keeps what was typed when the books refuse', async () => {
    // The books are closed up to and including today, so a payment dated today is refused. The
    // sheet must then stay open with its text, and nothing may be stored.
    await openSheet({ settings: { booksClosedThrough: isoDay() } })
    await type('20')
    await press('تسجيل الدفعة')

    expect(await screen.findByText(/مقفلة/)).toBeTruthy()
    expect(screen.getByLabelText('المبلغ المدفوع')).toHaveDisplayValue('20')
    expect(getData().payments).toEqual([])
  })
})

it.each([
  { what: 'that was paid in cash', refund: 0, switches: 1 },
  { what: 'whose cash went back with half of the goods', refund: 5_000, switches: 0 },
])('asks out of whose drawer the cash comes for a voided sale $what', async ({ refund, switches }) => {
  // Two pieces were sold and one came back. If the 5 paid were refunded with it, no cash is left
  // to hand out and the drawer isn't asked about; without a refund, the switch for the open shift
  // appears once.
  const line = anInvoiceLine({ sourceId: sale.id, sourceLine: 0 })
  await openTestBusiness({
    invoices: [
      anInvoice({ items: [anInvoiceLine({ qty: 2 })] }),
      anInvoice({ id: 'back', type: 'return', items: [line] }),
    ],
    payments: [
      aPayment({ amount: 5_000 }),
      ...(refund ? [aPayment({ id: 'refund', invoiceId: 'back', amount: refund })] : []),
    ],
    shifts: [aShift({ openedBy: 'khaled', openedByName: 'خالد' })],
  })
  await open({ cancel: '1' })
  expect(screen.getByLabelText('سبب الإلغاء')).toBeTruthy()
  expect(screen.queryAllByRole('switch', { name: 'من درج خالد' })).toHaveLength(switches)
})

it('puts what was made for him back in parts only where it was never made', async () => {
  // One kitchen uses 6 boards. The sink has no recipe, so it is treated as ordinary goods.
  const recipe = { uses: [{ productId: 'board', qty: 6, cost: 1 }], absorbed: 0 }
  const items = [anInvoiceLine({ productId: 'kitchen', recipe }), anInvoiceLine({ productId: 'sink' })]
  const orders = ['made', 'not made'].map((id) => anInvoice({ id, items }))
  const catalog = ['board', 'sink'].map((id) => aProduct({ id, stock: 0 }))
  await openTestBusiness({ invoices: orders, catalog })
  // Voids one order and returns the stock as [board, sink]. It waits for the confirmation before
  // it reads, because the void is stored asynchronously.
  const stockAfter = async (id: string, ...answers: string[]) => {
    const page = await renderAsync(<InvoiceScreen id={id} opening={{ cancel: '1' }} />)
    for (const answer of answers) await fireEventAsync.press(screen.getByText(answer))
    await fireEventAsync.changeText(screen.getByLabelText('سبب الإلغاء'), 'غيّر رأيه')
    await press('ألغِ البيع')
    await screen.findByText('أُلغي البيع')
    await page.unmountAsync()
    return getData().catalog?.map(({ stock }) => stock)
  }

  expect(await stockAfter('made')).toEqual([0, 1])
  // Stock carries over from the first void. The boards rise from 0 to 6, while the sink stays at
  // 1: the choice to put it back is already on, and pressing it turns it off.
  expect(await stockAfter('not made', 'لا، لم يُحضّر', 'سليم، يعود للمخزون')).toEqual([6, 1])
})

it('puts back on the shelf what a café sold from it, and asks nothing of the kitchen', async () => {
  // The line has no recipe, so there is nothing to ask about preparation even though the sale came
  // from an order. The 2 sold go back onto the 3 in stock.
  const items = [anInvoiceLine({ productId: 'ice cream', qty: 2 })]
  await openTestBusiness({
    invoices: [anInvoice({ orderId: 'order', items })],
    catalog: [aProduct({ id: 'ice cream', stock: 3 })],
  })
  await open({ cancel: '1' })
  expect(screen.queryByText('هل حُضّر الطلب؟')).toBeNull()
  expect(screen.getByText('سليم، يعود للمخزون')).toBeOnTheScreen()
  await fireEventAsync.changeText(screen.getByLabelText('سبب الإلغاء'), 'غيّر رأيه')
  await press('ألغِ البيع')
  await screen.findByText('أُلغي البيع')
  expect(getData().catalog).toMatchObject([{ stock: 5 }])
})

describe('a cashier who voids above the limit', () => {
  let owner: string
  // The line is made reachable again before the trail is read, which matters to the test that cut
  // it.
  const voided = async () => {
    await screen.findByText('أُلغي البيع')
    await act(() => setDatabaseLine({ state: 'reachable' }))
    return act(auditEvents)
  }

  beforeEach(async () => {
    owner = (await openTestBusiness()).shop
    // The PIN is set while the owner is still signed in, so it becomes his. After the switch to
    // the cashier it would be the cashier's own.
    await setMyPin('2580', 'أمل')
    const { uid } = await continueAs('cashier')
    await seed({ invoices: [{ ...sale, date: isoDay(), createdBy: uid }] })
    await open({ cancel: '1' })
    await fireEventAsync.changeText(screen.getByLabelText('سبب الإلغاء'), 'صنف غلط')
  })

  it('needs the PIN of a manager, whose name goes into the trail', async () => {
    await press('ألغِ البيع')
    // One digit off. The refusal leaves four tries and the sale untouched.
    for (const digit of '2581') await press(digit)
    await press('وافِق')
    await screen.findByText('الرمز غير صحيح. باقي 4 محاولات قبل أن يُقفل.')
    expect(getData().invoices).toHaveLength(1)

    // The digits are entered again without deleting any, so the pad has to be empty after a
    // refusal.
    for (const digit of '2580') await press(digit)
    await press('وافِق')
    expect(await voided()).toMatchObject([{ action: 'void', approval: { by: owner, byName: 'أمل' } }])
  })

  it('is let through without a line, and the trail says so', async () => {
    // Cut only once the sheet is filled in, so the PIN is entered but can't be checked. The page
    // then offers to go on without approval, and the trail records `offline` in place of a name.
    await act(() => setDatabaseLine({ state: 'unreachable' }))
    await press('ألغِ البيع')
    for (const digit of '2580') await press(digit)
    await press('وافِق')
    await fireEventAsync.press(await screen.findByRole('button', { name: 'تابع بلا موافقة' }))
    expect(await voided()).toMatchObject([{ action: 'void', approval: { offline: true } }])
  })
})
