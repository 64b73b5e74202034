/*
 * Takes one owner through deleting two businesses in turn, each confirmed by typing its name. The
 * first deletion starts at its settings address and leaves him in the business that remains; the
 * second starts from the account's tab and leaves him with none. The order matters, because the
 * page he lands on after each deletion depends on what is left.
 */
import { expect, type Page, test } from '@playwright/test'

import { aCustomer, anInvoice } from '@/core/sales/testing/fixtures'
import { expectAccessible } from './support/accessibility'
import { button, openTab, signUpAndSetUp } from './support/app'
import { seed } from './support/seed'

/** From the home, by the way that the account's tab shows. */
async function openDeletion(page: Page) {
  await openTab(page, 'حسابي')
  await page.getByRole('button', { name: /^الاستعادة والحذف/ }).click()
  await page.getByRole('button', { name: /^حذف النشاط/ }).click()
}

async function deleteByName(page: Page, name: string) {
  const deletion = button(page, 'احذفه نهائيًا')
  // A wrong name goes in first, to show that it leaves the button disabled. Each fill replaces the
  // whole text, so the right name is not appended to it.
  await page.getByRole('textbox', { name: /للتأكيد$/ }).fill('غيره')
  await expect(deletion).toBeDisabled()
  await page.getByRole('textbox', { name: /للتأكيد$/ }).fill(name)
  await deletion.click()
  await expect(page.getByText('حُذف الدفتر وكل ما معه نهائيًا.')).toBeVisible()
  await button(page, 'حسنًا').click()
}

test('an owner deletes a further business by its name, and then his first one', async ({ page }) => {
  await signUpAndSetUp(page)
  await seed(page, { customers: [aCustomer()], invoices: [anInvoice()] })
  await page.goto('/start-business')
  await page.getByRole('textbox').fill('مقهى الواحة')
  await button(page, 'أنشئ النشاط').click()
  await page.waitForURL(/\/(setup|home)/)
  await page.goto('/settings/delete-business')
  await expect(page.getByText(/^• الدفتر/)).toBeVisible()
  await deleteByName(page, 'مقهى الواحة')

  await expect(page).toHaveURL('/home')
  await expect(page.getByText('محل النور').first()).toBeVisible()
  await openDeletion(page)
  // One document and one customer are what was seeded before the second business existed, so
  // deleting that one must have left them alone.
  await expect(page.getByText(/^• الدفتر كاملًا: مستند واحد، زبون واحد/)).toBeVisible()
  await expectAccessible(page)
  await deleteByName(page, 'محل النور')

  // With nothing left, he starts anew.
  await expect(page).toHaveURL('/setup')
})
