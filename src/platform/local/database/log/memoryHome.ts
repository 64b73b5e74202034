/** A log that lasts as long as the process. Opening a second database on it is a restart. */
import type { LogHome, LogLine } from './logHome'

export function memoryHome(): LogHome {
  let start = 0
  let kept: LogLine[] = []
  const end = () => start + kept.length

  return {
    readAfter: async (position) => ({ entries: kept.slice(Math.max(position - start, 0)), end: end() }),

    async append(entries) {
      for (const entry of entries) kept.push(entry)
      return end()
    },

    async rewrite(entries) {
      start = end()
      kept = [...entries]
      return end()
    },
  }
}
