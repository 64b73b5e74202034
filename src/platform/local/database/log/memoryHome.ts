/** A log that lasts as long as the process. Opening a second database on it is a restart. */
import type { LogHome, LogRecord } from './logHome'

export function memoryHome(): LogHome {
  let kept: LogRecord[] = []
  return {
    headingsAfter: async (position) => kept.filter((record) => record.position > position),
    read: async (positions) => {
      const byPosition = new Map(kept.map((record) => [record.position, record.lines]))
      return positions.map((position) => byPosition.get(position))
    },

    async write(records) {
      const added: LogRecord[] = []
      for (const record of records) added.push({ ...record, lines: await record.makeLines() })
      const previous = records[0]?.previous ?? Infinity
      kept = [...kept.filter(({ position }) => position <= previous), ...added]
    },

    async mend(records) {
      kept = kept.map((old) => records.find(({ position }) => position === old.position) ?? old)
    },

    dropDamaged: async () => {},
  }
}
