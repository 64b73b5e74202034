/*
 * Checks what a purchase's row offers and what its deletion tells the user, against a test
 * business opened anew in each test. The hook is rendered without a list, its returned function is
 * called on a purchase, and the resulting menu is inspected or pressed. Deletion tests go on
 * through the open alerts, which stand in for the question on the screen. What the message says
 * depends on the books, so purchases, returns and sales are saved before the question is asked.
 */
import { renderHook, waitFor } from '@testing-library/react-native'
import { router } from 'expo-router'

import { mergeProducts } from '@/books/catalogue/merge/mergeProducts'
import { savePurchaseReturn } from '@/books/purchases/purchaseReturns'
import { savePurchase } from '@/books/purchases/savePurchase'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import type { Purchase } from '@/core/purchases/purchase'
import { anInvoiceLine, aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase } from '@/core/stock/testing/fixtures'
import { openAlerts } from '@/platform/device/alerts'
import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { deletionMessage } from './deletionMessage'
import { usePurchaseActions } from './usePurchaseActions'

it.each([
  { role: 'manager', keys: ['edit', 'delete'], href: { pathname: '/purchase', params: { id: 'purchase' } } },
  { role: 'cashier', keys: ['edit'], href: { pathname: '/purchase', params: { id: 'purchase' } } },
  { role: 'accountant', keys: [], href: undefined },
] as const)('offers a $role $keys', async ({ role, keys, href }) => {
  await openTestBusiness()
  await continueAs(role)
  const { result, unmount } = renderHook(usePurchaseActions)
  // Without a supplier the account and return entries drop out, so the keys show nothing but the
  // rights to edit and delete. The cashier has the first and lacks the second; the accountant has
  // neither, and loses the link with the edit entry.
  const record = result.current(aPurchase({ supplierId: undefined }))
  unmount()
  expect(record.menu?.map(({ key }) => key)).toEqual(keys)
  expect(record.href).toEqual(href)
})

it("leads from a supplier's bill to his account and to a return, but from his account not to itself", async () => {
  await openTestBusiness({ settings: { modules: ['purchaseReturns'] } })
  // With no argument the hook falls back to its default, a list that is not the supplier's
  // account.
  const keysIn = (list?: { isOnAccount: boolean }) => {
    const { result, unmount } = renderHook(() => usePurchaseActions(list))
    const keys = result.current(aPurchase()).menu?.map(({ key }) => key)
    unmount()
    return keys
  }
  expect(keysIn()).toEqual(['edit', 'supplier', 'return', 'delete'])
  expect(keysIn({ isOnAccount: true })).toEqual(['edit', 'return', 'delete'])
})

/**
 * Presses the delete entry of the default purchase, whose id must match the one saved before. The
 * question opens synchronously, so callers read it on the next line without waiting. If the entry
 * were absent, nothing would open and the following expectation would fail.
 */
function askToDelete() {
  const { result, unmount } = renderHook(usePurchaseActions)
  const { menu } = result.current(aPurchase())
  unmount()
  menu?.find(({ key }) => key === 'delete')?.onPress?.()
}

/** Answers the question that is open. */
function press(text: string) {
  // Takes the first open alert and answers it with the button that bears exactly this text, so the
  // Arabic wording here has to match the labels.
  const [question] = openAlerts()
  question?.answer(question.buttons.find((button) => button.text === text))
}

it.each([
  { goods: 'counted goods', trackStock: true, message: /^تُرجع الكمية من الرف/ },
  { goods: 'goods that nobody counted yet', trackStock: false, message: /فتبقى الكمية كما هي/ },
])('says what a deletion does to the shelf: $goods', async ({ trackStock, message }) => {
  // `trackStock` is the sole difference between the two cases, and so decides which sentence about
  // the shelf appears.
  await openTestBusiness({ catalog: [aProduct({ trackStock })] })
  await savePurchase(aPurchase({ supplierId: undefined }))
  askToDelete()
  expect(openAlerts()[0]?.message).toMatch(message)
  press('إلغاء')
})

it('says that the money paid with the bill goes with it', async () => {
  await openTestBusiness({ catalog: [aProduct()] })
  await savePurchase(aPurchase({ supplierId: undefined, extrasTotal: 1_500, paid: 10_000 }))
  askToDelete()
  // The expected amount is the paid 10,000 plus the extras of 1,500: 11,500, written as 11.5 with
  // three decimals.
  expect(openAlerts()[0]?.message).toMatch(/ما دُفع فيها، 11\.5 /)
  press('إلغاء')
})

it('says that goods which went back to the supplier stay gone', async () => {
  await openTestBusiness({
    catalog: [aProduct({ stock: 0 })],
    suppliers: [aSupplier({ id: 'supplier' })],
  })
  const bill = aPurchase({ supplierId: 'supplier', date: '2024-05-01' })
  await savePurchase(bill)
  // The same goods are bought again a day later, so two bills could have supplied what is returned
  // on the third day.
  await savePurchase({ ...bill, id: 'latest', date: '2024-05-02' })
  // Goods that have expired, at a price that no bill tells.
  const items = bill.items.map((item) => ({ ...item, unitCost: 1 }))
  // The cost of 1 serves to match neither bill by price. The return is then expected to be told of
  // the later bill alone.
  await savePurchaseReturn({ date: '2024-05-03', supplierId: 'supplier', items })
  const isSaid = ({ id }: Purchase) => deletionMessage(id).includes('وما أرجعته منها للمورّد لا يُحذف')
  expect(getData().purchases?.filter(isSaid)).toMatchObject([{ id: 'latest' }])
})

it('leads to the trash where the bill is older than a merge', async () => {
  // Both products start with no stock and no cost, so the goods sold below come from the purchase.
  const none = { stock: 0, costPrice: 0 }
  await openTestBusiness({ catalog: [aProduct(none), aProduct({ id: 'kept', ...none })] })
  // The order matters: the bill and the sale are written before the merge, which makes the bill
  // older than the merge and its deletion refused.
  await savePurchase(aPurchase({ supplierId: undefined }))
  await saveInvoice(anInvoiceInput({ items: [anInvoiceLine({ productId: 'product', qty: 4 })] }))
  await mergeProducts('kept', 'product')
  // The mocked `push` records the destination without navigating.
  const push = jest.spyOn(router, 'push').mockImplementation()
  askToDelete()
  press('نعم، احذف')
  // The deletion is asynchronous, so its refusal replaces the question some time after the press.
  await waitFor(() =>
    expect(openAlerts()).toMatchObject([{ message: expect.stringMatching(/^أُدمج صنف في/) }]),
  )
  press('افتح سلة المحذوفات')
  expect(push).toHaveBeenCalledWith('/trash')
})
