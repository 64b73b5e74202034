/*
 * Checks what a visitor meets before he has any books: the welcome page in both colour schemes,
 * its width, the way in from other addresses and the page for a wrong one. Two tests go deeper
 * into the browser: one records each address written to the history while a script is held back,
 * the other counts what the content policy blocks. Every test starts with a watch on console
 * errors, which the last one has to lift.
 */
import { expect, test } from '@playwright/test'

import { expectAccessible } from './support/accessibility'
import { button, failOnConsoleErrors, signUpAndSetUp } from './support/app'

/**
 * Computed styles are reported in this `rgb()` form, so the colours are written the same way for a
 * direct comparison.
 */
const PAPER = { light: 'rgb(242, 244, 252)', dark: 'rgb(7, 11, 24)' }

test.beforeEach(({ page }) => failOnConsoleErrors(page))

for (const colorScheme of ['light', 'dark'] as const) {
  test(`opens in Arabic, right to left, on ${colorScheme} paper`, async ({ page }) => {
    await page.emulateMedia({ colorScheme })
    await page.goto('/')

    await expect(page).toHaveURL('/welcome')
    await expect(page.getByRole('heading', { name: 'سابرل' })).toBeVisible()
    await expect(page.locator('html')).toHaveAttribute('lang', 'ar')
    await expect(page.getByRole('main')).toHaveCSS('direction', 'rtl')
    await expect(page.getByRole('main')).toHaveCSS('background-color', PAPER[colorScheme])
    await expectAccessible(page)
  })
}

test('stands as a phone-wide column in the middle of a wide window', async ({ page }) => {
  await page.setViewportSize({ width: 1280, height: 800 })
  await page.goto('/welcome')
  // A column of 430 in a window of 1280 leaves 850, and half of that on each side puts its left
  // edge at 425.
  expect(await page.getByRole('main').boundingBox()).toMatchObject({ x: 425, width: 430 })
})

test('leads a signed-out visitor from a link into the books to the way in', async ({ page }) => {
  await page.goto('/invoices')
  await expect(page).toHaveURL('/welcome')
})

test('keeps the address of a tab while the script of the tabs is on its way', async ({ page }) => {
  await signUpAndSetUp(page)
  // An init script runs in each new document before the page's own scripts, so the wrapper below
  // is in place for the app's very first write.
  await page.addInitScript(() => {
    // Bound to `history`, because the browser refuses the method when it is called without its
    // object.
    const write = history.replaceState.bind(history)
    const written: string[] = []
    // Put on `window` so that a later `evaluate` can read it from outside.
    Object.assign(window, { written })
    history.replaceState = (state, title, address) => {
      written.push(String(address))
      write(state, title, address)
    }
  })
  // A promise runs its executor at once, so `arrive` is the real release before the route can need
  // it. Until it is called, the layout script hangs.
  let arrive = () => {}
  const arrived = new Promise<void>((resolve) => {
    arrive = resolve
  })
  await page.route('**/_layout-*.js', (route) => arrived.then(() => route.continue()))

  await page.goto('/customers')
  const written = () => page.evaluate(() => (window as unknown as { written: string[] }).written)
  // More than one write must have happened while the script is still held, or the test would prove
  // nothing about the wait.
  await expect.poll(async () => (await written()).length).toBeGreaterThan(1)
  arrive()
  await expect(page.getByRole('tab', { name: 'الزبائن' })).toHaveAttribute('aria-selected', 'true')
  // The number of writes does not matter. As a set they must come down to the one address that was
  // asked for.
  expect(new Set(await written())).toEqual(new Set(['/customers']))
})

test('says that a page does not exist, and shows the way back', async ({ page }) => {
  await page.goto('/no/such/page')
  await expect(page.getByRole('heading', { name: 'هذه الصفحة غير موجودة' })).toBeVisible()
  await expectAccessible(page)
  await button(page, 'الرئيسية').click()
  await expect(page).toHaveURL('/welcome')
})

test('runs no foreign script, and sends nothing away', async ({ page }) => {
  await page.goto('/')
  await expect(page.getByRole('heading', { name: 'سابرل' })).toBeVisible()
  // The browser reports each blocked load as a console error, and the watch set before the test
  // would fail on it.
  page.removeAllListeners('console')

  const refused = page.evaluate(
    () =>
      new Promise((resolve) => {
        const directives: string[] = []
        document.addEventListener('securitypolicyviolation', ({ effectiveDirective }) => {
          // `push` returns the new length, so the fourth violation ends the wait. They come in no
          // fixed order, hence the sorting. With fewer than four the promise stays open and the
          // test runs out of time.
          if (directives.push(effectiveDirective) === 4) resolve(directives.sort())
        })
        // A script, a frame, an image and a request, each breaking a different directive, so the
        // four names below are each expected once.
        document.head.append(
          Object.assign(document.createElement('script'), { src: 'https://example.com/a.js' }),
        )
        document.body.append(Object.assign(document.createElement('iframe'), { src: 'https://example.com' }))
        document.body.append(
          Object.assign(document.createElement('img'), { src: 'https://example.com/a.png' }),
        )
        // The blocked request rejects, and an unhandled rejection would be an error of its own.
        fetch('https://example.com', { method: 'POST', body: 'the books' }).catch(() => undefined)
      }),
  )
  expect(await refused).toEqual(['connect-src', 'frame-src', 'img-src', 'script-src-elem'])
})
