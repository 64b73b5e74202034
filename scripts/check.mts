/** `npm run check`: types, format, lint, and the direction of imports (`biome.json`, and `areas.mts` for the areas). */
import { importsOutOfOrder } from './areas.mts'
import { succeeds } from './run.mts'

const results = await Promise.all([
  // This writes the types of the routes. Without them a link to a dead route would pass.
  succeeds('expo customize tsconfig.json').then((written) => written && succeeds('tsc')),
  succeeds('biome check --error-on-warnings'),
])

const misplaced = importsOutOfOrder()
for (const line of misplaced) console.error(line)

process.exitCode = results.every(Boolean) && misplaced.length === 0 ? 0 : 1
