/** The built-in database on IndexedDB against Firebase's persistent cache, in Chromium with a profile on disk. */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium } from '@playwright/test'

import { REAL_CLIENT_ENV } from '@/platform/local/testing/realClient'
import { findChromium } from '../e2e/support/chromium'
import { bundle, openScriptTab } from '../e2e/support/databasePage'
import { type Finding, median } from './measure'
import type { Timings } from './support/databaseTab'

/**
 * Times an import and then a reopening of 10,000 documents, in two bundles of one script: ours,
 * and the one built with the real client's environment. Each call of `timesOf` gives its bundle a
 * profile of its own, so a reopening meets just what the import before it left there. The medians
 * of seven rounds become the two comparisons.
 */
declare const timings: Timings

type Times = Record<keyof Timings, number>

const COUNT = 10_000
const ROUNDS = 7
const SOURCE = `import './bench/support/databaseTab'`

async function timesOf(script: string): Promise<Times> {
  const profile = await mkdtemp(join(tmpdir(), 'bench-'))
  const context = await chromium.launchPersistentContext(profile, { executablePath: findChromium() })
  async function inNewTab(step: keyof Timings): Promise<number> {
    const tab = await openScriptTab(context, script)
    // The callback runs in the page, where this module's variables don't exist, so the step and
    // the count travel as its argument.
    const time = await tab.evaluate(({ step, count }) => timings[step](count), { step, count: COUNT })
    await tab.close()
    return time
  }

  try {
    // The order matters: the import ends and its tab is closed before a second tab opens on the
    // same profile. Swapped or started together, the reopening would have no finished import to
    // open.
    return { import: await inNewTab('import'), reopen: await inNewTab('reopen') }
  } finally {
    // Closed first, because a running Chromium still writes to the folder that is removed next.
    await context.close()
    await rm(profile, { recursive: true })
  }
}

export default async function benchmark(): Promise<Finding[]> {
  const [ourScript, theirScript] = [bundle(SOURCE), bundle(SOURCE, REAL_CLIENT_ENV)]
  const ours: Times[] = []
  const theirs: Times[] = []
  // In turns, so that a busy minute of the machine falls on both. One import of Firebase's takes most of a minute.
  for (let round = 0; round < ROUNDS; round++) {
    ours.push(await timesOf(ourScript))
    theirs.push(await timesOf(theirScript))
  }

  const compare = (step: keyof Timings, what: string, atLeastTimesFaster: number): Finding => ({
    what: `database in Chromium, 10,000 documents: ${what}`,
    oursMs: median(ours.map((times) => times[step])),
    against: "Firebase's persistent cache",
    theirsMs: median(theirs.map((times) => times[step])),
    target: { atLeastTimesFaster },
  })
  return [compare('import', 'import', 300), compare('reopen', 'open again', 20)]
}
