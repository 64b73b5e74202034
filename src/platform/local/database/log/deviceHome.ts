/** Where this device keeps its log: in IndexedDB, or in memory where there is no page, as in tests. */
import { indexedDbHome } from './indexedDbHome'
import type { LogHome } from './logHome'
import { memoryHome } from './memoryHome'

export function deviceHome(): LogHome {
  return 'document' in globalThis ? indexedDbHome('books-log') : memoryHome()
}
