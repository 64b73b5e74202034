/** `npm run bench [name …]`: runs the benchmarks whose file names begin so, or all, and prints one table. */
import { fork } from 'node:child_process'
import { once } from 'node:events'
import { readdirSync } from 'node:fs'
import { resolve } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'

import type { Benchmark, Finding } from '../bench/measure'

/** Each in a process of its own, so that none inherits another's garbage or warmed-up code. */
async function findingsOf(file: string): Promise<Finding[]> {
  // Runs this same script again with the file as its argument, and the channel that fork opens is
  // what makes the child take the other branch at the bottom.
  const child = fork(fileURLToPath(import.meta.url), [file])
  let findings: Finding[] = []
  child.on('message', (message: Finding[]) => {
    findings = message
  })
  const [status] = await once(child, 'close')
  // A child killed by a signal has the status null, which counts as a failure too. The run goes on
  // with what the child reported, or with an empty list.
  if (status !== 0) process.exitCode = 1
  return findings
}

async function runAndReport(file: string): Promise<void> {
  const { default: exported } = await import(pathToFileURL(resolve('bench', file)).href)
  // A CommonJS module arrives wrapped once more.
  const benchmark: Benchmark | undefined = typeof exported === 'function' ? exported : exported?.default
  // Exits once the message is handed over, since leaving sooner could lose it, and a handle that
  // the benchmark left open could otherwise keep the child alive.
  process.send?.((await benchmark?.()) ?? [], () => process.exit())
}

const figure = (value: number) => value.toLocaleString('en-US', { maximumSignificantDigits: 3 })
const verdict = (target: string, isMet: boolean) => `${target}: ${isMet ? 'met' : 'MISSED'}`

function cellsOf(finding: Finding): string[] {
  if ('value' in finding) {
    const { what, value, unit, atMost } = finding
    const target = atMost === undefined ? '' : verdict(`at most ${atMost} ${unit}`, value <= atMost)
    return [what, `${figure(value)} ${unit}`, '', '', target]
  }

  const { what, oursMs, against, theirsMs, target } = finding
  // Above 1 when ours is faster: 2 ms against 5 ms gives 2.5× as fast. With 5 ms against 2 ms it
  // is 0.4, shown as 1 / 0.4 = 2.5× the time.
  const speed = theirsMs / oursMs
  const ratio = speed >= 1 ? `${figure(speed)}× as fast` : `${figure(1 / speed)}× the time`
  const cells = [what, `${figure(oursMs)} ms`, `${against}, ${figure(theirsMs)} ms`, ratio]
  if (!target) return [...cells, '']
  // Compared unrounded, so a figure shown as equal to its target can still be a miss.
  return 'atLeastTimesFaster' in target
    ? [...cells, verdict(`at least ${target.atLeastTimesFaster}×`, speed >= target.atLeastTimesFaster)]
    : [...cells, verdict(`at most ${target.atMostTimesSlower}×`, 1 / speed <= target.atMostTimesSlower)]
}

function printTable(rows: readonly string[][]): void {
  const widthOf = (column: number) => Math.max(...rows.map((row) => row[column]?.length ?? 0))
  for (const row of rows)
    console.log(
      row
        .map((cell, at) => cell.padEnd(widthOf(at)))
        .join('  ')
        .trimEnd(),
    )
}

async function runAll(names: readonly string[]): Promise<void> {
  const isWanted = (file: string) => names.length === 0 || names.some((name) => file.startsWith(name))
  const rows = [['what', 'ours', 'against', 'ratio', 'target']]
  for (const file of readdirSync('bench').filter((each) => each.endsWith('.ts') && isWanted(each))) {
    // One at a time, so that the benchmarks do not compete for the processor.
    rows.push(...(await findingsOf(file)).map(cellsOf))
  }
  printTable(rows)
}

const names = process.argv.slice(2)
if (process.send && names[0]) await runAndReport(names[0])
else await runAll(names)
