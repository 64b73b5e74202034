/*
 * Checks that sizes added to a dish become products of their own, and that recipes are copied
 * between them with each ingredient times a factor. Each test starts from a fresh business with
 * one soup made of rice, then reads the store to see what the calls wrote or that a refusal left
 * alone.
 */
import { aProduct, aRecipe } from '@/core/stock/testing/fixtures'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { addMenuSize, copySizeRecipe } from './dishSizes'

const recipe = aRecipe({ rice: 2 }, { yields: 2, extra: 500 })

beforeEach(() =>
  openTestBusiness({
    catalog: [
      aProduct({ id: 'soup', name: 'شوربة', categoryId: 'hot', unit: 'صحن', trackStock: false, recipe }),
      aProduct({ id: 'rice', name: 'أرز', costPrice: 1_000 }),
    ],
  }),
)

it('makes the dish its own first size, and the new size a product with its recipe', async () => {
  const size = { baseId: 'soup', label: ' كبير ', price: 9_000, recipeFrom: 'soup', factor: 1.5, id: 'large' }
  // Both calls carry the same id, as a form pressed twice would. They run in turn, so the second
  // finds the size there and adds nothing.
  await Promise.all([addMenuSize(size), addMenuSize(size)])
  expect(storedRow('menu', 'soup')?.sizes).toEqual([
    { label: 'عادي', productId: 'soup' },
    { label: 'كبير', productId: 'large' },
  ])
  expect(getData().catalog).toHaveLength(3)
  expect(storedRow('catalog', 'large')).toMatchObject({
    name: 'شوربة كبير',
    categoryId: 'hot',
    unit: 'صحن',
    salePrice: 9_000,
    trackStock: false,
    recipe: aRecipe({ rice: 3 }, { yields: 2, extra: 500 }),
    // Half of three measures of rice, and the extra.
    costPrice: 2_000,
  })

  // The price of -1 is raised to 0, and `baseLabel` is ignored since the menu row already has its
  // sizes.
  await addMenuSize({ baseId: 'soup', label: 'صغير', price: -1, baseLabel: 'وسط' })
  expect(storedRow('menu', 'soup')?.sizes?.map(({ label }) => label)).toEqual(['عادي', 'كبير', 'صغير'])
  expect(getData().catalog?.find(({ name }) => name === 'شوربة صغير')).toMatchObject({ salePrice: 0 })
})

it.each([
  { size: { baseId: 'gone' }, refusal: 'هذا الصنف غير موجود في الأصناف.' },
  { size: { label: ' ' }, refusal: 'اكتب اسم الحجم (صغير، وسط، كبير).' },
  { size: { label: 'عادي' }, refusal: 'الحجم «عادي» موجود من قبل.' },
])('refuses a size: $refusal', async ({ size, refusal }) => {
  // The very same snapshot afterwards shows that a refusal comes before any write.
  const before = getData()
  await expect(addMenuSize({ baseId: 'soup', label: 'كبير', price: 1, ...size })).rejects.toThrow(refusal)
  expect(getData()).toBe(before)
})

it('copies a recipe over another, and none that would go round in a circle', async () => {
  const id = await addMenuSize({ baseId: 'soup', label: 'كبير', price: 9_000 })
  await copySizeRecipe(id, 'soup', 2)
  // Four measures of rice over a yield of two make 2,000, and the extra of 500 is not scaled.
  expect(storedRow('catalog', id)).toMatchObject({ name: 'شوربة كبير', salePrice: 9_000, costPrice: 2_500 })
  await expect(copySizeRecipe(id, 'rice', 2)).rejects.toThrow('ليس لـ«أرز» مكونات لنسخها.')
  // Soup is made of rice, so rice would contain itself.
  await expect(copySizeRecipe('rice', 'soup', 1)).rejects.toThrow()
  expect(storedRow('catalog', 'rice')).not.toHaveProperty('recipe')
})
