/** The app as it is shipped to a browser, in a window the size of a phone. */
import { execFileSync } from 'node:child_process'
import { existsSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { extname, join } from 'node:path'
import { type BrowserContext, chromium, type Page } from '@playwright/test'

import { signUpAndSetUp } from '../../e2e/support/app'
import { findChromium } from '../../e2e/support/chromium'

/** Never asked for over the network: the files are handed to the browser from the build's folder. */
const ORIGIN = 'http://localhost'

/** Makes a build of its own, unless `E2E_BUILD` names one (made with `--source-maps`). */
export async function withBuild<Result>(work: (build: string) => Promise<Result>): Promise<Result> {
  const scratch = mkdtempSync(join(tmpdir(), 'bench-'))
  try {
    return await work(process.env.E2E_BUILD ?? buildInto(scratch))
  } finally {
    rmSync(scratch, { recursive: true })
  }
}

/** In a browser that has never seen the app. */
export async function onNewDevice<Result>(
  build: string,
  work: (page: Page) => Promise<Result>,
): Promise<Result> {
  const browser = await chromium.launch({ executablePath: findChromium() })
  try {
    const device = await browser.newContext({
      baseURL: ORIGIN,
      viewport: { width: 390, height: 844 },
      // It would ask the network for the files.
      serviceWorkers: 'block',
    })
    await serveTo(device, build)
    return await work(await device.newPage())
  } finally {
    await browser.close()
  }
}

/** In a browser that keeps what it stores in the folder `profile`. */
export async function onDevice<Result>(
  build: string,
  profile: string,
  work: (device: BrowserContext) => Promise<Result>,
): Promise<Result> {
  const device = await chromium.launchPersistentContext(profile, {
    executablePath: findChromium(),
    baseURL: ORIGIN,
    viewport: { width: 390, height: 844 },
    serviceWorkers: 'block',
  })
  try {
    await serveTo(device, build)
    return await work(device)
  } finally {
    await device.close()
  }
}

async function serveTo(device: BrowserContext, build: string): Promise<void> {
  await device.route(`${ORIGIN}/**`, (route) => {
    const file = join(build, decodeURIComponent(new URL(route.request().url()).pathname))
    return route.fulfill({ path: extname(file) && existsSync(file) ? file : join(build, 'index.html') })
  })
}

/** Signed in to a new business, on its home. */
export function inBuiltApp<Result>(work: (page: Page) => Promise<Result>): Promise<Result> {
  return withBuild((build) =>
    onNewDevice(build, async (page) => {
      await signUpAndSetUp(page)
      return work(page)
    }),
  )
}

function buildInto(folder: string): string {
  const env = { ...process.env, EXPO_NO_DOTENV: '1' }
  execFileSync('npm', ['run', 'build', '--', '--source-maps', '--output-dir', folder], { env })
  return folder
}
