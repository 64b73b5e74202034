/**
 * `npm run build`: the browser app as it is deployed, in `dist` or `--output-dir`. To Expo's export it adds the
 * worker that keeps the app's files on the device, the page's content policy, and each file in compressed form.
 */
import { createHash } from 'node:crypto'
import { readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { basename, join } from 'node:path'
import { parseArgs } from 'node:util'
import { brotliCompressSync } from 'node:zlib'
import { loadProjectEnv } from '@expo/env'
import { buildSync } from 'esbuild'

import { contentPolicy } from './contentPolicy.mts'
import { succeeds } from './run.mts'

const WORKER = '/siteWorker.js'

/** Pictures and faces are compressed already. */
const COMPRESSIBLE = /\.(js|html|svg|ico|webmanifest|wasm)$/

const { values } = parseArgs({
  options: { 'output-dir': { type: 'string', default: 'dist' }, 'source-maps': { type: 'boolean' } },
})
const folder = values['output-dir']

const read = (file: string) => readFileSync(join(folder, file))

/** As addresses, without the page itself and what only a developer asks for. */
function filesOfApp(): string[] {
  return readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .map((name) => `/${name.replaceAll('\\', '/')}`)
    .filter((file) => statSync(join(folder, file)).isFile() && !/\.(html|json|map)$/.test(file))
    .sort()
}

/** The scripts that work beside the page, by the attribute in which it names them. */
const HELPERS = {
  'data-picture-worker': 'src/platform/device/pictureWorker.ts',
  'data-sheet-worker': 'src/features/imports/file/sheetWorker.ts',
}

/** Its name carries its content's mark, as those of all assets do: a tab stays with the one that it began with. */
function writeHelper(source: string): string {
  const { outputFiles } = buildSync({
    entryPoints: [source],
    bundle: true,
    minify: true,
    write: false,
  })
  const script = outputFiles[0]?.contents ?? ''
  const file = `/assets/${basename(source, '.ts')}-${createHash('md5').update(script).digest('hex')}.js`
  writeFileSync(join(folder, file), script)
  return file
}

/** The app's own faces are asked for with the scripts, which would else have to run first. */
function finishedPage(files: readonly string[], helpers: string): string {
  const policy = contentPolicy(process.env)
  const faces = files
    .filter((file) => /\/ui\/assets\/faces\/.*\.woff2$/.test(file))
    .map((file) => `<link rel="preload" as="font" type="font/woff2" href="${file}" crossorigin>`)
  return read('index.html')
    .toString()
    .replace('<html ', `<html data-worker="${WORKER}" ${helpers} `)
    .replace(
      /<meta charset[^>]*>/,
      (charset) =>
        `${charset}<meta http-equiv="Content-Security-Policy" content="${policy}">${faces.join('')}`,
    )
}

function writeWorker(page: string, files: readonly string[]): void {
  const version = createHash('sha256').update(page)
  for (const file of files) version.update(file).update(read(file))
  buildSync({
    entryPoints: ['src/shell/start/siteWorker.ts'],
    outfile: join(folder, WORKER),
    bundle: true,
    minify: true,
    charset: 'utf8',
    define: {
      PAGE: JSON.stringify(page),
      FILES: JSON.stringify(files),
      VERSION: JSON.stringify(version.digest('hex').slice(0, 16)),
    },
  })
}

if (
  await succeeds(
    `expo export --platform web --output-dir "${folder}"${values['source-maps'] ? ' --source-maps' : ''}`,
  )
) {
  // The policy names the addresses of the same settings that Expo has compiled in.
  loadProjectEnv(process.cwd(), { mode: 'production', silent: true })
  const helpers = Object.entries(HELPERS).map(([name, source]) => `${name}="${writeHelper(source)}"`)
  const files = filesOfApp()
  const page = finishedPage(files, helpers.join(' '))
  writeFileSync(join(folder, 'index.html'), page)
  writeWorker(page, files)
  for (const file of ['/index.html', WORKER, ...files].filter((each) => COMPRESSIBLE.test(each)))
    writeFileSync(join(folder, `${file}.br`), brotliCompressSync(read(file)))
} else process.exitCode = 1
