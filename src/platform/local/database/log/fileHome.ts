/** The log as a file, for one Node process at a time: for each record a line with its heading, and then its own. */
import { existsSync } from 'node:fs'
import { copyFile, type FileHandle, open, readdir, readFile, rename, rm } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'

import { randomId } from '@/platform/local/database/paths'
import { type Heading, type LogHome, type LogRecord, linesIn } from './logHome'
import { sealed, unsealed } from './sealed'

const HEADING_MARK = '#'

/** With the number of its lines, as an append that was cut short must not pass for a whole one. */
type FileHeading = Heading & { readonly count: number }

export function fileHome(file: string): LogHome {
  /** Kept between a reading of the headings and the next change. */
  let contents: Promise<readonly LogRecord[]> | undefined

  const records = () => {
    contents ??= recordsIn(file)
    return contents
  }

  async function replaceFile(kept: readonly LogRecord[]): Promise<void> {
    contents = undefined
    await withFile(`${file}.new`, 'w', async (handle) => {
      for (const record of kept) await handle.appendFile(await textOf(record))
      await handle.datasync()
    })
    await rename(`${file}.new`, file)
    await syncFolderOf(file)
  }

  return {
    headingsAfter: async (position) => (await records()).filter((record) => record.position > position),

    async read(positions) {
      const lines = new Map((await records()).map((record) => [record.position, record.lines]))
      return positions.map((position) => lines.get(position))
    },

    async write(added) {
      const made: LogRecord[] = []
      for (const { makeLines, ...heading } of added) made.push({ ...heading, lines: await makeLines() })
      const [first] = made
      if (first?.isTidied) {
        const kept = (await records()).filter(({ position }) => position <= first.previous)
        return replaceFile([...kept, ...made])
      }

      contents = undefined
      const isNew = !existsSync(file)
      const text = (await Promise.all(made.map(textOf))).join('')
      await withFile(file, 'a+', async (handle) => {
        const { size } = await handle.stat()
        try {
          // What was cut short stays damaged: with a mere end it could pass for a whole line.
          await handle.appendFile((await endsInLine(handle, size)) ? text : `?\n${text}`)
          await handle.datasync()
        } catch (error) {
          // A full disk may have taken a part, and the writer is about to hear that it took nothing.
          await handle.truncate(size)
          throw error
        }
      })
      if (isNew) await syncFolderOf(file)
    },

    async mend(mended) {
      // The whole file goes aside: damaged bytes need not be text.
      await copyFile(file, `${file}.damaged-${randomId()}`)
      const places = new Map(mended.map((record) => [record.position, record]))
      await replaceFile((await records()).map((record) => places.get(record.position) ?? record))
    },

    async dropDamaged() {
      const folder = dirname(file)
      const damaged = (await readdir(folder)).filter((name) => name.startsWith(`${basename(file)}.damaged-`))
      for (const name of damaged) await rm(join(folder, name))
    },
  }
}

async function recordsIn(file: string): Promise<LogRecord[]> {
  const records: (FileHeading & { lines: string[] })[] = []
  let isHeadless = false
  for (const line of existsSync(file) ? linesIn(await readFile(file, 'utf8')) : []) {
    const heading = line[0] === HEADING_MARK && (await unsealed(line.slice(1)))
    if (heading) records.push({ ...JSON.parse(heading), lines: [] })
    // Those below a damaged heading are read with the record before it.
    else if (records.length > 0) records.at(-1)?.lines.push(line)
    else isHeadless = true
  }
  if (isHeadless) records.unshift({ position: 1, previous: 0, docs: 0, count: 1, lines: [''] })

  // In one piece they are read as damaged: a batch is there whole or not at all.
  const last = records.at(-1)
  if (last && last.lines.length < last.count) last.lines = [last.lines.join('')]
  return records.map(({ count: _, ...record }) => record)
}

async function textOf({ lines, ...heading }: LogRecord): Promise<string> {
  const ownLine = await sealed(JSON.stringify({ ...heading, count: lines.length } satisfies FileHeading))
  return [HEADING_MARK, ownLine, ...lines].join('')
}

async function endsInLine(handle: FileHandle, size: number): Promise<boolean> {
  if (size === 0) return true
  const { buffer } = await handle.read(Buffer.alloc(1), 0, 1, size - 1)
  return buffer.toString() === '\n'
}

async function withFile(
  path: string,
  mode: string,
  work: (handle: FileHandle) => Promise<void>,
): Promise<void> {
  const handle = await open(path, mode)
  await work(handle).finally(() => handle.close())
}

/** Makes a file's new name last. Windows cannot do this for a folder, and the name is there all the same. */
async function syncFolderOf(file: string): Promise<void> {
  await withFile(dirname(file), 'r', (folder) => folder.sync()).catch(() => {})
}
