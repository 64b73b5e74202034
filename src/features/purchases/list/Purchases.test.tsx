/*
 * Renders the list of purchases and the page of a single bill over a test business, changes the
 * books by saving an expense or deleting a bill, and checks what the screen says next. Amounts in
 * the fixtures are a thousand times the figures shown: 650_000 reads as 650.
 */
import { act, fireEventAsync, render, screen, waitFor } from '@testing-library/react-native'
import { router, Stack } from 'expo-router'
import { renderRouter } from 'expo-router/testing-library'

import { saveExpense } from '@/books/expenses/saveExpense'
import { deletePurchase } from '@/books/purchases/deletePurchase'
import { anExpense } from '@/core/money/testing/fixtures'
import { aPartyEntry, aSupplier } from '@/core/sales/testing/fixtures'
import { aPurchase, aPurchaseItem } from '@/core/stock/testing/fixtures'
import { Suppliers } from '@/features/parties/suppliers/Suppliers'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { OnePurchase } from './OnePurchase'
import { Purchases } from './Purchases'

it('says what the suppliers are still owed after returns and payments, as their own page does', async () => {
  // For the first supplier 900_000 - 50_000 - 500_000 leaves 350_000. The second was paid 20_000
  // too much, and that must not be set off against the debt to the first, or the pages would say
  // 330.
  await openTestBusiness({
    suppliers: [aSupplier({ id: 'owed' }), aSupplier({ id: 'ahead' })],
    purchases: [
      aPurchase({ id: 'a', supplierId: 'owed', goodsTotal: 900_000, paid: 0 }),
      aPurchase({ id: 'b', supplierId: 'ahead', goodsTotal: 100_000, paid: 120_000 }),
    ],
    entries: [aPartyEntry({ party: 'supplier', partyId: 'owed', kind: 'bill', amount: -50_000 })],
    expenses: [anExpense({ supplierId: 'owed', amount: 500_000 })],
  })
  // The same figure is looked for on both pages, each mounted alone so that neither can answer for
  // the other.
  for (const page of [<Purchases key="purchases" />, <Suppliers key="suppliers" />]) {
    const { unmount } = render(page)
    expect(screen.getAllByText(/350/).length).toBeGreaterThan(0)
    unmount()
  }
})

it('says nothing of a debt on a bill that was paid for later', async () => {
  // The two bills come to 640_000. The payment of 500_000 leaves 140_000 owed, so one of the two
  // bands has to go, though neither bill was written again.
  const purchases = [
    aPurchase({ id: 'a', date: '2024-03-01', goodsTotal: 500_000 }),
    aPurchase({ id: 'b', date: '2024-03-02', goodsTotal: 140_000 }),
  ]
  await openTestBusiness({ suppliers: [aSupplier({ id: 'supplier' })], purchases })
  const bands = () => screen.queryAllByText('على الحساب').length
  render(<Purchases />)
  expect(bands()).toBe(2)
  await act(() => saveExpense(anExpense({ supplierId: 'supplier', amount: 500_000 })))
  expect(bands()).toBe(1)
})

it('reads out a bill without a supplier as one', async () => {
  await openTestBusiness({ purchases: [aPurchase({ supplierId: undefined, total: 650_000 })] })
  render(<Purchases />)
  expect(screen.getByRole('button', { name: 'فاتورة شراء بدون مورّد، 650' })).toBeOnTheScreen()
})

it('keeps the search in reach while it narrows the list, however few bills are left', async () => {
  // Nine bills are one more than the list shows without a search field, and only the one with id 0
  // holds the searched goods.
  const purchases = Array.from({ length: 9 }, (_, at) =>
    aPurchase({ id: `${at}`, items: [aPurchaseItem({ name: at ? 'أرز' : 'سكر' })] }),
  )
  await openTestBusiness({ purchases })
  render(<Purchases />)
  await fireEventAsync.changeText(screen.getByLabelText('ابحث بالمورّد أو الصنف'), 'سكر')
  // Eight bills are left, too few for the field by their number. Only the typed text keeps it
  // there, and with it the button that clears the search.
  await act(() => deletePurchase('0'))
  expect(screen.getByText('لا فاتورة بهذا الاسم.')).toBeOnTheScreen()
  await fireEventAsync.press(screen.getByRole('button', { name: 'مسح البحث' }))
  expect(screen.queryByText('لا فاتورة بهذا الاسم.')).toBeNull()
})

it('leads back to the account from which a bill was opened, once its editor has deleted it', async () => {
  await openTestBusiness({ purchases: [aPurchase({ id: 'bill' })] })
  // Three pages get stacked: the account, the bill at /purchases, and an empty page in the
  // editor's place at /purchase.
  const pages = {
    _layout: () => <Stack />,
    account: () => null,
    purchases: () => <OnePurchase id="bill" />,
    purchase: () => null,
  }
  const app = renderRouter(pages, { initialUrl: '/account' })
  await act(async () => router.push('/purchases'))
  await fireEventAsync.press(screen.getByRole('button', { name: /^فاتورة شراء / }))
  await act(() => deletePurchase('bill'))
  // The bill's page lies covered here and must not go back yet, as that would close the page on
  // top of it.
  expect(app.getPathname()).toBe('/purchase')
  await act(async () => router.back())
  // Going back once leads past the bill's page to the account, since that page leaves by itself in
  // an effect when it comes to the front. Hence the wait.
  await waitFor(() => expect(app.getPathname()).toBe('/account'))
})
