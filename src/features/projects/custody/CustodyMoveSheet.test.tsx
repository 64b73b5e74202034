/*
 * Drives the sheet through its labels and buttons against a test business, and checks both what it
 * shows and what lands in the store. Amounts are typed in whole units and stored in thousandths,
 * so 2.5 is expected as 2500. One case follows a feed through to its transfer, the other a return
 * that is refused.
 */
import { fireEventAsync, renderAsync, screen, waitFor } from '@testing-library/react-native'

import { aCustody } from '@/core/projects/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { CustodyMoveSheet } from './CustodyMoveSheet'

const press = (name: string | RegExp) => fireEventAsync.press(screen.getByRole('button', { name }))

const onDone = jest.fn()

// The mock is shared by the tests, so its calls are cleared; otherwise the check that it wasn't
// called could fail on account of the test before.
beforeEach(async () => {
  onDone.mockClear()
  await openTestBusiness({ staffCustodies: [aCustody({ limit: 1_000_000 })] })
})

// The limit that warns is the one passed to the sheet, 1000, not the 1000000 in the store: 0 +
// 2500 is above it.
it('warns past the limit, feeds all the same, and hands on the transfer to be printed', async () => {
  await renderAsync(
    <CustodyMoveSheet kind="feed" custody={aCustody({ limit: 1_000 })} balance={0} onDone={onDone} />,
  )
  await fireEventAsync.changeText(screen.getByLabelText('مبلغ التغذية'), '2.5')
  expect(screen.getByText('العهدة بعد التغذية 2.5، وهي فوق حدّها (1).')).toBeTruthy()
  await press(/^من/)
  expect(await screen.findByRole('button', { name: /تحويل مصرفي/ })).toBeTruthy()
  expect(screen.queryByText('بطاقة')).toBeNull()

  await press('تغذية وطباعة سند الصرف')
  // Saving goes on after the press, hence the wait. Matching against the stored transfer proves
  // that the id handed on is the one it was saved under.
  await waitFor(() => expect(onDone).toHaveBeenCalledWith(getData().transfers?.[0]?.id))
  expect(getData().transfers).toMatchObject([{ amount: 2_500, from: 'cash' }])
})

// 300 is parsed as 300000, more than the balance of 250000. The text is looked for without waiting
// because the refusal is set before anything is submitted.
it('offers all that is left for the return, and refuses more without asking the books', async () => {
  await renderAsync(<CustodyMoveSheet kind="return" custody={aCustody()} balance={250_000} onDone={onDone} />)
  const amount = screen.getByLabelText('المبلغ المُرجَع')
  expect(amount.props.value).toBe('250')
  await fireEventAsync.changeText(amount, '300')
  await press('سجّل الإرجاع')
  expect(screen.getByText('المُرجَع أكبر من الباقي في العهدة (250).')).toBeTruthy()
  expect(onDone).not.toHaveBeenCalled()
})
