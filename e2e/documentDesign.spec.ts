/*
 * Follows one invoice from its design to a shared link and the end of that link. Logo, colour and
 * terms are set in the settings and watched on a paper preview inside a frame; then the link is
 * copied, opened in a window that counts as signed out, revoked and tried again. The steps hand on
 * the invoice's id and the address read from the clipboard, so they work only in this sequence.
 */
import { expect, type Page, test } from '@playwright/test'
import { expectAccessible } from './support/accessibility'
import { button, failOnConsoleErrors, field, pick, signUpAndSetUp } from './support/app'
import { printedHtml } from './support/paper'
import { takePhoto } from './support/photos'
import { writeSale } from './support/sales'

/** Another window of the same browser, in which nobody is signed in. */
async function strangersWindow(page: Page): Promise<Page> {
  const stranger = await page.context().newPage()
  failOnConsoleErrors(stranger)
  // The new page shares its storage with the owner's, so the session is hidden from it and not
  // removed, which would sign him out as well. The script runs before the page's own code on every
  // navigation. All other keys stay readable, and the link needs that, since it opens in this
  // browser alone.
  await stranger.addInitScript(() => {
    const read = Storage.prototype.getItem
    // It has to be a plain function: an arrow would not receive the storage object as this, and
    // the original getItem needs it.
    Storage.prototype.getItem = function (key) {
      return key === 'sabrel.local.session' ? null : read.call(this, key)
    }
  })
  return stranger
}

const paper = (page: Page) => page.frameLocator('iframe[title="معاينة المستند على الورق"]').first()

test('an invoice gets a logo and a colour, and a link that opens it without an account until it is revoked', async ({
  page,
}) => {
  test.slow()
  await signUpAndSetUp(page)
  const id = await writeSale(page, { customer: 'خالد', lines: [{ name: 'أرز', qty: 2, price: 10 }], paid: 5 })

  await test.step('the design is seen on paper at once', async () => {
    await page.goto('/settings/shop')
    await button(page, 'إضافة شعار').click()
    await expect(paper(page).getByText('خالد')).toBeVisible()
    await pick(page, () => button(page, 'إضافة شعار').click(), await takePhoto(page, 'logo.jpg', 600, 400))
    await expect(page.getByRole('img', { name: 'شعار النشاط' })).toBeVisible()
    // The picture goes in as logo.jpg, but the paper must carry it embedded as PNG data.
    await expect(paper(page).locator('img[src^="data:image/png"]').first()).toBeVisible()
    await page.getByRole('radio', { name: 'وردي', exact: true }).click()
    await expect(field(page, 'رمز اللون')).toHaveValue('#BE185D')
    // Being in the document is enough here, visible or not. The selector compares letter case, so
    // it asks for the lower-case code although the field shows capitals.
    await expect(paper(page).locator('[style*="#be185d"]').first()).toBeAttached()
    await field(page, 'الشروط').fill('لا تُرد البضاعة بعد 3 أيام')
    await expect(page.getByText('على ورق 80مم يُطبع كاملًا')).toBeVisible()
    await expectAccessible(page)
  })

  let address = ''
  await test.step('its link is shared', async () => {
    // Both rights are needed before the button is pressed: writing for the app's copy, reading for
    // the check below.
    await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
    await page.goto(`/invoice/${id}`)
    await button(page, 'الرابط').click()
    await expect(page.getByText('يفتح الرابط في هذا المتصفح وحده')).toBeVisible()
    await button(page, 'شارك الرابط').click()
    await expect(page.getByText('نُسخ الرابط')).toBeVisible()
    await button(page, 'حسنًا').click()
    const text = await page.evaluate(() => navigator.clipboard.readText())
    expect(text).toMatch(/^محل النور: فاتورة #\S+\n/)
    // The copied text has a title on its first line and the address on the second.
    address = text.split('\n')[1] ?? ''
  })

  await test.step('a window without an account opens it', async () => {
    const stranger = await strangersWindow(page)
    await stranger.goto(address)
    await expect(stranger.getByRole('heading', { name: 'محل النور' })).toBeVisible()
    await expect(paper(stranger).getByText('خالد')).toBeVisible()
    await expect(paper(stranger).locator('[style*="#be185d"]').first()).toBeAttached()
    await expectAccessible(stranger)
    await button(stranger, 'طباعة أو حفظ').click()
    // Printing follows the click with some delay, hence the polling. The terms typed in the
    // owner's settings must reach the stranger's paper too.
    await expect.poll(() => printedHtml(stranger)).toContain('لا تُرد البضاعة')
    await stranger.close()
  })

  await test.step('and finds it closed once it is revoked', async () => {
    await button(page, 'إبطال الرابط').click()
    // The confirming button has the same name as the one that asked, so it is looked up inside the
    // dialog.
    await button(page.getByRole('alertdialog'), 'إبطال الرابط').click()
    await expect(button(page, 'إبطال الرابط')).toBeHidden()
    const stranger = await strangersWindow(page)
    await stranger.goto(address)
    await expect(stranger.getByText('هذا الرابط مغلق')).toBeVisible()
    await expectAccessible(stranger)
  })
})
