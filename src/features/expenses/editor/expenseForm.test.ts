/*
 * Follows an expense from the books into its form and back. The helper `edited` calls the form
 * functions in the order saving needs: open the form, apply the changes, work out the money, build
 * the input, then the record. Most cases compare that record with the stored one; the last asks
 * `categoryOf` directly.
 */
import type { Expense } from '@/core/expenses/expense'
import { expenseRecord } from '@/core/expenses/expense'
import { aCategory, anExpense } from '@/core/money/testing/fixtures'
import { DEFAULT_SETTINGS } from '@/core/settings/settings'
import { blankLine } from '@/features/expenses/lines/lineDrafts'
import { blankForm, categoryOf, type ExpenseForm, formOf, inputOf, isFixed, spent } from './expenseForm'

const settings = { ...DEFAULT_SETTINGS, bankAccounts: [{ id: 'main', name: 'الجمهورية' }] }
const modules = { projects: false, rentals: false }

/** What stands in the books after the form of a stored expense was saved. */
function edited(saved: Expense, fields: Partial<ExpenseForm>, decimals = 3): Expense {
  const opening = formOf(saved, { decimals })
  // The spread keeps the same `drafts` array unless a test replaces it. `spent` compares by
  // identity and so recognises untouched lines.
  const form = { ...opening, ...fields }
  const money = spent(form, opening, decimals, saved, isFixed(saved))
  const input = inputOf(form, money, form.category || undefined, { ...settings, modules }, saved)
  return expenseRecord(saved.id, input, saved, saved.createdAt)
}

const stored = anExpense({
  amount: 1_255,
  lines: [{ name: 'نافطة', qty: 1, unitPrice: 1_255, amount: 1_255 }],
  note: 'المولد',
  categoryId: 'fuel',
  supplierId: 'oasis',
  stockPurchase: true,
  projectId: 'villa',
  propertyId: 'tower',
  unitId: 'flat',
  payoutNumber: 7,
  series: 'ب',
  createdAt: '2024-05-07T08:00:00.000Z',
})

it('is saved as it was opened, also where the business writes fewer decimals', () => {
  // With two decimals the form cannot write 1.255, yet the stored 1_255 must survive.
  expect(edited(stored, {}, 2)).toEqual(stored)
  const plain = anExpense({ amount: 1_255, createdAt: stored.createdAt })
  expect(edited(plain, {}, 2)).toEqual(plain)
})

it('clears what the form leaves empty, but not what a switched-off module hides', () => {
  // With three decimals, '2' becomes 2_000. The blank note is trimmed away, while both modules are
  // off, so `inputOf` never names the project or property.
  const after = edited(stored, { supplierId: '', hasLines: false, amount: '2', note: ' ' })
  expect(after).toMatchObject({ amount: 2_000, projectId: 'villa', propertyId: 'tower', unitId: 'flat' })
  for (const field of ['supplierId', 'lines', 'note']) expect(after).not.toHaveProperty(field)
})

it('keeps the amount that was agreed in another currency', () => {
  const foreign = anExpense({ amount: 485_000, currency: 'USD', rate: 4.85, amountForeign: 100_000 })
  // The typed '9' is ignored because `amountForeign` makes the amount fixed.
  const { createdAt: _now, ...after } = edited(foreign, { amount: '9', note: 'دفعة' })
  expect(after).toEqual({ ...foreign, note: 'دفعة' })
})

it('guesses the category from what was bought, until one is chosen', () => {
  const form = { ...blankForm(settings), note: 'نافطة المولد' }
  expect(categoryOf(form, [aCategory({ id: 'own', name: 'المولد' })])).toBe('own')
  // An empty category is a choice, unlike an absent one, so nothing is guessed.
  expect(categoryOf({ ...form, category: '' }, [])).toBe('')
  expect(categoryOf({ ...form, stockPurchase: true }, [])).toBe('')
  // Draft names are read only while `hasLines` is true.
  const byLine = { ...form, note: '', hasLines: true, drafts: [{ ...blankLine(), name: 'أكياس' }] }
  expect(categoryOf(byLine, [])).toBe('x-supl')
})
