/*
 * Runs imports against a test business, with the picking and reading of files replaced, so that
 * matching, planning and writing are the real ones. Some tests press the buttons of the screen and
 * others drive the useImport hook directly. Each opens its business and sets its file before
 * anything is rendered, and most then check the stored data. Amounts are stored as thousandths, so
 * 50 in a file is 50_000 in the books.
 */
import {
  act,
  fireEvent,
  fireEventAsync,
  renderAsync,
  renderHook,
  screen,
  waitFor,
} from '@testing-library/react-native'

import { aCustomer, aPartyEntry } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import * as files from '@/platform/device/files'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import * as reading from './file/readSheets'
import { Imports } from './Imports'
import { useImport } from './useImport'

/**
 * Makes the next pick return a file of one data row. The replacements stay in place, so choosing
 * twice in a test gives the same file again.
 */
function fileToPick(row: readonly string[], heading = ['الاسم', 'الهاتف', 'عليه']): void {
  const file = { name: 'ديون.csv', mimeType: 'text/csv', size: 1, uri: '' }
  jest.spyOn(files, 'pickFile').mockResolvedValue(file)
  // A title row stands above the headings, so each test also needs the headings to be found in the
  // second row and not taken from the first.
  const rows = [['كشف الحسابات'], heading, [...row]]
  jest.spyOn(reading, 'readSheets').mockResolvedValue([{ name: 'ديون', rows }])
}

// Each row agrees with the known customer in one thing and differs in the other: first the same
// name with another phone, then the same phone with another name.
it.each([
  { whom: 'a namesake', row: ['علي محمد', '0922222222', '50'] },
  { whom: 'another name on the same phone', row: ['أبو خالد', '0911111111', '50'] },
])(
  'takes $whom who owes the same for the same man, until the user says that he is another',
  async ({ row }) => {
    const known = aCustomer({ id: 'ali', name: 'علي محمد', phone: '0911111111' })
    // Equals the 50 in the file. The matching debt is what makes the person in the row count as
    // the known one by default.
    const debt = aPartyEntry({ id: 'debt', partyId: 'ali', kind: 'opening', amount: 50_000 })
    await openTestBusiness({ customers: [known], entries: [debt] })
    fileToPick(row)

    await renderAsync(<Imports kind="customers" />)
    await fireEventAsync.press(screen.getByRole('button', { name: /اختر/ }))
    // Nothing has been answered yet, so the selected option comes from how the plan took the line.
    // Waiting for it also makes sure that the plan is ready before the answer is changed.
    await waitFor(() => expect(screen.getByRole('button', { name: 'هو نفسه', selected: true })).toBeTruthy())
    await fireEventAsync.press(screen.getByRole('button', { name: 'شخص آخر' }))
    await fireEventAsync.press(await screen.findByRole('button', { name: /^استورد/ }))
    // Two customers show that the answer reached the plan that was written. The next check shows
    // that the known one was not altered on the way.
    await waitFor(() => expect(getData().customers).toHaveLength(2))
    expect(getData().customers).toContainEqual(known)
  },
)

it('forgets with the next file what was answered about the people of one', async () => {
  await openTestBusiness({ customers: [] })
  fileToPick(['سالم', '', '450'])
  const { result } = renderHook(() => useImport('customers'))
  await act(() => result.current.choose())
  // Sets two answers about the people of this file together with one about existing records, to
  // see which of them outlive the file.
  await act(async () =>
    result.current.change({ balancesOf: 'before', onSamePhone: 'same', onExisting: 'skip' }),
  )
  expect(result.current.choices).toMatchObject({ balancesOf: 'before' })
  // The second choice brings the same rows, so what changes in the choices comes from choosing and
  // not from other content.
  await act(() => result.current.choose())
  expect(result.current.choices).toMatchObject({ balancesOf: 'today', onExisting: 'skip' })
  // The key itself has to be gone: the screen falls back to what the plan assumed when there is no
  // answer.
  expect(result.current.choices).not.toHaveProperty('onSamePhone')
})

it('reads a list of customers as one that was chosen among the products, without another choice', async () => {
  await openTestBusiness({ customers: [] })
  // The name column is headed as that of a customer, which is not taken for the name of a product,
  // so reading it as products ends in an error.
  fileToPick(['سالم', '0911111111', '450'], ['اسم الزبون', 'الهاتف', 'عليه'])
  await renderAsync(<Imports kind="products" />)
  await fireEventAsync.press(screen.getByRole('button', { name: /^اختر/ }))
  expect(await screen.findByText(/^لا يوجد في الملف عمود للاسم/)).toBeTruthy()
  await fireEventAsync.press(screen.getByRole('button', { name: 'اقرأه كقائمة الزبائن' }))
  // The name of the button carries the count and the noun, so finding it proves that the row was
  // planned again as one customer.
  await fireEventAsync.press(await screen.findByRole('button', { name: 'استورد زبون واحد' }))
  await waitFor(() => expect(getData().customers).toMatchObject([{ name: 'سالم', phone: '0911111111' }]))
  // 450 in the file becomes 450_000, and the debt column was recognised without being matched by
  // hand.
  expect(getData().entries).toMatchObject([{ amount: 450_000 }])
})

it('takes the list for what it was chosen as once its names are matched by hand', async () => {
  await openTestBusiness({ catalog: [] })
  fileToPick(['زيت', '12', '5'], ['العميل', 'الهاتف', 'عليه'])
  const { result } = renderHook(() => useImport('products'))
  await act(() => result.current.choose())
  expect(result.current.file?.likelier).toBe('customers')
  // A price alone does not name the products, so the file still looks more like customers.
  await act(async () => result.current.changeMapping(new Map([[1, 'salePrice']])))
  expect(result.current.file?.likelier).toBe('customers')
  // The map replaces the earlier one whole, so the price matched before is gone and the name is
  // all that is fed. That is enough to drop the suggestion and plan one new product.
  await act(async () => result.current.changeMapping(new Map([[0, 'name']])))
  expect(result.current.file?.likelier).toBeUndefined()
  expect(result.current.plan?.plan).toMatchObject({ added: 1 })
})

it('tells of the categories that were written before it was stopped, though no product was', async () => {
  await openTestBusiness({ catalog: [], categories: [] })
  fileToPick(['زيت', 'أغذية'], ['الاسم', 'التصنيف'])
  await renderAsync(<Imports kind="products" />)
  await fireEventAsync.press(screen.getByRole('button', { name: /اختر/ }))
  // Pressed without awaiting, so that the run is still going when the stop button is pressed on
  // the next line. Awaiting here could let the product be written first.
  fireEvent.press(await screen.findByRole('button', { name: /^استورد/ }))
  fireEvent.press(screen.getByRole('button', { name: 'إيقاف' }))

  // The category was written before the stop took effect and the product was not, so the result
  // has to name the category alone.
  expect(await screen.findByText('الجديد: تصنيف واحد')).toBeTruthy()
  expect(getData()).toMatchObject({ catalog: [], categories: [{ name: 'أغذية' }] })
})

it('shows the price that a list changes, and takes the list of a supplier for what the shop pays', async () => {
  // Stored as thousandths: it sells at 25 and costs 18. The 16.5 in the file lies below both,
  // which raises the warning and the offer to read the column as costs.
  const filter = { id: 'filter', name: 'فلتر زيت', trackStock: false, salePrice: 25_000, costPrice: 18_000 }
  await openTestBusiness({ catalog: [aProduct(filter)] })
  fileToPick(['فلتر زيت', '16.5'], ['اسم القطعة', 'السعر'])
  await renderAsync(<Imports kind="products" />)
  await fireEventAsync.press(screen.getByRole('button', { name: /^اختر/ }))
  expect(await screen.findByText('سعر البيع 16.5 أقل من تكلفته 18')).toBeTruthy()
  // The price in the books comes before the arrow and the one in the file after it.
  expect(screen.getByText(/25.*←.*16.5/)).toBeTruthy()
  await fireEventAsync.press(screen.getByRole('button', { name: 'هي أسعار الشراء، لا البيع' }))
  // The offer goes away once the column is no longer read as selling prices. Waiting for that
  // keeps the next press from importing under the earlier plan.
  await waitFor(() => expect(screen.queryByRole('button', { name: /هي أسعار الشراء/ })).toBeNull())
  await fireEventAsync.press(await screen.findByRole('button', { name: /^استورد/ }))
  // The selling price is still 25_000, as no column feeds it now, and 16.5 has become the cost of
  // 16_500.
  await waitFor(() => expect(getData().catalog).toMatchObject([{ salePrice: 25_000, costPrice: 16_500 }]))
})
