/** Draws documents outside the app, on any paper and in any layout. */
import { createRequire } from 'node:module'

import type { buildPrintHtml } from '@/features/print/page/printHtml'
import { bundle } from './databasePage'

type Job = Parameters<typeof buildPrintHtml>[0]

const SOURCE = `
  import { buildPrintHtml } from '@/features/print/page/printHtml'
  export const draw = (job, rollHeightMm) =>
    buildPrintHtml(job, { rollHeightMm, addressOfFace: async (face) => face })
`

/**
 * Runs the bundle as a CommonJS module inside this process. `require` starts from the project's
 * root, so packages left out of the bundle are found there. The exports are read from `module`
 * after the run, since a bundle may replace that object.
 */
function load(): { draw: (job: Job, rollHeightMm?: number) => Promise<string> } {
  const module = { exports: {} }
  new Function('module', 'exports', 'require', bundle(SOURCE, {}, 'node'))(
    module,
    module.exports,
    createRequire(`${process.cwd()}/package.json`),
  )
  return module.exports as ReturnType<typeof load>
}

/**
 * Kept so that the bundle is built once in a process, however many documents are drawn.
 */
let loaded: ReturnType<typeof load> | undefined

export function drawn(job: Job, rollHeightMm?: number): Promise<string> {
  loaded ??= load()
  return loaded.draw(job, rollHeightMm)
}
