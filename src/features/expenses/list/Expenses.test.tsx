/*
 * Renders the whole expenses page against a test business and checks both what the screen says and
 * what ends up in the store. Each test opens its business before it renders, and switches the role
 * in between where the case is about one. Saving is asynchronous, so stored results are awaited
 * with waitFor. Amounts are typed in whole units and stored in thousandths: 500 in the field is
 * 500_000 in the store.
 */
import { fireEventAsync, renderAsync, screen, waitFor } from '@testing-library/react-native'
import { router } from 'expo-router'

import { aCheque, anExpense } from '@/core/money/testing/fixtures'
import { aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aStockMove } from '@/core/stock/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { useSupplierLedger } from '@/store/views/parties'
import * as leaving from '@/ui/page/useLeaveQuestion'
import { Expenses } from './Expenses'

// It asks the navigation, and there is none around a single screen.
jest.spyOn(leaving, 'useLeaveQuestion').mockImplementation()
jest.spyOn(router, 'setParams').mockImplementation()
/**
 * There is no page to go back to unless a test says so; the one on leading back sets this to true
 * itself.
 */
const canGoBack = jest.spyOn(router, 'canGoBack').mockReturnValue(false)

/**
 * Throws when no button or more than one bears the name, so a press also proves that the button is
 * there.
 */
const press = (name: string | RegExp) => fireEventAsync.press(screen.getByRole('button', { name }))

// The link names an expense that another user recorded. The cashier must neither open it nor see
// it, so his list starts empty.
it('shows a cashier what he paid himself, and lets him add to it, whatever a link asks for', async () => {
  await openTestBusiness({
    suppliers: [aSupplier()],
    expenses: [anExpense({ id: 'others', note: 'راتب', createdBy: 'another' })],
  })
  await continueAs('cashier')
  await renderAsync(<Expenses edit="others" />)
  expect(await screen.findByText('لم تسجّل مصروفًا بعد')).toBeTruthy()

  await fireEventAsync.press(screen.getByText('مصروف جديد'))
  // Saving without an amount is refused with a message, and the form stays open for the steps
  // below.
  await press('تسجيل المصروف')
  expect(await screen.findByText('المبلغ يجب أن يكون أكبر من صفر.')).toBeTruthy()
  await fireEventAsync.changeText(screen.getByLabelText(/^المبلغ/), '5')
  await fireEventAsync.changeText(screen.getByLabelText('البيان'), 'أجرة توصيل')
  await press('تفاصيل إضافية')
  expect(screen.queryByText('دفعة على حساب مورّد')).toBeNull()
  await press('تسجيل المصروف')
  expect(await screen.findByText('أجرة توصيل')).toBeTruthy()
  expect(screen.queryByText('راتب')).toBeNull()
  // Two, because the other user's expense is still in the store although the page does not show it
  // to him.
  await waitFor(() => expect(getData().expenses).toHaveLength(2))
})

it.each([
  { role: 'manager', isAsked: true },
  { role: 'accountant', isAsked: false },
] as const)('asks a $role which typed goods it has paid for: $isAsked', async ({ role, isAsked }) => {
  const date = addDays(isoDay(), -1)
  // Both moves share this unit cost. The 50 pieces come to 500_000, which is the 500 typed below;
  // the 7 of the other move come to 70_000.
  const raise = { productId: 'cloth', qty: 50, unitCost: 10_000, reason: 'adjust', date } as const
  await openTestBusiness({
    catalog: [aProduct({ id: 'cloth', name: 'قماش قطني' })],
    stockMoves: [aStockMove({ ...raise, id: 'typed' }), aStockMove({ ...raise, id: 'others', qty: 7 })],
  })
  await continueAs(role)
  await renderAsync(<Expenses />)
  await fireEventAsync.press(await screen.findByText('مصروف جديد'))
  await fireEventAsync.changeText(screen.getByLabelText(/^المبلغ/), '500')
  expect(screen.queryByRole('switch')).toBeNull()
  await fireEventAsync.press(screen.getByRole('checkbox', { name: /^شراء بضاعة للبيع/ }))
  // A query rather than a get, as the accountant must find nothing. The 500 in the name picks the
  // move of 50 pieces, since both moves are of the same product.
  const goods = screen.queryByRole('switch', { name: /^قماش قطني، .*500/, checked: false })
  expect(Boolean(goods)).toBe(isAsked)
  if (goods) await fireEventAsync.press(goods)
  await press('تسجيل المصروف')
  await waitFor(() => expect(getData().expenses).toHaveLength(1))
  const [expense] = getData().expenses ?? []
  const named = getData().stockMoves?.filter(({ boughtBy }) => boughtBy)
  // The chosen move carries the id of the new expense in boughtBy, and the other move stays
  // unnamed.
  expect(named?.map(({ id, boughtBy }) => [id, boughtBy])).toEqual(isAsked ? [['typed', expense?.id]] : [])
})

it('shows the goods that an expense was for, and lets go of those that were chosen by mistake', async () => {
  const raise = { productId: 'cloth', qty: 50, unitCost: 10_000, reason: 'adjust' } as const
  await openTestBusiness({
    catalog: [aProduct({ id: 'cloth', name: 'قماش قطني' })],
    expenses: [anExpense({ id: 'bought', stockPurchase: true, date: addDays(isoDay(), -80) })],
    stockMoves: [aStockMove({ ...raise, id: 'typed', date: addDays(isoDay(), -90), boughtBy: 'bought' })],
  })
  await renderAsync(<Expenses edit="bought" />)
  await fireEventAsync.press(await screen.findByRole('switch', { name: /^قماش قطني/, checked: true }))
  await press('حفظ التعديل')
  const namedNow = () => getData().stockMoves?.map(({ boughtBy }) => boughtBy)
  // One undefined, not an empty list: the stock move stays and only loses its link to the expense.
  await waitFor(() => expect(namedNow()).toEqual([undefined]))
  await fireEventAsync.press(await screen.findByText('تراجع'))
  await waitFor(() => expect(namedNow()).toEqual(['bought']))
})

it.each([
  { said: true, cost: 9_000 },
  { said: false, cost: 10_000 },
])(
  'asks whether another amount is all the price of its goods, and takes it back: $said',
  async ({ said, cost }) => {
    const raise = { productId: 'cloth', qty: 50, unitCost: 10_000, reason: 'adjust' } as const
    // The 500_000 paid is exactly 50 pieces at 10_000, so the form opens with the amount and the
    // goods in agreement.
    await openTestBusiness({
      catalog: [
        aProduct({ id: 'cloth', name: 'قماش قطني', stock: 60, costAnchor: { qty: 10, cost: 2_000 } }),
      ],
      expenses: [anExpense({ id: 'bought', stockPurchase: true, amount: 500_000, date: isoDay() })],
      stockMoves: [aStockMove({ ...raise, date: isoDay(), boughtBy: 'bought' })],
    })
    await renderAsync(<Expenses edit="bought" />)
    const amount = await screen.findByLabelText(/^المبلغ/)
    const question = { name: /كلها ثمن ما اخترته$/, checked: false }
    expect(screen.queryByRole('switch', question)).toBeNull()
    await fireEventAsync.changeText(amount, '450')
    // 450_000 over 50 pieces is 9_000 each. A yes brings the unit cost down to that; without it
    // the cost stays at 10_000 and a hint to check quantity and cost shows.
    const answer = screen.getByRole('switch', question)
    if (said) await fireEventAsync.press(answer)
    expect(Boolean(screen.queryByText(/راجع الكمية والتكلفة/))).toBe(!said)
    await press('حفظ التعديل')
    const now = () => [getData().expenses?.[0]?.amount, getData().stockMoves?.[0]?.unitCost]
    await waitFor(() => expect(now()).toEqual([450_000, cost]))
    await fireEventAsync.press(await screen.findByText('تراجع'))
    await waitFor(() => expect(now()).toEqual([500_000, 10_000]))
  },
)

/**
 * 6_800_000 in dinars at a rate of 6.8 is 1_000_000 in dollars, which is 1000 as typed.
 */
const billInDollars = { currency: 'USD', rate: 6.8, goodsTotal: 6_800_000, owedForeign: 1_000_000 }

it.each([
  {
    way: 'in cash',
    pay: () => fireEventAsync.changeText(screen.getByLabelText(/^المبلغ/), '7000'),
    cheque: 'pending',
  },
  {
    way: 'with a cheque',
    // No amount is typed on this way: choosing the cheque of 7,000 has to supply it.
    async pay() {
      await press(/^طريقة الدفع/)
      await fireEventAsync.press(await screen.findByText('صك'))
      await press(/^الصك/)
      await fireEventAsync.press(await screen.findByText(/7,000/))
    },
    cheque: 'cleared',
  },
])('pays off a bill in dollars with dinars $way', async ({ pay, cheque }) => {
  const issued = { kind: 'issued', partyType: 'supplier', partyId: 's', partyName: 'الواحة' } as const
  await openTestBusiness({
    suppliers: [aSupplier({ id: 's', name: 'الواحة' })],
    purchases: [aPurchase({ supplierId: 's', ...billInDollars })],
    cheques: [aCheque({ id: 'ours', ...issued, amount: 7_000_000 })],
  })
  await renderAsync(<Expenses />)
  await fireEventAsync.press(await screen.findByText('مصروف جديد'))
  await press('تفاصيل إضافية')
  await press(/^دفعة على حساب مورّد/)
  await fireEventAsync.press(await screen.findByText('الواحة'))
  await pay()

  const paid = await screen.findByLabelText(/^كم يسدّد منها/)
  // 7000 at 6.8 would be about 1029 dollars, but only 1000 are owed, and that is what the field
  // offers.
  expect(paid).toHaveDisplayValue('1000')
  await fireEventAsync.changeText(paid, '')
  await press('تسجيل المصروف')
  expect(await screen.findByText('اكتب كم يسدّد المبلغ مما للمورّد.')).toBeTruthy()
  await fireEventAsync.changeText(paid, '1000')
  await press('تسجيل المصروف')
  // 7_000_000 paid for a debt booked at 6_800_000 leaves an exchange difference of 200_000.
  await waitFor(() => expect(getData().entries).toMatchObject([{ kind: 'fx', amount: 200_000 }]))
  expect(useSupplierLedger.read('s')?.owed).toBe(0)
  // The cheque clears only where it was the means of payment; cash leaves it pending.
  expect(getData().cheques).toMatchObject([{ status: cheque }])
})

it('leaves what a stored payment has paid off as it is when its note is corrected', async () => {
  await openTestBusiness({
    suppliers: [aSupplier({ id: 's' })],
    purchases: [aPurchase({ supplierId: 's', ...billInDollars })],
    expenses: [anExpense({ id: 'paid', supplierId: 's', amount: 1_000_000 })],
  })
  await renderAsync(<Expenses edit="paid" />)
  await fireEventAsync.changeText(await screen.findByLabelText('البيان'), 'دفعة أولى')
  await press('حفظ التعديل')
  await waitFor(() => expect(getData().expenses).toMatchObject([{ note: 'دفعة أولى' }]))
  // The key itself must be absent, since toHaveProperty also accepts one that holds undefined.
  expect(getData().expenses?.[0]).not.toHaveProperty('amountForeign')
})

it.each([
  { way: 'saving', last: 'حفظ التعديل' },
  { way: 'giving up', last: 'إلغاء' },
])('leads back to the page that asked for a correction, after $way', async ({ last }) => {
  canGoBack.mockReturnValue(true)
  // The cases spy on the same method, so the calls of the case before are cleared for the count of
  // one to hold.
  const back = jest.spyOn(router, 'back').mockReset()
  await openTestBusiness({ expenses: [anExpense({ id: 'paid' })] })
  await renderAsync(<Expenses edit="paid" />)
  await screen.findByRole('button', { name: last })
  expect(back).not.toHaveBeenCalled()
  await press(last)
  await waitFor(() => expect(back).toHaveBeenCalledTimes(1))
})

it('says once that the day is closed, both as the form opens and after a save', async () => {
  const expense = anExpense({ id: 'paid' })
  // The books are closed through the very day of the expense, which shows that this last day
  // counts as closed.
  await openTestBusiness({ expenses: [expense], settings: { booksClosedThrough: expense.date } })
  await renderAsync(<Expenses edit="paid" />)
  expect(await screen.findAllByText(/^الدفاتر مقفلة حتى/)).toHaveLength(1)
  await press('حفظ التعديل')
  // Once the button can be used again the attempt is over, so the count below would catch a second
  // message left by the save.
  await waitFor(() => expect(screen.getByRole('button', { name: 'حفظ التعديل' })).toBeEnabled())
  expect(screen.getAllByText(/^الدفاتر مقفلة حتى/)).toHaveLength(1)
})
