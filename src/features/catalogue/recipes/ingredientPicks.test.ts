import type { Product } from '@/core/catalogue/product'
import { aProduct, aRecipe } from '@/core/stock/testing/fixtures'
import { meantProduct, rowOf, rowWith } from './ingredientPicks'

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

describe('an ingredient starts in', () => {
  const [coffee, milk, cup] = [
    aProduct({ id: 'coffee', name: 'بن', unit: 'كغ' }),
    aProduct({ id: 'milk', name: 'حليب', unit: 'لتر' }),
    aProduct({ id: 'cup', name: 'كوب', unit: 'حبة' }),
  ]
  const dishOf = (quantities: Record<string, number>) =>
    aProduct({ id: 'dish', unit: undefined, recipe: aRecipe(quantities) })

  it.each<{ what: string; taken: Record<string, number>; pick: Product; unit: string }>([
    {
      what: 'the unit in which another recipe took it',
      taken: { coffee: 0.018 },
      pick: coffee,
      unit: 'غرام',
    },
    {
      what: 'its own unit where recipes take it by that',
      taken: { coffee: 2, milk: 0.2 },
      pick: coffee,
      unit: 'كغ',
    },
    {
      what: 'the small unit where recipes are typed in such',
      taken: { coffee: 0.018 },
      pick: milk,
      unit: 'مل',
    },
    { what: 'its own unit where no recipe tells', taken: { cup: 0.5 }, pick: coffee, unit: 'كغ' },
    { what: 'the only unit that it has', taken: { cup: 0.5 }, pick: cup, unit: 'حبة' },
  ])('$what', ({ taken, pick, unit }) => {
    const catalog = [coffee, milk, cup, dishOf(taken)]
    expect(rowOf({ name: pick.name, product: pick }, catalog)).toMatchObject({ qty: '', unit })
  })
})

it.each([
  { qty: '0.5', typedIn: 'كيلو', other: 'كغ', unit: 'كغ' },
  { qty: '500', typedIn: 'غرام', other: 'كيلو', unit: 'غرام' },
  { qty: '0.5', typedIn: 'كيلو', other: 'لتر', unit: 'لتر' },
  { qty: '', typedIn: 'كيلو', other: 'كيلو', unit: 'غرام' },
  { qty: '0.5', typedIn: 'كيلو', other: undefined, unit: 'كيلو' },
])('goes on with "$qty" $typedIn in $unit, of goods by the $other', ({ qty, typedIn, other, unit }) => {
  const flour = aProduct({ id: 'flour', unit: 'كيلو' })
  const white = aProduct({ id: 'white', unit: other })
  const bread = aProduct({ id: 'bread', recipe: aRecipe({ flour: 0.2 }) })
  const row = { key: 'row', productId: 'flour', name: 'دقيق', qty, unit: typedIn }
  const pick = { name: 'أبيض', product: other ? white : undefined }
  expect(rowWith(row, pick, [flour, white, bread])).toMatchObject({ name: 'أبيض', qty, unit })
})
