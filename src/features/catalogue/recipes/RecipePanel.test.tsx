import { act, fireEvent, render, screen } from '@testing-library/react-native'
import { useState } from 'react'

import { aProduct, aRecipe } from '@/core/stock/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { useProduct, useProducts } from '@/store/views/lists'
import { RecipePanel } from './RecipePanel'
import type { TypedRun } from './typedRun'
import { useRecipe } from './useRecipe'

const onProduced = jest.fn()

/** As a product's editor draws it. */
function Editor() {
  const product = useProduct('bread') ?? undefined
  const catalog = useProducts()
  const recipe = useRecipe(product, catalog, 3, false)
  const [run, onRun] = useState<TypedRun>()
  const drawn = { product, catalog, recipe, run, onRun, onProduced }
  return <RecipePanel {...drawn} salePrice={5_000} tracksStock={false} />
}

const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }))
const type = (label: string, text: string) => fireEvent.changeText(screen.getByLabelText(label), text)

it('makes nothing by a recipe that is not saved, and then as much as was typed', async () => {
  await openTestBusiness({
    catalog: [
      aProduct({ id: 'flour', name: 'دقيق', unit: 'كغ', stock: 5 }),
      aProduct({ id: 'bread', name: 'خبز', trackStock: false, stock: 0, recipe: aRecipe({ flour: 0.5 }) }),
    ],
  })
  render(<Editor />)
  expect(screen.getByText('(80%)')).toBeTruthy()

  press('تسجيل إنتاج')
  type('الكمية المصنوعة', '٢٫٥')
  type('كمية دقيق', '0.6')
  expect(screen.getByText(/^احفظ المكونات أولًا/)).toBeTruthy()
  press('سجّل الإنتاج')
  await act(writesAnswered)
  expect(getData().stockMoves).toEqual([])

  type('كمية دقيق', '0.50')
  press('سجّل الإنتاج')
  press('سجّل الإنتاج')
  expect(await screen.findByText('سُجّل إنتاج 2.5 من «خبز».')).toBeTruthy()
  await act(writesAnswered)
  expect(
    getData()
      .stockMoves?.map(({ productId, qty }) => [productId, qty])
      .sort(),
  ).toEqual([
    ['bread', 2.5],
    ['flour', -1.25],
  ])
  expect(onProduced.mock.calls).toEqual([[2.5]])
})
