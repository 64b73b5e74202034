/** A client hands his contractor money to spend for him, and follows on paper what became of it. */
import { expect, type Page, test } from '@playwright/test'

import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { anExpense } from '@/core/money/testing/fixtures'
import { aProject, fundedWith } from '@/core/projects/testing/fixtures'
import { aCustomer } from '@/core/sales/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { expectAccessible } from './support/accessibility'
import { button, field, signUpAndSetUp } from './support/app'
import { expectWithinPaper, printed } from './support/paper'
import { seed, storedBooks } from './support/seed'

// The three minutes count for each test by itself, since one test runs from the sign-up through
// many sheets and pages.
test.describe.configure({ timeout: 180_000 })

/** What stands under a label, such as what is left of the fund. */
const under = (page: Page, label: string) => page.getByText(label, { exact: true }).last().locator('..')

/**
 * Goes through the screens instead of seeding, so the ids of the project and the customer are made
 * by the app and have to be read from the stored books later.
 */
async function openProjectOnClientsMoney(page: Page): Promise<void> {
  await page.goto('/projects')
  await button(page, 'مشروع جديد').first().click()
  await field(page, 'اسم المشروع').fill('فيلا الأندلس')
  await page.getByRole('button', { name: /^العميل:/ }).click()
  await page.getByRole('dialog').getByRole('textbox').fill('سالم')
  await page.getByRole('dialog').getByRole('button', { name: /سالم/ }).click()
  await page.getByRole('button', { name: /^طريقة التعاقد:/ }).click()
  await page.getByRole('dialog').getByText('عهدة من العميل', { exact: true }).click()
  // The form proposes 10 percent and the test leaves it untouched. The fee of 400 on 4,000 spent
  // rests on this default, so another default would shift the figures that follow.
  await expect(field(page, 'النسبة على المصروفات %')).toHaveValue('10')
  await button(page, 'أنشئ المشروع').click()
  await expect(page.getByText('لم تُستلم عهدة بعد', { exact: false })).toBeVisible()
}

/**
 * Needs the project's page open and ends with the sheet closed, so that the next action can start
 * at once.
 */
async function receive(page: Page, amount: string): Promise<void> {
  await button(page, 'استلمت عهدة').click()
  await field(page, 'المبلغ').fill(amount)
  await expectAccessible(page)
  // A double click must save one batch. Saved twice, 10,000 would become 20,000, and 15,600 would
  // be left after the spending instead of 5,600.
  await button(page, 'سجّل العهدة').dblclick()
  await expect(page.getByText(/سُجّلت العهدة/)).toBeVisible()
  await button(page, 'تم').click()
}

/**
 * Works on the project's page like receive, and also saves with a double click. The count of two
 * expenses in the stored books shows later that neither was saved twice.
 */
async function spend(page: Page, amount: string, on: string): Promise<void> {
  await button(page, 'صرف من العهدة').click()
  await field(page, 'المبلغ').fill(amount)
  await field(page, 'البيان').fill(on)
  await button(page, 'سجّل المصروف').dblclick()
  await expect(page.getByText(/سُجّل المصروف/)).toBeVisible()
  await button(page, 'تم').click()
}

test('the client gets a statement and the rest of his money, and the fund closes at zero', async ({
  page,
}) => {
  await signUpAndSetUp(page, { businessType: 'مقاولات' })
  await openProjectOnClientsMoney(page)

  await test.step('the contractor takes 10,000, spends 4,000 of it and earns a tenth of that', async () => {
    await receive(page, '10000')
    // Arabic digits here and Latin ones in the next expense have to add up to the same 4,000.
    await spend(page, '٣٠٠٠', 'حديد تسليح')
    await spend(page, '1000', 'نقل الرمل')
    // The fee is taken from the fund along with the expenses: 10,000 less 4,000 less 400 leaves
    // 5,600.
    await expect(under(page, 'الباقي من العهدة')).toContainText('5,600')
    await expect(under(page, 'أتعابك')).toContainText('400')
    await expectAccessible(page)
  })

  await test.step('he issues a statement, which the money pays, and prints it', async () => {
    await button(page, 'كشف العهدة').click()
    await expect(page.getByText(/حديد تسليح/).last()).toBeVisible()
    await expectAccessible(page)
    await button(page, 'أصدر الكشف رقم 1').dblclick()
    // Waits for the statement's own page, so that the print below is of the issued paper and not
    // of the draft.
    await expect(page).toHaveURL(/\/fund\/[^/]+$/)
    await expectAccessible(page)
    await button(page, 'طباعة').click()
    const pages = await printed(page)
    expectWithinPaper(pages)
    const texts = pages.flatMap(({ texts }) => texts.map(({ text }) => text.trim()))
    // Each figure has to be a whole piece of text on the paper, in any order: the two expenses,
    // the fee of 400, their sum of 4,400 and the 5,600 left.
    expect(texts).toEqual(expect.arrayContaining(['3,000', '1,000', '400', '4,400', '5,600']))
  })

  await test.step('he gives back what is left, and no more', async () => {
    await page.getByRole('button', { name: /^ملف المشروع/ }).click()
    await button(page, 'إرجاع المتبقي للعميل').click()
    await expect(field(page, 'المبلغ')).toHaveValue('5600')
    // One dinar more than the fund holds has to bring up the message and also disable the button.
    await field(page, 'المبلغ').fill('5601')
    await expect(page.getByText('أكثر ما يمكن إرجاعه 5,600.', { exact: true })).toBeVisible()
    await expect(button(page, 'سجّل الإرجاع')).toBeDisabled()
    await field(page, 'المبلغ').fill('5600')
    await button(page, 'سجّل الإرجاع').dblclick()
    await expect(under(page, 'الباقي من العهدة')).toContainText('0')
    // With nothing left to return, the action itself goes away.
    await expect(button(page, 'إرجاع المتبقي للعميل')).toBeHidden()
  })

  await test.step('project, customer and journal say the same', async () => {
    // The statement bills 4,000 spent and 400 of fee. The fund has paid it already, so billed and
    // collected are equal and nothing is due.
    await expect(under(page, 'فُوتر')).toContainText('4,400')
    await expect(under(page, 'حُصّل')).toContainText('4,400')
    await expect(under(page, 'باقي على العميل')).toContainText('0')

    const books = await storedBooks(page)
    expect(books.invoices).toHaveLength(1)
    expect(books.expenses).toHaveLength(2)
    const balances = balancesOf(journalOfLedger(books))
    const owedOrHeld = [ACCOUNT.receivable, ACCOUNT.customerCredit, ACCOUNT.customerCustody]
    // An account without entries may be missing from the balances, and counts as zero here.
    expect(owedOrHeld.map((account) => balances.get(account) ?? 0)).toEqual([0, 0, 0])
    // 10,000 came in, 4,000 was spent and 5,600 went back, which leaves 400. The books count in
    // thousandths, hence 400,000.
    expect(balances.get(ACCOUNT.cash), 'his fee is all that stays with the contractor').toBe(400_000)

    await page.goto(`/customer/${books.projects?.[0]?.customerId}`)
    await expect(page.getByText('الحساب مسدَّد')).toBeVisible()
    await expect(page.getByText(/الباقي من العهدة 0/)).toBeVisible()
  })
})

test('a fund that is overspent says so at home, and the next batch pays what the client owes', async ({
  page,
}) => {
  await signUpAndSetUp(page, { businessType: 'مقاولات' })
  const project = aProject({ id: 'villa', name: 'فيلا الأندلس', funding: 'client' })
  // A batch of 1,000 consists of holds and ledger entries, and both are seeded so that the project
  // and the journal agree.
  const { holds, entries } = fundedWith({ projectId: 'villa', amount: 1_000_000 })
  // The contract has the project's own id. With 1,500 spent and a fee of 150 against 1,000
  // received, the fund starts out 650 short.
  await seed(page, {
    customers: [aCustomer({ id: project.customerId, name: project.customerName })],
    projects: [project],
    contracts: [{ id: 'villa', earn: 'pct', feePct: 10 }],
    projectHolds: holds,
    entries,
    expenses: [anExpense({ date: isoDay(), projectId: 'villa', amount: 1_500_000, note: 'خرسانة' })],
  })
  await page.goto('/home')
  await page.getByRole('button', { name: /العهدة قليلة: فيلا الأندلس/ }).click()
  await expect(under(page, 'صرفت أكثر من العهدة بـ')).toContainText('650')

  await button(page, 'تعديل طريقة الأتعاب').click()
  await field(page, 'النسبة على المصروفات %').fill('٥')
  await expectAccessible(page)
  await button(page, 'احفظ').click()
  // The new percentage applies to money spent before the change too: 5 percent of 1,500 is 75, and
  // 1,575 less 1,000 is 575.
  await expect(under(page, 'صرفت أكثر من العهدة بـ')).toContainText('575')

  await button(page, 'اطلب عهدة جديدة').click()
  // The proposed amount covers the 575 owed and leaves a fund of 1,000 again.
  await expect(field(page, 'المبلغ المطلوب')).toHaveValue('1575')
  await expectAccessible(page)
  await button(page, 'أصدر الكشف مع الطلب').click()
  await expect(page.getByText('المطلوب: عهدة جديدة بمبلغ', { exact: false })).toContainText('1,575')
  await page.getByRole('button', { name: /^فاتورة الكشف/ }).click()
  // The first 1,000 has paid its part of the 1,575 billed, so only 575 is open on the invoice.
  await expect(page.getByRole('group', { name: 'المتبقي' })).toContainText('575')

  await page.goto('/project/villa')
  await receive(page, '1575')
  // The new batch first settles those 575, and 1,000 of the 1,575 remains.
  await expect(under(page, 'الباقي من العهدة')).toContainText('1,000')
  await expect(under(page, 'باقي على العميل')).toContainText('0')
  // The running statement is reached by the project's id, and is number 2 because the first was
  // issued above.
  await page.goto('/fund/running:villa')
  await expect(page.getByText('عهدة رقم 2', { exact: false })).toBeVisible()
  await expectAccessible(page)
})
