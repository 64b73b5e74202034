/** Where the phone keeps its log: one SQLite file. */
import { openDatabaseAsync, type SQLiteDatabase } from 'expo-sqlite'

import { type Heading, type LogHome, type LogRecord, linesIn } from './logHome'
import { sealed, unsealed } from './sealed'

/** What is deleted is overwritten in the file, where it could be read for long otherwise. */
const SET_UP = `
  PRAGMA journal_mode = WAL;
  PRAGMA synchronous = FULL;
  PRAGMA secure_delete = ON;
  CREATE TABLE IF NOT EXISTS records (position INTEGER PRIMARY KEY, heading TEXT NOT NULL, lines TEXT NOT NULL);
  CREATE TABLE IF NOT EXISTS damaged (lines TEXT NOT NULL);
`

type Row = { readonly position: number; readonly heading: string; readonly lines: string }

export function deviceHome(): LogHome {
  const connection = connect()

  async function write(change: (sqlite: SQLiteDatabase) => Promise<void>): Promise<void> {
    const sqlite = await connection
    await sqlite.execAsync('BEGIN IMMEDIATE')
    try {
      await change(sqlite)
      await sqlite.execAsync('COMMIT')
    } catch (error) {
      // On a full disk SQLite may have rolled back by itself, and a second try would hide the reason.
      if (await sqlite.isInTransactionAsync()) await sqlite.execAsync('ROLLBACK')
      throw error
    }
  }

  /** Without those of which SQLite itself finds the pages damaged. */
  async function readRows(positions: readonly number[]): Promise<readonly Row[]> {
    try {
      return await (await connection).getAllAsync<Row>(
        `SELECT position, lines FROM records WHERE position IN (${positions.join()})`,
      )
    } catch (error) {
      if (!/malformed/.test(String(error))) throw error
      if (positions.length === 1) return []
      // One that is damaged takes all along that are asked for with it.
      return (await Promise.all(positions.map((position) => readRows([position])))).flat()
    }
  }

  return {
    async headingsAfter(position) {
      const rows = await (await connection).getAllAsync<Row>(
        'SELECT heading FROM records WHERE position > ? ORDER BY position',
        position,
      )
      const headings = await Promise.all(rows.map(({ heading }) => unsealed(heading)))
      return headings.flatMap((heading): Heading[] => (heading ? [JSON.parse(heading)] : []))
    },

    async read(positions) {
      const lines = new Map((await readRows(positions)).map((row) => [row.position, linesIn(row.lines)]))
      return positions.map((position) => lines.get(position))
    },

    async write(records) {
      await write(async (sqlite) => {
        const [first] = records
        if (first?.isTidied) await sqlite.runAsync('DELETE FROM records WHERE position > ?', first.previous)
        for (const { makeLines, ...heading } of records)
          await put({ ...heading, lines: await makeLines() }, sqlite)
      })
    },

    async mend(records, damaged) {
      await write(async (sqlite) => {
        await sqlite.runAsync('INSERT INTO damaged VALUES (?)', damaged.join(''))
        for (const record of records) await put(record, sqlite)
      })
    },

    async dropDamaged() {
      await write(async (sqlite) => void (await sqlite.runAsync('DELETE FROM damaged')))
      // Until then, the old pages are still in the file beside it.
      await (await connection).execAsync('PRAGMA wal_checkpoint(TRUNCATE)')
    },
  }
}

async function connect(): Promise<SQLiteDatabase> {
  const sqlite = await openDatabaseAsync('books-log.db')
  await sqlite.execAsync(SET_UP)
  return sqlite
}

async function put({ lines, ...heading }: LogRecord, sqlite: SQLiteDatabase): Promise<void> {
  const row = [heading.position, await sealed(JSON.stringify(heading)), lines.join('')]
  await sqlite.runAsync('INSERT OR REPLACE INTO records VALUES (?, ?, ?)', row)
}
