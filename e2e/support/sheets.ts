/** Draws documents outside the app, on any paper and in any layout. */
import { createRequire } from 'node:module'
import { buildSync } from 'esbuild'

import type { buildPrintHtml } from '../../src/features/print/page/printHtml'

type Job = Parameters<typeof buildPrintHtml>[0]

const SOURCE = `
  import { buildPrintHtml } from '@/features/print/page/printHtml'
  export const draw = (job, rollHeightMm) =>
    buildPrintHtml(job, { rollHeightMm, addressOfFace: async (face) => face })
`

function load(): { draw: (job: Job, rollHeightMm?: number) => Promise<string> } {
  const { outputFiles } = buildSync({
    stdin: { contents: SOURCE, resolveDir: process.cwd(), loader: 'ts' },
    bundle: true,
    write: false,
    format: 'cjs',
    platform: 'node',
    jsx: 'automatic',
    loader: { '.woff2': 'dataurl' },
  })
  const module = { exports: {} }
  new Function('module', 'exports', 'require', outputFiles[0]?.text ?? '')(
    module,
    module.exports,
    createRequire(`${process.cwd()}/package.json`),
  )
  return module.exports as ReturnType<typeof load>
}

let loaded: ReturnType<typeof load> | undefined

export function drawn(job: Job, rollHeightMm?: number): Promise<string> {
  loaded ??= load()
  return loaded.draw(job, rollHeightMm)
}
