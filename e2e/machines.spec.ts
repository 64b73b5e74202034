/*
 * Takes a contractor's machines through the screens and then compares the stored books. The first
 * test enters a hired machine, ticks its work for the day and bills it to the lessor. The second
 * starts from a seeded machine that is due for service and follows its status, its hourly price
 * and the warning on the home page. Buttons that save are double-clicked in several places, and
 * the books read at the end must still hold one record for each. Screens show whole dinars, the
 * books hold thousandths of them.
 */
import { expect, type Page, test } from '@playwright/test'

import { aMachine, anEquipmentDay, aProject } from '@/core/projects/testing/fixtures'
import { aSupplier } from '@/core/sales/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { expectAccessible } from './support/accessibility'
import { button, field, signUpAndSetUp } from './support/app'
import { seed, storedBooks } from './support/seed'

const projects = [
  aProject({ id: 'villa', name: 'فيلا الأندلس' }),
  aProject({ id: 'school', name: 'مدرسة الفجر' }),
]

/**
 * Opens a choice by the start of its label and takes one option. It returns once the option is out
 * of sight, so that the caller does not type into a field still covered by the sheet.
 */
async function pick(page: Page, name: RegExp, option: string): Promise<void> {
  await page.getByRole('button', { name }).click()
  const choice = button(page.getByRole('dialog'), option)
  await choice.click()
  await expect(choice).toBeHidden()
}

test('a hired machine is entered, ticked by the hour, and billed to its lessor once', async ({ page }) => {
  await signUpAndSetUp(page, { businessType: 'مقاولات' })
  await seed(page, { projects, suppliers: [aSupplier({ name: 'شركة الواحة' })] })
  await page.goto('/account')
  await page.getByRole('button', { name: /^المعدات/ }).click()

  await button(page, 'معدة جديدة').click()
  await field(page, 'اسم المعدة').fill('حفار')
  await pick(page, /^المؤجر:/, 'شركة الواحة')
  await field(page, 'سعر اليوم').fill('٣٠٠')
  await field(page, 'سعر الساعة').fill('40')
  await expectAccessible(page)
  // The second click must not add a second machine. The length of the stored equipment at the end
  // settles it.
  await button(page, 'أضف').dblclick()

  const worked = page.getByRole('checkbox', { name: 'حفار' })
  await worked.click()
  await expect(page.getByText('عملت 1 · 300 د.ل')).toBeVisible()
  await button(page, 'نصف').click()
  // Half of the daily price of 300.
  await expect(page.getByText('عملت 1 · 150 د.ل')).toBeVisible()
  await worked.click()
  await expect(worked).not.toBeChecked()

  // The tap that leaves the field lands on the box.
  await field(page, 'ساعات حفار').fill('٧٫٥')
  // The box was unticked above. Entering hours and tapping the box must together leave it ticked;
  // if each of them switched it, they would cancel out.
  await worked.click()
  await expect(worked).toBeChecked()
  // With hours entered, the hourly price counts and not the daily one: 7.5 × 40 = 300.
  await expect(page.getByText('7.5 ساعة × 40 سعر الساعة')).toBeVisible()
  await expectAccessible(page)

  await button(page, 'سجّل على المؤجر').dblclick()
  await expect(worked).toBeDisabled()
  // Undoing the bill opens the day again, so it can be billed a second time. The first entry may
  // not stay in the books beside the new one.
  await button(page, 'تراجع').click()
  await expect(worked).toBeEnabled()
  await button(page, 'سجّل على المؤجر').click()
  await expect(page.getByText('سُجّلت')).toBeVisible()

  const { equipment, equipmentDays, entries } = await storedBooks(page)
  expect(equipment).toHaveLength(1)
  // A single entry of 300, stored as 300_000, despite the double click and the undone bill.
  expect(entries).toMatchObject([{ partyId: 'supplier-1', amount: 300_000, categoryId: 'x-eqrt' }])
  // The day points to the entry that billed it.
  expect(equipmentDays).toMatchObject([{ hours: 7.5, entryId: entries?.[0]?.id }])
})

test('the home warns of a service, and the machine works again once that is logged', async ({ page }) => {
  await signUpAndSetUp(page, { businessType: 'مقاولات' })
  const today = isoDay()
  // A day of work yesterday ties the machine to the villa project, whose hourly price is set
  // further down.
  const day = { date: addDays(today, -1), projectId: 'villa' }
  await seed(page, {
    projects,
    equipment: [aMachine({ status: 'maintenance', serviceDueOn: today, serviceEveryDays: 60 })],
    equipmentDays: [anEquipmentDay(day)],
  })
  await page.goto('/home')
  await expect(page.getByText('الصيانة اليوم')).toBeVisible()
  await button(page, 'افتح').click()
  await expect(page.getByText('في الصيانة')).toBeVisible()
  await expectAccessible(page)

  await button(page, 'وقود / صيانة').click()
  await pick(page, /^النوع:/, 'صيانة دورية')
  await field(page, 'المبلغ').fill('90')
  await expectAccessible(page)
  await button(page, 'احفظ').dblclick()
  // Logging the service is enough to take the machine out of maintenance. Nobody changes its
  // status by hand here.
  await expect(page.getByText('يعمل')).toBeVisible()
  await expect(page.getByText('90').first()).toBeVisible()

  await button(page, 'سعر الساعة في فيلا الأندلس').click()
  await field(page, 'سعر الساعة').fill('20')
  await button(page, 'احفظ').click()
  await button(page, 'سجّل ساعات').click()
  await field(page, 'ساعات التشغيل').fill('8')
  // 8 hours at the 20 just set for this project make 160.
  await expect(page.getByText('يُحمَّل 160 د.ل: 8 ساعات × 20 د.ل للساعة')).toBeVisible()
  await button(page, 'احفظ').click()
  await expect(page.getByText(/8 ساعات · بالساعة/)).toBeVisible()

  await button(page, 'الحالة والمكان').click()
  await pick(page, /^الحالة:/, 'متوقف')
  await field(page, 'المكان').fill('الورشة')
  await button(page, 'احفظ').click()
  await expect(page.getByText('مؤجرة · الورشة')).toBeVisible()

  const { expenses, equipment } = await storedBooks(page)
  // One expense in spite of the double click, with 90 stored as 90_000. The 160 charged for hours
  // is not among the expenses.
  expect(expenses).toMatchObject([{ amount: 90_000, equipmentLog: 'service' }])
  // The next service is 60 days from today, as serviceEveryDays says, and the status is the one
  // picked last.
  expect(equipment).toMatchObject([{ status: 'stopped', serviceDueOn: addDays(today, 60) }])
  await page.goto('/home')
  // Waits for the home page to fill, since the warning would also count as hidden on a page not
  // yet drawn.
  await expect(page.getByText('المشاريع الجارية')).toBeVisible()
  await expect(page.getByText('صيانة المعدات')).toBeHidden()
})
