/*
 * Renders the supplier screen against a test business and checks both what it shows and what it
 * writes. Each test seeds records through openTestBusiness, switches to an accountant where rights
 * matter, and only then renders, because the screen reads that shared store. The opening prop
 * stands in for route parameters and decides which form or face comes up first. Forms are filled
 * through their Arabic labels, questions are answered through openAlerts, and results are read
 * back from getData or the supplier's ledger. Stored amounts are thousandths of a unit in dinars
 * and foreign currencies alike, so 50 typed in a form is kept as 50_000.
 */
import {
  act,
  fireEvent,
  fireEventAsync,
  render,
  renderAsync,
  screen,
  waitFor,
} from '@testing-library/react-native'
import { router } from 'expo-router'

import { saveProduct } from '@/books/catalogue/saveProduct'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { aCheque, anExpense } from '@/core/money/testing/fixtures'
import { payablesOf } from '@/core/parties/foreignPayables'
import { aProject, aSubcontract } from '@/core/projects/testing/fixtures'
import { aPartyEntry, aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseReturn } from '@/core/stock/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { openAlerts } from '@/platform/device/alerts'
import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { productNow } from '@/store/views/kept/products'
import { useSupplierLedger } from '@/store/views/parties'
import type { SupplierLedger } from './SupplierPage'
import { SupplierScreen } from './SupplierScreen'

// The opening asks for the payment form in both runs, so the right alone decides whether it comes
// up. Without managePayments neither the wording that begins the payment nor its confirm button
// may be found, which means that a link cannot get round the right.
it.each([true, false])(
  'lets an accountant pay a supplier where he may take payments: %s',
  async (managePayments) => {
    await openTestBusiness({ suppliers: [aSupplier({ id: 's' })] })
    await continueAs('accountant', { grants: { managePayments } })
    render(<SupplierScreen id="s" opening={{ pay: '1' }} />)
    expect(screen.queryAllByText(/^تسجيل دفعة/).length > 0).toBe(managePayments)
    expect(screen.queryAllByText('تأكيد الدفعة').length > 0).toBe(managePayments)
  },
)

// The line of the bill stays readable in both runs. What changes with seeReports is its role: one
// button with the right, plain text without it.
it.each([true, false])(
  'leads from his account to a bill only whoever may open it: %s',
  async (seeReports) => {
    await openTestBusiness({
      suppliers: [aSupplier({ id: 's' })],
      purchases: [aPurchase({ supplierId: 's' })],
    })
    await continueAs('accountant', { grants: { seeReports } })
    render(<SupplierScreen id="s" opening={{}} />)
    expect(screen.getByText(/^فاتورة شراء/)).toBeTruthy()
    expect(screen.queryAllByRole('button', { name: /^فاتورة شراء/ })).toHaveLength(seeReports ? 1 : 0)
  },
)

it('counts two entries as they stand beside their title', async () => {
  // Distinct ids keep the two purchases apart as records, so that the account has two movements to
  // count.
  const purchases = ['one', 'two'].map((id) => aPurchase({ id, supplierId: 's' }))
  await openTestBusiness({ suppliers: [aSupplier({ id: 's' })], purchases })
  render(<SupplierScreen id="s" opening={{}} />)
  // Arabic has a dual form, so two entries read as one word without a digit. A count pasted before
  // a plural would fail here.
  expect(screen.getByText('حركتان')).toBeTruthy()
})

// Nobody picks a project in the form. The subcontract ties this supplier to one project, and the
// payment must carry that projectId by itself.
it('files what a subcontractor is paid under the one project that he works on', async () => {
  await openTestBusiness({
    suppliers: [aSupplier({ id: 's' })],
    projects: [aProject({ id: 'villa' })],
    subcontracts: [aSubcontract({ supplierId: 's', projectId: 'villa' })],
  })
  render(<SupplierScreen id="s" opening={{ pay: '1' }} />)
  fireEvent.changeText(screen.getByLabelText(/^المبلغ المدفوع/), '3500')
  await fireEventAsync.press(screen.getByText('تأكيد الدفعة'))
  // Saving is asynchronous, hence the wait. Matching against an array also fixes its length, so a
  // payment saved twice would fail as surely as one without its project.
  await waitFor(() => expect(getData().expenses).toMatchObject([{ supplierId: 's', projectId: 'villa' }]))
})

// The bill is 100 dollars at 5, or 500 dinars. The 100 dinars already paid take 20 dollars off it
// and leave 80. Paying 100 dollars at 5.5 therefore settles 80 and leaves 20 in advance, and these
// count at the rate of the payment: 20 × 5.5 = 110 dinars, so owed ends at -110_000.
it('names what is paid beyond the dollars that dinars have left of a debt', async () => {
  const inDollars = { currency: 'USD', rate: 5, goodsTotal: 500_000, owedForeign: 100_000 }
  await openTestBusiness({
    suppliers: [aSupplier({ id: 's', currency: 'USD' })],
    purchases: [aPurchase({ supplierId: 's', ...inDollars })],
    expenses: [anExpense({ supplierId: 's', amount: 100_000 })],
  })
  render(<SupplierScreen id="s" opening={{ pay: '1' }} />)
  fireEvent.changeText(screen.getByLabelText(/^المبلغ المدفوع/), '100')
  fireEvent.changeText(screen.getByLabelText(/^سعر الصرف/), '5.5')
  expect(screen.getByText(/^يُسدَّد .*80.* ويبقى الباقي .*20.* لك عنده\.$/)).toBeTruthy()
  await fireEventAsync.press(screen.getByText('تأكيد الدفعة'))
  await waitFor(() => expect(useSupplierLedger.read('s')?.owed).toBe(-110_000))
})

/**
 * A debt of 7,900 lira at 0.165, which makes 1,303.5 dinars. The two figures must keep agreeing
 * through the rate, since the tests below compute with both.
 */
const inLira = { currency: 'TRY', rate: 0.165, goodsTotal: 1_303_500, owedForeign: 7_900_000 }

// The supplier has no currency of his own here, so the lira come from what he is owed. The form
// shows the rate of the debt, but the payment takes the one typed: 7,900 × 0.2 = 1,580 dinars.
it('starts in the one currency in which he is owed, and asks for its rate of today', async () => {
  await openTestBusiness({
    suppliers: [aSupplier({ id: 's' })],
    purchases: [aPurchase({ supplierId: 's', ...inLira })],
  })
  render(<SupplierScreen id="s" opening={{ pay: '1' }} />)
  expect(screen.getByText(/₺ 7,900 × 0\.165/)).toBeTruthy()
  fireEvent.press(screen.getByText(/^المستحق كاملًا، .*7,900/))
  fireEvent.changeText(screen.getByLabelText(/^سعر الصرف/), '0.2')
  await fireEventAsync.press(screen.getByText('تأكيد الدفعة'))
  await waitFor(() => expect(getData().expenses).toMatchObject([{ currency: 'TRY', amount: 1_580_000 }]))
  // The payment is worth 276.5 dinars more than the debt was booked at, and yet nothing remains.
  // The debt is settled in lira, so a change of rate must not turn into an advance.
  expect(useSupplierLedger.read('s')?.owed).toBe(0)
})

// He is owed 210 dollars, worth 1,365 dinars at 6.5, and 50 dinars besides. Of 60 dinars typed, 50
// settle the dinar debt and the other 10 go towards the dollars, which the form has to say before
// anything is saved.
it('proposes what he is owed in each currency, and names dollars that dinars would pay off', async () => {
  const inDollars = { currency: 'USD', rate: 6.5, goodsTotal: 1_365_000, owedForeign: 210_000 }
  await openTestBusiness({
    suppliers: [aSupplier({ id: 's' })],
    purchases: [
      aPurchase({ supplierId: 's', ...inDollars }),
      aPurchase({ id: 'in dinars', supplierId: 's', goodsTotal: 50_000 }),
    ],
  })
  render(<SupplierScreen id="s" opening={{ pay: '1' }} />)
  fireEvent.changeText(screen.getByLabelText(/^المبلغ المدفوع/), '60')
  expect(screen.getByText(/^يُسدَّد .*50.* ثم بالباقي .*10.* ما له بعملة أخرى/)).toBeTruthy()
  // Choosing a proposal sets the currency along with the amount, which is why the field is looked
  // up by a label with a dollar sign.
  fireEvent.press(screen.getByText(/^المستحق .*210/))
  expect(screen.getByLabelText(/^المبلغ المدفوع .*\$/)).toHaveDisplayValue('210')
  // Going from the dollar proposal to the dinar one has to switch the currency back. Exactly
  // 50_000 is then stored, and the whole dollar debt of 1,365 dinars stays open.
  fireEvent.press(screen.getByText(/^المستحق .*50/))
  await fireEventAsync.press(screen.getByText('تأكيد الدفعة'))
  await waitFor(() => expect(getData().expenses).toMatchObject([{ amount: 50_000 }]))
  expect(useSupplierLedger.read('s')?.owed).toBe(1_365_000)
})

// The debts are 7,900 lira, worth 1,303.5 dinars, and 1,000 dinars, so 2,303.5 in all. While 4000
// is read as dinars it exceeds them by 1,696.5. Read as lira it is less than the lira debt alone,
// and the remark about a remainder has to go.
it('takes an amount in another currency for the one that he is owed in, and names what is paid beyond that', async () => {
  await openTestBusiness({
    suppliers: [aSupplier({ id: 's' })],
    purchases: [
      aPurchase({ supplierId: 's', ...inLira }),
      aPurchase({ id: 'in dinars', supplierId: 's', goodsTotal: 1_000_000 }),
    ],
  })
  render(<SupplierScreen id="s" opening={{ pay: '1' }} />)
  const type = (label: RegExp, text: string) => fireEvent.changeText(screen.getByLabelText(label), text)
  type(/^المبلغ المدفوع/, '4000')
  expect(screen.getByText(/^يُسدَّد .*2,303\.5.* ويبقى الباقي .*1,696\.5.* لك عنده\.$/)).toBeTruthy()
  fireEvent.press(screen.getByText('المبلغ بعملة أخرى'))
  type(/^سعر الصرف/, '0.17')
  expect(screen.queryByText(/ويبقى الباقي/)).toBeNull()
  // An excess in lira goes to the dinar debt before it counts as an advance: 8,000 less 7,900
  // leaves 100 lira for what he is owed in dinars.
  type(/^المبلغ المدفوع/, '8000')
  expect(screen.getByText(/^يُسدَّد .*7,900.* ثم بالباقي .*100.* ما له بالدينار\.$/)).toBeTruthy()
  type(/^المبلغ المدفوع/, '4000')
  await fireEventAsync.press(screen.getByText('تأكيد الدفعة'))
  // Both sides of the payment are kept: 4,000 lira as amountForeign, and their worth at the typed
  // rate, 4,000 × 0.17 = 680 dinars, as amount.
  await waitFor(() =>
    expect(getData().expenses).toMatchObject([
      { currency: 'TRY', amountForeign: 4_000_000, amount: 680_000 },
    ]),
  )
})

// The form does not ask what the payment is for. One purchase on his account is enough to mark it
// as paid for goods; without any, the field stays undefined, not false.
it.each([
  { whom: 'who has sold it goods', purchases: [aPurchase({ supplierId: 's' })], stockPurchase: true },
  { whom: 'who has not', purchases: [], stockPurchase: undefined },
])('takes what is paid to one $whom for goods: $stockPurchase', async ({ purchases, stockPurchase }) => {
  await openTestBusiness({ suppliers: [aSupplier({ id: 's' })], purchases })
  render(<SupplierScreen id="s" opening={{ pay: '1' }} />)
  fireEvent.changeText(screen.getByLabelText(/^المبلغ المدفوع/), '20')
  await fireEventAsync.press(screen.getByText('تأكيد الدفعة'))
  await waitFor(() => expect(getData().expenses).toHaveLength(1))
  expect(getData().expenses?.[0]?.stockPurchase).toBe(stockPurchase)
})

// A bill for stock and a plain bill share a label but not a consequence: deleting the first
// touches the value of the stock, the second the profit. The question has to name the right one,
// so each row pairs its entry with the words expected.
it.each([
  {
    kind: 'bill',
    stockPurchase: true,
    label: 'فاتورة مورّد',
    follows: /^ينقص ما علينا للمورّد 5,000 .*المخزون/,
  },
  { kind: 'bill', label: 'فاتورة مورّد', follows: /^ينقص ما علينا للمورّد 5,000 .*الربح/ },
  { kind: 'adjustment', label: 'تسوية', follows: /الربح/ },
  { kind: 'fx', label: 'فرق صرف', follows: /الربح/ },
] as const)(
  'deletes what was mistyped on his account from its line: $label',
  async ({ label, follows, ...typed }) => {
    // Label and expected words are taken out first, so that typed holds only fields of the entry.
    // Spread last, they override the defaults of the fixture.
    const entry = aPartyEntry({ party: 'supplier', partyId: 's', amount: 5_000_000, ...typed })
    await openTestBusiness({ suppliers: [aSupplier({ id: 's' })], entries: [entry] })
    render(<SupplierScreen id="s" opening={{}} />)
    // The event is fired on the text and handled by the nearest parent that listens, which is the
    // row. Its delete action is thus reached as a screen reader would reach it, without a swipe.
    fireEvent(screen.getByText(label), 'accessibilityAction', { nativeEvent: { actionName: 'delete' } })
    const [question] = openAlerts()
    expect(question?.message).toMatch(follows)
    // The second button is the one that confirms. Its answer starts a write, so it runs inside
    // act, and the line is then awaited until it disappears.
    await act(async () => question?.answer(question.buttons[1]))
    await waitFor(() => expect(screen.queryByText(label)).toBeNull())
    expect(getData().entries).toEqual([])
  },
)

// For a supplier who bills goods, the sheet offers the full purchase form instead. The note
// travels along as the supplier's bill number. The amount of 250 does not, as the params are
// compared exactly.
it('leads from a bill for goods to the one that lists them, for whoever may write it', async () => {
  await openTestBusiness({ suppliers: [aSupplier({ id: 's', billKind: 'goods' })] })
  // Navigation is replaced by an empty function, so the screen stays mounted and the call itself
  // can be examined.
  const push = jest.spyOn(router, 'push').mockImplementation()
  render(<SupplierScreen id="s" opening={{}} />)
  fireEvent.press(screen.getByText('فاتورة منه'))
  fireEvent.changeText(screen.getByLabelText(/^قيمة الفاتورة/), '250')
  fireEvent.changeText(screen.getByLabelText(/^ملاحظة/), '417')
  fireEvent.press(screen.getByText('فاتورة شراء جديدة'))
  // Leaving a half-filled sheet this way must raise no question about losing it, and the sheet
  // must be closed by the end.
  expect(openAlerts()).toEqual([])
  const params = { supplierId: 's', supplierRef: '417' }
  expect(push).toHaveBeenCalledWith({ pathname: '/purchase', params })
  expect(screen.queryByText('حفظ الفاتورة')).toBeNull()
})

// Two signs point to the same bill: equal day and amount, or an equal number. In the second row
// the amount differs, and "ist 77" still matches "IST-77", so letter case and the kind of
// separator do not count.
it.each([
  { what: 'of that day and amount', amount: '10', note: 'طحين', warning: /شراء 7 بتاريخ .* بقيمة 10\.$/ },
  { what: 'with that number', amount: '9', note: 'ist 77', warning: /بقيمة 10، برقم فاتورة المورّد نفسه\.$/ },
])('warns of a purchase $what before he is owed its amount again', async ({ amount, note, warning }) => {
  const bill = aPurchase({ supplierId: 's', serial: 7, supplierRef: 'IST-77', date: isoDay() })
  await openTestBusiness({ suppliers: [aSupplier({ id: 's' })], purchases: [bill] })
  render(<SupplierScreen id="s" opening={{}} />)
  fireEvent.press(screen.getByText('فاتورة منه'))
  // Checked before typing, so the warning is shown to come from what is entered and not from the
  // mere presence of a purchase.
  expect(screen.queryByText(/مسجّلة من قبل/)).toBeNull()
  fireEvent.changeText(screen.getByLabelText(/^قيمة الفاتورة/), amount)
  fireEvent.changeText(screen.getByLabelText(/^ملاحظة/), note)
  expect(screen.getByText(warning)).toBeOnTheScreen()
})

// Ten packs are known at 1 dinar each, and raising the stock to 40 adds 30 whose cost nobody gave.
// The bill of 60 dinars is declared to be wholly the price of these, which makes 2 each. The
// average becomes (10 × 1 + 30 × 2) / 40 = 1.75, hence 1_750.
it('lets his bill tell what goods have cost that were typed before it', async () => {
  const tea = aProduct({ name: 'شاي', stock: 10, costPrice: 1_000, costAnchor: { qty: 10, cost: 1_000 } })
  const suppliers = [aSupplier({ id: 's', billKind: 'goods' })]
  await openTestBusiness({ suppliers, catalog: [{ ...tea, createdAt: '2026-01-01T08:00:00.000Z' }] })
  // Has to run before the screen is rendered and after the business is opened: it is this change
  // of stock that leaves goods for the bill to explain.
  await saveProduct({ id: tea.id, name: 'شاي', stock: 40 })
  await renderAsync(<SupplierScreen id="s" opening={{}} />)
  await fireEventAsync.press(screen.getByText('فاتورة منه'))
  await fireEventAsync.changeText(screen.getByLabelText(/^قيمة الفاتورة/), '60')
  await fireEventAsync.press(screen.getByRole('switch', { name: /^شاي/ }))
  // The second switch says that the whole bill is the price of the chosen goods. It comes after
  // the goods are picked, since it speaks of that choice.
  await fireEventAsync.press(screen.getByRole('switch', { name: /كلها ثمن ما اخترته$/ }))
  await fireEventAsync.press(screen.getByText('حفظ الفاتورة'))
  await waitFor(() => expect(productNow(tea.id)?.costPrice).toBe(1_750))
})

// The page shows one supplier and has nothing left to show once he is gone. Deleting him therefore
// dismisses back to the list, and both the navigation and the empty store are checked.
it('is left once he is deleted from its menu', async () => {
  await openTestBusiness({ suppliers: [aSupplier({ id: 's' })] })
  const leave = jest.spyOn(router, 'dismissTo').mockImplementation()
  render(<SupplierScreen id="s" opening={{}} />)
  fireEvent.press(screen.getByLabelText('المزيد'))
  await fireEventAsync.press(screen.getByText('حذف'))
  const [question] = openAlerts()
  await act(async () => question?.answer(question.buttons[1]))
  await waitFor(() => expect(leave).toHaveBeenCalledWith('/suppliers'))
  expect(getData().suppliers).toEqual([])
})

// Twelve returns on consecutive days against a first page of ten: the two oldest, numbered 0 and
// 1, are held back.
it('lists the latest of what went back to him, and the rest when asked', async () => {
  const purchaseReturns = Array.from({ length: 12 }, (_, at) =>
    aPurchaseReturn({ id: `r${at}`, supplierId: 's', reason: `سبب ${at}`, date: addDays('2026-01-01', at) }),
  )
  await openTestBusiness({
    settings: { modules: ['purchaseReturns'] },
    suppliers: [aSupplier({ id: 's' })],
    purchaseReturns,
  })
  render(<SupplierScreen id="s" opening={{ face: 'details' }} />)
  expect(screen.getAllByText(/سبب/)).toHaveLength(10)
  // The dollar sign matters: without it the pattern would also match reasons 10 and 11, which are
  // among the latest and rightly shown.
  expect(screen.queryByText(/سبب 1$/)).toBeNull()
  fireEvent.press(screen.getByText('أظهر الباقي (2)'))
  expect(screen.getAllByText(/سبب/)).toHaveLength(12)
  expect(screen.queryByText(/أظهر الباقي/)).toBeNull()
})

describe('money that he gives back', () => {
  // Cash is worked out afresh from the journal of the whole ledger at each call, so it shows what
  // the books say and not what the screen claims. It has to be a function for that reason.
  const cash = () => balancesOf(journalOfLedger(getData())).get(ACCOUNT.cash)
  const giveBack = () => fireEventAsync.press(screen.getByText('حفظ'))

  // The purchase was paid in full, so cash starts at -1,000 dinars, and the negative bill leaves
  // him 200 ahead. The form proposes that 200. Once saved, owed is 0 and cash is -800.
  it('comes into the drawer, settles what he was paid ahead, and can be taken off his account again', async () => {
    await openTestBusiness({
      suppliers: [aSupplier({ id: 's' })],
      purchases: [aPurchase({ supplierId: 's', goodsTotal: 1_000_000, paid: 1_000_000, total: 1_000_000 })],
      entries: [aPartyEntry({ party: 'supplier', partyId: 's', kind: 'bill', amount: -200_000 })],
    })
    render(<SupplierScreen id="s" opening={{}} />)
    fireEvent.press(screen.getByText('ردّ لنا مبلغًا'))
    expect(screen.getByLabelText(/^المبلغ المستلَم/)).toHaveDisplayValue('200')
    await giveBack()
    await waitFor(() => expect(useSupplierLedger.read('s')?.owed).toBe(0))
    expect(cash()).toBe(-800_000)
    // With nothing paid ahead any more there is nothing to give back, so the tile goes away.
    expect(screen.queryByText('ردّ لنا مبلغًا')).toBeNull()

    const line = screen.getByText('مبلغ مستردّ')
    fireEvent(line, 'accessibilityAction', { nativeEvent: { actionName: 'delete' } })
    const [question] = openAlerts()
    await act(async () => question?.answer(question.buttons[1]))
    // Deleting the line has to undo both halves of the entry: the advance of 200 returns to his
    // account and the same 200 leaves the drawer.
    await waitFor(() => expect(useSupplierLedger.read('s')?.owed).toBe(-200_000))
    expect(cash()).toBe(-1_000_000)
  })

  // Both ways in lead to the same form, so one set of expectations covers them.
  it.each([
    { door: 'its own tile', open: () => fireEvent.press(screen.getByText('ردّ لنا مبلغًا')) },
    {
      door: 'a correction',
      open() {
        fireEvent.press(screen.getByLabelText('المزيد'))
        fireEvent.press(screen.getByText('تسوية الحساب'))
        // The words can also stand on the tile of the page behind the sheet, so the last match is
        // taken. The cast is there because at() may give undefined, which press does not accept.
        fireEvent.press(screen.getAllByText('ردّ لنا مبلغًا').at(-1) as never)
      },
    },
  ])(
    'settles the dollars that he was paid ahead, at the rate of its day, through $door',
    async ({ open }) => {
      // He got 100 dollars at 5, which took 500 dinars out of the drawer. They come back at 7 as
      // 700 dinars, so cash ends at +200. The gain must stay off his account: owed is 0 and no
      // dollars remain open.
      const inDollars = { currency: 'USD', rate: 5, amountForeign: 100_000 }
      await openTestBusiness({
        suppliers: [aSupplier({ id: 's' })],
        expenses: [anExpense({ supplierId: 's', amount: 500_000, ...inDollars })],
      })
      render(<SupplierScreen id="s" opening={{}} />)
      open()
      expect(screen.getByLabelText(/^المبلغ المستلَم .*\$/)).toHaveDisplayValue('100')
      fireEvent.changeText(screen.getByLabelText(/^سعر الصرف/), '7')
      await giveBack()
      await waitFor(() => expect(useSupplierLedger.read('s')?.owed).toBe(0))
      expect(cash()).toBe(200_000)
      expect(payablesOf(useSupplierLedger.read('s') as SupplierLedger)).toEqual([])
    },
  )

  // Two advances stand side by side: 200 dinars from the opening balance and 100 dollars at 5. The
  // form starts with the dinars, yet the dollars can be chosen.
  it('may be dollars where he was paid ahead in dinars too', async () => {
    const inDollars = { currency: 'USD', rate: 5, amountForeign: 100_000 }
    await openTestBusiness({
      suppliers: [aSupplier({ id: 's' })],
      entries: [aPartyEntry({ party: 'supplier', partyId: 's', kind: 'opening', amount: -200_000 })],
      expenses: [anExpense({ supplierId: 's', amount: 500_000, ...inDollars })],
    })
    render(<SupplierScreen id="s" opening={{}} />)
    fireEvent.press(screen.getByText('ردّ لنا مبلغًا'))
    expect(screen.getByLabelText(/^المبلغ المستلَم/)).toHaveDisplayValue('200')
    fireEvent.press(screen.getByText('المبلغ بعملة أخرى'))
    fireEvent.changeText(screen.getByLabelText(/^المبلغ المستلَم .*\$/), '100')
    fireEvent.changeText(screen.getByLabelText(/^سعر الصرف/), '7')
    await giveBack()
    // Only the dollar advance is settled. The 200 dinars remain in owed, while payablesOf is
    // empty.
    await waitFor(() => expect(useSupplierLedger.read('s')?.owed).toBe(-200_000))
    expect(payablesOf(useSupplierLedger.read('s') as SupplierLedger)).toEqual([])
  })

  // He is 200 dinars ahead, so the refund would otherwise have a reason to appear. The other
  // correction is looked for first, which proves that the menu opened and that the refund alone is
  // missing.
  it('is offered to nobody who may take no payments', async () => {
    const opening = aPartyEntry({ party: 'supplier', partyId: 's', kind: 'opening', amount: -200_000 })
    await openTestBusiness({ suppliers: [aSupplier({ id: 's' })], entries: [opening] })
    await continueAs('accountant', { grants: { managePayments: false } })
    render(<SupplierScreen id="s" opening={{}} />)
    fireEvent.press(screen.getByLabelText('المزيد'))
    fireEvent.press(screen.getByText('تسوية الحساب'))
    expect(screen.getByText('ينقص ما علينا له')).toBeTruthy()
    expect(screen.queryByText('ردّ لنا مبلغًا')).toBeNull()
  })
})

describe('a cheque in dinars for a bill in dollars', () => {
  // 7,000 dinars against a bill of 1,000 dollars booked at 6.8, or 6,800 dinars. The 200 between
  // them is the exchange loss that the first test expects.
  const cheque = aCheque({
    id: 'ours',
    kind: 'issued',
    partyType: 'supplier',
    partyId: 's',
    amount: 7_000_000,
  })
  const bill = { currency: 'USD', rate: 6.8, goodsTotal: 6_800_000, owedForeign: 1_000_000 }

  // The page opens straight on clearing this cheque, so each test below starts with that form
  // already shown.
  beforeEach(async () => {
    await openTestBusiness({
      suppliers: [aSupplier({ id: 's' })],
      purchases: [aPurchase({ supplierId: 's', ...bill })],
      cheques: [cheque],
    })
    render(<SupplierScreen id="s" opening={{ cheque: 'ours' }} />)
  })

  // Waits for the status of the cheque, because the assertions that follow read the payment and
  // the entries written with it.
  const clear = async () => {
    await fireEventAsync.press(screen.getByText('تأكيد صرف الصك'))
    await waitFor(() => expect(getData().cheques).toMatchObject([{ status: 'cleared' }]))
  }

  // The rate is derived and not typed: 7,000 dinars over the proposed 1,000 dollars gives 7. The
  // debt was 6,800, so 200 too much would be paid on the account, and an fx entry of 200_000
  // brings owed back to 0.
  it('pays it off, and what the dollars have cost beyond its rate is an exchange loss', async () => {
    expect(screen.getByLabelText(/^كم يسدّد منها/)).toHaveDisplayValue('1000')
    expect(screen.getByText(/سعر الصرف 7 /)).toBeTruthy()
    await clear()
    expect(useSupplierLedger.read('s')?.owed).toBe(0)
    expect(getData().expenses).toMatchObject([{ amount: 7_000_000, amountForeign: 1_000_000, rate: 7 }])
    expect(getData().entries).toMatchObject([{ kind: 'fx', amount: 200_000 }])
  })

  it('pays as many dollars as it was agreed to', async () => {
    // An empty field gives no number of dollars and so no rate, and the cheque cannot be cleared
    // until one is typed.
    fireEvent.changeText(screen.getByLabelText(/^كم يسدّد منها/), '')
    expect(screen.getByRole('button', { name: 'تأكيد صرف الصك' })).toBeDisabled()
    fireEvent.changeText(screen.getByLabelText(/^كم يسدّد منها/), '875')
    await clear()
    // 875 of 1,000 dollars are paid, so 125 stay owed although the cheque exceeds the booked worth
    // of the whole bill.
    expect(payablesOf(useSupplierLedger.read('s') as SupplierLedger)).toMatchObject([{ owed: 125_000 }])
  })

  // One dollar would mean a rate of 7,000, which is far from 6.8. For 875 dollars it is 8, still
  // near enough to pass without a word. The warning never blocks the button.
  it.each([
    { typed: '1', isFar: true },
    { typed: '875', isFar: false },
  ])('warns of a rate far from that of the debt, and still takes it: $typed dollars', ({ typed, isFar }) => {
    fireEvent.changeText(screen.getByLabelText(/^كم يسدّد منها/), typed)
    expect(screen.queryAllByText(/بعيد عن 6.8 في حسابه/)).toHaveLength(isFar ? 1 : 0)
    expect(screen.getByRole('button', { name: 'تأكيد صرف الصك' })).toBeEnabled()
  })
})

// The return names one supplier and the bill that its goods came from names another. Both accounts
// have to show the mismatch in the same words and lead to that bill.
it.each(['former', 'true'])(
  'leads from the account of the %s supplier to a bill that goods went back of elsewhere',
  async (id) => {
    // This purchaseId is what ties the returned line to the bill; the suppliers of the two records
    // are compared through it.
    const told = { purchaseId: 'bill', currency: 'LYD', unitCost: 2_000 }
    const items = [{ productId: 'product', name: 'أرز', qty: 1, unitCost: 2_000, told }]
    await openTestBusiness({
      suppliers: [
        aSupplier({ id: 'former', name: 'شركة الواحة' }),
        aSupplier({ id: 'true', name: 'شركة إزمير' }),
      ],
      purchases: [aPurchase({ id: 'bill', supplierId: 'true' })],
      purchaseReturns: [aPurchaseReturn({ supplierId: 'former', items })],
    })
    const push = jest.spyOn(router, 'push').mockImplementation()
    render(<SupplierScreen id={id} opening={{}} />)
    fireEvent.press(screen.getByText(/^على حساب شركة الواحة راجع بقيمة .* من فاتورة على حساب شركة إزمير/))
    expect(push).toHaveBeenCalledWith({ pathname: '/purchase', params: { id: 'bill' } })
  },
)

it('names the goods, quantities and prices of a return before it is deleted for good', async () => {
  // Four lines, one more than the question spells out. The tuna is counted in cartons: 48 pieces
  // in 2 cartons are 24 each, and 24 × 3.125 gives the 75 expected below.
  const items = [
    { name: 'أرز', qty: 5, unitCost: 2_500 },
    { name: 'تونة', qty: 48, packUnit: 'كرتونة', packQty: 2, unitCost: 3_125 },
    { name: 'شاي', qty: 1, unitCost: 4_000 },
    { name: 'سكر', qty: 1, unitCost: 3_000 },
  ]
  await openTestBusiness({
    settings: { modules: ['purchaseReturns'] },
    suppliers: [aSupplier({ id: 's' })],
    purchaseReturns: [aPurchaseReturn({ supplierId: 's', items })],
  })
  render(<SupplierScreen id="s" opening={{ face: 'details' }} />)
  fireEvent.press(screen.getByRole('button', { name: /^راجع للمورّد بتاريخ/ }))
  const [question] = openAlerts()
  // Three goods are named and the fourth is only counted. The line break after them shows that the
  // list ends there and the consequences follow.
  expect(question?.message).toMatch(/^أرز: 5 × .*2\.5.*، تونة: 2 كرتونة × .*75.*، شاي: 1 × .*4.* و1 غيرها\n/)
  expect(question?.message).toContain('يُحذف نهائيًا')
})
