/** What the views remember of a business must not stay in memory once that business is closed. */
import { getData, subscribeData } from '@/store/state/snapshot'

export function whenBooksClose(forget: () => void): void {
  subscribeData(() => {
    if (Object.keys(getData()).length === 0) forget()
  })
}
