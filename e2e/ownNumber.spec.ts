/** The owner links the WhatsApp number of his business: the first codes run out before he has found the menu. */
import { expect, type Page, test } from '@playwright/test'

import { PAIRING_LIFE_MS } from '@/core/messaging/ownNumber/ownNumber'
import { IGNORED_PAIRING, PRETENDED_WHATSAPP } from '@/platform/whatsapp'
import { expectAccessible } from './support/accessibility'
import { button, field, signUpAndSetUp } from './support/app'

/**
 * The offset is written out, so the instant is the same whatever time zone the test machine is in.
 */
const NOON = new Date('2026-03-20T12:00:00+02:00')

/**
 * Writes into the storage of the open page, so the page must already be on the app's address. With
 * 'on' the codes run out unanswered; after 'off' a code leads to a connection.
 */
const ignoreCodes = (page: Page, ignored: 'on' | 'off') =>
  page.evaluate(([key, value]) => localStorage.setItem(key, value), [IGNORED_PAIRING, ignored] as const)

test('a number is linked by a code, sends no more than the owner wants, and is unlinked', async ({
  page,
}) => {
  test.slow()
  // The clock has to be in place before the app loads, so that the app's timers run on it and
  // fastForward can move them.
  await page.clock.install({ time: NOON })
  // Runs before the page's own scripts at each load, so the flag is also there after the reload
  // further down.
  await page.addInitScript((key) => localStorage.setItem(key, 'on'), PRETENDED_WHATSAPP)
  await signUpAndSetUp(page)
  await ignoreCodes(page, 'on')

  await test.step('the home invites him', async () => {
    const invitation = button(page, 'اربط واتساب نشاطك. أرسل فواتيرك وتذكيرات الديون من رقمك.')
    // isVisible answers at once without waiting, so the loop turns the invitations over one by one
    // until this one shows. It has no count of its own; the timeout of the test ends it.
    while (!(await invitation.isVisible())) await page.getByRole('button', { name: /^التالي، / }).click()
    await invitation.click()
    await expect(page).toHaveURL('/settings/whatsapp')
  })

  await test.step('he gets a code, and another when it has run out', async () => {
    await button(page, 'اربط رقمك').click()
    await field(page, 'رقم واتساب').fill('0910000000')
    await button(page, 'احصل على رمز الربط').click()
    await expect(page.getByText('SBRL-2468')).toBeVisible()
    await expectAccessible(page)
    // One lifetime later the second code appears without a click.
    await page.clock.fastForward(PAIRING_LIFE_MS)
    await expect(page.getByText('SBRL-3579')).toBeVisible()
    await expect(page.getByText('انتهى الرمز السابق، وهذا رمز جديد.')).toBeVisible()
  })

  await test.step('after the last one he asks for a new code, and enters it', async () => {
    // Two more lifetimes pass with no code entered, and now the page stops renewing and waits for
    // him to ask.
    await page.clock.fastForward(2 * PAIRING_LIFE_MS)
    await expect(page.getByText('انتهت صلاحية الرمز. اطلب رمزًا جديدًا.')).toBeVisible()
    await expectAccessible(page)
    // Has to change before the new code is asked for, since this is the one that must be accepted.
    await ignoreCodes(page, 'off')
    await button(page, 'رمز جديد').click()
    await expect(page.getByText('SBRL-2468')).toBeVisible()
    await page.clock.fastForward(6_000)
    await expect(page.getByText('متصل', { exact: true })).toBeVisible()
    await expectAccessible(page)
  })

  await test.step('he limits what goes out in a day', async () => {
    await button(page, 'أقصى عدد في اليوم: تلقائي (حتى 150)').click()
    await page.getByText('حتى 60 رسالة').click()
    await expect(button(page, 'أقصى عدد في اليوم: حتى 60 رسالة')).toBeVisible()
    // The reload shows that the limit was stored and not just displayed.
    await page.reload()
    await expect(button(page, 'أقصى عدد في اليوم: حتى 60 رسالة')).toBeVisible()
  })

  await test.step('he unlinks it', async () => {
    await button(page, 'افصل الرقم').click()
    // The button in the page and the one that confirms bear the same label, so the second is
    // sought inside the dialog.
    await button(page.getByRole('alertdialog'), 'افصل الرقم').click()
    await expect(button(page, 'اربط رقمك')).toBeVisible()
  })
})
