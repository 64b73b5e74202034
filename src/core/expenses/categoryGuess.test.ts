/*
 * Checks the order in which a guess is made: the business's own names first, then the built-in
 * suggestions.
 */
import { guessExpenseCategory } from './categoryGuess'

const categories = [
  { id: 'car', kind: 'expense', name: 'سيارة' },
  { id: 'van', kind: 'expense', name: 'سيارة التوصيل' },
  { id: 'old', kind: 'expense', name: 'نقل ومواصلات', archived: true },
  { id: 'goods', kind: 'product', name: 'قهوة' },
  { id: 'blank', kind: 'expense', name: ' ' },
] as const

// "كهربائي" is itself a word of the repairs suggestion, but the power one comes earlier and its
// "كهربا" is found inside. In "كرتون للبنت", "نت" and "كرت" are only parts of longer words, so
// neither counts.
it.each([
  { guess: "the longer of the business's own names", text: 'بنزين سياره التوصيل', id: 'van' },
  { guess: 'the category that a suggestion became, though archived', text: 'تاكسي', id: 'old' },
  { guess: "a suggestion, never a product's category", text: 'قهوة', id: 'x-host' },
  { guess: 'the earlier of two suggestions', text: 'كهربائي', id: 'x-powr' },
  { guess: 'by a short word that stands alone', text: 'باقة نت', id: 'x-comm' },
  { guess: 'nothing by short words and tokens inside others', text: 'كرتون للبنت', id: null },
  { guess: 'by a token', text: 'فاتورة الضي', id: 'x-powr' },
  { guess: 'nothing from nothing', text: ' ', id: null },
])('guesses $guess', ({ text, id }) => {
  expect(guessExpenseCategory(text, categories)).toBe(id)
})
