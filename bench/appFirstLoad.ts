/** What must cross the line before a newcomer sees his first screen, and how much of it is our own code. */
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { SourceMap } from 'node:module'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'
import type { Page } from '@playwright/test'

import { sumOf } from '@/core/values/numbers'
import { button } from '../e2e/support/app'
import { type Finding, median } from './measure'
import { onNewDevice, withBuild } from './support/builtApp'
import { threeVisits, type Visits } from './support/visits'

const OWN_AT_MOST_KB = 250
const VISITORS = 5
const SCRIPTS = '_expo/static/js/web'

const read = (file: string) => readFileSync(file, 'utf8')
const compressedKb = (contents: readonly (string | Buffer)[]) =>
  sumOf(contents, (content) => gzipSync(content).length) / 1000

/** Every script that the page does not name is held back, so the first screen proves that it needs none of them. */
async function filesOfFirstScreen(page: Page, build: string): Promise<string[]> {
  const html = read(join(build, 'index.html'))
  const files = new Set<string>()
  await page.route(/\.(js|ttf|woff2)$/, async (route) => {
    const path = decodeURIComponent(new URL(route.request().url()).pathname)
    if (path.endsWith('.js') && !html.includes(path)) return
    files.add(join(build, path))
    await route.fallback()
  })
  await page.goto('/', { waitUntil: 'commit' })
  await button(page, 'ابدأ').waitFor()
  return [...files]
}

/**
 * The script as it would be if it held only the libraries. Metro starts each module on a line of its own.
 * A separate build would flatter us by every library in it that the first load does without.
 */
function librariesOf(script: string): string {
  const lines = read(script).split('\n')
  if (!existsSync(`${script}.map`)) return ''
  const map = new SourceMap(JSON.parse(read(`${script}.map`)))
  return lines.filter((line, at) => sourceOfLine(map, at, line.length)?.includes('node_modules/')).join('\n')
}

/** A module's last mapping only marks its end; the one before names its file. What has none counts as ours. */
function sourceOfLine(map: SourceMap, line: number, length: number): string | undefined {
  const end = map.findEntry(line, length)
  if (!('generatedColumn' in end)) return undefined
  const last = map.findEntry(line, end.generatedColumn - 1)
  return 'generatedLine' in last && last.generatedLine === line ? last.originalSource : undefined
}

/** On the slow phone of `support/visits.ts`. */
async function visits(build: string): Promise<Finding[]> {
  const visitors: Visits[] = []
  for (let count = 0; count < VISITORS; count++) visitors.push(await threeVisits(build))
  const taking = (name: keyof Visits, atMost: number) => ({
    what: `slow phone: ${name} visit, to the first screen`,
    value: median(visitors.map((visitor) => visitor[name].ms)),
    unit: 'ms',
    atMost,
  })
  const kb = median(visitors.map(({ first }) => first.kb))
  return [
    taking('first', 6_000),
    { what: 'slow phone: first visit, loaded', value: kb, unit: 'KB', atMost: 750 },
    taking('second', 2_000),
    taking('offline', 2_000),
  ]
}

export default function benchmark(): Promise<Finding[]> {
  return withBuild(async (build) => {
    const files = await onNewDevice(build, (page) => filesOfFirstScreen(page, build))
    const scripts = files.filter((file) => file.endsWith('.js'))
    const faces = files.filter((file) => !file.endsWith('.js'))
    const later = readdirSync(join(build, SCRIPTS))
      .map((name) => join(build, SCRIPTS, name))
      .filter((file) => file.endsWith('.js') && !scripts.includes(file))

    const libraries = compressedKb(scripts.map(librariesOf))
    const own = compressedKb(scripts.map(read)) - libraries
    const size = (what: string, value: number) => ({
      what: `first load, gzipped: ${what}`,
      value,
      unit: 'KB',
    })
    return [
      ...(await visits(build)),
      { ...size('what our own code adds', own), atMost: OWN_AT_MOST_KB },
      size('the libraries', libraries),
      size('the faces', compressedKb(faces.map((file) => readFileSync(file)))),
      size('scripts that follow in the background', compressedKb(later.map(read))),
    ]
  })
}
