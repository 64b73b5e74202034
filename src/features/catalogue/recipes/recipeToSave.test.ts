/*
 * Runs recipeToSave against a test business and checks both the recipe it returns and the products
 * it adds to the catalogue. The same form is then saved again, which must give an equal recipe and
 * no further products.
 */
import { aProduct } from '@/core/stock/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import type { RecipeForm } from './recipeForm'
import { recipeToSave } from './recipeToSave'

const typed = (name: string, qty: string, unit: string) => ({ key: `${name} ${qty}`, name, qty, unit })

/**
 * Flour and sugar come twice, with stray spaces, and the last two rows lack a quantity or a name,
 * so they must leave no line.
 */
const form: RecipeForm = {
  rows: [
    { key: 'stored', productId: 'flour', name: 'دقيق', qty: '250', unit: 'غرام' },
    typed('دقيق ', '1', 'كغ'),
    typed('سكر', '500', 'غرام'),
    typed(' سكر', '1', 'كغ'),
    typed('بيض', '2', 'دزينة'),
    typed('ملح', '', 'غرام'),
    typed('', '5', ''),
  ],
  yields: '0',
  extra: '0.5',
  consume: true,
}

it('makes a product of each new name once, in the unit that its stock is counted in', async () => {
  await openTestBusiness({
    catalog: [aProduct({ id: 'flour', name: 'دقيق', unit: 'كغ', altNames: ['سكر'] })],
  })
  const recipe = await recipeToSave(form)

  const made = new Map(getData().catalog?.map((product) => [product.name, product]))
  expect([...made.keys()].sort()).toEqual(['بيض', 'دقيق', 'سكر'])
  expect(made.get('سكر')).toMatchObject({ unit: 'كغ', costPrice: 0, salePrice: 0, trackStock: false })
  expect(made.get('بيض')?.unit).toBe('حبة')
  // Rows of one product are summed: 0.25 and 1 kilo of flour make 1.25.
  expect(recipe).toEqual({
    lines: [
      { productId: 'flour', qty: 1.25 },
      { productId: made.get('سكر')?.id, qty: 1.5 },
      { productId: made.get('بيض')?.id, qty: 24 },
    ],
    extra: 500,
  })

  // The product itself was refused, and is saved again.
  expect(await recipeToSave(form)).toEqual(recipe)
  expect(getData().catalog).toHaveLength(3)
})
