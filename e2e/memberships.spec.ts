/** A gym: ten visits are sold, used at the door with a pause between them, and refused when they are gone. */
import { expect, type Page, test } from '@playwright/test'

import { aCustomer } from '@/core/sales/testing/fixtures'
import { aMemberPlan, aSubscription } from '@/core/trade/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { expectAccessible } from './support/accessibility'
import { button, field, signUpAndSetUp } from './support/app'
import { readInto } from './support/reader'
import { seed, storedBooks } from './support/seed'

/**
 * These digits also occur in the phone numbers of the second test, such as 0917100101, so a search
 * by phone could confuse this card with other members.
 */
const CARD = '7100'

const search = (page: Page) => field(page, 'بحث عن مشترك')

/**
 * Runs inside the page in a single call, without a trip from the test to the browser for each
 * digit.
 */
const readCard = (page: Page, code: string) => search(page).evaluate(readInto, code)

/**
 * Moves to a day and opens the door page on it. The clock is set before the load, so the page
 * starts with the new date. Ten in the morning is well away from midnight, where a time zone could
 * change the day.
 */
async function goOnTo(page: Page, day: string): Promise<void> {
  await page.clock.setFixedTime(new Date(`${day}T10:00:00+02:00`))
  await page.goto('/checkin')
  await search(page).waitFor()
}

/**
 * Each visit of the day has a button to take it back, so counting these buttons counts the visits.
 */
const visitsToday = (page: Page) => page.getByRole('button', { name: /^تراجع عن حضور/ })

test('a member buys ten visits, pauses, comes back, and is refused after the last', async ({ page }) => {
  test.slow()
  // Set before the sign-up, so that the business and the plan begin on 1 March and the later dates
  // can be reckoned from there.
  await page.clock.setFixedTime(new Date('2026-03-01T10:00:00+02:00'))
  await signUpAndSetUp(page, { businessType: 'نادٍ رياضي' })

  await test.step('the owner makes a plan and sells it', async () => {
    await button(page, 'اشتراك جديد').click()
    await button(page, 'خطط الاشتراك').click()
    await button(page, 'خطة جديدة').last().click()
    await field(page, 'اسم الخطة').fill('10 زيارات')
    await button(page, 'عدد زيارات').click()
    await field(page, 'عدد الزيارات').fill('10')
    await field(page, 'السعر').fill('١٥٠')
    await expectAccessible(page)
    await button(page, 'حفظ').click()
    await expect(page.getByText('10 زيارات خلال شهر')).toBeVisible()
    await button(page, 'رجوع').click()

    await page.getByRole('button', { name: /^المشترك:/ }).click()
    await page.getByRole('textbox').last().fill('هدى الورفلي')
    await page.getByRole('button', { name: /هدى الورفلي/ }).click()
    await field(page, 'رقم البطاقة').fill(CARD)
    await expectAccessible(page)
    // The second click must not sell a second subscription, which the counts at the end check.
    await page.getByRole('button', { name: /^سجّل الاشتراك/ }).dblclick()
    await expect(page).toHaveURL(/\/customer\//)
    await expect(page.getByText('الزيارات المتبقية').first()).toBeVisible()
  })

  await test.step('she comes, is let in once a day, and pauses', async () => {
    await goOnTo(page, '2026-03-02')
    await readCard(page, CARD)
    await expect(visitsToday(page)).toHaveCount(1)
    // The same card again on the same day: the visit is already recorded, and no second one may be
    // taken from the ten.
    await readCard(page, CARD)
    await expect(button(page, 'سُجّل حضوره اليوم')).toBeDisabled()
    await page.getByText('هدى الورفلي').first().click()
    await button(page, 'إيقاف مؤقت').click()
    await expect(page.getByText('موقوف مؤقتًا', { exact: true })).toBeVisible()
    await expectAccessible(page)
  })

  await test.step('she comes back after the plan would have ended', async () => {
    // A month from 1 March is over by now, but she paused on 2 March, so the rest of her time is
    // still hers.
    await goOnTo(page, '2026-04-10')
    await readCard(page, CARD)
    // Reading the card of a paused member records nothing by itself. The visit is offered, and the
    // test resumes the subscription instead.
    await expect(button(page, 'سجّل الحضور رغم ذلك')).toBeVisible()
    await expectAccessible(page)
    await page.getByText('هدى الورفلي').first().click()
    await button(page, 'استئناف').click()
    await expect(page.getByText('نشط', { exact: true })).toBeVisible()
  })

  await test.step('nine more visits are hers, and no tenth', async () => {
    // One visit was used on 2 March, and the nine days from 11 to 19 April bring it to ten. All
    // these days have two digits, as the date in goOnTo needs.
    for (let day = 11; day <= 19; day++) {
      await goOnTo(page, `2026-04-${day}`)
      await readCard(page, CARD)
      await expect(visitsToday(page)).toHaveCount(1)
    }
    await goOnTo(page, '2026-04-20')
    await readCard(page, CARD)
    // The refusal must name the visits as the reason, which also shows that the term itself has
    // not run out.
    await expect(page.getByText('انتهت الزيارات', { exact: true })).toBeVisible()
    await expect(visitsToday(page)).toHaveCount(0)
  })

  const { checkIns, invoices, memberSubs } = await storedBooks(page)
  // Ten visits, one sale and one subscription: neither the repeated card nor the refused one left
  // a record.
  expect([checkIns?.length, invoices?.length, memberSubs?.length]).toEqual([10, 1, 1])
  expect(invoices?.[0]).toMatchObject({ total: 150_000, paymentType: 'cash' })
})

test('a reader that is faster than the screen lets in whose card it read, and nobody else', async ({
  page,
}) => {
  await signUpAndSetUp(page, { businessType: 'نادٍ رياضي' })
  // Days are counted from today, since this test leaves the clock alone.
  const inDays = (days: number) => addDays(isoDay(), days)
  // Builds a customer and a subscription that belong together by sharing one id. The given fields
  // come last, so they can replace the dates, as the third member does with an end two days ago.
  const member = (id: string, name: string, fields: object) => ({
    customer: aCustomer({ id, name, phone: `0917100${id}` }),
    term: aSubscription({ id, customerId: id, startOn: inDays(-5), endOn: inDays(20), ...fields }),
  })
  const members = [
    member('101', 'سالم', { cardCode: CARD }),
    member('102', 'علي', { cardCode: '7200' }),
    member('103', 'منى', { cardCode: '7300', endOn: inDays(-2) }),
  ]
  await seed(page, {
    customers: members.map(({ customer }) => customer),
    memberSubs: members.map(({ term }) => term),
    memberPlans: [aMemberPlan()],
  })
  await page.goto('/checkin')
  await search(page).waitFor()

  // The digits of the first card stand in every phone number here.
  await readCard(page, CARD)
  // One whose term is over stays on the screen, and the next card begins anew.
  await readCard(page, '7300')
  await expect(button(page, 'تجديد الاشتراك')).toBeVisible()
  await readCard(page, '7200')
  // Three cards were read and two visits recorded. The member whose term is over is not let in.
  await expect(visitsToday(page)).toHaveCount(2)
  await expect(search(page)).toHaveValue('')
  for (const name of ['سالم', 'علي']) await expect(button(page, `تراجع عن حضور ${name}`)).toBeVisible()

  // Takes back one of the two visits, and the other must stay.
  await button(page, 'تراجع عن حضور علي').click()
  await expect(visitsToday(page)).toHaveCount(1)
  // The start of all three phone numbers. With several members matching, the page asks which one
  // is meant.
  await search(page).fill('0917100')
  await expect(page.getByText('اختر المشترك')).toBeVisible()
  await expectAccessible(page)
})
