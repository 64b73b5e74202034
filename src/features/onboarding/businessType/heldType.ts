/** The trade that a newcomer chose before he signed in. The phone holds it until there is a business to take it. */
import { type BusinessType, isBusinessType } from '@/core/trade/businessTypes'
import { readKey, writeKey } from '@/store/base/deviceKeys'

const KEY = 'sabrel.businessType.pending'

export function holdBusinessType(type: BusinessType): void {
  writeKey(KEY, type)
}

export function heldBusinessType(): BusinessType | undefined {
  const held = readKey(KEY)
  return isBusinessType(held) ? held : undefined
}

/** Gives it once. A type that this version does not know stays where it is. */
export function takeHeldBusinessType(): BusinessType | undefined {
  const held = heldBusinessType()
  if (held) writeKey(KEY, undefined)
  return held
}
