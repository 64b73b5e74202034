/** The receipt of the generator's fuel, photographed before it fades, while the line is down. */
import { expect, test } from '@playwright/test'

import { aProduct } from '@/core/stock/testing/fixtures'
import { expectAccessible } from './support/accessibility'
import { button, field, pick, reload, setLine, signUpAndSetUp } from './support/app'
import { printedHtml } from './support/paper'
import { takePhoto } from './support/photos'
import { writeSale } from './support/sales'
import { seed, storedBooks } from './support/seed'

test('a receipt is photographed without a line, sent when it returns, and opens again everywhere', async ({
  page,
}) => {
  // Triples the time allowed, for the photo and the many steps that follow.
  test.slow()
  await signUpAndSetUp(page)
  const photo = await takePhoto(page, 'receipt.jpg', 2400, 1800)
  // The expenses are opened while the line is still up, and the forms are then used without it.
  await button(page, 'مصروف').click()
  await setLine(page, { state: 'unreachable' })

  // This photo must leave nothing in the books. The proof comes at the end of the test, where
  // exactly one document is expected.
  await test.step('not left behind by an expense that is given up', async () => {
    await button(page, 'مصروف جديد').first().click()
    await button(page, 'إضافة مرفق').last().click()
    // The click is handed over as a function, so that pick decides when the chooser is opened.
    await pick(page, () => button(page, 'الصور').click(), photo)
    await expect(button(page, 'فتح receipt.jpg')).toBeVisible()
    await button(page, 'إلغاء').click()
    await button(page, 'اخرج').click()
  })

  await test.step('with the expense that it belongs to', async () => {
    await button(page, 'مصروف جديد').first().click()
    await field(page, 'المبلغ (د.ل)').fill('45')
    await field(page, 'البيان').fill('نافطة')
    await button(page, 'إضافة مرفق').last().click()
    await expectAccessible(page)
    await pick(page, () => button(page, 'الصور').click(), photo)
    await expect(button(page, 'فتح receipt.jpg')).toBeVisible()
    await expect(page.getByText('حُفظ المرفق على هذا الجهاز، ويُرفع حين يعود الاتصال.')).toBeVisible()
    await expectAccessible(page)
    await button(page, 'تسجيل المصروف').click()
    await expect(button(page, 'المرفقات: مرفق واحد')).toBeVisible()
  })

  await test.step('and it is sent once the line is back', async () => {
    // The line comes back before the reload, so the page starts with a connection and the waiting
    // photo can go up.
    await setLine(page, { state: 'reachable' })
    await page.reload()
    await button(page, 'المرفقات: مرفق واحد').click()
    await expect(page.getByText('بانتظار الرفع')).toBeHidden()
    await expectAccessible(page)
    await button(page, 'فتح receipt.jpg').click()
    await expect(page.getByRole('img', { name: 'receipt.jpg' })).toBeVisible()
    await expectAccessible(page)
    await button(page, 'إغلاق').click()
  })

  await test.step('and opens for whoever is sent its link', async () => {
    // Granted beforehand, because Chromium lets a page read the clipboard only with permission,
    // and the test reads it below.
    await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
    await button(page, 'خيارات receipt.jpg').click()
    await button(page, 'مشاركة الرابط').click()
    await button(page, 'شارك الرابط').click()
    await expect(page.getByText('نُسخ الرابط')).toBeVisible()
    await button(page, 'حسنًا').click()
    // The shared text has the name on its first line and the address on its second.
    const [name, address = ''] = (await page.evaluate(() => navigator.clipboard.readText())).split('\n')
    expect(name).toBe('receipt.jpg')
    await page.goto(address)
    await expect(page.getByRole('img', { name: 'receipt.jpg' })).toBeVisible()
    await expectAccessible(page)
    // Listens before the click, and is awaited after it, so the download can't slip by.
    const saved = page.waitForEvent('download')
    await button(page, 'احفظ الملف').click()
    expect((await saved).suggestedFilename()).toBe('receipt.jpg')
  })

  const { documents, expenses } = await storedBooks(page)
  // The photo of 2400 by 1800 is kept at 2000 by 1500: the long side is cut to 2000 and the short
  // one by the same five sixths. toMatchObject wants arrays of equal length, so a document left by
  // the abandoned expense would fail here. The ref ties the photo to the expense that was saved.
  expect(documents).toMatchObject([
    { status: 'ready', width: 2000, height: 1500, refs: [`expense:${expenses?.[0]?.id}`] },
  ])
})

// The stamp and the product each get the same photo through their own screens, and the sale at the
// end brings both onto one printed page.
test('a stamp lifted off a photo and the photo of a product go to paper with the sale', async ({ page }) => {
  test.slow()
  await signUpAndSetUp(page)
  const photo = await takePhoto(page, 'photo.jpg', 800, 600)

  await page.goto('/settings/stamps')
  await button(page, 'أضف ختمًا').click()
  await pick(page, () => button(page, 'من الصور').click(), photo)
  await expect(page.getByRole('img', { name: 'معاينة الختم بعد إزالة الورق' })).toBeVisible()
  // Moved from the keyboard by one step, which must leave the slider at 9.
  await page.getByRole('slider', { name: 'حساسية الورق' }).press('ArrowUp')
  await expect(page.getByRole('slider', { name: 'حساسية الورق' })).toHaveAttribute('aria-valuenow', '9')
  await expectAccessible(page)
  await button(page, 'احفظ ختم').click()
  // The stamp is marked to be printed by itself, so the sale below doesn't have to ask for it.
  await expect(page.getByText('ختم · يُطبع تلقائيًا')).toBeVisible()
  await expectAccessible(page)

  await page.goto('/product')
  await button(page, 'إضافة صورة الصنف').click()
  await pick(page, () => button(page, 'اختيار من الصور').click(), photo)
  // Waits for the photo to be taken in before going on, since the reload below is there to show
  // that an unsaved product keeps it.
  await expect(button(page, 'تغيير صورة الصنف')).toBeVisible()
  // What is typed behind the sheet of choices while it closes reaches no field.
  await expect(page.getByRole('dialog')).toBeHidden()
  await field(page, 'اسم الصنف').fill('أرز')
  await page.reload()
  await expect(button(page, 'تغيير صورة الصنف')).toBeVisible()
  await expectAccessible(page)
  await button(page, 'حفظ').click()
  await page.waitForURL('/products')

  await writeSale(page, { customer: 'خالد', lines: [{ name: 'أرز', qty: 2, price: 10 }], paid: 20 })
  await page.getByRole('button', { name: 'طباعة' }).click()
  const html = await printedHtml(page)
  expect(html).toMatch(/<img[^>]*data-mark="stamp"/)
  // With the g flag match returns the whole matches, such as data:image/png, and not the groups.
  // Both kinds must be there, in either order, and further images do no harm.
  expect(html.match(/data:image\/(png|webp)/g)).toEqual(
    expect.arrayContaining(['data:image/png', 'data:image/webp']),
  )
})

// Reloads twice, first with a photo and no goods, then with goods and a second photo, so the draft
// is tried both nearly empty and filled in.
test('photos of a bill stay with it when its page is loaded again before it is saved', async ({ page }) => {
  await signUpAndSetUp(page)
  const photo = await takePhoto(page, 'page1.jpg', 400, 300)
  await seed(page, { catalog: [aProduct({ id: 'rice', name: 'أرز' })] })
  await page.goto('/purchase')
  // Reuses one photo under different names, which is how the two attachments are told apart. It
  // returns once the attachment can be opened, so a reload never comes before the photo is on the
  // form.
  const attach = async (name: string) => {
    await button(page, 'إضافة مرفق').click()
    await pick(page, () => button(page, 'الصور').click(), { ...photo, name })
    await expect(button(page, `فتح ${name}`)).toBeVisible()
  }
  await attach('page1.jpg')
  await reload(page)
  await expect(button(page, 'فتح page1.jpg')).toBeVisible()
  await button(page, 'اختر الصنف').click()
  const products = page.getByRole('dialog', { name: 'اختر الصنف' })
  await products.getByRole('button', { name: 'أرز' }).click()
  await button(products, 'أضف إلى الفاتورة').click()
  await field(page, 'الكمية، أرز').fill('4')
  await field(page, 'سعر الشراء، أرز').fill('2')
  await attach('page2.jpg')
  await reload(page)
  await expect(button(page, 'فتح page2.jpg')).toBeVisible()
  await button(page, 'حفظ').click()
  // The bill is given its id on saving, so the test waits to leave the form and not for a known
  // address.
  await page.waitForURL((url) => url.pathname !== '/purchase')

  const { documents, purchases } = await storedBooks(page)
  const refs = [`purchase:${purchases?.[0]?.id}`]
  // Two documents, both tied to the one purchase: neither reload lost a photo or stored it twice.
  expect(documents).toMatchObject([{ refs }, { refs }])
})
