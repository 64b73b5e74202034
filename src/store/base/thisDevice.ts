import { newId } from '@/core/records/record'
import { readKey, writeKey } from './deviceKeys'

const KEY = 'device:id'

let known: string | undefined

/** The name that this device goes by in the books. It is made at the first question, and kept on the device. */
export function thisDevice(): string {
  if (known) return known
  known = readKey(KEY) ?? newId()
  writeKey(KEY, known)
  return known
}
