/**
 * How long a business of 100,000 records takes from the device's log to a store that shows every collection, with
 * the engine's compiler and without it, which comes nearest to a phone's.
 *
 * "Reading its bytes" is taken as the least that any program must do to have the records: read a file that
 * has them as plain JSON, and give each line to `JSON.parse`. It checks nothing, orders nothing and indexes
 * nothing. The bare read of the log, which yields no record, is shown beside it. The files are in the system's
 * cache for all three.
 */
import { fork } from 'node:child_process'
import { once } from 'node:events'
import { mkdtemp, rm, stat, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

import { groupBy } from '@/core/records/lists'
import { compareText } from '@/core/values/arabicText'
import { type DocState, DocumentTable, stateAt } from '@/platform/local/database/documents'
import { fileHome } from '@/platform/local/database/log/fileHome'
import { Log } from '@/platform/local/database/log/log'
import { inGroups } from '@/platform/local/database/log/portions'
import { pathOf } from '@/platform/local/database/paths'
import type { Fields } from '@/platform/local/database/values/value'
import { bundle } from '../e2e/support/databasePage'
import { type Benchmark, type Finding, median } from './measure'
import { bigBook } from './support/bigBook'
import { expectCount } from './support/databaseWork'
import type { Start, Timed } from './support/opening'

const RECORDS = 100_000
const ROUNDS = 5
const OWNER = 'owner'

/** They lie in the log as they were written, one by one. All others have been tidied. */
const RECENT = 1_000

/** In the order in which they were made, so that their ids are in none. */
function loggedDocs(): DocState[] {
  const docs = Object.entries(bigBook(RECORDS)).flatMap(([name, records]) =>
    records.map((record) => ({ collection: `users/${OWNER}/${name}`, record })),
  )
  docs.sort((a, b) => compareText(a.record.createdAt, b.record.createdAt))
  return docs.map(({ collection, record }) => stateAt({ collection, id: record.id }, record as Fields))
}

const plainTwinOf = (file: string) => `${file}.json`

async function writeLog(file: string, docs: DocState[]): Promise<void> {
  const earlier = docs.slice(0, -RECENT)
  const table = new DocumentTable()
  for (const [path, states] of groupBy(earlier, ({ collection }) => collection)) table.load(path, states)
  const log = new Log(fileHome(file))
  await log.append([earlier])
  await log.tidy('all', table)
  await log.append(docs.slice(-RECENT).map((doc) => [doc]))

  const lines = inGroups(docs, () => 1, RECENT).map((batch) =>
    JSON.stringify(batch.map((doc) => [pathOf(doc), doc.data])),
  )
  await writeFile(plainTwinOf(file), lines.join('\n'))
}

async function timeOfStart(script: string, execArgv: string[], work: StartWork): Promise<number> {
  const child = fork(script, [work.start, work.file, OWNER], { execArgv })
  let timed: Timed = { ms: Number.NaN, count: 0 }
  child.on('message', (message: Timed) => {
    timed = message
  })
  await once(child, 'close')
  expectCount(timed.count, work.expected)
  return timed.ms
}

type StartWork = { readonly start: Start; readonly file: string; readonly expected: number }

/** The three take turns, so that a busy moment of the machine falls on all of them. */
async function findingsOf(
  script: string,
  execArgv: string[],
  file: string,
  records: number,
): Promise<Finding[]> {
  const { size } = await stat(file)
  const works: readonly StartWork[] = [
    { start: 'bytes', file, expected: size },
    { start: 'parsed', file: plainTwinOf(file), expected: records },
    { start: 'store', file, expected: records },
  ]
  const times: Record<Start, number[]> = { bytes: [], parsed: [], store: [] }
  for (let round = 0; round < ROUNDS; round++)
    for (const work of works) times[work.start].push(await timeOfStart(script, execArgv, work))
  return [
    {
      what: `100,000 records open${execArgv.length > 0 ? ', no compiler' : ''}`,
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
    const script = join(folder, 'opening.cjs')
    await writeFile(script, bundle("import './bench/support/opening'", {}, 'node'))
    const docs = loggedDocs()
    const file = join(folder, 'log')
    await writeLog(file, docs)
    return [
      ...(await findingsOf(script, [], file, docs.length)),
      ...(await findingsOf(script, ['--jitless'], file, docs.length)),
    ]
  } finally {
    await rm(folder, { recursive: true })
  }
}

export default benchmark
