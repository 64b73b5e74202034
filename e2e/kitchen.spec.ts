/*
 * Follows a restaurant's dish from the till to the kitchen and into the stored books, and then
 * from the owner's menu pages back to the till. In the first test the till and two kitchen screens
 * are pages of one browser context, so a sale made in one has to appear in the others without a
 * reload. That test ends by reading the books, where sale, payment, order and stock must agree.
 * The second test seeds the goods alone and builds the sizes and extras through the screens.
 */
import { expect, type Page, test } from '@playwright/test'

import { aMenuEntry, aModifierGroup, aProduct } from '@/core/stock/testing/fixtures'
import { expectAccessible } from './support/accessibility'
import { button, failOnConsoleErrors, signUpAndSetUp } from './support/app'
import { seed, storedBooks } from './support/seed'

/**
 * Amounts are in thousandths, so 12_000 is a price of 12. Of the goods, cheese is the one with a
 * stock given, and its extra points to it by productId, so selling the extra has to take one from
 * the 10. The egg and the hot option have no product behind them.
 */
const BOOKS = {
  catalog: [
    aProduct({ id: 'burger', name: 'برجر', salePrice: 12_000, trackStock: false }),
    aProduct({ id: 'cola', name: 'كولا', salePrice: 1_500, trackStock: false }),
    aProduct({ id: 'cheese', name: 'جبنة', salePrice: 0, stock: 10 }),
  ],
  menu: [aMenuEntry({ id: 'burger', groups: ['extras'] })],
  modifierGroups: [
    aModifierGroup({
      id: 'extras',
      options: [
        { id: 'cheese', label: 'جبنة إضافية', price: 1_250, productId: 'cheese' },
        { id: 'egg', label: 'بيضة', price: 750 },
        { id: 'hot', label: 'حار', price: 0 },
      ],
    }),
  ],
}

/**
 * Orders are found by their number, and 1 holds because each test starts with a new business and
 * sells once.
 */
const order = (screen: Page) => screen.getByRole('group', { name: 'طلب 1' })
const dish = (screen: Page, name: string) => order(screen).getByRole('checkbox', { name })

/** Another device of the business: the built-in database is one for all windows. */
async function openKitchen(page: Page): Promise<Page> {
  // A page of the same context shares its storage with the till. A new context would have an empty
  // database of its own.
  const screen = await page.context().newPage()
  // Attached before the first load, so that errors while the page starts are noticed too.
  failOnConsoleErrors(screen)
  await screen.setViewportSize({ width: 1280, height: 800 })
  await screen.goto('/kitchen')
  await expect(screen.getByText('لا طلبات الآن')).toBeVisible()
  return screen
}

test('a dish with two extras goes from the till to two cooks and over the counter, and is sold once', async ({
  page,
}) => {
  test.slow()
  await signUpAndSetUp(page, { businessType: 'مطعم' })
  await seed(page, BOOKS)
  await page.goto('/pos')
  await expect(button(page, 'برجر')).toBeVisible()
  // Both screens are open and empty before the sale, so what they show later has arrived while
  // they were running. They open one after the other, as each await ends before the next begins.
  const [cook, helper] = [await openKitchen(page), await openKitchen(page)]

  await test.step('the till sells it with a drink', async () => {
    // Opening the kitchen screens put them in front of the till.
    await page.bringToFront()
    await button(page, 'كولا').click()
    await button(page, 'برجر').click()
    const sheet = page.getByRole('dialog', { name: 'برجر' })
    for (const extra of ['جبنة إضافية', 'بيضة', 'حار'])
      await sheet.getByRole('checkbox', { name: new RegExp(`^${extra}`) }).click()
    await sheet.getByRole('button', { name: /^أضف إلى الفاتورة/ }).click()
    await page.getByRole('button', { name: /^الدفع / }).click()
    await button(page.getByRole('dialog'), 'أتمّ البيع').click()
    await expect(page.getByText(/^تم البيع/)).toBeVisible()
  })

  await test.step('the kitchen has it within a second, its wishes apart from its name', async () => {
    // The short limit replaces the default wait, and makes a slow arrival fail.
    await expect(dish(cook, '1 برجر')).toBeVisible({ timeout: 1_000 })
    await expect(order(cook)).toContainText('+ جبنة إضافية، + بيضة')
    await expect(cook.getByText('طلب واحد في الانتظار')).toBeVisible()
    await expectAccessible(cook)
  })

  await test.step('two cooks tick different dishes at once, and both ticks stay', async () => {
    // Both clicks are sent together. If a screen wrote back the whole order as it had last read
    // it, the later write would wipe out the other cook's tick.
    await Promise.all([dish(cook, '1 برجر').click(), dish(helper, '1 كولا').click()])
    // Two screens times two dishes: each cook must also see the tick that the other one made.
    for (const screen of [cook, helper])
      for (const name of ['1 برجر', '1 كولا']) await expect(dish(screen, name)).toBeChecked()
  })

  await test.step('the counter hands it out, and it is gone from every screen', async () => {
    await button(order(cook), 'استلم').click()
    for (const screen of [cook, helper]) await expect(screen.getByText('لا طلبات الآن')).toBeVisible()
  })

  const { invoices = [], payments, orders = [], catalog } = await storedBooks(page)
  const [sale] = invoices
  // Cola 1_500, burger 12_000, cheese 1_250 and egg 750 make 15_500, and the hot option adds
  // nothing. Matching against an array also fixes its length, so a second invoice, payment or
  // order would fail here.
  expect(invoices).toMatchObject([{ total: 1_500 + 12_000 + 1_250 + 750, notes: 'طلب رقم 1' }])
  expect(payments).toMatchObject([{ invoiceId: sale?.id, amount: 15_500 }])
  expect(orders).toMatchObject([{ id: sale?.orderId, status: 'closed', stage: 'served' }])
  // 10 less the one portion that went with the burger.
  expect(catalog?.find(({ id }) => id === 'cheese')?.stock).toBe(9)
})

test('the owner gives a dish sizes and extras, and the till asks for them', async ({ page }) => {
  test.slow()
  await signUpAndSetUp(page, { businessType: 'مطعم' })
  // Leaves out the menu and the groups of BOOKS, since the test itself has to create them.
  await seed(page, { catalog: BOOKS.catalog })
  await page.goto('/account')
  await page.getByRole('button', { name: /^المنيو/ }).click()
  await expectAccessible(page)

  await test.step('he writes a group of extras', async () => {
    await button(page, 'الإضافات والاختيارات').click()
    await button(page, 'أضف مجموعة').click()
    await page.getByRole('textbox', { name: 'اسم المجموعة' }).fill('الإضافات')
    await button(page, 'ملاحظة').click()
    await page.getByRole('textbox', { name: 'الاسم على الفاتورة والمطبخ' }).fill('حار')
    await expectAccessible(page)
    await button(page, 'احفظ المجموعة').click()
    // A new group belongs to no dish yet. The next step makes the link.
    await expect(page.getByText('غير مربوطة بأي صنف')).toBeVisible()
  })

  await test.step('he gives the dish a second size, and asks the extras with it', async () => {
    await button(page, 'الأصناف').click()
    await page.getByRole('button', { name: /^برجر/ }).click()
    await page.getByRole('button', { name: /^أضف حجمًا/ }).click()
    // With no name and no price entered, the size cannot be added.
    await expect(button(page, 'أضف الحجم')).toBeDisabled()
    await page.getByRole('textbox', { name: 'اسم الحجم الجديد' }).fill('كبير')
    // Arabic digits with the Arabic decimal sign must be read as 16.5, which the check on the new
    // size confirms.
    await page.getByRole('textbox', { name: /^سعره/ }).fill('١٦٫٥')
    await button(page, 'أضف الحجم').click()
    await expect(page.getByRole('button', { name: /^كبير/ })).toContainText('16.5')
    await page.getByRole('button', { name: /^اربط مجموعة/ }).click()
    await page
      .getByRole('dialog')
      .getByRole('button', { name: /^الإضافات/ })
      .click()
    // The button for removing the group appears once the link is made, so it serves as proof of
    // it.
    await expect(button(page, 'أزِل الإضافات من الصنف')).toBeVisible()
    await expectAccessible(page)
  })

  await page.goto('/pos')
  await button(page, 'برجر').click()
  const sheet = page.getByRole('dialog', { name: 'برجر' })
  await button(sheet, 'كبير').click()
  // A radio here, where the extras of the first test are checkboxes: the group made above is asked
  // as a choice of one.
  await sheet.getByRole('radio', { name: 'حار' }).click()
  // The price of the large size takes the place of the 12 for the plain dish and is not added to
  // it. The hot option is free, so the total stays at 16.5.
  await expect(sheet.getByRole('button', { name: 'أضف إلى الفاتورة 16.5' })).toBeEnabled()
})
