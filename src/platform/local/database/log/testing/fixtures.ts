/** Homes for tests: one whose disk can fill up, and one that several tabs share. */
import type { LogHome } from '@/platform/local/database/log/logHome'
import { memoryHome } from '@/platform/local/database/log/memoryHome'

export function aFillableHome(home = memoryHome()): LogHome & { isFull: boolean } {
  const full = () => Promise.reject(new Error('ENOSPC: no space left on device'))
  return {
    isFull: false,
    readAfter: home.readAfter,
    append(...args) {
      return this.isFull ? full() : home.append(...args)
    },
    rewrite(...args) {
      return this.isFull ? full() : home.rewrite(...args)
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
        lock = lock.then(work)
        return lock
      },
      announce() {
        for (const listener of listeners) listener()
      },
      onAnnounced: (listener) => void listeners.push(listener),
    },
  }
}
