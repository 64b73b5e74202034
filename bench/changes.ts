/**
 * What one change costs in a book of 100,000 records, and beside that in one of 10,000. "No compiler" is the engine
 * without its just-in-time compiler, which comes nearest to a phone's.
 */
import { fork } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { bundle } from '../e2e/support/databasePage'
import { type Benchmark, type Finding, median } from './measure'
import type { ChangeTimes } from './support/changeSteps'

const SMALL = 10_000
const LARGE = 100_000
const ROUNDS = 3

/**
 * The limits hold for the large book without the compiler; the compiled times are only reported.
 */
const STEPS: readonly { readonly step: keyof ChangeTimes; readonly what: string; readonly atMost: number }[] =
  [
    { step: 'homeAndList', what: 'a change, until home and list are worked out', atMost: 16 },
    { step: 'firstSale', what: 'a sale of five lines, the first after a start', atMost: 30 },
    { step: 'laterSale', what: 'a later sale of five lines', atMost: 15 },
    { step: 'trialBalance', what: 'a change, until the trial balance is worked out', atMost: 50 },
  ]

/**
 * Runs the steps in a process of its own, because `--jitless` is set when an engine starts, and so
 * that no warm code passes from one run to the next. The script gets the number of records as its
 * argument and sends its times as one message.
 */
async function timesOf(script: string, records: number, execArgv: string[]): Promise<ChangeTimes> {
  const child = fork(script, [String(records)], { execArgv })
  const [times] = await once(child, 'message')
  return times
}

/**
 * Makes three findings of each step, all from medians over the rounds. The comparison of the two
 * books has a target only for `homeAndList`: if that takes 5 ms with 10,000 records, it may take
 * 10 ms with ten times as many.
 */
function findingsOf(small: ChangeTimes[], large: ChangeTimes[], compiled: ChangeTimes[]): Finding[] {
  return STEPS.flatMap(({ step, what, atMost }): Finding[] => {
    const timeIn = (runs: ChangeTimes[]) => median(runs.map((times) => times[step]))
    return [
      { what: `${what}, no compiler`, value: timeIn(large), unit: 'ms', atMost },
      { what: `the same, compiled`, value: timeIn(compiled), unit: 'ms' },
      {
        what: 'the same, no compiler',
        oursMs: timeIn(large),
        against: `${SMALL / 1_000},000 records`,
        theirsMs: timeIn(small),
        target: step === 'homeAndList' ? { atMostTimesSlower: 2 } : undefined,
      },
    ]
  })
}

const benchmark: Benchmark = async () => {
  const folder = mkdtempSync(join(tmpdir(), 'changes-bench-'))
  try {
    const script = join(folder, 'steps.cjs')
    // `fork` starts a file, so the bundle has to be written to disk first.
    writeFileSync(script, bundle("import './bench/support/changeSteps'", {}, 'node'))
    const [small, large, compiled]: [ChangeTimes[], ChangeTimes[], ChangeTimes[]] = [[], [], []]
    // In turns, so that a busy moment of the machine falls on all of them.
    for (let round = 0; round < ROUNDS; round++) {
      small.push(await timesOf(script, SMALL, ['--jitless']))
      large.push(await timesOf(script, LARGE, ['--jitless']))
      // The empty list matters: without one, `fork` would pass on the flags of this process.
      compiled.push(await timesOf(script, LARGE, []))
    }
    return findingsOf(small, large, compiled)
  } finally {
    // Also runs when a round fails, so no folder stays behind.
    rmSync(folder, { recursive: true })
  }
}

export default benchmark
