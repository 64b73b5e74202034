/** Scanning with the camera of a browser, which plays a film of barcodes. */
import { mkdtempSync, rmSync } from 'node:fs'
import type { Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test as base, expect } from '@playwright/test'

import { aProduct } from '@/core/stock/testing/fixtures'
import { serveSite } from '../scripts/serveSite'
import { expectAccessible } from './support/accessibility'
import { button, create, field, signUpAndSetUp } from './support/app'
import { code128, ean13, qrCode, writeFilm } from './support/cameraFilm'
import { findChromium } from './support/chromium'
import { seed } from './support/seed'

const MILK = aProduct({ id: 'milk', name: 'حليب', salePrice: 3_000, barcode: '6291041500213' })
const SUGAR = aProduct({
  id: 'sugar',
  name: 'سكر',
  salePrice: 4_000,
  packs: [{ unit: 'كيس', per: 10, price: 35_000, barcode: 'SACK-10' }],
})

/** Nobody sells it yet. */
const UNKNOWN = 'NEW-77'

const test = base.extend<object, { film: string }>({
  film: [
    // biome-ignore lint/correctness/noEmptyPattern: Playwright reads in it which fixtures this one needs
    async ({}, use) => {
      const folder = mkdtempSync(join(tmpdir(), 'film-'))
      const film = join(folder, 'codes.y4m')
      writeFilm(film, [ean13('6291041500213'), code128('SACK-10'), qrCode(UNKNOWN)])
      await use(film)
      rmSync(folder, { recursive: true })
    },
    { scope: 'worker' },
  ],
  launchOptions: [
    ({ film }, use) =>
      use({
        executablePath: findChromium(),
        args: [
          '--use-fake-device-for-media-stream',
          '--use-fake-ui-for-media-stream',
          `--use-file-for-fake-video-capture=${film}`,
        ],
      }),
    { scope: 'worker' },
  ],
})

let server: Server

test.use({
  serviceWorkers: 'allow',
  // Some browsers tell the page that it must ask first, though the fake dialog would say yes.
  permissions: ['camera'],
  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads in it which fixtures this one needs
  baseURL: async ({}, use) => {
    server = await serveSite(() => process.env.E2E_BUILD ?? 'dist')
    await use(`http://localhost:${(server.address() as AddressInfo).port}`)
    cutLine()
  },
})

/** Stronger than the browser's own switch, which a worker need not heed. */
function cutLine(): void {
  server.close()
  server.closeAllConnections()
}

test('the first scan of all, without a line, reads every kind of code onto the invoice', async ({ page }) => {
  await signUpAndSetUp(page)
  await seed(page, { catalog: [MILK, SUGAR] })
  await page.goto('/home')
  await page.waitForFunction(() => navigator.serviceWorker.controller)
  cutLine()

  await create(page, 'فاتورة جديدة')
  await button(page, 'امسح بالكاميرا').click()
  const scanner = page.getByRole('dialog', { name: 'امسح بالكاميرا' })
  const result = scanner.getByRole('status')
  await expect(result).toContainText('أُضيف: حليب')
  await expect(result).toContainText('أُضيف: سكر')
  await expect(result).toContainText(`لا يوجد صنف بهذا الباركود: ${UNKNOWN}`)
  await expectAccessible(page)

  await test.step('a code that nobody sells yet becomes a product, and is then sold', async () => {
    await button(scanner, 'أضفه صنفًا جديدًا').click()
    await expect(field(page, 'الباركود')).toHaveValue(UNKNOWN)
    await field(page, 'اسم الصنف').fill('شاي')
    await button(page, 'حفظ').click()
    await expect(result).toContainText('أُضيف: شاي')
  })

  await button(scanner, 'تم، ارجع إلى الفاتورة').click()
  for (const name of ['حليب', 'شاي']) await expect(button(page, name)).toBeVisible()
  await expect(button(page, 'سكر')).toHaveText('سكر (كيس)')
})
