/** Puts records straight into the signed-in owner's books, for what no screen can enter or not in such numbers. */
import type { Page } from '@playwright/test'

import type { Seed } from '@/store/testing/testBusiness'
import { bundle } from './databasePage'

declare function seedBooks(books: string): Promise<void>

const SCRIPT = `
  import { currentSession } from '@/platform/local/accounts/session'
  import { privilegedDb } from '@/platform/local/database/deviceServer'

  globalThis.seedBooks = (books) => privilegedDb.transact((documents) => {
    const { settings = {}, ...lists } = JSON.parse(books)
    const shop = 'users/' + currentSession().uid
    documents.set(shop + '/meta/settings', settings, { merge: true })
    for (const [name, rows] of Object.entries(lists))
      for (const row of rows) documents.set(shop + '/' + name + '/' + row.id, row)
  })`

/** Leaves the app to do so: go to one of its addresses afterwards. */
export async function seed(page: Page, books: Seed): Promise<void> {
  await page.route('**/seed', (route) =>
    route.fulfill({ contentType: 'text/html', body: '<title>seed</title>' }),
  )
  await page.goto('/seed')
  await page.addScriptTag({ content: bundle(SCRIPT) })
  await page.evaluate((text) => seedBooks(text), JSON.stringify(books))
}
