/*
 * Types into the limit fields as a manager would and checks both what reaches the stored settings
 * and what the field then shows. Each test opens a business first, since the component reads its
 * limits, decimals and rights from the store.
 */
import { act, fireEvent, renderAsync, screen } from '@testing-library/react-native'

import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { TillRules } from './TillRules'

const VOIDS = 'إلغاء بيع أو ردّ مال فوق'
const DISCOUNTS = 'خصم على الفاتورة فوق'

/**
 * Waits in real time, because a field saves only after a pause in typing, and then for the write
 * itself. `act` lets React draw the result before anything is checked.
 */
async function typeAndPause(label: string, text: string) {
  fireEvent.changeText(screen.getByLabelText(label), text)
  await act(async () => {
    await new Promise((resolve) => setTimeout(resolve, 520))
    await writesAnswered()
  })
}

// Amounts are stored in thousandths here, so 50.5 becomes 50_500. Typing 100 stores nothing, as
// that limit is already in force by default.
it.each([
  { label: VOIDS, text: '٥٠٫٥', stored: { voidApprovalOver: 50_500 }, shown: '50.5' },
  { label: VOIDS, text: '', stored: { voidApprovalOver: 0 }, shown: '' },
  { label: VOIDS, text: '100', stored: undefined, shown: '100' },
  { label: DISCOUNTS, text: '12.34', stored: { discountApprovalPct: 12.3 }, shown: '12.3' },
  { label: DISCOUNTS, text: '150', stored: { discountApprovalPct: 100 }, shown: '100' },
  { label: DISCOUNTS, text: '2.', stored: { discountApprovalPct: 2 }, shown: '2.' },
])('"$text" in "$label" is stored as $stored', async ({ label, text, stored, shown }) => {
  await openTestBusiness()
  await renderAsync(<TillRules />)
  await typeAndPause(label, text)
  expect(getData().settings?.pos).toEqual(stored)
  expect(screen.getByLabelText(label)).toHaveDisplayValue(shown)
})

it('keeps two limits that are typed in one moment, and saves none for somebody who has lost the right', async () => {
  await openTestBusiness()
  await renderAsync(<TillRules />)
  // No pause follows, so both fields have a save outstanding at once.
  fireEvent.changeText(screen.getByLabelText(VOIDS), '70')
  await typeAndPause(DISCOUNTS, '5')
  expect(getData().settings?.pos).toEqual({ voidApprovalOver: 70_000, discountApprovalPct: 5 })

  // The component stays mounted, so the field can still be typed in and it is `save` that must
  // refuse.
  await act(() => continueAs('cashier'))
  await typeAndPause(DISCOUNTS, '50')
  expect(getData().settings?.pos).toMatchObject({ discountApprovalPct: 5 })
})
