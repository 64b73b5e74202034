/** `npm test`: the check, the tests beside the code, then the journeys. The last line sums them all up. */
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, relative } from 'node:path'

import { findChromium } from '../e2e/support/chromium'
import { succeeds } from './run.mts'

/** `files` are those of the tests that failed. */
type Outcome = { passed: number; failed: number; files: string[] }
type JestReport = {
  numPassedTests: number
  numFailedTests: number
  numRuntimeErrorTestSuites: number
  testResults: { name: string; status: string }[]
}
type PlaywrightSuite = { file: string; specs: { ok: boolean }[]; suites?: PlaywrightSuite[] }
type PlaywrightReport = { stats: { expected: number; unexpected: number }; suites: PlaywrightSuite[] }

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
const total = { passed: 0, failed: 0 }
const [failing, late] = [new Set<string>(), new Set<string>()]

/** A runner that failed without a failing test, or before it could report, counts as one failure. */
async function outcomeOf<Report>(
  command: string,
  env: Record<string, string>,
  read: (report: Report) => Outcome,
): Promise<Outcome> {
  const isSuccess = await succeeds(command, env)
  if (!existsSync(reportFile)) return { passed: 0, failed: 1, files: [] }
  const outcome = read(JSON.parse(readFileSync(reportFile, 'utf8')))
  rmSync(reportFile)
  return { ...outcome, failed: Math.max(outcome.failed, isSuccess ? 0 : 1) }
}

/**
 * Tests that failed run once more with nothing beside them: on a busy machine one may come too late. Those that pass
 * only then are named at the end, for somebody to make them wait for the right thing.
 */
async function tally(first: Outcome, runAlone: (files: string[]) => Promise<Outcome>): Promise<void> {
  const second = first.files.length > 0 ? await runAlone(first.files) : first
  // One that could not report says nothing of them.
  const last = second.failed > 0 && second.files.length === 0 ? first : second
  total.passed += first.passed + Math.max(0, first.failed - last.failed)
  total.failed += last.failed
  for (const file of first.files) (last.files.includes(file) ? failing : late).add(file)
}

async function runJest(zone: string, folder = ''): Promise<void> {
  const run = (names: string) =>
    outcomeOf(`jest --json --outputFile="${reportFile}" ${names}`, { TZ: zone }, (report: JestReport) => ({
      passed: report.numPassedTests,
      failed: report.numFailedTests + report.numRuntimeErrorTestSuites,
      files: report.testResults
        .filter(({ status }) => status === 'failed')
        .map(({ name }) => relative('.', name)),
    }))
  await tally(await run(folder), (files) => run(`--runInBand --runTestsByPath "${files.join('" "')}"`))
}

const hasFailed = ({ specs, suites = [] }: PlaywrightSuite): boolean =>
  specs.some(({ ok }) => !ok) || suites.some(hasFailed)

/** Whatever a developer's own .env says, the journeys run on the built-in backend. */
async function runJourneys(names = '', folder = 'dist', env: Record<string, string> = {}): Promise<void> {
  const build = `npm run --silent build -- --output-dir "${folder}"`
  if (!(await succeeds(build, { ...env, EXPO_NO_DOTENV: '1' }))) {
    total.failed += 1
    return
  }
  const run = (which: string) =>
    outcomeOf(
      `playwright test ${which} --reporter=list,json`,
      { ...env, E2E_BUILD: folder, PLAYWRIGHT_JSON_OUTPUT_FILE: reportFile },
      ({ stats, suites }: PlaywrightReport) => ({
        passed: stats.expected,
        failed: stats.unexpected,
        files: suites.filter(hasFailed).map(({ file }) => file),
      }),
    )
  await tally(await run(names), () => run('--last-failed --workers=1'))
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

if (late.size > 0) console.log(`\nPassed only when they ran alone: ${[...late].join(', ')}`)
if (failing.size > 0) console.log(`\nFailed: ${[...failing].join(', ')}`)
console.log(`\n${total.passed} passed, ${total.failed} failed`)
process.exitCode = total.failed === 0 ? 0 : 1
