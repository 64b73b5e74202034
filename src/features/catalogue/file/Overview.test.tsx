/*
 * Renders the product page's figures from invoices put into a test business and finds each figure
 * by the label of its group. Every test follows the same order: open the business, switch to a
 * cashier if the case asks for it, read the product's file from the store, then render. The file
 * is computed from the books, so these tests cover the sums behind the page as well as its
 * wording.
 */
import { fireEvent, render, screen, within } from '@testing-library/react-native'
import { router } from 'expo-router'

import { anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { useProductFile } from '@/store/views/products'
import { Overview } from './Overview'

it('tells all that was sold beside what came back of it', async () => {
  const product = aProduct({ id: 'chair' })
  // One sale of 5 and one return of 2 must show as 5 and 2. Showing what is left of the sale, 5 -
  // 2 = 3, would fail.
  const itemsOf = (qty: number) => [anInvoiceLine({ productId: 'chair', qty })]
  await openTestBusiness({
    catalog: [product],
    invoices: [
      anInvoice({ id: 'sale', items: itemsOf(5) }),
      anInvoice({ id: 'return', type: 'return', items: itemsOf(2) }),
    ],
  })
  // The check for a file narrows its type. Were there none, nothing would be rendered and the
  // queries below would fail, so the test cannot pass by skipping.
  const file = useProductFile.read('chair')
  if (file) render(<Overview product={product} file={file} onWrittenOff={() => {}} />)
  expect(within(screen.getByLabelText('بيع منه')).getByText(/5/)).toBeOnTheScreen()
  expect(within(screen.getByLabelText('رجع منه')).getByText(/2/)).toBeOnTheScreen()
})

// A cost of 0 means unknown for tracked goods but a real zero for a service here. The pattern
// allows just one 0 among non-word characters; Arabic letters count as such in JavaScript, so a
// currency sign may stand beside it.
it.each([
  { what: 'goods of unknown cost', trackStock: true, costs: 'بدون تكلفة' },
  { what: 'a service that costs nothing', trackStock: false, costs: /^\W*0\W*$/ },
])('says what $what cost', async ({ trackStock, costs }) => {
  const product = aProduct({ costPrice: 0, trackStock })
  await openTestBusiness({ catalog: [product], settings: { businessType: 'services' } })
  const file = useProductFile.read(product.id)
  if (file) render(<Overview product={product} file={file} onWrittenOff={() => {}} />)
  expect(within(screen.getByLabelText('تكلفته الآن')).getByText(costs)).toBeOnTheScreen()
})

// A discount of 0 is still a discount object, so the note must depend on its value and not on its
// presence.
it.each([
  { discount: { mode: 'amount', value: 0 }, tells: false },
  { discount: { mode: 'amount', value: 5_000 }, tells: true },
] as const)(
  'tells that discounts of $discount.value are not taken off the profit: $tells',
  async ({ discount, tells }) => {
    const product = aProduct({ id: 'chair' })
    const items = [anInvoiceLine({ productId: 'chair' })]
    await openTestBusiness({ catalog: [product], invoices: [anInvoice({ items, discount })] })
    const file = useProductFile.read('chair')
    if (file) render(<Overview product={product} file={file} onWrittenOff={() => {}} />)
    // queryByText gives null where getByText would throw, so one line can check both presence and
    // absence.
    expect(within(screen.getByLabelText('الربح')).queryByText('قبل خصم الفواتير') !== null).toBe(tells)
  },
)

// Both must read that one line lacks a cost. The cashier may see costs but was granted no reports,
// so for them it is plain text and not a link.
it.each([
  { who: 'the owner', grants: undefined, links: 1 },
  { who: 'no cashier', grants: { seeCost: true }, links: 0 },
])('leads $who from lines without a cost to where that is typed', async ({ grants, links }) => {
  const product = aProduct({ id: 'chair' })
  const items = [anInvoiceLine({ productId: 'chair', costAtSale: undefined })]
  await openTestBusiness({ catalog: [product], invoices: [anInvoice({ items })] })
  // Without grants the test goes on as the owner, who needs no switch.
  if (grants) await continueAs('cashier', { grants })
  const file = useProductFile.read('chair')
  if (file) render(<Overview product={product} file={file} onWrittenOff={() => {}} />)
  expect(screen.getByText('سطر واحد بلا تكلفة')).toBeOnTheScreen()
  // Spying again on a method already spied on returns the same mock, calls included. Clearing it
  // keeps the owner's press out of the cashier's count, and the empty implementation stops real
  // navigation.
  const push = jest.spyOn(router, 'push').mockClear().mockImplementation()
  // Plain text has no button role, so for the cashier this loop runs zero times and the expected
  // list of calls is [].
  for (const link of screen.queryAllByRole('button', { name: 'سطر واحد بلا تكلفة' })) fireEvent.press(link)
  expect(push.mock.calls).toEqual(Array(links).fill(['/reports-costs']))
})
