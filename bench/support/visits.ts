/** Visits to the deployed site from a cheap phone on a weak line, until the first screen is drawn. */
import type { AddressInfo } from 'node:net'
import { type BrowserContext, chromium } from '@playwright/test'

import { findChromium } from '../../e2e/support/chromium'
import { bundle } from '../../e2e/support/databasePage'
import { serveSite } from '../../scripts/serveSite'

const BYTES_PER_SECOND = 1_600_000 / 8
const WEAK_LINE = {
  offline: false,
  latency: 150,
  downloadThroughput: BYTES_PER_SECOND,
  uploadThroughput: BYTES_PER_SECOND,
}
const ANY_LINE = { offline: false, latency: 0, downloadThroughput: -1, uploadThroughput: -1 }
const SLOWDOWN = 4

type Visit = { readonly ms: number; readonly kb: number }

export type Visits = Readonly<Record<'first' | 'second' | 'offline', Visit>>

/** Asked for without Playwright, which would first load a script of its own at the phone's expense. */
const WHEN_DRAWN = `stopwatch.whenPainted([{ css: '[role=button]', text: 'ابدأ' }])
  .then((drawn) => drawn - performance.timeOrigin)`

async function visit(device: BrowserContext, address: string): Promise<Visit> {
  const page = await device.newPage()
  await page.addInitScript(bundle(`import './bench/support/stopwatch'`))
  const browser = await device.newCDPSession(page)
  let bytes = 0
  browser.on('Network.loadingFinished', ({ encodedDataLength }) => {
    bytes += encodedDataLength
  })
  await browser.send('Network.enable')
  await browser.send('Network.emulateNetworkConditions', WEAK_LINE)
  await browser.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN })

  await page.goto(address, { waitUntil: 'commit' })
  const { result } = await browser.send('Runtime.evaluate', { expression: WHEN_DRAWN, awaitPromise: true })
  const drawn = { ms: result.value, kb: bytes / 1000 }

  // The next visit begins with what this one has left on the device, however long that takes on such a line.
  await browser.send('Network.emulateNetworkConditions', ANY_LINE)
  await browser.send('Emulation.setCPUThrottlingRate', { rate: 1 })
  await page.waitForFunction(() => navigator.serviceWorker.controller)
  await page.close()
  return drawn
}

export async function threeVisits(build: string): Promise<Visits> {
  const server = await serveSite(() => build)
  const address = `http://localhost:${(server.address() as AddressInfo).port}`
  const browser = await chromium.launch({ executablePath: findChromium() })
  try {
    const device = await browser.newContext({ viewport: { width: 390, height: 844 } })
    const first = await visit(device, address)
    const second = await visit(device, address)
    server.close()
    server.closeAllConnections()
    return { first, second, offline: await visit(device, address) }
  } finally {
    await browser.close()
    server.close()
  }
}
