import { expect, type Page, test } from '@playwright/test'

import { aProject } from '@/core/projects/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { expectAccessible } from './support/accessibility'
import { button, field, signUpAndSetUp } from './support/app'
import { expectWithinPaper, printed } from './support/paper'
import { seed, storedBooks } from './support/seed'

const villa = aProject({ id: 'villa', name: 'فيلا الأندلس', contractValue: 500_000_000 })

async function textsOnPaper(page: Page): Promise<string[]> {
  await button(page, 'طباعة').click()
  const pages = await printed(page)
  expectWithinPaper(pages)
  return pages.flatMap(({ texts }) => texts.map(({ text }) => text))
}

test('a subcontractor is paid ahead, claims his work, and gets what was held back at handover', async ({
  page,
}) => {
  await signUpAndSetUp(page, { businessType: 'مقاولات' })
  await seed(page, { projects: [villa] })
  await page.goto('/project/villa')
  await button(page, 'أضف مقاولًا فرعيًا').click()
  await field(page, 'اسم المقاول').fill('ورشة النور')
  await button(page, 'أضف العقد').click()
  await expect(page.getByText('اكتب قيمة عقد المقاول.')).toBeVisible()
  await field(page, 'قيمة عقده').fill('١٠٠٠٠')
  await field(page, 'النسبة المحجوزة منه %').fill('٥')
  await field(page, 'دفعة مقدمة له % من عقده').fill('10')
  await expectAccessible(page)
  await button(page, 'أضف العقد').click()

  await button(page, 'دفعة مقدمة').click()
  await expect(field(page, 'المبلغ')).toHaveValue('1000')
  await button(page, 'سجّل الدفعة').click()
  await expect(page.getByText('دُفع له 1,000')).toBeVisible()

  await button(page, 'مستخلص مقاول').click()
  await field(page, 'قيمة الأعمال في المستخلص').fill('4000')
  await expect(field(page, 'يُسترد من دفعته المقدمة')).toHaveValue('400')
  await field(page, 'رقم مستخلصه').fill('17')
  await expectAccessible(page)
  await button(page, 'سجّل المستخلص').click()
  await expect(page.getByText('أعمال 4,000 · محجوز 200')).toBeVisible()
  await expectAccessible(page)

  await button(page, 'اطبع المستخلص').click()
  await expect(page.getByText('مرجعه: 17')).toBeVisible()
  await expectAccessible(page)
  expect(await textsOnPaper(page)).toContain('3,400')
  await page.goBack()

  await button(page, 'احذف المستخلص').click()
  await expect(page.getByText('سجل غير مكتمل')).toBeVisible()
  await page.goto('/trash')
  await button(page, 'استعادة').click()
  await expect(button(page, 'استعادة')).toBeHidden()

  await page.goto('/project/villa')
  await button(page, 'ادفع المحجوز').click()
  await button(page, 'ادفعه').click()
  await expect(button(page, 'ادفع المحجوز')).toBeHidden()
  await page.getByRole('button', { name: /^ورشة النور/ }).click()
  await expect(page.getByText(/3,000\S* علينا/)).toBeVisible()
  await expect(page.getByText('عقد 10,000')).toBeVisible()
  await expectAccessible(page)
  expect((await storedBooks(page)).suppliers).toHaveLength(1)
})

test('materials go to a site with their note, and what was left over comes back', async ({ page }) => {
  await signUpAndSetUp(page, { businessType: 'مقاولات' })
  const costAnchor = { qty: 100, cost: 22_500 }
  await seed(page, {
    projects: [villa],
    catalog: [aProduct({ name: 'أسمنت', unit: 'كيس', stock: 100, costPrice: 22_500, costAnchor })],
  })
  await page.goto('/project/villa')
  const choose = async () => {
    await page.getByRole('button', { name: /^الصنف:/ }).click()
    await page.getByRole('dialog').getByRole('button', { name: /أسمنت/ }).click()
    await expect(page.getByRole('dialog')).toBeHidden()
  }
  await button(page, 'صرف مواد').click()
  await choose()
  await field(page, 'الكمية').fill('٢٠٫٥')
  await expect(page.getByText('يُحسب على المشروع 461.25')).toBeVisible()
  await expectAccessible(page)
  await button(page, 'اصرف للموقع').click()
  await expect(page.getByText('في الموقع الآن')).toBeVisible()
  await expectAccessible(page)

  await button(page, 'اطبع الإذن').click()
  expect(await textsOnPaper(page)).not.toContain('461.25')
  await page.getByRole('switch', { name: 'اطبع بالتكلفة' }).click()
  await expectAccessible(page)
  expect(await textsOnPaper(page)).toContain('461.25')
  await page.goBack()

  await button(page, 'إرجاع للمخزن').click()
  await choose()
  await field(page, 'الكمية').fill('21')
  await button(page, 'أرجع للمخزن').click()
  await expect(page.getByText('لا يمكن إرجاع أكثر مما بقي من «أسمنت» في الموقع (20.5).')).toBeVisible()
  await field(page, 'الكمية').fill('0.5')
  await button(page, 'أرجع للمخزن').click()
  await expect(page.getByText('صُرف 461.25 ورجع 11.25')).toBeVisible()
})
