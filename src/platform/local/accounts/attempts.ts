/** How often something may be tried: a password, a code, a message. Counts outlive a restart. */
import { now } from '@/platform/device/clock'
import type { PrivilegedReader } from '@/platform/local/database/accessRules'
import { privilegedDb } from '@/platform/local/database/deviceServer'

export const MINUTE_MS = 60_000
export const HOUR_MS = 60 * MINUTE_MS

/** After `most` attempts within `periodMs`, the next must wait that long. */
export type Limit = { readonly name: string; readonly most: number; readonly periodMs: number }

type Count = { readonly attempts: number; readonly endsAt: number }

export const PASSWORD_ATTEMPTS: Limit = { name: 'password', most: 5, periodMs: 15 * MINUTE_MS }

const pathOf = (limit: Limit, who: string) => `attempts/${limit.name}-${encodeURIComponent(who)}`

/**
 * Counts one attempt, or answers the moment until which there may be none.
 * It is called before the attempt is judged, so that many at once are all counted.
 */
export function countAttempt(limit: Limit, who: string): Promise<number | undefined> {
  return privilegedDb.transact((documents) => {
    const running = runningCount(documents, limit, who)
    if (running && running.attempts >= limit.most) return running.endsAt

    const attempts = (running?.attempts ?? 0) + 1
    const endsAt = running && attempts < limit.most ? running.endsAt : now() + limit.periodMs
    documents.set(pathOf(limit, who), { attempts, endsAt })
    return undefined
  })
}

export function attemptsLeft(limit: Limit, who: string): Promise<number> {
  return privilegedDb.read((documents) => limit.most - (runningCount(documents, limit, who)?.attempts ?? 0))
}

function runningCount(documents: PrivilegedReader, limit: Limit, who: string): Count | undefined {
  const stored = documents.get(pathOf(limit, who)) as Count | undefined
  const timeLeft = stored ? stored.endsAt - now() : 0
  // One that ends later than a whole period from now was begun under a clock that ran ahead.
  return timeLeft > 0 && timeLeft <= limit.periodMs ? stored : undefined
}

export function forgetAttempts(limit: Limit, who: string): Promise<void> {
  return privilegedDb.transact((documents) => documents.delete(pathOf(limit, who)))
}
