import { defineConfig } from '@playwright/test'

import { findChromium } from './e2e/support/chromium'

// Set both to try another exported build beside a run that is under way.
const build = process.env.E2E_BUILD ?? 'dist'
const port = Number(process.env.E2E_PORT ?? 4173)

/** Of the browser, and of the tests beside it: today is the same day for both. */
const timezoneId = 'Africa/Tripoli'
process.env.TZ = timezoneId

export default defineConfig({
  testDir: 'e2e',
  outputDir: `test-results/${port}`,
  fullyParallel: true,
  // A journey signs up, sets up and sells, on a machine that runs several at once.
  timeout: 90_000,
  expect: { timeout: 10_000 },
  use: {
    baseURL: `http://localhost:${port}`,
    viewport: { width: 390, height: 844 },
    isMobile: true,
    hasTouch: true,
    locale: 'ar-LY',
    timezoneId,
    screenshot: 'only-on-failure',
    // What a worker answers, no test can hold back or change. The journeys without a line allow it.
    serviceWorkers: 'block',
    launchOptions: {
      executablePath: findChromium(),
      // Or a browser built without windows sets every letter on a whole pixel, on paper too, as no phone does.
      args: ['--font-render-hinting=none'],
      // Without a language of its own, the browser gives a file with an Arabic name another one.
      env: { ...process.env, LANG: 'C.UTF-8' },
    },
  },
  webServer: {
    command: `tsx scripts/serveSite.ts "${build}" ${port}`,
    port,
  },
})
