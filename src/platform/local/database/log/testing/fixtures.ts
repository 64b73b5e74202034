/** Homes for tests: one whose disk can fill up, one that several tabs share, and one with a large collection. */
import { DocumentTable, stateAt } from '@/platform/local/database/documents'
import { Log } from '@/platform/local/database/log/log'
import type { LogHome } from '@/platform/local/database/log/logHome'
import { memoryHome } from '@/platform/local/database/log/memoryHome'

export function aFillableHome(home = memoryHome()): LogHome & { isFull: boolean } {
  const full = () => Promise.reject(new Error('ENOSPC: no space left on device'))
  return {
    ...home,
    isFull: false,
    write(...args) {
      return this.isFull ? full() : home.write(...args)
    },
    mend(...args) {
      return this.isFull ? full() : home.mend(...args)
    },
  }
}

export function aSharedHome(): LogHome {
  const listeners: (() => void)[] = []
  let lock = Promise.resolve()
  return {
    ...memoryHome(),
    tabs: {
      exclusively(work) {
        const turn = lock.then(work)
        lock = turn.catch(() => {})
        return turn
      },
      announce() {
        for (const listener of listeners) listener()
      },
      onAnnounced: (listener) => void listeners.push(listener),
    },
  }
}

/** So many documents `{ n: 1 }` in each collection, tidied as after long use: those above 500 are read by themselves. */
export async function aTidiedHome(
  counts: Readonly<Record<string, number>>,
  home = memoryHome(),
): Promise<LogHome> {
  const documents = new DocumentTable()
  for (const [collection, count] of Object.entries(counts)) {
    documents.load(
      collection,
      Array.from({ length: count }, (_, id) => stateAt({ collection, id: `${id}` }, { n: 1 })),
    )
  }
  const log = new Log(home)
  await log.append([documents.all()])
  await log.tidy('all', documents)
  return home
}
