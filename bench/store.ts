/**
 * How long a business of 100,000 records takes from the device's log to a store that shows every collection.
 *
 * "Reading its bytes" is taken as the least that any program must do to have the records: read a file that
 * has the same batches as plain JSON, and give each to `JSON.parse`. It checks nothing, orders nothing and
 * indexes nothing. The bare read of the log, which yields no record, is shown beside it. The files are in the
 * system's cache for all three.
 */
import { fork } from 'node:child_process'
import { once } from 'node:events'
import { mkdtemp, rm, stat, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

import { compareText } from '@/core/values/arabicText'
import { type DocState, stateAt } from '@/platform/local/database/documents'
import { fileHome } from '@/platform/local/database/log/fileHome'
import { Log } from '@/platform/local/database/log/log'
import { pathOf } from '@/platform/local/database/paths'
import type { Fields } from '@/platform/local/database/values/value'
import { type Benchmark, type Finding, median } from './measure'
import { bigBook } from './support/bigBook'
import { expectCount } from './support/databaseWork'
import type { Start, Timed } from './support/opening'

const RECORDS = 100_000
const ROUNDS = 5
const OWNER = 'owner'

const LOGS = [
  { shape: 'written record by record', perEntry: 1 },
  { shape: 'tidied', perEntry: 1_000 },
]

/** In the order in which they were made, so that their ids are in none. */
function loggedDocs(): DocState[] {
  const docs = Object.entries(bigBook(RECORDS)).flatMap(([name, records]) =>
    records.map((record) => ({ collection: `users/${OWNER}/${name}`, record })),
  )
  docs.sort((a, b) => compareText(a.record.createdAt, b.record.createdAt))
  return docs.map(({ collection, record }) => stateAt({ collection, id: record.id }, record as Fields))
}

const plainTwinOf = (file: string) => `${file}.json`

async function writeLog(file: string, docs: readonly DocState[], perEntry: number): Promise<void> {
  const entries = Array.from({ length: Math.ceil(docs.length / perEntry) }, (_, at) =>
    docs.slice(at * perEntry, (at + 1) * perEntry),
  )
  await new Log(fileHome(file)).append(entries)
  const lines = entries.map((batch) => JSON.stringify(batch.map((doc) => [pathOf(doc), doc.data])))
  await writeFile(plainTwinOf(file), lines.join('\n'))
}

async function timeOfStart(start: Start, file: string, expected: number): Promise<number> {
  const child = fork(join(__dirname, 'support/opening.ts'), [start, file, OWNER])
  let timed: Timed = { ms: Number.NaN, count: 0 }
  child.on('message', (message: Timed) => {
    timed = message
  })
  await once(child, 'close')
  expectCount(timed.count, expected)
  return timed.ms
}

/** The three take turns, so that a busy moment of the machine falls on all of them. */
async function findingsOf(shape: string, file: string, records: number): Promise<Finding[]> {
  const { size } = await stat(file)
  const times: Record<Start, number[]> = { bytes: [], parsed: [], store: [] }
  for (let round = 0; round < ROUNDS; round++) {
    times.bytes.push(await timeOfStart('bytes', file, size))
    times.parsed.push(await timeOfStart('parsed', plainTwinOf(file), records))
    times.store.push(await timeOfStart('store', file, records))
  }
  return [
    {
      what: `100,000 records open, from a log ${shape}`,
      oursMs: median(times.store),
      against: 'reading and parsing plain JSON',
      theirsMs: median(times.parsed),
      target: { atMostTimesSlower: 2 },
    },
    { what: `the bare read of its ${Math.round(size / 1e6)} MB`, value: median(times.bytes), unit: 'ms' },
  ]
}

const benchmark: Benchmark = async () => {
  const folder = await mkdtemp(join(tmpdir(), 'store-bench-'))
  try {
    const docs = loggedDocs()
    const findings: Finding[] = []
    for (const { shape, perEntry } of LOGS) {
      const file = join(folder, `log-${perEntry}`)
      await writeLog(file, docs, perEntry)
      findings.push(...(await findingsOf(shape, file, docs.length)))
    }
    return findings
  } finally {
    await rm(folder, { recursive: true })
  }
}

export default benchmark
