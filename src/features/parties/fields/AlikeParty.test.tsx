/*
 * Exercises the warning about somebody already known through whole forms, pages and pickers, on a
 * test business with two customers and two suppliers. The cases come in pairs, one for customers
 * and one for suppliers. They cover a new record under a known name, a rename, a search by another
 * spelling and a new person begun from a phone number. Where saving matters, the stored data is
 * read back with getData.
 */
import { fireEventAsync, renderAsync, screen, waitFor } from '@testing-library/react-native'
import { router } from 'expo-router'

import { aCustomer, aSupplier } from '@/core/sales/testing/fixtures'
import { CustomerScreen } from '@/features/parties/customer/CustomerScreen'
import { AddCustomer } from '@/features/parties/customers/AddCustomer'
import { SupplierScreen } from '@/features/parties/supplier/SupplierScreen'
import { AddSupplier } from '@/features/parties/suppliers/AddSupplier'
import { SupplierPicker } from '@/features/purchases/editor/SupplierPicker'
import { CustomerPicker } from '@/features/sales/editor/CustomerPicker'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'

const never = () => {}

/**
 * The first of each list keeps the fixture's own id, which the first test expects to end in -1.
 * The second has a fixed id, by which the rename test opens its page.
 */
const CUSTOMERS = [aCustomer({ name: 'أم سارة' }), aCustomer({ id: 'mona', name: 'منى' })]
const SUPPLIERS = [aSupplier({ name: 'مصنع بورصة' }), aSupplier({ id: 'the-light', name: 'النور' })]

// Opens the business anew before each case, so the first test can compare the stored lists with
// these constants.
beforeEach(() => openTestBusiness({ customers: CUSTOMERS, suppliers: SUPPLIERS }))

it.each([
  { form: <AddCustomer onClose={never} />, label: /^اسم ال/, name: 'أم سارة' },
  { form: <AddSupplier onClose={never} />, label: /^الاسم$/, name: 'مصنع بورصة' },
])(
  'keeps an old balance that is typed for $name, and leads to the account',
  async ({ form, label, name }) => {
    // The replacement does nothing, so no page opens and the calls can be examined.
    const push = jest.spyOn(router, 'push').mockImplementation()
    await renderAsync(form)
    await fireEventAsync.changeText(screen.getByLabelText(label), name)
    expect(screen.getByText(/الحفظ يكمل حسابه.*أضف إلى اسمه ما يميّزه/)).toBeOnTheScreen()
    await fireEventAsync.press(screen.getByText('تفاصيل إضافية'))
    await fireEventAsync.changeText(screen.getByLabelText(/^الرصيد السابق/), '820')
    await fireEventAsync.press(screen.getByText('حفظ'))
    // The name belongs to an existing account, so saving stops with a message. The checks that
    // follow hold it to that: 820 stays in its field, no entry is written and no page is opened.
    expect(await screen.findByText(/اكتب رصيده السابق في حسابه/)).toBeOnTheScreen()
    expect(screen.getByLabelText(/^الرصيد السابق/).props.value).toBe('820')
    expect(getData()).toMatchObject({ customers: CUSTOMERS, suppliers: SUPPLIERS, entries: [] })
    expect(push).not.toHaveBeenCalled()
    await fireEventAsync.press(screen.getByText('افتح حسابه'))
    expect(push).toHaveBeenCalledWith(
      expect.objectContaining({ params: { id: expect.stringMatching(/-1$/) } }),
    )
    push.mockRestore()
  },
)

it.each([
  { page: <CustomerScreen id="mona" opening={{ edit: '1' }} />, typed: 'ام ساره' },
  { page: <SupplierScreen id="the-light" opening={{ edit: '1' }} />, typed: 'مصنع بورصه' },
])('warns whoever renames somebody to $typed', async ({ page, typed }) => {
  await renderAsync(page)
  // His own stored name must not raise the warning. It appears once the typed name resembles that
  // of the other record.
  expect(screen.queryByText(/إن كان هو نفسه/)).toBeNull()
  await fireEventAsync.changeText(screen.getByLabelText(/^الاسم$/), typed)
  expect(screen.getByText(/إن كان هو نفسه/)).toBeOnTheScreen()
})

it.each([
  {
    picker: <CustomerPicker initialQuery="" decimals={3} symbol="د.ل" onPick={never} onClose={never} />,
    known: 'أم سارة',
    typed: 'ام ساره',
  },
  { picker: <SupplierPicker onPick={never} onClose={never} />, known: 'مصنع بورصة', typed: 'مصنع بورصه' },
])(
  'finds $known by $typed, and offers somebody new under another spelling alone',
  async ({ picker, known, typed }) => {
    await renderAsync(picker)
    const type = (text: string) =>
      fireEventAsync.changeText(screen.getByPlaceholderText('ابحث بالاسم أو رقم الهاتف'), text)
    // Another spelling finds the known party and still offers a new account, since it could be a
    // different person. Only the exact name withdraws the offer.
    await type(typed)
    expect(await screen.findByText(known)).toBeOnTheScreen()
    expect(await screen.findByText(/يُفتح له حساب عند الحفظ/)).toBeOnTheScreen()
    await type(known)
    await waitFor(() => expect(screen.queryByText(/يُفتح له حساب عند الحفظ/)).toBeNull())
  },
)

it.each([
  {
    who: 'customer',
    // A function and not an element, because the mock passed as onPick is created inside the test.
    pickerOf: (onPick: () => void) => (
      <CustomerPicker initialQuery="" decimals={3} symbol="د.ل" onPick={onPick} onClose={never} />
    ),
    label: /^اسم ال/,
    list: 'customers' as const,
  },
  {
    who: 'supplier',
    pickerOf: (onPick: () => void) => <SupplierPicker onPick={onPick} onClose={never} />,
    label: /^الاسم$/,
    list: 'suppliers' as const,
  },
])('asks for the name of a new $who whose number was typed', async ({ pickerOf, label, list }) => {
  const onPick = jest.fn()
  await renderAsync(pickerOf(onPick))
  const search = screen.getByPlaceholderText('ابحث بالاسم أو رقم الهاتف')
  await fireEventAsync.changeText(search, '٠٩١ 777 8899')
  await fireEventAsync.press(await screen.findByText(/بهذا الرقم/))
  // A number alone does not name anybody, so pressing the offer opens a form and picks no one
  // until that is saved.
  expect(onPick).not.toHaveBeenCalled()
  await fireEventAsync.changeText(screen.getByLabelText(label), 'خالد')
  await fireEventAsync.press(screen.getByText('حفظ'))
  await waitFor(() => expect(onPick).toHaveBeenCalledWith(expect.objectContaining({ name: 'خالد' })))
  // The number is stored in Latin digits without spaces: ٠٩١ 777 8899 becomes 0917778899.
  expect(getData()[list]).toContainEqual(expect.objectContaining({ name: 'خالد', phone: '0917778899' }))
})
