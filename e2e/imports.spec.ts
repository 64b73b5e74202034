/*
 * Brings two kinds of files into a new shop: a large stock list and the customer accounts of
 * another program. Each goes the same way, from choosing the file through the preview with its
 * counts and faults to the run. The stock list is also compared with the stored books and then
 * taken back, which must leave nothing behind.
 */
import { expect, type Page, test } from '@playwright/test'

import { expectAccessible } from './support/accessibility'
import { button, openTab, pick, signUpAndSetUp } from './support/app'
import { oldAccounts, stockList } from './support/importFiles'
import { storedBooks } from './support/seed'

test.describe.configure({ timeout: 180_000 })

const ROWS = 5_000
/** Every 250th row repeats a name. */
const PRODUCTS = ROWS - ROWS / 250

const main = (page: Page) => page.getByRole('main')

/**
 * The click is handed over as a function, so that pick decides when the file dialog opens.
 */
const chooseFile = (page: Page, file: ReturnType<typeof stockList>) =>
  pick(page, () => button(page, 'اختر الملف').click(), file)

async function openImports(page: Page): Promise<void> {
  await page.goto('/home')
  await openTab(page, 'حسابي')
  await page.getByRole('button', { name: /^الاستيراد من ملف/ }).click()
  await expect(page).toHaveURL('/settings/import')
}

test('a stock list of 5,000 products is matched, looked over, imported, and taken back whole', async ({
  page,
}) => {
  await signUpAndSetUp(page)
  await openImports(page)
  await expectAccessible(page)
  await chooseFile(page, stockList(ROWS))

  // The heading of the name column is not recognised, and has to be matched by hand before the
  // counts can be trusted.
  await expect(page.getByRole('alert')).toContainText('لا يوجد في الملف عمود للاسم')
  await page.getByRole('button', { name: 'المعروض: لا يُستورد' }).click()
  await button(page, 'الاسم').click()
  // Other columns may still wait for theirs.
  await expect(page.getByRole('button', { name: 'المعروض: الاسم' })).toBeVisible()
  // 5,000 / 250 = 20 rows repeat a name and count as updates, which leaves 4,980 new.
  await expect(page.getByRole('status').filter({ hasText: 'جديد' })).toContainText('4,980 جديد · 20 تحديث')
  await expect(main(page)).toContainText('أرقام عربية حُوّلت إلى 0-9')
  await expectAccessible(page)

  // The second tap lands where the run can be stopped by then.
  await page.getByRole('button', { name: /^استورد/ }).dblclick()
  await expect(main(page)).toContainText('اكتمل الاستيراد', { timeout: 60_000 })
  await expect(main(page)).toContainText('4,980 صنفًا، 12 تصنيفًا')
  await expectAccessible(page)

  // Product 248, looked up below, shows which row won. The repeat uses 249: 249 % 90 = 69 gives a
  // price of 2,000 + 69 × 250 = 19,250, a cost of 15,400 and a stock of 9. The first row would
  // have given 19,000 and 8.
  const { catalog = [], categories } = await storedBooks(page)
  expect([catalog.length, categories?.length]).toEqual([PRODUCTS, 12])
  // The later of two rows has the last word.
  expect(catalog.find(({ name }) => name === 'صنف رقم 248')).toMatchObject({
    barcode: '6281000000248',
    salePrice: 2_000 + (249 % 90) * 250,
    costPrice: Math.round((2_000 + (249 % 90) * 250) * 0.8),
    stock: 249 % 40,
  })

  // The home is loaded afresh on the way, so the undo does not rest on what the finished run still
  // held in memory.
  await openImports(page)
  await page.getByRole('button', { name: /^تراجع عن مخزن المحل/ }).click()
  await button(page, 'نعم، تراجع').click()
  await expect(main(page)).toContainText('تم التراجع', { timeout: 60_000 })
  await expect(main(page)).not.toContainText('ما استوردته من قبل')
  // An empty list matches only an empty one. The stock moves must be gone as well, not balanced by
  // opposite ones.
  expect(await storedBooks(page)).toMatchObject({ catalog: [], categories: [], stockMoves: [] })
})

test('customers of an older program arrive with what they owe', async ({ page }) => {
  await signUpAndSetUp(page)
  await openTab(page, 'الزبائن')
  await button(page, 'استيراد الزبائن').click()
  await chooseFile(
    page,
    oldAccounts([
      ['كشف حسابات الزبائن'],
      ['اسم العميل', 'الموبايل', 'الرصيد', 'نوع الرصيد'],
      ['سالم الورفلي', '0912345678', '1250,5', 'عليه'],
      ['هدى', '', '40', 'له'],
      ['', '', '7', 'عليه'],
      ['خالد', '0925556677', '؟', 'عليه'],
      ['الإجمالي', '', '1290,5', ''],
    ]),
  )
  // The row without a name and the row of the total are left out. خالد still counts as new, though
  // his balance cannot be read.
  await expect(main(page)).toContainText('3 جديد · 2 لن يُستورد')
  // As his own program numbers it, below the title.
  await expect(main(page)).toContainText('السطر 5')
  await button(page, 'فيها خلل 1').click()
  await expect(main(page)).toContainText('الرصيد غير مفهوم')
  await page.getByRole('button', { name: /^استورد/ }).click()
  await expect(main(page)).toContainText('الجديد: 3 زبائن')

  await button(page, 'افتح الزبائن').click()
  // The comma in 1250,5 was read as a decimal point.
  await expect(main(page).getByRole('button').filter({ hasText: 'سالم الورفلي' })).toContainText('1,250.5')
})
