/*
 * Opens the customer screen with the form of his details and checks what becomes of typed text:
 * that a correction saved on top of it does not throw it away, and that a wrong phone number or
 * e-mail address is held back until it is put right. Each test ends by reading the stored records.
 */
import { fireEventAsync, render, screen, waitFor } from '@testing-library/react-native'

import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { CustomerScreen } from './CustomerScreen'

// The two rows differ only in whether a phone number is typed before the correction, which decides
// if the form stays.
it.each([
  { typed: 'are typed', phone: '0912345678', staysOpen: true },
  { typed: 'are as they were', phone: undefined, staysOpen: false },
])('stays open after a correction of the account while details $typed: $staysOpen', async (row) => {
  const { phone, staysOpen } = row
  await openTestBusiness({ customers: [{ id: 'ali', name: 'علي', createdAt: '2024-05-01T00:00:00.000Z' }] })
  render(<CustomerScreen id="ali" opening={{ edit: '1' }} />)
  if (phone) await fireEventAsync.changeText(screen.getByLabelText(/^رقم الهاتف/), phone)
  await fireEventAsync.press(screen.getByText('رصيد سابق'))
  await fireEventAsync.changeText(screen.getByLabelText(/^ما كان عليه/), '25')
  await fireEventAsync.press(screen.getByText('حفظ'))
  // The typed 25 is stored as 25,000.
  await waitFor(() => expect(getData().entries).toMatchObject([{ kind: 'opening', amount: 25_000 }]))
  await waitFor(() => expect(screen.queryByText('الرصيد السابق')).toBeNull())
  // Waiting for the correction sheet to go comes first, as the form under it is closed or kept by
  // the same save.
  expect(screen.queryByText('حفظ البيانات') !== null).toBe(staysOpen)
  if (!staysOpen) return
  // The number typed before the correction must still be in the form, and is saved only now.
  await fireEventAsync.press(screen.getByText('حفظ البيانات'))
  await waitFor(() => expect(getData().customers).toMatchObject([{ phone }]))
})

it('keeps no two phone numbers as one', async () => {
  await openTestBusiness({ customers: [{ id: 'ali', name: 'علي', createdAt: '2024-05-01T00:00:00.000Z' }] })
  render(<CustomerScreen id="ali" opening={{ edit: '1' }} />)
  const phone = () => screen.getByLabelText(/^رقم الهاتف/)
  // Two numbers in one field would make a single wrong one if only the digits were kept, so the
  // form must refuse and say so.
  await fireEventAsync.changeText(phone(), '0912345678 / 0922345678')
  await fireEventAsync.press(screen.getByText('حفظ البيانات'))
  expect(await screen.findByText(/^رقم الهاتف غير صحيح/)).toBeOnTheScreen()
  await fireEventAsync.changeText(phone(), '0912345678')
  await fireEventAsync.press(screen.getByText('حفظ البيانات'))
  await waitFor(() => expect(getData().customers).toMatchObject([{ phone: '0912345678' }]))
})

it('keeps a wrong e-mail address in reach until it is typed to its end', async () => {
  await openTestBusiness({ customers: [{ id: 'ali', name: 'علي', createdAt: '2024-05-01T00:00:00.000Z' }] })
  render(<CustomerScreen id="ali" opening={{ edit: '1' }} />)
  const email = () => screen.getByLabelText(/^البريد الإلكتروني/)
  // The same button opens and closes the extra details, so each call turns them over.
  const fold = () => fireEventAsync.press(screen.getByRole('button', { name: 'تفاصيل إضافية' }))
  await fold()
  await fireEventAsync.changeText(email(), 'khaled@gmail')
  // Folds the wrong address out of sight before saving, the case in which he could not find what
  // is refused.
  await fold()
  await fireEventAsync.press(screen.getByText('حفظ البيانات'))
  // The field is looked up again for each step without unfolding, so the lookup fails if it is
  // hidden after the refusal or while the address is still half typed.
  for (const typed of ['khaled@gmail.c', 'khaled@gmail.com']) await fireEventAsync.changeText(email(), typed)
  await fireEventAsync.press(screen.getByText('حفظ البيانات'))
  await waitFor(() => expect(getData().customers).toMatchObject([{ email: 'khaled@gmail.com' }]))
})
