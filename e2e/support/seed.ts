/**
 * Reaches past the screens into the signed-in owner's books: puts in what no screen can enter or not in such numbers,
 * and reads what was written.
 */
import type { Page } from '@playwright/test'

import { type Books, BUSINESS_COLLECTIONS } from '@/core/books'
import type { AppVersionInfo } from '@/core/messaging/appVersion'
import type { Walkthrough } from '@/features/onboarding/walkthroughs/walkthrough'
import type { Seed } from '@/store/testing/testBusiness'
import { bundle } from './databasePage'

declare function seedBooks(books: string): Promise<void>
declare function readBooks(names: readonly string[]): Promise<string>
declare function offerVersion(info: string): Promise<void>
declare function publishCatalogue(catalogue: string): Promise<void>

const SCRIPT = `
  import { currentSession } from '@/platform/local/accounts/session'
  import { privilegedDb } from '@/platform/local/database/deviceServer'

  globalThis.seedBooks = (books) => privilegedDb.transact((documents) => {
    const { settings = {}, ...lists } = JSON.parse(books)
    const shop = 'users/' + currentSession().uid
    documents.set(shop + '/meta/settings', settings, { merge: true })
    for (const [name, rows] of Object.entries(lists))
      for (const row of rows) documents.set(shop + '/' + name + '/' + row.id, row)
  })

  globalThis.readBooks = (names) => privilegedDb.read((documents) => {
    const rowsOf = (name) => documents.list('users/' + currentSession().uid + '/' + name).map(({ data }) => data)
    return JSON.stringify(Object.fromEntries(names.map((name) => [name, rowsOf(name)])))
  })

  globalThis.offerVersion = (info) => privilegedDb.transact((documents) =>
    documents.set('service/appVersion', JSON.parse(info)))

  globalThis.publishCatalogue = (catalogue) => privilegedDb.transact((documents) =>
    documents.set('service/films', JSON.parse(catalogue)))`

/** Leaves the app to do so: go to one of its addresses afterwards. */
export async function seed(page: Page, books: Seed): Promise<void> {
  await openScriptPage(page)
  await page.evaluate((text) => seedBooks(text), JSON.stringify(books))
}

/** The books as they are stored. It leaves the app, too. */
export async function storedBooks(page: Page): Promise<Books & Pick<Seed, 'orders'>> {
  await openScriptPage(page)
  return JSON.parse(await page.evaluate((names) => readBooks(names), BUSINESS_COLLECTIONS))
}

/** What the service says of the phone's app from now on. It leaves the app, too. */
export async function offerAppVersion(page: Page, info: Partial<AppVersionInfo>): Promise<void> {
  await openScriptPage(page)
  await page.evaluate((text) => offerVersion(text), JSON.stringify(info))
}

/** Which films about the app the service has from now on. It leaves the app, too. */
export async function publishFilms(page: Page, films: readonly Partial<Walkthrough>[]): Promise<void> {
  await openScriptPage(page)
  await page.evaluate((text) => publishCatalogue(text), JSON.stringify({ schema: 1, videos: films }))
}

async function openScriptPage(page: Page): Promise<void> {
  await page.route('**/seed', (route) =>
    route.fulfill({ contentType: 'text/html', body: '<title>seed</title>' }),
  )
  await page.goto('/seed')
  await page.addScriptTag({ content: bundle(SCRIPT) })
}
