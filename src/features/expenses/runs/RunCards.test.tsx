/*
 * Renders the whole expenses page over a test business and follows the cash drawer through two
 * single taps and one recording of everything. What counts is the stored expenses: each should
 * carry the drawer only if the switch was on for that payment and the method was cash.
 */
import { fireEventAsync, renderAsync, screen, waitFor } from '@testing-library/react-native'

import { anExpenseSchedule } from '@/core/expenses/testing/fixtures'
import { aShift } from '@/core/money/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { Expenses } from '@/features/expenses/list/Expenses'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import * as leaving from '@/ui/page/useLeaveQuestion'

// It asks the navigation, and there is none around a single screen.
jest.spyOn(leaving, 'useLeaveQuestion').mockImplementation()

const press = (name: string | RegExp) => fireEventAsync.press(screen.getByRole('button', { name }))

/**
 * Takes the first of the matching buttons, since several runs of the same expense are due
 * together.
 */
async function payOne(): Promise<void> {
  const [due] = await screen.findAllByRole('button', { name: /^دفعت ماء/ })
  if (due) await fireEventAsync.press(due)
}

it('takes the cash of one tap, or of all at once, from the cashier’s drawer that is switched on for it', async () => {
  // A weekly expense that began 14 days ago is due on days -14, -7 and 0, which makes three runs.
  // The bank one starts today and adds a fourth.
  const week = { every: 'week', startsOn: addDays(isoDay(), -14) } as const
  await openTestBusiness({
    expenseSchedules: [
      anExpenseSchedule({ ...week, name: 'ماء', method: 'cash' }),
      anExpenseSchedule({ ...week, id: 'line', name: 'إنترنت', method: 'bank', startsOn: isoDay() }),
    ],
    shifts: [aShift({ openedBy: 'khaled', openedByName: 'خالد' })],
  })
  // Sorted, so that the order in the store does not matter. A missing drawer shows up as the word
  // undefined.
  const paid = () =>
    getData()
      .expenses?.map(({ method, drawerOf }) => `${method} ${drawerOf}`)
      .sort()

  const drawer = () => screen.getByRole('switch', { name: 'من درج خالد' })

  await renderAsync(<Expenses />)
  await payOne()
  await waitFor(() => expect(paid()).toEqual(['cash undefined']))

  await fireEventAsync.press(drawer())
  await payOne()
  await waitFor(() => expect(paid()).toEqual(['cash khaled', 'cash undefined']))

  // The choice held for one payment only, so the switch has to be pressed again.
  expect(drawer()).not.toBeChecked()
  await fireEventAsync.press(drawer())
  // Four runs less the two paid leave one in cash and one by bank, hence the 2.
  await press('سجّل الكل (2)')
  await press('سجّل')
  await waitFor(() =>
    expect(paid()).toEqual(['bank undefined', 'cash khaled', 'cash khaled', 'cash undefined']),
  )
})
