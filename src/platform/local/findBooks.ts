import { accountPath } from './accounts/account'
import { deviceServer } from './database/deviceServer'
import { addressOf } from './database/paths'
import { settingsPath } from './service/businesses'

/** "gone": the device's storage opens, and holds neither an account nor a business of this user. */
export type FoundBooks = 'kept' | 'gone' | 'unreadable'

/** What this device, which remembers him as signed in, still holds of him. */
export async function findBooks(uid: string): Promise<FoundBooks> {
  const { opened, documents } = deviceServer()
  try {
    await opened
  } catch {
    return 'unreadable'
  }
  const isKept = [accountPath(uid), settingsPath(uid)].some((path) => documents.get(addressOf(path)))
  return isKept ? 'kept' : 'gone'
}

/** Ends when the books have been read to their end. False where that failed, though they were found. */
export function areBooksReadable(): Promise<boolean> {
  return deviceServer().complete.then(
    () => true,
    () => false,
  )
}
