/*
 * Deletes a purchase, an expense, a supplier bill and an invoice in one test business, then opens
 * the trash in another role and checks which of them are shown. Each record has an amount of its
 * own, so a figure on the screen tells which record it belongs to.
 */
import { render, screen } from '@testing-library/react-native'

import { deletePurchase } from '@/books/purchases/deletePurchase'
import { runBulkDelete } from '@/books/trash/bulkDelete'
import { anExpense } from '@/core/money/testing/fixtures'
import { anInvoice, aPartyEntry } from '@/core/sales/testing/fixtures'
import { aPurchase } from '@/core/stock/testing/fixtures'
import type { StaffRole } from '@/core/team/membership'
import { targetsFor } from '@/core/trash/testing/fixtures'
import { continueAs, openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { TrashScreen } from './TrashScreen'

it.each<[StaffRole, readonly number[]]>([
  ['cashier', [444]],
  ['accountant', [111, 222, 333, 444]],
])('tells a %s only of what he may see in the books', async (role, shown) => {
  await openTestBusiness({
    purchases: [aPurchase({ id: 'purchase-1', total: 111_000 })],
    expenses: [anExpense({ id: 'expense-1', amount: 222_000 })],
    entries: [aPartyEntry({ id: 'entry-1', party: 'supplier', kind: 'bill', amount: 333_000 })],
    invoices: [anInvoice({ id: 'invoice-1', total: 444_000 })],
  })
  await deletePurchase('purchase-1')
  for (const target of targetsFor('expense-1', 'entry-1', 'invoice-1')) await runBulkDelete([target])
  await writesAnswered()
  await continueAs(role)

  render(<TrashScreen />)
  // The invoice is expected in both roles, so its amount tells that the list has been drawn. The
  // amounts that must be absent can then be looked for at once.
  await screen.findByText(/444/)
  expect([111, 222, 333, 444].filter((amount) => screen.queryByText(new RegExp(`${amount}`)))).toEqual(shown)
})
