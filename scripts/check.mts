/**
 * `npm run check`: types, format, lint, the direction of imports (`biome.json`, and `areas.mts` for the areas),
 * and a row for each page.
 */
import { importsOutOfOrder } from './areas.mts'
import { pagesWithoutTheirPair } from './pages.mts'
import { succeeds } from './run.mts'

const results = await Promise.all([
  // This writes the types of the routes. Without them a link to a dead route would pass.
  succeeds('expo customize tsconfig.json').then((written) => written && succeeds('tsc')),
  succeeds('biome check --error-on-warnings'),
])

const faults = [...importsOutOfOrder(), ...pagesWithoutTheirPair()]
for (const line of faults) console.error(line)

process.exitCode = results.every(Boolean) && faults.length === 0 ? 0 : 1
