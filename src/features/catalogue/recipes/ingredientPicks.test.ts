/*
 * Checks how a search text or a picked ingredient turns into a recipe row. meantProduct is tried
 * on result lists with one or more products, rowOf on a fresh row, and rowWith on a row whose
 * ingredient is replaced after a quantity was typed.
 */
import { aProduct } from '@/core/stock/testing/fixtures'
import { meantProduct, rowOf, rowWith } from './ingredientPicks'

/**
 * The space at the end shows that the exact name is found without it, even as the second result.
 */
const tea = aProduct({ id: 'tea', name: 'شاي ' })
const green = aProduct({ id: 'green', name: 'شاي أخضر', barcode: '629' })

it.each([
  { what: 'the exact name', typed: 'شاي', found: [green, tea], used: '', id: 'tea' },
  { what: 'the barcode', typed: '629', found: [tea, green], used: '', id: 'green' },
  { what: 'the only result', typed: 'أخ', found: [green], used: '', id: 'green' },
  { what: 'nothing of several', typed: 'شا', found: [tea, green], used: '', id: undefined },
  { what: 'nothing that another row uses', typed: 'شاي', found: [tea], used: 'tea', id: undefined },
])('the search key means $what', ({ typed, found, used, id }) => {
  expect(meantProduct(typed, found, new Set([used]))?.id).toBe(id)
})

it('begins an ingredient in the unit of its product', () => {
  const sugar = aProduct({ name: 'سكر', unit: 'كغ' })
  expect(rowOf({ name: 'سكر', product: sugar })).toMatchObject({ name: 'سكر', qty: '', unit: 'كغ' })
})

// Half a kilo stays half a kilo, spelled as the new product spells it. Litres cannot hold it, so
// the product's unit wins, as it does when no quantity was typed.
it.each([
  { qty: '0.5', typedIn: 'كيلو', other: 'كغ', unit: 'كغ' },
  { qty: '500', typedIn: 'غرام', other: 'كيلو', unit: 'غرام' },
  { qty: '0.5', typedIn: 'كيلو', other: 'لتر', unit: 'لتر' },
  { qty: '', typedIn: 'غرام', other: 'كيلو', unit: 'كيلو' },
  { qty: '0.5', typedIn: 'كيلو', other: undefined, unit: 'كيلو' },
])('goes on with "$qty" $typedIn in $unit, of goods by the $other', ({ qty, typedIn, other, unit }) => {
  const flour = aProduct({ id: 'flour', unit: 'كيلو' })
  const white = aProduct({ id: 'white', unit: other })
  const row = { key: 'row', productId: 'flour', name: 'دقيق', qty, unit: typedIn }
  const pick = { name: 'أبيض', product: other ? white : undefined }
  expect(rowWith(row, pick, [flour, white])).toMatchObject({ name: 'أبيض', qty, unit })
})
