/** One timed start, in a process of its own: a real start has no warmed-up code and no garbage either. */
import { readFile } from 'node:fs/promises'

import { COLLECTIONS } from '@/core/books'
import { sumOf } from '@/core/values/numbers'
import { accessRules } from '@/platform/local/access/rules'
import { keepSession } from '@/platform/local/accounts/session'
import { openFreshDatabase } from '@/platform/local/database/builtInDatabase'
import { fileHome } from '@/platform/local/database/log/fileHome'
import { getFirebaseAuth } from '@/platform/signIn/auth'
import { writeFlagKey } from '@/store/base/deviceKeys'
import { followUser } from '@/store/session/followUser'
import { migratedKey } from '@/store/session/migration'
import { getData, whenData } from '@/store/state/snapshot'

/** Each gives how much it has read, so that none can pass by doing nothing. */
const STARTS = {
  // Counts bytes, not characters, because the file is read without an encoding.
  bytes: async (file: string) => (await readFile(file)).length,

  // Expects a JSON array on each line and adds up their lengths: lines of 3 and 2 entries give 5.
  // An empty line would make `JSON.parse` throw.
  async parsed(file: string) {
    const lines = (await readFile(file)).toString().split('\n')
    const entries: unknown[][] = lines.map((line) => JSON.parse(line))
    return sumOf(entries, (docs) => docs.length)
  },

  // Session and flag are set before the database opens and the user is followed, and the count is
  // taken only once settings and all collections are there.
  async store(file: string, uid: string) {
    keepSession({ token: uid, uid, authTime: Date.now(), claims: {} })
    writeFlagKey(migratedKey(uid))
    openFreshDatabase({ home: fileHome(file), rules: accessRules })
    await followUser(getFirebaseAuth().currentUser)
    await whenData((books) => Boolean(books.settings) && COLLECTIONS.every((name) => books[name]), 60_000)
    // Settings are waited for but not counted.
    return sumOf(COLLECTIONS, (name) => getData()[name]?.length ?? 0)
  },
}

export type Start = keyof typeof STARTS

export type Timed = { readonly ms: number; readonly count: number }

/**
 * Only `store` uses the uid, so the other starts can be run without one. A start that fails
 * rejects here and gives no time.
 */
async function timeStart([start, file = '', uid = '']: readonly string[]): Promise<Timed> {
  const began = performance.now()
  const count = await STARTS[start as Start](file, uid)
  return { ms: performance.now() - began, count }
}

// Drops the paths of Node and of the script, which leaves start, file and uid in that order.
void timeStart(process.argv.slice(2)).then((timed) => process.send?.(timed, () => process.exit()))
