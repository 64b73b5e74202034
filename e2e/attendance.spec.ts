/** A watchman's nights: his hours are set, one night is entered by hand, and a forgotten leaving is put right. */
import { expect, type Page, test } from '@playwright/test'

import { anEmployee, aPunch } from '@/core/staff/testing/fixtures'
import { tripoliNow } from '@/core/staff/tripoliClock'
import { addDays } from '@/core/values/days'
import { expectAccessible } from './support/accessibility'
import { button, field, reload, signUpAndSetUp } from './support/app'
import { seed, storedBooks } from './support/seed'

// Both tests sign up and walk through many screens, so each gets 150 seconds in place of
// Playwright's default of 30.
test.describe.configure({ timeout: 150_000 })

/** In the sheet that a time field opens. */
async function chooseTime(page: Page, hour: string, minute = '00'): Promise<void> {
  await button(page, `الساعة ${hour}`).click()
  await button(page, `الدقيقة ${minute}`).click()
  await button(page, 'تم').click()
}

/**
 * Limits a text assertion to the main region, so that the same words elsewhere on the page cannot
 * satisfy it.
 */
const shown = (page: Page) => page.getByRole('main')

test('clocks a watchman in and out across midnight, and mends a night that he forgot to end', async ({
  page,
}) => {
  await signUpAndSetUp(page)
  await seed(page, {
    employees: [anEmployee({ name: 'عمران', title: 'حارس' })],
    settings: { modules: ['attendance'] },
  })

  await page.goto('/attendance')
  await button(page, 'المزيد').click()
  await button(page, 'جداول الدوام').click()
  await button(page, 'جدول جديد').click()
  await field(page, 'اسم الجدول').fill('ليل')
  // The form repeats this button for each day, and first() picks one where strict matching would
  // fail. Changing the start leaves the end at 16:00, so the later first() for the end still lands
  // on the same day.
  await button(page, 'من: 08:00').first().click()
  await expectAccessible(page)
  await chooseTime(page, '22')
  await button(page, 'إلى: 16:00').first().click()
  await chooseTime(page, '06')
  // 22:00 to 06:00 ends before it begins, which makes it a night shift. Only the first day has
  // been changed, hence exactly one note.
  await expect(page.getByText('وردية ليلية: تنتهي صباح اليوم التالي.')).toHaveCount(1)
  // Friday is switched before the copy, because the copy must then give all seven days the night
  // note.
  await page.getByRole('switch', { name: 'الجمعة' }).click()
  await button(page, 'المزيد').click()
  await button(page, 'انسخ أوقات أول يوم عمل إلى بقية الأيام').click()
  await expect(page.getByText('وردية ليلية: تنتهي صباح اليوم التالي.')).toHaveCount(7)
  await expectAccessible(page)
  await button(page, 'حفظ الجدول').click()
  await expect(page.getByText('ليل (الافتراضي)')).toBeVisible()

  // Both nights are over, whatever the hour.
  const today = tripoliNow().slice(0, 10)
  // If today is the 10th, the entered night starts on the 8th and the forgotten one on the 7th.
  // The forgotten night therefore ends on the morning of the entered day, which the stored values
  // below rely on.
  const [entered, forgotten] = [addDays(today, -2), addDays(today, -3)]
  await page.goto('/attendance')
  await button(page, 'اليوم السابق').click()
  await button(page, 'اليوم السابق').click()
  await expectAccessible(page)
  await button(page, 'عمران، غائب').click()
  await button(page, 'حاضر من … إلى …').click()
  // The sheet must come already filled with the schedule's hours, so the night is saved without
  // choosing a time.
  await expect(button(page, 'من: 22:00')).toBeVisible()
  await expect(button(page, 'إلى: 06:00')).toBeVisible()
  await button(page, 'حفظ').click()
  await expect(button(page, 'خروج 06:00')).toContainText('اليوم التالي')
  await expect(shown(page)).toContainText('8:00')
  await expectAccessible(page)

  await button(page, 'اليوم السابق').click()
  await button(page, 'إضافة بصمة').click()
  await button(page, 'وقت البصمة: 22:00').click()
  // Ten minutes after the schedule's start: this gives the lateness of 10 minutes below, and 22:10
  // to 06:00 gives 7:50 instead of 8:00.
  await chooseTime(page, '22', '10')
  await button(page, 'حفظ').click()
  await expect(shown(page)).toContainText('بصمة ناقصة')
  await button(page, 'أضف الخروج').click()
  await expect(button(page, 'وقت الخروج: 06:00')).toBeVisible()
  // A correction cannot be saved without a reason; the button stays disabled until one is written.
  await expect(button(page, 'حفظ')).toBeDisabled()
  await field(page, 'السبب').fill('نسي أن يبصم')
  await button(page, 'حفظ').click()
  await expect(shown(page)).toContainText('متأخر 10 دقائق')
  await expect(shown(page)).toContainText('7:50')
  await expect(page.getByText('أُضيفت بصمة 06:00')).toBeVisible()
  await expectAccessible(page)

  const { punches = [], attendanceFixes } = await storedBooks(page)
  // These timestamps share one fixed-width form, so a plain text sort is also their order in time.
  // The forgotten night contributes only its 22:10 arrival: the added leaving is not among the
  // punches.
  expect(punches.map(({ at }) => at).sort()).toEqual([
    `${forgotten}T22:10:00`,
    `${entered}T22:00:00`,
    `${addDays(entered, 1)}T06:00:00`,
  ])
  // The leaving is kept as a correction. It is filed under the day on which the night began,
  // though its own time falls on the next date.
  expect(attendanceFixes).toMatchObject([
    { day: forgotten, at: `${entered}T06:00:00`, reason: 'نسي أن يبصم' },
  ])

  // The seed gives the employee no id, so this address holds only while he is stored as
  // employee-1.
  await page.goto(`/attendance/employee-1?day=${forgotten}`)
  await page.getByText('أُضيفت بصمة 06:00').click()
  await button(page, 'تراجع عن هذا التصحيح').click()
  // Undoing takes the added leaving away, so the night is incomplete again and offers the same
  // button as before.
  await expect(button(page, 'أضف الخروج')).toBeVisible()
})

test('finds the owner of a device’s number, and keeps the year’s holidays and rates', async ({ page }) => {
  await signUpAndSetUp(page)
  const day = addDays(tripoliNow().slice(0, 10), -1)
  // The explicit undefined is spread over the fixture, so the punches name no employee. Only
  // number 7 on device SN01 ties them to a person.
  const punch = { employeeId: undefined, pin: '7', deviceSn: 'SN01' }
  await seed(page, {
    employees: [anEmployee({ name: 'عمران' })],
    punches: [aPunch({ ...punch, at: `${day}T08:00:00` }), aPunch({ ...punch, at: `${day}T16:00:00` })],
    attendanceDevices: [{ id: 'SN01', name: 'جهاز المدخل', brand: 'zkteco' }],
    settings: { modules: ['attendance'] },
  })

  await page.goto('/attendance/devices')
  await expectAccessible(page)
  await page.getByText('رقم بلا صاحب').click()
  await button(page, 'اليوم السابق').click()
  // No schedule was seeded, so he is listed as having none, and not as absent.
  await expect(button(page, 'عمران، بلا جدول')).toBeVisible()
  await button(page, 'من صاحب الرقم 7؟: من هذا؟').click()
  await button(page, 'عمران').click()
  // Naming the owner must also reach punches that came in earlier: yesterday's 16:00 now stands on
  // his row.
  await expect(button(page, 'عمران، حاضر')).toContainText('16:00')
  await expect(page.getByText('بصمات لا يُعرف صاحبها')).toBeHidden()

  await page.goto('/attendance/settings')
  await button(page, 'أضف الأعياد الوطنية الثابتة').click()
  await expect(page.getByText('عيد الاستقلال')).toBeVisible()
  await button(page, 'إضافة عطلة').click()
  await field(page, 'اسم العطلة').fill('عيد الفطر')
  await button(page, 'أضف العطلة').click()
  await page.getByText('عيد العمال').click()
  await button(page, 'احذف العطلة').click()
  await expect(page.getByText('عيد العمال')).toBeHidden()
  // The accepted range is 1 to 5, so 6 raises the alert, and 1.75 then clears it.
  await field(page, 'ساعة الإضافي في يوم عمل').fill('6')
  await button(page, 'حفظ الأجر').click()
  await expect(page.getByRole('alert')).toContainText('بين 1 و5')
  await field(page, 'ساعة الإضافي في يوم عمل').fill('1.75')
  await button(page, 'حفظ الأجر').click()
  await expect(page.getByRole('alert')).toBeHidden()
  await expectAccessible(page)

  // Reading the values again after a reload shows that they were stored, the deletion included,
  // and not merely held by the screen.
  await reload(page)
  await expect(field(page, 'ساعة الإضافي في يوم عمل')).toHaveValue('1.75')
  await expect(page.getByText('عيد الفطر')).toBeVisible()
  await expect(page.getByText('عيد العمال')).toBeHidden()
})
