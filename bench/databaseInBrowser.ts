/** The built-in database on IndexedDB against Firebase's persistent cache, in Chromium with a profile on disk. */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium } from '@playwright/test'

import { REAL_CLIENT_ENV } from '@/platform/local/loopback/realClient'
import { findChromium } from '../e2e/support/chromium'
import { bundle, openScriptTab } from '../e2e/support/databasePage'
import { type Finding, median } from './measure'
import type { Timings } from './support/databaseTab'

declare const timings: Timings

const COUNT = 10_000
const ROUNDS = 7
const SOURCE = `import './bench/support/databaseTab'`

async function timesOf(script: string): Promise<Record<keyof Timings, number>> {
  const profile = await mkdtemp(join(tmpdir(), 'bench-'))
  const context = await chromium.launchPersistentContext(profile, { executablePath: findChromium() })
  async function inNewTab(step: keyof Timings): Promise<number> {
    const tab = await openScriptTab(context, script)
    const time = await tab.evaluate(({ step, count }) => timings[step](count), { step, count: COUNT })
    await tab.close()
    return time
  }

  try {
    return { import: await inNewTab('import'), reopen: await inNewTab('reopen') }
  } finally {
    await context.close()
    await rm(profile, { recursive: true })
  }
}

export default async function benchmark(): Promise<Finding[]> {
  const script = bundle(SOURCE)
  const ours: Record<keyof Timings, number>[] = []
  for (let round = 0; round < ROUNDS; round++) ours.push(await timesOf(script))
  // Once only: its import takes most of a minute.
  const theirs = await timesOf(bundle(SOURCE, REAL_CLIENT_ENV))

  const compare = (step: keyof Timings, what: string, atLeastTimesFaster: number): Finding => ({
    what: `database in Chromium, 10,000 documents: ${what}`,
    oursMs: median(ours.map((times) => times[step])),
    against: "Firebase's persistent cache",
    theirsMs: theirs[step],
    target: { atLeastTimesFaster },
  })
  return [compare('import', 'import', 300), compare('reopen', 'open again', 20)]
}
