/*
 * Takes goods with sizes from their making to their printed labels. The first test goes through
 * the screens and compares the printed codes with the stored catalogue. The second starts from
 * seeded books and changes the sizes of a style until it is dissolved. The third passes over the
 * screens: it draws the label sheets directly, prints them and looks at each page for labels that
 * were split.
 */
import { expect, test } from '@playwright/test'

import { aStyle } from '@/core/catalogue/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { mergeSettings } from '../src/core/settings/settings'
import { expectAccessible } from './support/accessibility'
import { button, field, signUpAndSetUp } from './support/app'
import { expectWithinPaper, printed, printedAs } from './support/paper'
import { seed, storedBooks } from './support/seed'
import { drawn } from './support/sheets'

test.describe.configure({ timeout: 120_000 })

test('a shirt is made in its sizes and colours, received in a run, and tagged piece by piece', async ({
  page,
}) => {
  await signUpAndSetUp(page, { businessType: 'ملابس وأحذية' })
  await button(page, 'المقاسات').click()
  await page.getByRole('main').getByRole('button', { name: 'صنف بمقاسات وألوان' }).last().click()
  await field(page, 'اسم الصنف').fill('قميص كلاسيك')
  // A range stands for the sizes between its ends: S, M and L in two colours give the 6 products
  // announced below.
  await field(page, 'المقاسات').fill('S إلى L')
  await field(page, 'الألوان').fill('أزرق، أبيض')
  await field(page, 'سعر البيع للقطعة').fill('85')
  await expect(page.getByText('عدد الأصناف التي ستُنشأ: 6')).toBeVisible()
  await expectAccessible(page)
  await button(page, 'احفظ الصنف').click()

  await button(page, 'استلام بالمقاسات').click()
  await field(page, 'العدد الكلي').fill('7')
  // Seven pieces over six products give each one piece, and one is left over, which goes to the
  // blue M. At 50 apiece the total is 350.
  await button(page, 'وزّع على المقاسات').click()
  await field(page, 'سعر القطعة').fill('50')
  await expect(page.getByText('الإجمالي', { exact: true }).locator('..')).toContainText('350')
  await expectAccessible(page)
  await button(page, 'سجّل الوارد').click()
  await expect(button(page, 'قميص كلاسيك أزرق، مقاس M: 2')).toBeVisible()
  await expect(page.getByText('3 مقاسات × لونين · 7 قطع')).toBeVisible()
  await expectAccessible(page)

  await button(page, 'اطبع الملصقات').click()
  await button(page, 'أنشئ باركود').click()
  // The codes must be in place before printing, or some labels would go out without one.
  await expect(page.getByText('بلا باركود')).toBeHidden()
  await button(page, 'طباعة').click()
  const [sheet, ...others] = await printed(page)
  // A single print job is expected, with all labels in it.
  expect(others).toEqual([])
  const { purchases, catalog = [] } = await storedBooks(page)
  expect(purchases).toMatchObject([{ total: 350_000, paid: 350_000 }])
  // Only texts of exactly ten digits are taken for codes, which leaves out prices and names.
  const codes = sheet?.texts.map(({ text }) => text.trim()).filter((text) => /^\d{10}$/.test(text))
  expect(codes).toHaveLength(7)
  // Seven labels carry six different codes, since the two blue M pieces share one. As sets they
  // must equal the catalogue's, so no product is missing and no code is foreign.
  expect(new Set(codes)).toEqual(new Set(catalog.map(({ barcode }) => barcode)))
})

test('a size that is in stock stays in its style, and its products outlive the style', async ({ page }) => {
  await signUpAndSetUp(page, { businessType: 'ملابس وأحذية' })
  const sizes = ['S', 'M']
  await seed(page, {
    catalog: sizes.map((size) => aProduct({ id: size, name: `فستان، مقاس ${size}`, stock: 4 })),
    styles: [aStyle({ name: 'فستان', sizes, variants: sizes.map((size) => ({ productId: size, size })) })],
  })
  await page.goto('/style/style')
  await button(page, 'تعديل').click()
  // Leaving S out would drop a product with 4 in stock, so the save is refused with that figure as
  // the reason.
  await field(page, 'المقاسات').fill('M')
  await button(page, 'احفظ التعديل').click()
  await expect(page.getByRole('alert')).toContainText('المقاس S: في المخزون منه 4')
  // Keeping both sizes and adding L is accepted, and the new product starts at 0. Spaces part the
  // sizes here.
  await field(page, 'المقاسات').fill('S M L')
  await button(page, 'احفظ التعديل').click()
  await expect(button(page, 'فستان، مقاس L: 0')).toBeVisible()

  await button(page, 'تعديل').click()
  await button(page, 'إلغاء التجميع').click()
  // The question's button bears the same words as the one that opened it, so it is looked for
  // inside the dialog.
  await button(page.getByRole('alertdialog'), 'إلغاء التجميع').click()
  await expect(page).toHaveURL('/products')
  await expect(page.getByText('فستان، مقاس S')).toBeVisible()
})

test('no label is cut in two, on a roll or on a sheet', async ({ page }) => {
  await page.goto('/')
  // Tries to break out of a table cell, a script and a quoted attribute. `$&` would be expanded by
  // a careless text replacement, and the last character turns the direction of the text.
  const hostile = `</td><script>alert(1)</script>"'$&\u202e`
  // With 24 labels to an A4 sheet, 121 fill five and leave one for a sixth. The first has a name
  // long enough to strain its box, and the numbers in `variant` and `code` make each label
  // distinct.
  const labels = Array.from({ length: 121 }, (_, at) => ({
    name: at === 0 ? hostile.repeat(20) : 'حذاء رياضي',
    variant: String(at),
    price: '199.5',
    code: String(1_000_000_000 + at),
  }))
  const settings = mergeSettings({ merchantName: hostile })
  const doc = { kind: 'labels', sheet: { title: 'حذاء', labels } } as const
  // A roll has no fixed number of labels to a page, so the count on the first page is checked for
  // A4 alone.
  for (const { paper, onFirst } of [
    { paper: 'a4', onFirst: 24 },
    { paper: '80mm', onFirst: undefined },
  ] as const) {
    const html = await drawn({ doc, settings, paper, copies: 1, target: 'printer' }, 2_000)
    expect(html).not.toContain('<script')
    const pages = await printedAs(page, html)
    expectWithinPaper(pages)
    const printedOn = pages.map(({ texts }) => {
      const count = (pattern: RegExp) => texts.filter(({ text }) => pattern.test(text.trim())).length
      return { prices: count(/^199\.5$/), codes: count(/^1000000\d{3}$/) }
    })
    expect(printedOn.length).toBeGreaterThan(1)
    // Each label has one price and one code. A label cut between them would leave one page with
    // more of the one than of the other.
    for (const { prices, codes } of printedOn) expect(codes).toBe(prices)
    if (onFirst) expect(printedOn[0]?.codes).toBe(onFirst)
  }
})
