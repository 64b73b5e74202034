/** The log as a file with one entry on each line, for one Node process at a time. Positions are bytes. */
import { existsSync } from 'node:fs'
import { copyFile, type FileHandle, open, readFile, rename } from 'node:fs/promises'
import { dirname } from 'node:path'

import { randomId } from '@/platform/local/database/paths'
import { type LogHome, type LogLine, lineOf, textOf } from './logHome'

export function fileHome(file: string): LogHome {
  return {
    async readAfter(position) {
      const bytes = existsSync(file) ? await readFile(file) : Buffer.alloc(0)
      return { entries: linesOf(bytes.subarray(position).toString()), end: bytes.length }
    },

    async append(entries, end) {
      const bytes = bytesOf(entries)
      await withFile(file, 'a', async (handle) => {
        try {
          await handle.appendFile(bytes)
          await handle.datasync()
        } catch (error) {
          // A full disk may have taken a part, and the writer is about to hear that it took nothing.
          await handle.truncate(end)
          throw error
        }
      })
      if (end === 0) await syncFolderOf(file)
      return end + bytes.length
    },

    async rewrite(entries, _end, damaged) {
      // The whole file goes aside: damaged bytes need not be text, and `damaged` has them only as text.
      if (damaged.length > 0) await copyFile(file, `${file}.damaged-${randomId()}`)
      const bytes = bytesOf(entries)
      await withFile(`${file}.new`, 'w', async (handle) => {
        await handle.writeFile(bytes)
        await handle.datasync()
      })
      await rename(`${file}.new`, file)
      await syncFolderOf(file)
      return bytes.length
    },
  }
}

function bytesOf(lines: readonly LogLine[]): Buffer {
  return Buffer.from(lines.map(textOf).join(''))
}

/** Each comes with its end, if it has one. */
function linesOf(text: string): LogLine[] {
  const lines: LogLine[] = []
  for (let start = 0; start < text.length; ) {
    const end = text.indexOf('\n', start) + 1 || text.length
    lines.push(lineOf(text.slice(start, end)))
    start = end
  }
  return lines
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
