/** At the end of the month the contractor closes it: what each project earned, and one profit for the company. */
import { readFileSync } from 'node:fs'
import { read, utils } from '@e965/xlsx'
import { expect, test } from '@playwright/test'

import { anExpense } from '@/core/money/testing/fixtures'
import { aContract, aLabourDay, aProject, fundedWith } from '@/core/projects/testing/fixtures'
import { anInvoice } from '@/core/sales/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { expectAccessible } from './support/accessibility'
import { button, openTab, signUpAndSetUp } from './support/app'
import { printedHtml } from './support/paper'
import { seed } from './support/seed'

/**
 * Everything seeded carries this one day, today, so that it falls into the period the report opens
 * with.
 */
const date = isoDay()
/** Neither a formula in a workbook nor markup on paper. */
const NAME = '=1+1 <b>فيلا</b>'

/**
 * The 20,000 dinars are the client's money held for the house, not income. The holding and its
 * entries come from one call and are seeded together.
 */
const { holds: projectHolds, entries } = fundedWith({ projectId: 'house', date, amount: 20_000_000 })

test('a contractor closes the month and takes it to his accountant', async ({ page }) => {
  await signUpAndSetUp(page, { businessType: 'مقاولات' })
  // In dinars, the villa earns 40,000 - 10,000 = 30,000. The house brings a fee of 10 % on 5,000,
  // that is 500, but its day of labour costs the contractor 1,000, so it loses 500. With 2,000 for
  // the office, which belongs to no project, 30,000 - 500 - 2,000 = 27,500 remain.
  await seed(page, {
    projects: [
      aProject({ id: 'villa', name: NAME }),
      aProject({ id: 'house', name: 'بيت الحاج', funding: 'client' }),
    ],
    contracts: [aContract({ id: 'house', earn: 'pct', feePct: 10, labourOn: 'contractor' })],
    projectHolds,
    entries,
    invoices: [anInvoice({ projectId: 'villa', date, total: 40_000_000 })],
    expenses: [
      anExpense({ id: 'villa', projectId: 'villa', date, amount: 10_000_000 }),
      anExpense({ id: 'house', projectId: 'house', date, amount: 5_000_000 }),
      anExpense({ id: 'office', date, amount: 2_000_000 }),
    ],
    labourDays: [aLabourDay({ projectId: 'house', date, rate: 1_000_000 })],
  })
  await page.goto('/home')
  await openTab(page, 'حسابي')
  await page.getByRole('button', { name: /^تقرير إغلاق الفترة/ }).click()
  const main = page.getByRole('main').last()
  await expect(main).toContainText(/صافي الربح\D*27,500/)
  await expectAccessible(page)

  await button(page, 'تفصيل كل عهدة').click()
  await expect(page.getByText('عهدة رقم 1')).toBeVisible()
  await expectAccessible(page)

  // The wait for the download starts together with the click; started afterwards, it could miss
  // the event.
  const [download] = await Promise.all([page.waitForEvent('download'), button(page, 'Excel').click()])
  const { SheetNames, Sheets } = read(readFileSync(await download.path()))
  // Puts the rows of all sheets into one list, so the checks do not depend on which sheet a row is
  // on. With header: 1 each row is an array of cells.
  const rows = SheetNames.flatMap((name) => utils.sheet_to_json<string[]>(Sheets[name] ?? {}, { header: 1 }))
  // The profit has to be a number in the workbook, not the text "27,500" that the page shows.
  expect(rows).toContainEqual(['صافي الربح', 27_500])
  // The name comes back whole with its leading equals sign, so it was stored as text and not as a
  // formula.
  expect(rows.flat()).toContain(`${NAME} · سالم`)

  await button(page, 'طباعة / PDF').click()
  const paper = await printedHtml(page)
  expect(paper).toContain('27,500')
  // On paper the markup in the name is escaped, so it is printed as characters and makes nothing
  // bold.
  expect(paper).toContain('&lt;b&gt;فيلا')

  await button(page, 'افتح بيت الحاج').click()
  // The fee of 500 less 1,000 of labour: the project's own page must agree with the report.
  await expect(page.getByRole('main').last()).toContainText(/خسارة المشروع حتى الآن\D*500/)
})
