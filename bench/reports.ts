/**
 * Each fixed report over the whole of a large book, its journal at hand: as compiled code, and without the compiler,
 * which is nearest to the phone's engine. Then how the time of all grows with the book.
 */
import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { sumOf } from '@/core/values/numbers'
import { bundle } from '../e2e/support/databasePage'
import type { Benchmark, Finding } from './measure'
import type { ReportTimes } from './support/reportWork'

const RECORDS = 100_000

const SCRIPT = `
  import { timeReports } from './bench/support/reportWork'
  const [size, rounds] = process.argv.slice(2).map(Number)
  process.stdout.write(JSON.stringify(timeReports(size, rounds)))
`

const benchmark: Benchmark = () => {
  const folder = mkdtempSync(join(tmpdir(), 'reports-'))
  const script = join(folder, 'reports.cjs')
  const timesOf = (size: number, rounds: number, ...flags: string[]): ReportTimes =>
    JSON.parse(
      execFileSync(process.execPath, [
        '--single-threaded',
        ...flags,
        script,
        String(size),
        String(rounds),
      ]).toString(),
    )
  try {
    writeFileSync(script, bundle(SCRIPT, { NODE_ENV: 'production' }, 'node'))
    const readings = (times: ReportTimes, how: string, atMost: number): Finding[] =>
      Object.entries(times).map(([kind, value]) => ({ what: `${kind}${how}`, value, unit: 'ms', atMost }))
    const [compiled, plain] = [timesOf(RECORDS, 12), timesOf(RECORDS, 3, '--jitless')]
    const half = timesOf(RECORDS / 2, 3, '--jitless')
    const all = (times: ReportTimes) => sumOf(Object.values(times), (ms) => ms)
    return [
      ...readings(compiled, '', 150),
      ...readings(plain, ', not compiled', 500),
      {
        what: 'all reports of 100,000 records',
        oursMs: all(plain),
        against: 'those of half as many',
        theirsMs: all(half),
        // Twice the books, and a little for the noise of the machine.
        target: { atMostTimesSlower: 2.4 },
      },
    ]
  } finally {
    rmSync(folder, { recursive: true })
  }
}

export default benchmark
