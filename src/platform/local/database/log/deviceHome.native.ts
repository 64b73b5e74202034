/** Where the phone keeps its log: one SQLite file. Positions are row numbers. */
import { openDatabaseAsync, type SQLiteDatabase } from 'expo-sqlite'

import { type LogHome, type LogLine, lineOf, textOf } from './logHome'

const SET_UP = `
  PRAGMA journal_mode = WAL;
  PRAGMA synchronous = FULL;
  CREATE TABLE IF NOT EXISTS entries (position INTEGER PRIMARY KEY, entry TEXT NOT NULL);
  CREATE TABLE IF NOT EXISTS damaged (entry TEXT NOT NULL);
`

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

  return {
    async readAfter(position) {
      const rows = await (await connection).getAllAsync<{ position: number; entry: string }>(
        'SELECT position, entry FROM entries WHERE position > ? ORDER BY position',
        position,
      )
      return { entries: rows.map(({ entry }) => lineOf(entry)), end: rows.at(-1)?.position ?? position }
    },

    async append(entries, end) {
      await write((sqlite) => insertAfter(end, entries, sqlite))
      return end + entries.length
    },

    async rewrite(entries, end, damaged) {
      await write(async (sqlite) => {
        // Copied inside SQLite, since damaged bytes need not survive being read as text.
        await sqlite.runAsync(
          'INSERT INTO damaged SELECT entry FROM entries ORDER BY position DESC LIMIT ?',
          damaged.length,
        )
        await sqlite.runAsync('DELETE FROM entries')
        await insertAfter(end, entries, sqlite)
      })
      return end + entries.length
    },
  }
}

async function connect(): Promise<SQLiteDatabase> {
  const sqlite = await openDatabaseAsync('books-log.db')
  await sqlite.execAsync(SET_UP)
  return sqlite
}

async function insertAfter(end: number, entries: readonly LogLine[], sqlite: SQLiteDatabase): Promise<void> {
  for (const [index, entry] of entries.entries()) {
    await sqlite.runAsync('INSERT INTO entries VALUES (?, ?)', end + 1 + index, textOf(entry))
  }
}
