/*
 * Takes a landlord from an empty account to a house of thirty flats, one of them let to a tenant
 * who is behind with his rent. The flats are made through the form, so their ids are read back
 * from the books before a lease can be seeded on one of them. The dates of the lease and of the
 * bill are counted from today, which keeps the one running and the other unpaid for twelve days
 * whenever the test runs.
 */
import { expect, test } from '@playwright/test'

import { aCustomer, anInvoice } from '@/core/sales/testing/fixtures'
import { aLease } from '@/core/trade/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { expectAccessible } from './support/accessibility'
import { button, field, signUpAndSetUp } from './support/app'
import { seed, storedBooks } from './support/seed'

test('a landlord enters a house with all its flats at once, and sees who is late and which lease ends', async ({
  page,
}) => {
  await signUpAndSetUp(page, { businessType: 'تأجير عقارات' })
  await page.goto('/rentals')
  await button(page, 'عقار جديد').click()
  await field(page, 'اسم العقار').fill('عمارة الصابري')
  await expectAccessible(page)
  await button(page, 'حفظ').click()

  await button(page, 'أضف عدة وحدات').first().click()
  await field(page, 'العدد').fill('30')
  await field(page, 'الإيجار المطلوب شهريًا').fill('700')
  await expect(page.getByText('تُضاف 30 وحدة: من شقة 1 إلى شقة 30')).toBeVisible()
  await button(page, 'أضف الوحدات').click()
  await expect(page.getByText('0 مؤجرة من 30')).toBeVisible()

  const { units = [] } = await storedBooks(page)
  const [unit] = units.filter(({ name }) => name === 'شقة 10')
  const today = isoDay()
  const tenant = { customerId: 'tenant', customerName: 'خالد' }
  // The lease has 20 days left, and the 700 billed has no payment against it. The bill names the
  // lease in recurringId, which has to equal the id that the fixture gives the lease, as the
  // address checked below shows.
  await seed(page, {
    customers: [aCustomer({ id: tenant.customerId, name: tenant.customerName, phone: '0912345678' })],
    leases: [
      aLease({
        ...tenant,
        unitId: unit?.id,
        propertyId: unit?.propertyId,
        startOn: addDays(today, -340),
        endOn: addDays(today, 20),
      }),
    ],
    invoices: [anInvoice({ ...tenant, date: addDays(today, -12), total: 700_000, recurringId: 'lease-1' })],
  })
  await page.goto('/home')
  await button(page, 'كل العقارات').click()
  await expect(page.getByText('1 من 30 مؤجرة')).toBeVisible()
  await expect(page.getByRole('main').getByText('على مستأجر واحد')).toBeVisible()
  await expectAccessible(page)

  await page.context().route('https://wa.me/**', (route) => route.fulfill({ body: '' }))
  // Waiting starts before the click, or a popup that opens at once could be missed. In its address
  // the leading 0 of the phone number has given way to 218.
  const chat = page.waitForEvent('popup')
  await button(page, 'أرسل تذكيرًا: خالد').click()
  await expect(await chat).toHaveURL(/wa\.me\/218912345678/)

  await button(page, 'شقة 10، خالد').click()
  await expect(page).toHaveURL(/\/lease\/lease-1$/)
  await page.goto('/lease-paper/lease-1')
  await expect(page.getByText('شقة 10، عمارة الصابري').first()).toBeVisible()
  await expectAccessible(page)
})
