/*
 * Follows the coach marks and the list of first steps on a phone-sized screen. The first test
 * walks from the welcome to a sale, and the list counts down from 4 as the steps are done. The
 * second starts the tours anew, changes the window under a mark, and checks that a skipped tour
 * stays away. Both rely on one measurement: the light must surround the part it speaks of, and the
 * text must not cover it.
 */
import { expect, type Locator, type Page, test } from '@playwright/test'

import { expectAccessible } from './support/accessibility'
import {
  button,
  createAccount,
  failOnConsoleErrors,
  field,
  openTab,
  passWallet,
  signUpAndSetUp,
} from './support/app'

test.use({ viewport: { width: 360, height: 740 } })

const card = (page: Page) => page.getByRole('dialog')

/** The coach mark says this, and what it speaks of stands whole in its light, with the card beside it. */
async function expectMark(page: Page, title: string, part: Locator): Promise<void> {
  await expect(card(page).getByRole('heading', { name: title })).toBeVisible()
  // The outline of the light is the one rectangle drawn without a fill.
  const light = card(page).locator('svg rect[fill="none"]')
  // The three boxes are read one after another and may still be moving, so the whole measurement
  // is repeated until it holds.
  await expect(async () => {
    const [lit, lies, text] = [await light.boundingBox(), await part.boundingBox(), await cardText(page)]
    // A box is null while its element is not visible. Throwing sends it round again.
    if (!lit || !lies || !text) throw new Error('not drawn yet')
    expect(lit.x).toBeLessThanOrEqual(lies.x)
    expect(lit.y).toBeLessThanOrEqual(lies.y)
    // The far edges are compared, not the sizes: a part from 20 to 120 needs a light that starts
    // at 20 or before and ends at 120 or after.
    expect(lit.x + lit.width).toBeGreaterThanOrEqual(lies.x + lies.width)
    expect(lit.y + lit.height).toBeGreaterThanOrEqual(lies.y + lies.height)
    // The heading must lie wholly below the light or wholly above it.
    expect(text.y > lit.y + lit.height || text.y + text.height < lit.y).toBe(true)
  }).toPass()
}

const cardText = (page: Page) => card(page).getByRole('heading').boundingBox()

/**
 * Where several buttons of the card match the word, the last is pressed.
 */
const goOn = (page: Page, word: 'التالي' | 'تم') => button(card(page), word).last().click()

test('a newcomer is led from the welcome to his first sale', async ({ page }) => {
  test.slow()
  // Set before the first page is opened, so that the welcome is watched too.
  failOnConsoleErrors(page)
  await page.goto('/')
  await button(page, 'ابدأ').click()
  await page.getByRole('radio', { name: /^محل تجاري/ }).click()
  await createAccount(page)
  await page.getByLabel('اسم المحل').fill('محل النور')
  // Three pages are passed with the next button, and the fourth ends the setup.
  for (const step of ['التالي', 'التالي', 'التالي', 'تم']) await button(page, step).click()
  await passWallet(page)

  await test.step('he is taken round his home', async () => {
    await expectMark(page, 'يومك في سطر', page.getByText('مبيعات اليوم'))
    await expectAccessible(page)
    // A tour broken off by a reload does not count as seen: it opens again at its first mark.
    await page.reload()
    await expectMark(page, 'يومك في سطر', page.getByText('مبيعات اليوم'))
    await goOn(page, 'التالي')
    await expectMark(page, 'من هنا تبدأ', page.getByText('نقطة البيع', { exact: true }))
    await goOn(page, 'التالي')
    await expectMark(page, 'زر «+» لكل شيء', page.getByLabel('إضافة', { exact: true }))
    await goOn(page, 'تم')
    await expect(card(page)).toBeHidden()
  })

  await test.step('the first step is to have something to sell', async () => {
    await expect(page.getByText('بقي 4 من 4')).toBeVisible()
    await expectAccessible(page)
    await button(page, 'أضف أصنافك').click()
    await field(page, 'اسم الصنف').fill('سكر')
    await field(page, 'سعر البيع (د.ل)').fill('2.75')
    await button(page, 'حفظ').click()
    // The form must have been left before the next navigation, which could otherwise cut the
    // saving short.
    await expect(page).not.toHaveURL('/product')
    await page.goto('/home')
    await expect(page.getByText('بقي 3 من 4')).toBeVisible()
    // A finished step stays in the list under a changed name, but can no longer be pressed.
    await expect(button(page, 'أضف أصنافك، تم')).toBeDisabled()
  })

  await test.step('the till explains itself when asked, and sells', async () => {
    await button(page, 'بِع أول صنف من نقطة البيع').click()
    // The product has to be on the till before the tour, whose second mark lights it.
    await expect(button(page, 'سكر')).toBeVisible()
    await button(page, 'جولة في هذه الشاشة').click()
    await expectMark(page, 'امسح أو ابحث', page.getByPlaceholder('امسح الباركود أو ابحث'))
    await goOn(page, 'التالي')
    await expectMark(page, 'أو اضغط الصنف', page.getByLabel('سكر', { exact: true }))
    await goOn(page, 'تم')

    await button(page, 'سكر').click()
    await page.getByRole('button', { name: /^الدفع / }).click()
    await button(page.getByRole('dialog'), 'أتمّ البيع').click()
    await expect(page.getByText('تم البيع · 1')).toBeVisible()
  })

  await test.step('the list counts down, and goes when he hides it', async () => {
    await page.goto('/home')
    // The product and the sale are done, so two of the four remain.
    await expect(page.getByText('بقي 2 من 4')).toBeVisible()
    await button(page, 'إخفاء قائمة ابدأ هنا').click()
    await expect(page.getByText('ابدأ هنا')).toBeHidden()
    await page.goto('/products')
    // Once the product shows, the page has been drawn, and the missing list means something.
    await expect(page.getByText('سكر')).toBeVisible()
    await expect(page.getByText('ابدأ هنا')).toBeHidden()
  })
})

test('the tours begin anew, and light what the first steps have pushed out of sight', async ({ page }) => {
  await signUpAndSetUp(page, { businessType: 'مقاولات' })
  await openTab(page, 'حسابي')
  await page.getByRole('button', { name: /^ابدأ الجولات من جديد/ }).click()
  await expectMark(page, 'يومك في سطر', page.getByText('مبيعات اليوم'))
  await goOn(page, 'التالي')
  // The exact text within the main part keeps longer labels with the same word out.
  const sale = page.getByRole('main').getByText('فاتورة', { exact: true })
  await expectMark(page, 'من هنا تبدأ', sale)
  // A wide window shows the app as a column in its middle, and what was lit has moved with it.
  await page.setViewportSize({ width: 844, height: 740 })
  await expectMark(page, 'من هنا تبدأ', sale)
  await page.setViewportSize({ width: 360, height: 740 })
  await expectMark(page, 'من هنا تبدأ', sale)
  await page.keyboard.press('Escape')
  await expect(card(page)).toBeHidden()

  // From now on each screen explains itself once.
  await page.getByRole('tab', { name: 'العملاء' }).click()
  await expectMark(page, 'مجموع ما لك', page.getByText('مجموع ما لك على العملاء'))
  // Skipping counts as having seen the tour, which the second visit below relies on.
  await button(card(page), 'تخطي').click()
  await openTab(page, 'الرئيسية')
  await page.getByRole('tab', { name: 'العملاء' }).click()
  // A mark may take a moment to appear. Without the wait, the check could pass before it had the
  // chance.
  await page.waitForTimeout(1_500)
  await expect(card(page)).toBeHidden()
})
