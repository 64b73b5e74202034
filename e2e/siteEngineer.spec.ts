/** The engineer on his site, often without a line, and the office that pays whom he has marked. */
import { expect, type Page, test } from '@playwright/test'

import { aLabourDay, aProject } from '@/core/projects/testing/fixtures'
import { anInvoice } from '@/core/sales/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { expectAccessible } from './support/accessibility'
import { button, field, openTab, setLine, signUpAndSetUp } from './support/app'
import { seed, storedBooks } from './support/seed'
import { openTeam, readPass, row, signInAsOwner, signInAsStaff, signOut } from './support/team'

/**
 * The name does double duty: the owner types it into the staff form, and it must come back later
 * as proof on /account and as `createdByName` of the day he marks.
 */
const ENGINEER = { name: 'خالد', phone: '0912345678' }

/**
 * Amounts are kept in thousandths, so this contract value reads 250,000 on screen, the form in
 * which it is searched for below.
 */
const villa = aProject({ id: 'villa', name: 'فيلا الأندلس', site: 'طرابلس', contractValue: 250_000_000 })
/**
 * He is never given this project, so its name must not reach any page he opens.
 */
const school = aProject({ id: 'school', name: 'مدرسة الفجر', contractValue: 730_000_000 })
/**
 * Whatever would betray the office or the other site, as it would be drawn: the two contract
 * values, the claim's total (40_000_000 reads 40,000), the customer and the other project. The
 * parts are joined unescaped, so a new one must hold no regular expression signs, and an empty one
 * would match every page.
 */
const OF_THE_OFFICE = new RegExp([villa.customerName, school.name, '250,000', '730,000', '40,000'].join('|'))

const REFUSED = 'هذه الشاشة ليست ضمن صلاحياتك'

/** Wherever a link may lead him, with what he reads there. */
const PAGES = [
  ['/home', villa.name],
  ['/sites', villa.name],
  ['/site-diary/villa', villa.name],
  ['/site-diary/school', 'هذا المشروع ليس من مشاريعك'],
  ['/customers', 'هذه الصفحة لمكتب الشركة'],
  ['/account', ENGINEER.name],
  ['/labour?project=villa', REFUSED],
  ['/equipment', REFUSED],
  ['/projects', REFUSED],
  ['/project/villa', REFUSED],
  ['/project/new/_?edit=villa', REFUSED],
  ['/staff-custody', REFUSED],
  ['/invoice/claim', 'المستند'],
  ['/documents', 'المستندات'],
] as const

/**
 * A wage is in thousandths too: 60_000 is 60 a day, and that is the amount expected on the expense
 * once the day is paid.
 */
const worker = (id: string, name: string, dailyWage: number) => ({ id, name, dailyWage, active: true })

/**
 * Matches the start of the label alone, so a box may say more after the name. The name enters the
 * expression unescaped.
 */
const tick = (page: Page, name: string) => page.getByRole('checkbox', { name: new RegExp(`^${name}`) })

/** Ends signed in as him, on his home. */
async function bringInEngineer(page: Page): Promise<void> {
  // The page must already be signed in as the owner, for the staff form and the choice of projects
  // are filled in on his side.
  await page.goto('/home')
  await openTeam(page)
  await button(page, 'أضف موظفًا').click()
  await field(page, 'الاسم').fill(ENGINEER.name)
  await field(page, 'رقم الهاتف').fill(ENGINEER.phone)
  // The button's name carries the role now chosen, so this line rests on a new member of staff
  // starting as 'بائع'.
  await button(page, 'الدور: بائع').click()
  await row(page, 'مهندس موقع،').click()
  await button(page, 'أضف الموظف').click()
  // Read before anything else is opened, since the sign-in at the end needs it.
  const password = await readPass(page)

  await row(page, ENGINEER.name).click()
  await row(page, 'المشاريع').click()
  // One project is ticked and the school is left out, which is what makes /site-diary/school
  // answer that it is not his.
  await tick(page, villa.name).click()
  await button(page, 'احفظ').click()
  // Signing out waits for the dialog to go, so that the choice of projects is not cut short.
  await expect(page.getByRole('dialog')).toBeHidden()
  await signOut(page)
  await signInAsStaff(page, ENGINEER.phone, password)
  await expect(page).toHaveURL('/home')
}

test('an engineer writes up his site without a line and sees no other, and the office pays the wages', async ({
  page,
}) => {
  // One test goes through several sign-ins, fourteen addresses and a lost line, hence the long
  // limit.
  test.setTimeout(240_000)
  const today = isoDay()
  await signUpAndSetUp(page, { businessType: 'مقاولات' })
  // Omar already has a day at the school today. The engineer cannot see that, and the clash it
  // causes when his own marks are sent is what the later steps turn on.
  await seed(page, {
    projects: [villa, school],
    invoices: [
      anInvoice({ id: 'claim', projectId: 'villa', customerName: villa.customerName, total: 40_000_000 }),
    ],
    workers: [worker('ali', 'علي', 60_000), worker('omar', 'عمر', 55_000)],
    labourDays: [aLabourDay({ workerId: 'omar', workerName: 'عمر', projectId: 'school', date: today })],
  })
  await bringInEngineer(page)

  await test.step('his pages hold his site, and nothing of the office or of another site', async () => {
    await expect(page.getByRole('heading', { name: villa.name })).toBeVisible()
    await expectAccessible(page)
    await openTab(page, 'الحركات')
    await expect(page.getByText('هذه الصفحة لمكتب الشركة')).toBeVisible()
    // What must be there is awaited first, and only then is the page searched for what must not
    // be. The path is passed as the message, so a failure names the page.
    for (const [path, proof] of PAGES) {
      await page.goto(path)
      // A page that has yet to draw itself holds nothing either.
      await expect(page.getByText(proof).first(), path).toBeVisible()
      // Data that arrives after the first drawing could still bring a forbidden figure, so the
      // network has to fall quiet before the search.
      await page.waitForLoadState('networkidle')
      await expect(page.locator('body'), path).not.toContainText(OF_THE_OFFICE)
    }
  })

  await test.step('without a line he marks who came, and writes his diary', async () => {
    await page.goto('/home')
    // Home has to be drawn while there is still a line. From the cut until the line returns, he
    // moves by the app's own buttons and never by `goto`.
    await expect(button(page, 'اليومية')).toBeVisible()
    await setLine(page, { state: 'unreachable' })
    await button(page, 'اليومية').click()
    await tick(page, 'علي').click()
    // Without a line Omar can be ticked like any other, and both are counted as present. The
    // refusal comes only once the marks are sent.
    await tick(page, 'عمر').click()
    await expect(page.getByText('حضر عاملين')).toBeVisible()
    await expect(page.getByText('تُدفع الأجور من المكتب')).toBeVisible()
    await expectAccessible(page)
    await button(page, 'تم').click()

    await button(page, 'يومية الموقع').click()
    // The button's name goes on after this word, so its start is matched and the first such button
    // is taken.
    await page.getByRole('button', { name: /^اكتب/ }).first().click()
    await field(page, 'الأعمال المنجزة اليوم').fill('صب سقف الدور الأول')
    await button(page, 'احفظ اليومية').click()
    await expect(page.getByRole('dialog')).toBeHidden()
    await expect(page.getByText('صب سقف الدور الأول')).toBeVisible()
    await button(page, 'رجوع').click()
  })

  await test.step('the line returns, and he is refused the man who was on another site that day', async () => {
    await setLine(page, { state: 'reachable' })
    // The row itself says that sending failed, and the dialog behind it must name the man who was
    // refused.
    await row(page, 'المزامنة: تعذّر الإرسال').click()
    await expect(page.getByRole('dialog', { name: 'المزامنة' })).toContainText('عمر')
    // A fresh load shows what is left after the refusal: Ali's mark stands, Omar's is gone, and
    // the count falls from two to one.
    await page.goto('/home')
    await button(page, 'اليومية').click()
    await expect(page.getByText('حضر عامل واحد')).toBeVisible()
    await expect(tick(page, 'عمر')).not.toBeChecked()
  })

  await test.step('the office sees both, and pays whom he has marked', async () => {
    await signOut(page)
    await signInAsOwner(page)
    await openTab(page, 'حسابي')
    await row(page, 'اليومية').click()
    // The office has more than one project, so the villa is chosen before the marks are read.
    await row(page, 'المشروع:').click()
    await row(page, villa.name).click()
    await expect(tick(page, 'علي')).toBeChecked()
    // Omar is still listed under the villa, with the site where he is booked today.
    await expect(page.getByText(`اليوم في ${school.name}`)).toBeVisible()
    await expectAccessible(page)
    await button(page, 'ادفع').click()
    // Exact, so that a longer text holding this word does not pass for the paid mark.
    await expect(page.getByText('مدفوع', { exact: true })).toBeVisible()

    const { expenses = [], labourDays = [], siteDiary } = await storedBooks(page)
    // An array given to `toMatchObject` must match in length as well, so this also proves that
    // there is one expense, for Ali's 60, and none for Omar.
    expect(expenses).toMatchObject([{ amount: 60_000, projectId: 'villa', categoryId: 'x-wage' }])
    // The paid day points to its expense, and it still bears the engineer's name although the
    // owner paid it. Omar's one day stays at the school, without a second at the villa.
    expect(labourDays).toMatchObject([
      { workerId: 'ali', projectId: 'villa', expenseId: expenses[0]?.id, createdByName: ENGINEER.name },
      { workerId: 'omar', projectId: 'school' },
    ])
    expect(siteDiary).toMatchObject([{ projectId: 'villa', workDone: 'صب سقف الدور الأول' }])
  })
})
