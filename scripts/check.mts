/** `npm run check`: types, format, lint, and the direction of imports between the folders (`biome.json`). */
import { succeeds } from './run.mts'

const results = await Promise.all([
  // This writes the types of the routes. Without them a link to a dead route would pass.
  succeeds('expo customize tsconfig.json').then((written) => written && succeeds('tsc')),
  succeeds('biome check --error-on-warnings'),
])

process.exitCode = results.every(Boolean) ? 0 : 1
