/*
 * Drives the recipe panel through its labels and buttons against a test business, then checks the
 * wording on screen and the stock that was written. `Editor` stands in for the product editor and
 * owns the open run, as the panel only receives it. Writes may go on after a press, so the tests
 * wait for `writesAnswered` before they read the stored data.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native'
import { useState } from 'react'

import { saveProduct } from '@/books/catalogue/saveProduct'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct, aRecipe } from '@/core/stock/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { useProduct, useProducts } from '@/store/views/lists'
import { RecipePanel } from './RecipePanel'
import type { TypedRun } from './typedRun'
import { useRecipe } from './useRecipe'

/**
 * Shared by the tests of this file. The first one compares the full list of calls, so a run
 * recorded ahead of it would count unless mocks are cleared in between.
 */
const onProduced = jest.fn()

/** As a product's editor draws it. */
function Editor({ tracksStock = false }) {
  const product = useProduct('bread') ?? undefined
  const catalog = useProducts()
  const recipe = useRecipe(product, catalog, false)
  // Undefined until the production button is pressed: no run is open at first.
  const [run, onRun] = useState<TypedRun>()
  const drawn = { product, catalog, recipe, run, onRun, onProduced }
  return <RecipePanel {...drawn} salePrice={5_000} tracksStock={tracksStock} />
}

/**
 * `getByRole` throws where nothing matches, so each press also proves that the button is there.
 */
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
  // The recipe now says 0.6 while 0.5 is stored, so this press must write nothing.
  press('سجّل الإنتاج')
  await act(writesAnswered)
  expect(getData().stockMoves).toEqual([])

  // Written differently from the stored 0.5 but equal in value, which is enough for the recipe to
  // count as saved again.
  type('كمية دقيق', '0.50')
  press('سجّل الإنتاج')
  // The second press comes while the first is still being saved, and must not record the run
  // twice.
  press('سجّل الإنتاج')
  expect(await screen.findByText('سُجّل إنتاج 2.5 من «خبز».')).toBeTruthy()
  await act(writesAnswered)
  // Bread gains the 2.5 that was typed in Arabic digits, and flour loses 2.5 × 0.5 = 1.25.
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

it('asks whether what was sold before is among what he has made, and tells what is left', async () => {
  await openTestBusiness({
    catalog: [
      aProduct({ id: 'flour', stock: 50 }),
      aProduct({ id: 'bread', name: 'خبز', trackStock: false, stock: 0, recipe: aRecipe({ flour: 1 }) }),
    ],
  })
  // Bread keeps no stock yet, so this sale takes its 3 of flour directly, and 47 remain.
  await saveInvoice(
    anInvoiceInput({ date: isoDay(), items: [anInvoiceLine({ productId: 'bread', qty: 3 })] }),
  )
  render(<Editor />)
  press('تسجيل إنتاج')
  // `queryByRole` gives null where the switch is absent, which the first check below relies on.
  const answer = () => screen.queryByRole('switch', { name: 'منها ما بيع من قبل' })
  // Fewer than the 3 sold, so the answer is not taken for granted: no switch, but a question that
  // stops the save.
  type('الكمية المصنوعة', '2')
  expect(answer()).toBeNull()
  press('سجّل الإنتاج')
  expect(await screen.findByText(/^اختر أولًا/)).toBeOnTheScreen()
  fireEvent.press(screen.getByRole('radio', { name: 'نعم، بيعت' }))
  press('سجّل الإنتاج')
  expect(await screen.findByText(/وبيعت كلها، فلم يُضف شيء/)).toBeOnTheScreen()
  press('تسجيل إنتاج')
  type('الكمية المصنوعة', '10')
  // The first run accounted for 2 of the 3 sold, which leaves 1 to be found among these 10.
  expect(answer()).toBeChecked()
  expect(screen.getByText(/فيُضاف الباقي وحده: 9/)).toBeOnTheScreen()
  press('سجّل الإنتاج')
  expect(await screen.findByText('بيع منها 1، فأُضيف الباقي إلى المخزون: 9.')).toBeOnTheScreen()
  await act(writesAnswered)
  // Flour went from 50 to 38 by 3 at the sale and 9 in the second run. The first run took none, as
  // its goods had been sold.
  expect(getData().catalog?.map(({ id, stock }) => [id, stock])).toEqual([
    ['bread', 9],
    ['flour', 38],
  ])
})

it('asks whether the orders of the evening before were made in the morning', async () => {
  await openTestBusiness({
    catalog: [
      aProduct({ id: 'flour', stock: 50 }),
      aProduct({ id: 'bread', name: 'خبز', trackStock: false, stock: 0, recipe: aRecipe({ flour: 1 }) }),
    ],
  })
  const items = [anInvoiceLine({ productId: 'bread', qty: 4 })]
  // Dated yesterday, so it is the question about the day before that has to be answered.
  await saveInvoice(anInvoiceInput({ date: addDays(isoDay(), -1), items }))
  render(<Editor />)
  press('تسجيل إنتاج')
  type('الكمية المصنوعة', '6')
  press('سجّل الإنتاج')
  expect(await screen.findByText(/^اختر أولًا/)).toBeOnTheScreen()
  fireEvent.press(screen.getByRole('radio', { name: 'نعم، هي منها' }))
  press('سجّل الإنتاج')
  // 6 made less the 4 of the evening before.
  expect(await screen.findByText('بيع منها 4، فأُضيف الباقي إلى المخزون: 2.')).toBeOnTheScreen()
  await act(writesAnswered)
})

it('goes on in kilos and grams of flour that is counted in sacks since', async () => {
  const flour = { id: 'flour', name: 'دقيق' }
  await openTestBusiness({
    catalog: [
      aProduct({ ...flour, unit: 'كيلو', stock: 100, costPrice: 2_000 }),
      aProduct({ id: 'bread', name: 'خبز', trackStock: false, recipe: aRecipe({ flour: 0.5 }) }),
    ],
  })
  // One kilo is now 1/50 of a sack, so the row's 0.5 kilo must read as 0.01 sack without the
  // recipe being touched.
  await saveProduct({ ...flour, unit: 'شوال' }, undefined, { unitsInOne: 1 / 50 })
  render(<Editor />)
  expect(screen.getByLabelText('كمية دقيق')).toHaveProp('value', '0.5')
  expect(screen.getByText('= 0.01 شوال')).toBeTruthy()

  press('وحدة دقيق: كيلو')
  fireEvent.press(await screen.findByText('غرام'))
  // Only the unit changed, so the figure is rewritten to mean the same quantity and the sacks
  // below stay at 0.01.
  expect(await screen.findByDisplayValue('500')).toBeTruthy()
  expect(screen.getByText('= 0.01 شوال')).toBeTruthy()

  type('كمية دقيق', '250')
  expect(screen.getByText('= 0.005 شوال')).toBeTruthy()
  // 250 grams at 2,000 a kilo cost 500, which leaves 4,500 of the price of 5,000.
  expect(screen.getByText('(90%)')).toBeTruthy()
})

it('says of goods made to stock alone that other expenses are no part of their cost there', async () => {
  await openTestBusiness({
    catalog: [aProduct({ id: 'flour' }), aProduct({ id: 'bread', recipe: aRecipe({ flour: 0.5 }) })],
  })
  const note = () => screen.queryByText(/لا تدخل في تكلفة ما يُنتَج للمخزون/)
  const { rerender } = render(<Editor tracksStock />)
  expect(note()).toBeOnTheScreen()
  // The same panel is drawn again without stock tracking, so the note has to go away and not
  // merely be absent from the start.
  rerender(<Editor />)
  expect(note()).toBeNull()
})
