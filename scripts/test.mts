/** `npm test`: the check, the tests beside the code, then the journeys. The last line sums them all up. */
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

import { findChromium } from '../e2e/support/chromium'
import { succeeds } from './run.mts'

type Count = { passed: number; failed: number }
type JestReport = { numPassedTests: number; numFailedTests: number; numRuntimeErrorTestSuites: number }
type PlaywrightReport = { stats: { expected: number; unexpected: number; flaky: number } }

const HOME_ZONE = 'Africa/Tripoli'

/** One with summer time and one west of UTC. The rules run there as well, since many deal in days. */
const OTHER_ZONES = ['Europe/Rome', 'America/Los_Angeles']

/** On Linux from npm, with the libraries it needs: for Playwright's, a bare system lacks a hundred packages. */
const FETCH_CHROMIUM =
  process.platform === 'linux' && process.arch === 'x64'
    ? 'sh scripts/fetchChromium.sh'
    : 'playwright install chromium'

const reports = mkdtempSync(join(tmpdir(), 'test-reports-'))
const reportFile = join(reports, 'report.json')
const total: Count = { passed: 0, failed: 0 }

/** A runner that failed without a failing test, or before it could report, counts as one failure. */
function tally<Report>(isSuccess: boolean, countOf: (report: Report) => Count): void {
  const { passed, failed } = existsSync(reportFile)
    ? countOf(JSON.parse(readFileSync(reportFile, 'utf8')))
    : { passed: 0, failed: 1 }
  rmSync(reportFile, { force: true })
  total.passed += passed
  total.failed += Math.max(failed, isSuccess ? 0 : 1)
}

async function runJest(zone: string, folder = ''): Promise<void> {
  const isSuccess = await succeeds(`jest --json --outputFile="${reportFile}" ${folder}`, {
    TZ: zone,
  })
  tally(isSuccess, (report: JestReport) => ({
    passed: report.numPassedTests,
    failed: report.numFailedTests + report.numRuntimeErrorTestSuites,
  }))
}

/** Whatever a developer's own .env says, the journeys run on the built-in backend. */
async function runJourneys(names = '', folder = 'dist', env: Record<string, string> = {}): Promise<void> {
  const isSuccess =
    (await succeeds(`npm run --silent build -- --output-dir "${folder}"`, { ...env, EXPO_NO_DOTENV: '1' })) &&
    (await succeeds(`playwright test ${names} --reporter=list,json`, {
      ...env,
      E2E_BUILD: folder,
      PLAYWRIGHT_JSON_OUTPUT_FILE: reportFile,
    }))
  tally(isSuccess, ({ stats }: PlaywrightReport) => ({
    passed: stats.expected,
    failed: stats.unexpected + stats.flaky,
  }))
}

async function runInBrowser(): Promise<void> {
  const hasBrowser = Boolean(findChromium()) || (await succeeds(FETCH_CHROMIUM))
  if (!hasBrowser) {
    console.error('Install Chrome or Chromium, or name its program in CHROMIUM_PATH.')
    total.failed += 1
    return
  }
  await runJourneys()
  await runJourneys('demos', join(reports, 'demos'), { EXPO_PUBLIC_SHOTS: '1', E2E_DEMOS: '1' })
}

if (!(await succeeds('npm run --silent check'))) total.failed += 1
await runJest(HOME_ZONE)
for (const zone of OTHER_ZONES) await runJest(zone, 'src/core')
await runInBrowser()
rmSync(reports, { recursive: true })

console.log(`\n${total.passed} passed, ${total.failed} failed`)
process.exitCode = total.failed === 0 ? 0 : 1
