/** A contractor's year with one client: the terms, the advance, claims as the work goes on, and what was held back. */
import { expect, type Page, test } from '@playwright/test'

import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { aHold, aProject } from '@/core/projects/testing/fixtures'
import { aCustomer } from '@/core/sales/testing/fixtures'
import { formatMoney, SCALE } from '@/core/values/money'
import { expectAccessible } from './support/accessibility'
import { button, field, signUpAndSetUp } from './support/app'
import { collect, fillSale, saveSale } from './support/sales'
import { seed, storedBooks } from './support/seed'

/**
 * Stored money is a whole number of the smallest unit, so amounts in dinars are multiplied by
 * SCALE. The fields on the screens take plain dinars.
 */
const PROJECT = aProject({
  id: 'villa',
  name: 'فيلا الأندلس',
  funding: 'fixed',
  contractValue: 100_000 * SCALE,
})

/**
 * The last step opens a fixed address, so a project passed in has to keep the id villa. The
 * customer is seeded with the id and name that the project carries, which ties the two together.
 */
async function openContractor(page: Page, project = PROJECT) {
  await signUpAndSetUp(page, { businessType: 'مقاولات' })
  await seed(page, {
    customers: [aCustomer({ id: project.customerId, name: project.customerName })],
    projects: [project],
  })
  await page.goto('/project/villa')
}

/** A figure of the project's file, under its label. */
const figure = (page: Page, label: string) => page.getByText(label, { exact: true }).first().locator('..')

/** From the project's page and back to it. The percents come from the contract. */
async function claim(page: Page, work: number, dueNow: number) {
  // The project's page has to be open. The callers load it again before the next claim, because
  // they collect money or check other pages in between.
  await page.getByRole('button', { name: /^فاتورة للمشروع/ }).click()
  await fillSale(page, { lines: [{ name: 'أعمال', price: work }], paid: 0 })
  // Checked before saving, so a wrong deduction shows up here and not only in the totals at the
  // end.
  await expect(page.getByText('المستحق الآن').locator('..')).toContainText(formatMoney(dueNow * SCALE))
  await saveSale(page)
}

test('a contract of 100,000 from its terms to the release of what was held back', async ({ page }) => {
  // Triples the time limit, as the whole life of a contract is played in one test.
  test.slow()
  await openContractor(page)

  await test.step('he writes what was agreed: a tenth held back, and a fifth paid ahead', async () => {
    await button(page, 'اكتب الشروط').click()
    await page.getByRole('switch', { name: /^يحجز العميل/ }).click()
    // Typed in Arabic digits, while the advance below is in Latin ones.
    await field(page, 'النسبة المحجوزة %').fill('١٠')
    await field(page, 'الدفعة المقدمة % من العقد').fill('20')
    await expectAccessible(page)
    await button(page, 'احفظ الشروط').click()
    // A fifth of 100,000 is 20,000, and none of it has been received yet.
    await expect(page.getByText('في العقد 20,000 د.ل، لم يُستلم منها 20,000 د.ل بعد.')).toBeVisible()
  })

  await test.step('the client pays the advance', async () => {
    await button(page, 'سجّل الدفعة المقدمة').click()
    await expect(field(page, 'المبلغ')).toHaveValue('20000')
    await expectAccessible(page)
    // A second receipt from the double click would show 40,000 in the next line.
    await button(page, 'سجّل الاستلام').dblclick()
    await expect(figure(page, 'دفعة مقدمة لم تُسترد')).toContainText('20,000')
  })

  await test.step('two claims: the first is paid, the second in part', async () => {
    // A tenth of 30,000 is held back, 3,000, and a fifth goes against the advance, 6,000, which
    // leaves 21,000.
    await claim(page, 30_000, 21_000)
    await collect(page, 21_000)
    await page.goto('/project/villa')
    // In the same way 40,000 less 4,000 less 8,000 gives 28,000. Only 10,000 of it is paid, so
    // 18,000 stays owed.
    await claim(page, 40_000, 28_000)
    await collect(page, 10_000)
  })

  await test.step('the client wants more, and the last claim takes back what is left of the advance', async () => {
    await page.goto('/project/villa')
    await button(page, 'المزيد').click()
    // The button is sought inside the menu's dialog, to keep it apart from others on the page
    // whose names hold the same word.
    await button(page.getByRole('dialog'), 'تعديل').click()
    await field(page, 'قيمة العقد').fill('120000')
    await button(page, 'حفظ').click()
    // 30,000 and 40,000 are billed, so raising the contract to 120,000 leaves 50,000.
    await expect(page.getByText('باقي للفوترة 50,000')).toBeVisible()
    // A fifth would be 10,000, but after 6,000 and 8,000 only 6,000 of the advance is left to take
    // back. So 50,000 less 5,000 held back less 6,000 gives 39,000.
    await claim(page, 50_000, 39_000)
  })

  await test.step('at handover he asks for a part of what was held back, and gets it', async () => {
    await page.goto('/project/villa')
    // The three claims held back 3,000, 4,000 and 5,000.
    await expect(figure(page, 'محجوز الآن')).toContainText('12,000')
    await button(page, 'استلام المبلغ المحجوز').click()
    // One dinar above the 12,000 has to be refused with a message, and the sheet stays open for
    // the right amount.
    await field(page, 'المبلغ').fill('12001')
    await button(page, 'اكتب فاتورة المبلغ المحجوز').click()
    await expect(page.getByText('المبلغ أكبر من المبلغ المحجوز على هذا المشروع.')).toBeVisible()
    await field(page, 'المبلغ').fill('7000')
    await expectAccessible(page)
    await button(page, 'اكتب فاتورة المبلغ المحجوز').dblclick()
    // The invoice's page has to be there before the money is collected on it.
    await page.waitForURL('**/invoice/*')
    await collect(page, 7_000)
  })

  // Received is 20,000 of advance, 21,000, 10,000 and the 7,000 released. Owed is 18,000 of the
  // second claim and 39,000 of the last. Held is 12,000 less 7,000. The three add up to the
  // 120,000 of the contract.
  const [received, owed, held] = [58_000, 57_000, 5_000]
  await test.step("the project's file, the client's page and his statement tell the same", async () => {
    await page.goto('/project/villa')
    await expect(figure(page, 'فُوتر')).toContainText('120,000')
    await expect(figure(page, 'مستحق الآن')).toContainText(formatMoney(owed * SCALE))
    await expect(figure(page, 'محجوز الآن')).toContainText(formatMoney(held * SCALE))
    await expect(figure(page, 'لم تُسترد')).toContainText('0')
    await expectAccessible(page)

    await page.goto(`/customer/${PROJECT.customerId}`)
    await expect(figure(page, 'عليه الآن')).toContainText(formatMoney(owed * SCALE))
    // The client has no other project, so his whole statement and the one for this project must
    // show the same balance.
    for (const statement of ['', '?project=villa']) {
      await page.goto(`/statement/${PROJECT.customerId}${statement}`)
      await expect(figure(page, 'الرصيد')).toContainText(formatMoney(owed * SCALE))
      await expect(page.getByText(`مبلغ محجوز لدى الزبون ${formatMoney(held * SCALE)} د.ل`)).toBeVisible()
    }
  })

  await test.step('and so does the journal', async () => {
    const balances = balancesOf(journalOfLedger(await storedBooks(page)))
    // The whole set of accounts is compared, so a remainder of the advance on an account of its
    // own would fail too. Debits are positive and revenue is negative, which makes the sum zero.
    expect(Object.fromEntries(balances)).toEqual({
      [ACCOUNT.cash]: received * SCALE,
      [ACCOUNT.receivable]: owed * SCALE,
      [ACCOUNT.retentionReceivable]: held * SCALE,
      [ACCOUNT.salesRevenue]: -120_000 * SCALE,
    })
  })
})

test('a project by the metre is billed by the area done, and its advance is received from the plan', async ({
  page,
}) => {
  test.slow()
  // 1,000 square metres at 100 each give the same contract value of 100,000.
  await openContractor(page, { ...PROJECT, area: { total: 1_000, rate: 100 * SCALE } })

  await test.step('the advance of the plan goes onto the account of the client, once', async () => {
    await button(page, 'إضافة دفعة').click()
    await field(page, 'اسم الدفعة').fill('دفعة مقدمة')
    await field(page, 'النسبة من العقد').fill('10')
    await page.getByRole('switch', { name: 'هذه الدفعة المقدمة' }).click()
    await expectAccessible(page)
    await button(page, 'احفظ الدفعة').click()
    // An instalment marked as the advance can't be billed, only received.
    await expect(button(page, 'فوتر')).toBeHidden()
    await button(page, 'استُلمت').click()
    await button(page, 'سجّل الاستلام').dblclick()
    // Once received, the action is gone, so the same advance can't be entered a second time.
    await expect(button(page, 'استُلمت')).toBeHidden()
    await expect(figure(page, 'دفعة مقدمة لم تُسترد')).toContainText('10,000')
  })

  await test.step('he claims what was measured to date, less what is billed already', async () => {
    await button(page, 'اكتب الشروط').click()
    await page.getByRole('switch', { name: /^يحجز العميل/ }).click()
    // The comma is a decimal separator here. Read as 25 percent, it would hold back 10,000 of the
    // first claim instead of 1,000.
    await field(page, 'النسبة المحجوزة %').fill('2,5')
    await field(page, 'الاسترداد من كل مستخلص %').fill('10')
    await button(page, 'احفظ الشروط').click()

    // The area is the total measured so far, not the addition. First 40,000 less 1,000 less 4,000
    // gives 35,000. Then 1,020 less 400 is 620 metres, or 62,000, and 1,550 is held back. A tenth
    // would be 6,200, but only 6,000 of the advance is left, so 54,450 is due.
    for (const { toDate, dueNow } of [
      { toDate: 400, dueNow: 35_000 },
      { toDate: 1_020, dueNow: 54_450 },
    ]) {
      await button(page, 'مستخلص بالمتر').click()
      await page.getByRole('button', { name: /^المساحة:/ }).click()
      await button(page, 'المنجز حتى اليوم، ما قِيس في الموقع حتى اليوم، ويُخصم منه ما فُوتر').click()
      // The picker has to be closed before the field behind it is filled.
      await expect(page.getByRole('dialog', { name: 'المساحة', exact: true })).toBeHidden()
      await field(page, 'المساحة بالمتر المربع').fill(String(toDate))
      await expect(figure(page, 'المستحق الآن')).toContainText(formatMoney(dueNow * SCALE))
      await expectAccessible(page)
      await button(page, 'سجّل المستخلص').click()
      // Leaving for the project's page before the invoice opens could cut off the saving.
      await page.waitForURL('**/invoice/*')
      await page.goto('/project/villa')
    }
    // More than the planned area may be billed, and the share then goes above 100 percent.
    await expect(page.getByText('من 1,000 م² · 102%')).toBeVisible()
  })

  await test.step('a row whose claim is gone counts for nothing, and is cleared away', async () => {
    const amount = 1_500 * SCALE
    // This hold names an invoice that doesn't exist.
    await seed(page, { projectHolds: [aHold({ id: 'lost', projectId: 'villa', invoiceId: 'gone', amount })] })
    await page.goto('/project/villa')
    // The two claims hold back 1,000 and 1,550. Counting the lost row would give 4,050.
    await expect(figure(page, 'محجوز الآن')).toContainText('2,550')
    const lost = page.getByText('مبلغ محجوز · 1,500 د.ل')
    await expect(lost).toBeVisible()
    await expectAccessible(page)
    await button(page, 'احذف السطر').click()
    await expect(lost).toBeHidden()
  })
})
