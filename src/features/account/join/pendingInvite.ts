/** The invite code of somebody who has yet to sign in. The device keeps it for an hour. */
import { now } from '@/platform/device/clock'
import { createCell, useCell } from '@/store/base/cell'
import { readKey, writeKey } from '@/store/base/deviceKeys'

const KEY = 'sabrel.invite.pending'
const LIFE_MS = 3_600_000

const changes = createCell<void>(undefined)

export function getPendingInvite(): string | null {
  const stored = readKey(KEY)
  if (stored === undefined) return null
  const code = freshCodeIn(stored)
  // Nobody is told of this removal: it happens while drawing, where a notice would draw again.
  if (code === null) writeKey(KEY, undefined)
  return code
}

export function setPendingInvite(code: string): void {
  writeKey(KEY, JSON.stringify({ code, at: now() }))
  changes.set()
}

export function clearPendingInvite(): void {
  writeKey(KEY, undefined)
  changes.set()
}

export function usePendingInvite(): string | null {
  return useCell({ get: getPendingInvite, subscribe: changes.subscribe })
}

function freshCodeIn(stored: string): string | null {
  try {
    const { code, at }: { code?: unknown; at?: unknown } = JSON.parse(stored)
    return typeof code === 'string' && typeof at === 'number' && now() - at < LIFE_MS ? code : null
  } catch {
    return null
  }
}
