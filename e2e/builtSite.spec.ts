/** The site as it is deployed, with the worker that keeps the app's files. Each test has a server of its own. */
import { cpSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import type { Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, type Page, type Route, test } from '@playwright/test'

import { aCustomer } from '@/core/sales/testing/fixtures'
import { serveSite } from '../scripts/serveSite'
import { button, create, field, openTab, signUpAndSetUp } from './support/app'
import { addLine, saveSale, writeSale } from './support/sales'
import { seed } from './support/seed'

/**
 * The build must exist before these tests run. E2E_BUILD points them at another folder than dist.
 */
const BUILD = process.env.E2E_BUILD ?? 'dist'
/**
 * Used both as a path inside the build folder and, with a slash before it, as the address of the
 * scripts.
 */
const SCRIPTS = '_expo/static/js/web'

/**
 * Shared by the fixture, cutLine and the tests, and set anew for each test. The server gets a
 * function that reads this variable, so a test can put another build in its place while the server
 * runs.
 */
let served: string
let server: Server

test.use({
  serviceWorkers: 'allow',
  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads in it which fixtures this one needs
  baseURL: async ({}, use) => {
    served = BUILD
    server = await serveSite(() => served)
    // The test runs inside this call. What comes after it is the cleanup.
    await use(`http://localhost:${(server.address() as AddressInfo).port}`)
    // A test may have cut the line already. A second call does no harm, since close() without a
    // callback does not throw on a stopped server.
    cutLine()
  },
})

/** Stronger than the browser's own switch, which a worker need not heed. */
function cutLine(): void {
  // close() alone only refuses new connections; those kept alive could still answer, so they are
  // ended too.
  server.close()
  server.closeAllConnections()
}

/**
 * The controller is null until a worker has taken charge of the page. Cutting the line earlier
 * would leave a reload with nothing to answer it.
 */
const hasWorker = (page: Page) => page.waitForFunction(() => navigator.serviceWorker.controller)

/** The same app as another version, without one of the first one's screens. */
function nextVersion(): { folder: string; dropped: string } {
  const folder = mkdtempSync(join(tmpdir(), 'site-'))
  // The compressed .br copies are left out, because the files edited below would otherwise sit
  // beside copies with the old text.
  cpSync(BUILD, folder, { recursive: true, filter: (path) => !path.endsWith('.br') })
  // The name is found by its beginning, as the rest of it may vary. If nothing matches, the empty
  // name makes rmSync meet the folder itself, which throws without the recursive option, so the
  // test stops here.
  const dropped = readdirSync(join(folder, SCRIPTS)).find((name) => name.startsWith('cheques-')) ?? ''
  rmSync(join(folder, SCRIPTS, dropped))
  for (const file of ['index.html', 'siteWorker.js']) {
    // Each replacement touches the first match only, and a file without a match stays as it is.
    // They mark the page as version 2, take the dropped script out of the list of files, and put
    // "the next" in place of the 16-digit hexadecimal name, which the test later looks for among
    // the caches.
    const text = readFileSync(join(folder, file), 'utf8')
      .replace('<html ', '<html data-version="2" ')
      .replace(`"/${SCRIPTS}/${dropped}",`, '')
      .replace(/"[0-9a-f]{16}"/, '"the next"')
    writeFileSync(join(folder, file), text)
  }
  return { folder, dropped: `/${SCRIPTS}/${dropped}` }
}

test('opens, sells and opens again without a line', async ({ page }) => {
  await signUpAndSetUp(page)
  await page.getByRole('button', { name: /^المزامنة: محفوظ/ }).click()
  const sheet = page.getByRole('dialog', { name: 'المزامنة' })
  await expect(sheet).toContainText('كل ما سجّلته محفوظ على هذا الجهاز وحده')
  await expect(sheet).not.toContainText('الخادم')
  await hasWorker(page)
  cutLine()

  // The server is gone, so the page and its scripts can only come from the device.
  await page.reload()
  await expect(page.getByRole('tab', { name: 'الرئيسية' })).toBeVisible()
  const id = await writeSale(page, { customer: 'مريم', lines: [{ name: 'أرز', price: 11 }], paid: 0 })

  await page.goto(`/invoice/${id}`)
  await expect(page.getByRole('group', { name: 'الإجمالي' })).toContainText('11')
  // This screen was not opened while there was a line, so its script must have been kept ahead of
  // need.
  await page.goto('/cheques')
  await expect(page.getByRole('heading', { name: 'الصكوك' })).toBeVisible()
})

test('a new version waits until the app is started again, and stands beside a tab of the old one', async ({
  page,
  context,
}) => {
  await signUpAndSetUp(page)
  await hasWorker(page)
  // The unsaved sale gives the old tab something to lose if the new version were to take it over.
  await create(page, 'فاتورة جديدة')
  await addLine(page, { name: 'سكر', price: 20 })

  const next = nextVersion()
  // Switched before the next tab opens, so that its visit is what lets the browser discover the
  // changed worker.
  served = next.folder
  const shortVisit = await context.newPage()
  await shortVisit.goto('/home')
  // Runs inside the page. No worker may be installing or waiting, yet before the update is noticed
  // that is true as well; the cache named by nextVersion tells the two moments apart.
  const isFetched = async () => {
    const { installing, waiting } = await navigator.serviceWorker.ready
    return !installing && !waiting && (await caches.has('the next'))
  }
  await expect.poll(() => page.evaluate(isFetched), { timeout: 30_000 }).toBe(true)

  await shortVisit.close()

  const other = await context.newPage()
  const isNew = (tab: Page) => expect(tab.locator('html')).toHaveAttribute('data-version', '2')
  await other.goto('/home')
  await isNew(other)
  await expect(other.getByRole('tab', { name: 'الرئيسية' })).toBeVisible()

  await test.step('the old tab goes on with its sale, and finds the files of its own version', async () => {
    await expect(page.locator('html')).not.toHaveAttribute('data-version')
    // The new build no longer has this file, so the server cannot supply it. Checking the type
    // matters because an HTML page sent in its place would also count as an answer.
    const type = await page.evaluate(
      async (file) => (await fetch(file)).headers.get('Content-Type'),
      next.dropped,
    )
    expect(type).toContain('javascript')
    await expect(field(page, 'السعر، سكر').last()).toHaveValue('20')
    await saveSale(page)
  })

  // The sale saved in the old tab shows in the new one, so both versions work on the same books.
  await expect(button(other, 'زبون نقدي، فاتورة رقم 1')).toBeVisible()
  await page.reload()
  await isNew(page)
  await expect(page.getByRole('group', { name: 'الإجمالي' })).toContainText('20')
  // The server is stopped before its folder is deleted, so it is not left serving files that are
  // gone.
  cutLine()
  rmSync(next.folder, { recursive: true })
})

test('a screen on its way says so, and one that did not arrive leads back to the first page without a line', async ({
  page,
  browser,
}) => {
  await signUpAndSetUp(page)
  // Copies the signed-in state, IndexedDB included, and keeps the origin because storage belongs
  // to it. Workers are blocked so that the script's request reaches the route below and is not
  // answered from kept files.
  const device = await browser.newContext({
    storageState: await page.context().storageState({ indexedDB: true }),
    baseURL: new URL(page.url()).origin,
    serviceWorkers: 'block',
  })
  const early = await device.newPage()
  // Resolves with the request itself, neither continued nor refused. The screen therefore stays in
  // its loading state until the test decides.
  const asked = new Promise<Route>((resolve) => void early.route('**/documents-*.js', resolve))
  await early.goto('/home')
  await openTab(early, 'الحركات')
  await expect(button(early, 'المستندات')).toBeVisible()
  await button(early, 'المستندات').click()
  await expect(early.getByRole('progressbar', { name: 'جارٍ التحميل' })).toBeVisible()
  // The line goes first and the request is refused after it, so another attempt at the script
  // would fail too.
  cutLine()
  await (await asked).abort()

  await expect(early.getByRole('heading', { name: 'لم تصل هذه الصفحة إلى جهازك' })).toBeVisible()
  // With no server and no worker, the first page has to come from what the device already holds.
  await button(early, 'أعد فتح التطبيق').click()
  await expect(early.getByRole('tab', { name: 'الرئيسية' })).toBeVisible()
  await device.close()
})

test.describe('a device that remembers its user', () => {
  test('and has lost the books says so, and lets him begin again', async ({ page }) => {
    await signUpAndSetUp(page)
    // An image on the same origin reaches the same storage without running the app, whose open
    // connections would hold up the deletion. Only the databases go; whatever else remembers the
    // user stays.
    await page.goto('/mark.svg')
    await page.evaluate(async () => {
      for (const { name = '' } of await indexedDB.databases()) indexedDB.deleteDatabase(name)
    })

    await page.goto('/home')
    await expect(page.getByRole('heading', { name: 'لم نجد دفاترك على هذا الجهاز' })).toBeVisible()
    await button(page, 'ابدأ من جديد').click()
    await expect(page).toHaveURL('/signin')
  })

  test('and cannot read the books says so, and opens them when it can', async ({ page, context }) => {
    await signUpAndSetUp(page)
    const broken = await context.newPage()
    // Runs before the app's own scripts at each load of this tab, so even the first opening of the
    // database fails.
    await broken.addInitScript(() => {
      const open = IDBFactory.prototype.open
      IDBFactory.prototype.open = function (...request) {
        // The flag lives in sessionStorage, which survives a reload of the tab, so the repair
        // lasts whether or not trying again loads the page anew.
        if (sessionStorage.getItem('isMended')) return open.apply(this, request)
        throw new DOMException('The storage is damaged.', 'UnknownError')
      }
    })
    await broken.goto('/home')
    await expect(broken.getByRole('heading', { name: 'تعذّر فتح دفاترك' })).toBeVisible()
    await broken.evaluate(() => sessionStorage.setItem('isMended', '1'))
    await button(broken, 'حاول مجددًا').click()
    await expect(broken.getByRole('tab', { name: 'الرئيسية' })).toBeVisible()
  })

  test('and can read only the first part of them says so too', async ({ page, context }) => {
    await signUpAndSetUp(page)
    // Written twice, they are worth tidying, and then lie apart from what a start reads first.
    const customers = Array.from({ length: 600 }, (_, id) => aCustomer({ id: `${id}` }))
    for (const _ of ['once', 'again']) await seed(page, { customers })
    await page.goto('/home')
    await expect(page.getByRole('tab', { name: 'الرئيسية' })).toBeVisible()

    const broken = await context.newPage()
    await broken.addInitScript(() => {
      const { getAll } = IDBObjectStore.prototype
      let readings = 0
      IDBObjectStore.prototype.getAll = function (...query) {
        // Only readings of the lines store are counted: the first succeeds and the second throws.
        // The count starts from zero at each page load, so each start fails at the same point.
        if (this.name === 'lines' && ++readings > 1)
          throw new DOMException('The storage is damaged.', 'UnknownError')
        return getAll.apply(this, query)
      }
    })
    await broken.goto('/home')
    await expect(broken.getByRole('heading', { name: 'تعذّر فتح دفاترك' })).toBeVisible()
  })
})
