/*
 * Drives a contractor's projects through the browser: what they are worth and earn, their cost
 * budget, and their planned payments. Each test signs up a business of its own, puts records
 * straight into its books with seed, which adds to what is stored already, and reads the figures
 * that the pages draw from them. What the forms save is checked the other way, by reading the
 * books back with storedBooks. Amounts in the books are thousandths of a dinar while the pages and
 * fields show dinars, so 100_000_000 in the books is 100,000 on the page.
 */
import { expect, test } from '@playwright/test'

import { anExpense } from '@/core/money/testing/fixtures'
import { aProject, aTranche } from '@/core/projects/testing/fixtures'
import { aCustomer, anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { expectAccessible } from './support/accessibility'
import { button, field, signUpAndSetUp } from './support/app'
import { seed, storedBooks } from './support/seed'

test("a contractor's project tells what it is worth, what it cost and what it earned", async ({ page }) => {
  await signUpAndSetUp(page, { businessType: 'مقاولات' })
  await page.goto('/projects')
  await button(page, 'مشروع جديد').first().click()
  await field(page, 'اسم المشروع').fill('فيلا الأندلس')
  await page.getByRole('button', { name: /^العميل:/ }).click()
  // No customer was seeded, so the name typed here is what the new project's customer is made
  // from.
  await page.getByRole('dialog').getByRole('textbox').fill('سالم')
  await page.getByRole('dialog').getByRole('button', { name: /سالم/ }).click()
  await page.getByRole('button', { name: /^طريقة التعاقد:/ }).click()
  await page.getByRole('dialog').getByText('سعر مقطوع', { exact: true }).click()
  await expect(page.getByRole('dialog')).toBeHidden()
  await field(page, 'قيمة العقد').fill('100000')
  await expectAccessible(page)
  await button(page, 'أنشئ المشروع').click()
  await expect(page).toHaveURL(/\/project\/[^/]+$/)
  await expect(page.getByText('باقي للفوترة 100,000')).toBeVisible()

  // The records seeded next need the ids that the app gave the project and its customer. Were no
  // project stored, the default leaves project undefined and the match below fails.
  const { projects: [project] = [] } = await storedBooks(page)
  expect(project).toMatchObject({ customerName: 'سالم', contractValue: 100_000_000, funding: 'fixed' })
  const [projectId, customerId, date] = [project?.id, project?.customerId, isoDay()]
  // 40,000 is billed, 25,000 of it collected, and 10,000 spent. With a contract of 100,000 this
  // leaves 60,000 to bill and a profit of 40,000 - 10,000 = 30,000: the bill counts in full, where
  // counting only what was paid would give 15,000.
  await seed(page, {
    invoices: [
      anInvoice({
        id: 'claim',
        number: '1',
        date,
        customerId,
        customerName: 'سالم',
        projectId,
        total: 40_000_000,
      }),
    ],
    payments: [aPayment({ invoiceId: 'claim', date, amount: 25_000_000 })],
    expenses: [anExpense({ date, projectId, amount: 10_000_000, note: 'أسمنت' })],
  })
  await page.goto('/home')
  await page.getByRole('button', { name: /فيلا الأندلس/ }).click()
  await expect(page.getByText('باقي للفوترة 60,000')).toBeVisible()
  await expect(page.getByText('ربح المشروع حتى الآن')).toBeVisible()
  await expect(page.getByText('30,000').first()).toBeVisible()
  await expect(page.getByText('أسمنت')).toBeVisible()
  await expectAccessible(page)

  await button(page, 'المزيد').click()
  await button(page.getByRole('dialog'), 'تعديل').click()
  await field(page, 'قيمة العقد').fill('50000')
  await button(page, 'حفظ').click()
  // What is left to bill follows the edited contract value: 50,000 - 40,000.
  await expect(page.getByText('باقي للفوترة 10,000')).toBeVisible()
})

test("a project's budget shows what is near and over it, and an expense says so before it is saved", async ({
  page,
}) => {
  await signUpAndSetUp(page, { businessType: 'مقاولات' })
  const cost = { date: isoDay(), projectId: 'villa' }
  // The cement counts as materials through stockPurchase, the wages as labour through their
  // category. Against the budget typed below, 850 of 1,000 is 85%, 900 of 600 is 150% and 300
  // over, and the other expenses still have their whole 200.
  await seed(page, {
    projects: [aProject({ id: 'villa', name: 'فيلا الأندلس' })],
    categories: [{ id: 'x-wage', name: 'أجور يومية', kind: 'expense' }],
    expenses: [
      anExpense({ ...cost, id: 'cement', amount: 850_000, stockPurchase: true }),
      anExpense({ ...cost, id: 'wages', amount: 900_000, categoryId: 'x-wage' }),
    ],
  })
  await page.goto('/project/villa')
  await button(page, 'اكتب الميزانية').click()
  await field(page, 'مواد').fill('1000')
  await field(page, 'عمالة').fill('600')
  // Arabic-Indic digits have to be read like the others: this is 200.
  await field(page, 'مصاريف أخرى').fill('٢٠٠')
  await expectAccessible(page)
  await button(page, 'احفظ').click()
  await expect(page.getByText('تجاوز بند العمالة بـ 300')).toBeVisible()
  await expect(page.getByText('85%')).toBeVisible()
  await expect(page.getByText('150%')).toBeVisible()
  await expect(page.getByText('باقي 200')).toBeVisible()
  await expectAccessible(page)

  await page.goto('/expenses?new=1&project=villa')
  // No category is chosen, so the 250 falls under other expenses, where 200 was left: 50 too much.
  // The notice informs and does not block, since the expense is saved right after it.
  await field(page, 'المبلغ (د.ل)').fill('250')
  await expect(page.getByText('هذا يتجاوز ميزانية المصاريف الأخرى بـ 50.')).toBeVisible()
  await button(page, 'تسجيل المصروف').click()
  await expect(page.getByText('سُجّل المصروف')).toBeVisible()

  await page.goto('/expenses?edit=wages')
  // The saved 900 of this expense is already in the overrun of 300, so 950 adds only 50 and makes
  // it 350. Counting the expense twice would give 1,250.
  await field(page, 'المبلغ (د.ل)').fill('950')
  await expect(
    page.getByText('ميزانية العمالة متجاوزة أصلًا بـ 300، وهذا يزيدها إلى 350.'),
    'only what the change adds counts',
  ).toBeVisible()
  // Back at the saved amount the edit adds nothing, so the notice goes although labour is still
  // over its budget.
  await field(page, 'المبلغ (د.ل)').fill('900')
  await expect(page.getByText(/^ميزانية العمالة/)).toBeHidden()

  await page.goto('/project/villa')
  await expect(page.getByText('متجاوز بـ 50')).toBeVisible()
  await button(page, 'تعديل الميزانية').click()
  // An empty field means no budget rather than a budget of zero: with all three emptied, the
  // project is back to having none.
  for (const kind of ['مواد', 'عمالة', 'مصاريف أخرى']) await field(page, kind).fill('')
  await button(page, 'احفظ').click()
  await expect(page.getByText('لا ميزانية بعد')).toBeVisible()
})

test('a contractor plans the payments of a project, bills one and sees it collected', async ({ page }) => {
  await signUpAndSetUp(page, { businessType: 'مقاولات' })
  const project = aProject({ id: 'villa', name: 'فيلا الأندلس', contractValue: 100_000_000 })
  const late = { id: 'late', projectId: 'villa', label: 'بعد الأساسات', dueOn: '2024-05-01' }
  // The due date lies far in the past, so the home page lists the payment as late.
  await seed(page, {
    customers: [aCustomer({ id: project.customerId, name: project.customerName })],
    projects: [project],
    tranches: [aTranche({ ...late, amount: 30_000_000 })],
  })
  await page.goto('/home')
  await expect(page.getByText('دفعات متأخرة')).toBeVisible()
  await page.getByRole('button', { name: /بعد الأساسات/ }).click()

  await button(page, 'إضافة دفعة').click()
  await field(page, 'اسم الدفعة').fill('عند التسليم')
  // 2.5% of the contract of 100,000 is 2,500, which with the 30,000 already planned makes 32,500.
  await field(page, 'النسبة من العقد').fill('٢٫٥')
  await expectAccessible(page)
  await button(page, 'احفظ الدفعة').click()
  await expect(page.getByText('عند التسليم · 2.5%')).toBeVisible()
  await expect(page.getByText(/32,500.* مخطط من 100,000/)).toBeVisible()

  await button(page, 'تعديل').last().click()
  // The comma is taken as a decimal mark: 3.5 is expected, not 35.
  await field(page, 'النسبة من العقد').fill('3,5')
  await button(page, 'احفظ الدفعة').click()
  await expect(page.getByText('عند التسليم · 3.5%')).toBeVisible()
  await expectAccessible(page)
  // The payment added above is the last one drawn. Once it is gone, the late one is the only one
  // left to bill, and the button clicked next is found without ambiguity.
  await button(page, 'احذف الدفعة').last().click()
  await expect(page.getByText('عند التسليم · 3.5%')).toBeHidden()

  // A double click must bill once. Matching against an array also compares its length, so a second
  // invoice would fail the check below.
  await button(page, 'فوتر').dblclick()
  await expect(page).toHaveURL(/\/invoice\/[^/]+$/)
  const { invoices = [] } = await storedBooks(page)
  expect(invoices).toMatchObject([{ total: 30_000_000, projectId: 'villa', paymentType: 'credit' }])

  const payment = aPayment({ invoiceId: invoices[0]?.id, date: isoDay(), amount: 30_000_000 })
  // The invoice is in the books already and only its payment is added. Paid in full, the planned
  // payment reads as collected and can no longer be billed.
  await seed(page, { payments: [payment] })
  await page.goto('/project/villa')
  await expect(page.getByText('مقبوضة')).toBeVisible()
  await expect(button(page, 'فوتر')).toBeHidden()
})
