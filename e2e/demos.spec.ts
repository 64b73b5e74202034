/** The ready-made businesses. Only a build for screenshots has them: `npm test` makes one, and names it so. */
import { expect, test } from '@playwright/test'

import { failOnConsoleErrors, openTab, signUpAndSetUp } from './support/app'
import { writeSale } from './support/sales'

// Called outside a test, this skips the whole file unless the variable is set where the tests run.
test.skip(!process.env.E2E_DEMOS, 'this build has no demos')

/** A page that the trade is known by, and something of its books that stands there. */
const KNOWN_BY = {
  retail: ['/customers', 'مطعم الزيتونة'],
  grocery: ['/expiry', 'زبادي'],
  pharmacy: ['/products', 'Metformin'],
  clothing: ['/promotions', 'تصفية الصيف'],
  electronics: ['/repairs', 'سقط في الماء'],
  gym: ['/subscriptions', 'شهري'],
  personal: ['/personal/goals', 'سيارة العائلة'],
  restaurant: ['/delivery', 'أنس الرقيعي'],
  cafe: ['/kitchen', 'ساندويتش دجاج'],
  bakery: ['/customers', 'مقصف مدرسة المستقبل'],
  wholesale: ['/price-lists', 'نصف جملة'],
  rentals: ['/rentals', 'مجمع الفويهات التجاري'],
  contracting: ['/team', 'م. سالم القمودي'],
  services: ['/projects', 'تنظيم حسابات الفندق'],
  freelance: ['/projects', 'الهوية البصرية لمقهى الياسمين'],
} as const

// One test is registered for each trade while the file loads. The same path is handed to the door
// and then expected as the address, so it must be one on which the redirect comes to rest.
for (const [type, [path, text]] of Object.entries(KNOWN_BY)) {
  test(`a demo of the type ${type} opens, and outlives a reload`, async ({ page }) => {
    failOnConsoleErrors(page)
    await page.goto(`/demo?type=${type}&to=${path}`)
    await expect(page).toHaveURL(path)
    await expect(page.getByText(text).first()).toBeVisible()
    // The address no longer names the type by now, so whatever the reload shows must have been
    // kept from the first opening.
    await page.reload()
    await expect(page.getByText(text).first()).toBeVisible()
    await page.goto('/home')
    await openTab(page, 'حسابي')
    await expect(page.getByText('أحمد · المالك')).toBeVisible()
  })
}

test('the door leads nowhere but into the app', async ({ page }) => {
  // A target that begins with two slashes looks like a path, but a browser reads it as another
  // host. It must be dropped in favour of the home, while the demo itself still opens.
  await page.goto('/demo?type=gym&fresh=1&to=//example.com')
  await expect(page).toHaveURL('/home')
  await expect(page.getByText('نادي العزيمة الرياضي').first()).toBeVisible()
})

test('a demo and the books of whoever is signed in never reach each other', async ({ page, context }) => {
  await signUpAndSetUp(page)
  await writeSale(page, { customer: 'خالد', lines: [{ name: 'سكر', price: 20 }], paid: 0 })

  await page.goto('/demo?type=retail&to=/customers')
  await expect(page.getByText('مطعم الزيتونة')).toBeVisible()
  // The demo's own customer was awaited just before, so this absence is judged on a page that has
  // its data.
  await expect(page.getByText('خالد', { exact: true })).toBeHidden()
  await writeSale(page, { customer: 'زبون العرض', lines: [{ name: 'شاي', price: 33 }], paid: 0 })

  // A second page of the same context shares local storage with the first, but has a session
  // storage of its own. It must show the owner's books while the first tab is still in the demo,
  // with neither the ready-made customers nor the one just added.
  const otherTab = await context.newPage()
  await otherTab.goto('/customers')
  await expect(otherTab.getByText('خالد', { exact: true })).toBeVisible()
  await expect(otherTab.getByText(/مطعم الزيتونة|زبون العرض/)).toBeHidden()
})
