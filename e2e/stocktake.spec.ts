/*
 * Follows a stocktake from the empty count to the corrected books. Quantities are seeded, counted
 * shelf by shelf without the books' figures in sight, compared, and approved once. On the way the
 * count is put through a search, a step back, a reload and an attempt to leave, and has to survive
 * each of them. The end reads the stored stock moves, which must hold the differences and nothing
 * else.
 */
import { expect, type Page, test } from '@playwright/test'

import { aProduct } from '@/core/stock/testing/fixtures'
import { expectAccessible } from './support/accessibility'
import { button, field, openTab, signUpAndSetUp } from './support/app'
import { seed, storedBooks } from './support/seed'

const shelf = (page: Page, name: string) => field(page, `الموجود فعلًا، ${name}`)

test('the shelves are counted without a look into the books, and one approval corrects them', async ({
  page,
}) => {
  await signUpAndSetUp(page)
  const cost = { costPrice: 2_000, salePrice: 3_000 }
  // The last product has no tracked stock, so the count speaks of three products and never names
  // it.
  await seed(page, {
    catalog: [
      aProduct({ id: 'rice', name: 'أرز', stock: 37, ...cost }),
      aProduct({ id: 'sugar', name: 'سكر', stock: 41, ...cost }),
      aProduct({ id: 'tea', name: 'شاي', stock: 43, ...cost }),
      aProduct({ id: 'repair', name: 'توصيل', trackStock: false }),
    ],
  })
  await page.goto('/home')
  await openTab(page, 'حسابي')
  await page.getByRole('button', { name: /^الجرد/ }).click()

  await expect(page.getByText('عُدّ 0 صنفًا من 3 أصناف')).toBeVisible()
  // The books' quantities stay hidden while counting, so that the count is not led by them.
  await expect(page.getByRole('main').last()).not.toContainText(/37|41|43|توصيل/)
  await shelf(page, 'أرز').fill('٣٤٫٥')
  // A lone decimal point is no number, so sugar still counts as not counted: one product of three,
  // the rice at 34.5, typed in Arabic digits.
  await shelf(page, 'سكر').fill('.')
  await expect(page.getByText('عُدّ صنف واحد من 3 أصناف')).toBeVisible()
  // The search hides the other shelves, yet what was typed on them must still be there afterwards.
  await field(page, 'ابحث عن صنف').fill('شاي')
  await expect(shelf(page, 'أرز')).toBeHidden()
  await shelf(page, 'شاي').fill('45')
  await field(page, 'ابحث عن صنف').fill('')
  await expect(shelf(page, 'أرز')).toHaveValue('34.5')
  await expectAccessible(page)

  await button(page, 'احسب الفرق').click()
  await expect(page.getByText('قيمة العجز')).toBeVisible()
  // Rice: 37 in the books less 34.5 counted is 2.5 short, at a cost of 2 each, so 5. Tea has 45
  // against 43, a surplus of 2 worth 4.
  await expect(page.getByRole('main').last()).toContainText(
    /الدفتر[^0-9]*37[^0-9]*العدّ[^0-9]*34\.5[^0-9]*عجز[^0-9]*5/,
  )
  await expect(page.getByRole('main').last()).toContainText(/زيادة[^0-9]*4/)
  await expectAccessible(page)
  await button(page, 'رجوع للعدّ').click()
  await expect(shelf(page, 'شاي')).toHaveValue('45')

  // Leaving with an unfinished count makes the browser ask. The answer is set up beforehand,
  // because the reload would otherwise be held or given up.
  page.once('dialog', (question) => question.accept())
  await page.reload()
  await expect(shelf(page, 'شاي')).toHaveValue('45')

  await button(page, 'رجوع').click()
  await button(page.getByRole('alertdialog'), 'أكمل الكتابة').click()
  await button(page, 'احسب الفرق').click()
  await button(page, 'اعتمد الجرد').click()
  await expect(page).toHaveURL('/account')
  // An approved count is over, so the next one opens with empty shelves.
  await page.goto('/stocktake')
  await expect(shelf(page, 'شاي')).toHaveValue('')
  const { stockMoves = [] } = await storedBooks(page)
  // Moves hold differences in units, not the new totals. Sugar was left uncounted and gets no
  // move, rather than being set to zero.
  expect(new Map(stockMoves.map(({ productId, qty }) => [productId, qty]))).toEqual(
    new Map([
      ['rice', -2.5],
      ['tea', 2],
    ]),
  )
})
