/*
 * Renders the cards of deleted documents for a cashier in a test business and checks what he is
 * offered. The cases cover a document he may not touch, one with a more specific reason for
 * refusal, and a deletion of which only a part is his. Rights come from the store, so the business
 * and the role must be set up before a card is rendered.
 */
import { fireEvent, render, screen } from '@testing-library/react-native'

import { anExpense } from '@/core/money/testing/fixtures'
import { aClosing, anInvoice } from '@/core/sales/testing/fixtures'
import { aTrashItem } from '@/core/trash/testing/fixtures'
import { type TrashItem, trashGroups } from '@/core/trash/trashItem'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { TrashGroupCard } from './TrashGroupCard'

const sale = aTrashItem({
  payload: { kind: 'invoice', invoice: anInvoice(), payments: [], moves: [], entries: [] },
})
/**
 * Of the two shared items this is the one the cashier may restore; the sale above is not.
 */
const closing = aTrashItem({ payload: { kind: 'closing', closing: aClosing() } })

/**
 * Renders one card per group and hands back the restore mock that all of them share. The extra
 * grant lets the cashier manage expenses, so a refused expense is refused for another reason.
 */
async function showToCashier(...items: TrashItem[]) {
  await openTestBusiness()
  await continueAs('cashier', { grants: { manageExpenses: true } })
  const onRestore = jest.fn()
  for (const group of trashGroups(items))
    render(<TrashGroupCard group={group} disabled={false} onRestore={onRestore} onPurge={jest.fn()} />)
  return onRestore
}

it('offers a cashier nothing to do with a sale that only others may delete', async () => {
  await showToCashier(sale)
  expect(screen.getByText('ليست لديك صلاحية استعادته.')).toBeTruthy()
  expect(screen.queryByRole('button')).toBeNull()
})

it('tells a cashier beforehand that only the owner can put back what he gave a drawer', async () => {
  const expense = anExpense({ drawerOf: 'khaled' })
  await showToCashier(aTrashItem({ payload: { kind: 'expense', expense, entries: [] } }))
  // The specific reason must win over the general line about a missing permission.
  expect(
    screen.getByText('حدّد غيرك الدرج الذي يُحسب فيه، فاطلب حذفه أو استعادته من المالك أو المدير.'),
  ).toBeTruthy()
  expect(screen.queryByRole('button')).toBeNull()
})

it('tells what a deleted document came to, since those of one supplier may have the same label', async () => {
  await showToCashier(aTrashItem({ amount: 90_500 }))
  // 90_500 is stored in the smallest unit and shows as 90.5 at three decimals.
  expect(screen.getByText(/90\.5/)).toBeTruthy()
})

it('restores only what is his out of a deletion of several', async () => {
  // Both items must land in one group, since the single-document button below belongs to a card
  // that holds the two.
  const onRestore = await showToCashier(sale, closing)
  fireEvent.press(screen.getByText('استعادة مستند واحد'))
  expect(onRestore).toHaveBeenCalledWith([closing])

  // Unfolding lists both documents, but only one line may carry a restore button. The card's own
  // button has a different name and isn't counted.
  fireEvent.press(screen.getByText('عرض المستندات واستعادة واحد منها'))
  expect(screen.getAllByRole('button', { name: /^استعادة فاتورة/ })).toHaveLength(1)
})
