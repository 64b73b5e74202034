/** The road to the home of a new business, as its owner takes it. Each test has a new device, and so a new backend. */
import { expect, type FileChooser, type Locator, type Page } from '@playwright/test'

import { INCLUDED_KEY } from '@/platform/device/latestTexts'
import type { Line } from '@/platform/local/database/client/line'

export type Newcomer = {
  readonly name: string
  readonly email: string
  readonly password: string
  /** The label of its card, such as "مطعم". */
  readonly businessType: string
  readonly businessName: string
}

export const OWNER: Newcomer = {
  name: 'سالم الفيتوري',
  email: 'salem@example.com',
  password: 'سر-الدفتر-26',
  businessType: 'محل تجاري',
  businessName: 'محل النور',
}

const watched = new WeakSet<Page>()

/** From now on, an error in the page's console or one that nobody catches fails the test. */
export function failOnConsoleErrors(page: Page): void {
  if (watched.has(page)) return
  watched.add(page)
  const fail = (error: string) => expect.soft(error, 'an error in the browser').toBeUndefined()
  page.on('pageerror', (error) => fail(error.stack ?? error.message))
  page.on('console', (message) => {
    // The browser asks for the tab's icon at each new address, also while a test has cut the line.
    if (message.type() !== 'error' || message.location().url.endsWith('/favicon.ico')) return
    // A test that looks into a frame of paper runs a script there, which the frame refuses as it should.
    if (!message.text().startsWith("Blocked script execution in 'about:srcdoc'")) fail(message.text())
  })
}

export function button(within: Page | Locator, name: string): Locator {
  return within.getByRole('button', { name, exact: true })
}

export function field(within: Page | Locator, name: string): Locator {
  return within.getByRole('textbox', { name, exact: true })
}

/** From the first visit to the first step of the setup. */
export async function signUp(page: Page, newcomer: Partial<Newcomer> = {}): Promise<void> {
  const { businessType, ...account } = { ...OWNER, ...newcomer }
  failOnConsoleErrors(page)
  await page.goto('/')
  // A phone that has seen the tour of the home is not taken round it again, which would cover the home.
  await page.evaluate(() => localStorage.setItem('tour.home', 'seen'))
  await button(page, 'ابدأ').click()
  await page.getByRole('radio', { name: new RegExp(`^${businessType}:`) }).click()
  await createAccount(page, account)
  await expect(page).toHaveURL('/setup')
}

/**
 * The accounts stay on the device; the session is what lies beside them. `session` is one that was there before, or nobody.
 * The mark stays, or the next start would take the other session for one that the browser has lost.
 */
export function takeUpSession(page: Page, session = '{}'): Promise<void> {
  return page.evaluate(
    ([kept = '', mark = '']) => {
      const included = localStorage.getItem(mark) ?? ''
      localStorage.clear()
      Object.assign(localStorage, JSON.parse(kept), { [mark]: included })
    },
    [session, INCLUDED_KEY],
  )
}

/** On the first page of signing in. */
export async function createAccount(page: Page, newcomer: Partial<Newcomer> = {}): Promise<void> {
  const { name, email, password } = { ...OWNER, ...newcomer }
  await button(page, 'المتابعة بالبريد الإلكتروني').click()
  await button(page, 'حساب جديد بكلمة سر').click()
  await page.getByLabel('الاسم', { exact: true }).fill(name)
  await page.getByLabel('البريد الإلكتروني', { exact: true }).fill(email)
  await page.getByLabel('كلمة السر', { exact: true }).fill(password)
  await button(page, 'أنشئ الحساب').click()
}

/** Ends on the home. The setup is given the business's name, and keeps all else that it proposes. */
export async function signUpAndSetUp(page: Page, newcomer: Partial<Newcomer> = {}): Promise<void> {
  await signUp(page, newcomer)
  await page.getByRole('textbox', { name: /^اسم/ }).fill(newcomer.businessName ?? OWNER.businessName)
  for (const step of ['التالي', 'التالي', 'التالي', 'تم']) await button(page, step).click()
  await passWallet(page)
  await expect(page).toHaveURL('/home')
  await expect(page.getByRole('tab', { name: 'الرئيسية' })).toBeVisible()
}

/** The browser's own button, which the app may call off. `page.goBack()` would wait for another page. */
export async function pressBack(page: Page): Promise<void> {
  const browser = await page.context().newCDPSession(page)
  const { currentIndex, entries } = await browser.send('Page.getNavigationHistory')
  await browser.send('Page.navigateToHistoryEntry', { entryId: entries[currentIndex - 1]?.id ?? 0 })
}

/** Once, the end of the setup presents the owner's personal space. */
export async function passWallet(page: Page): Promise<void> {
  await page.waitForURL(/\/(home|wallet-intro)/)
  if (page.url().includes('/wallet-intro')) await button(page, 'ليس الآن، أكمل إلى نشاطي').click()
}

/** Answers the question for a file that `open` leads to. */
export async function pick(
  page: Page,
  open: () => Promise<void>,
  files: Parameters<FileChooser['setFiles']>[0],
): Promise<void> {
  const asked = page.waitForEvent('filechooser')
  await open()
  await (await asked).setFiles(files)
}

/** Takes the database's line away, or gives it back. */
export function setLine(page: Page, line: Line): Promise<void> {
  return page.evaluate((line) => databaseSwitch.setLine(line), line)
}

/** What a page shows as saved is on the device a moment later, which on a busy machine takes longer than a reload. */
export async function reload(page: Page): Promise<void> {
  await page.waitForTimeout(500)
  await page.reload()
}

export async function openTab(page: Page, name: 'الرئيسية' | 'الحركات' | 'الزبائن' | 'حسابي'): Promise<void> {
  await page.getByRole('tab', { name }).click()
}

/** Through the create button of the dock. */
export async function create(page: Page, action: 'فاتورة جديدة' | 'قبض دفعة' | 'عرض سعر'): Promise<void> {
  const dock = page.getByRole('navigation')
  await button(dock, 'إضافة').click()
  await button(dock, action).click()
}

/** The screens are fetched ahead in the order of their names, one after another until the last. */
export async function whenAllFetched(page: Page): Promise<void> {
  const fetched = () =>
    page.evaluate(() =>
      performance
        .getEntriesByType('resource')
        .map(({ name }) => name)
        .join(),
    )
  await expect.poll(fetched, { timeout: 15_000 }).toContain('/variants-')
  // A few follow it, and a busy machine pauses between two of them.
  let before = ''
  while (before !== (await fetched())) {
    before = await fetched()
    await page.waitForTimeout(1_000)
  }
}
