/**
 * How far this device's clock is behind the server's. It is kept on the device, for the days without a line: only so
 * can what two phones have written then be put in order. Milliseconds; below 0 for a clock that is ahead.
 */
import { type IsoTime, isoTime } from '@/core/values/days'
import { now } from '@/platform/device/clock'
import { inTime, sendToService } from '@/platform/service'
import { HAS_SERVER } from '@/platform/settings'
import { readKey, writeKey } from '@/store/base/deviceKeys'

const KEY = 'sabrel-clock-behind'

/** The server tells whole seconds, and its answer takes a while: a smaller difference is none, a slower answer no use. */
const PRECISE_TO_MS = 10_000

const ASK_EVERY_MS = 600_000

let askedAt = 0
let isFoundRight = false

/** A clock of which nothing is known passes for right, as most are. */
export function clockBehind(): number {
  return Number(readKey(KEY)) || 0
}

/** Now, as the server would say. */
export function serverTime(): IsoTime {
  return isoTime(now() + clockBehind())
}

export function noteClock(behind: number): void {
  isFoundRight = Math.abs(behind) < PRECISE_TO_MS
  writeKey(KEY, isFoundRight ? undefined : String(Math.round(behind)))
}

/**
 * Whoever had no line may have set his clock meanwhile. That can't be seen sooner: the clock that nobody sets stands still
 * while some phones sleep, which looks the same.
 */
export function doubtClock(): void {
  isFoundRight = false
}

/**
 * For every moment with a line; nobody waits for it. A clock that is off is asked about again, because a phone often puts
 * it right once it has a line.
 */
export async function checkClock(): Promise<void> {
  const sentAt = now()
  // A clock that has jumped may say that the last time is still to come.
  if (!HAS_SERVER || isFoundRight || Math.abs(sentAt - askedAt) < ASK_EVERY_MS) return
  askedAt = sentAt
  try {
    // Any answer tells the time, also a refusal.
    const ask = (signal: AbortSignal) => sendToService('/api/app/version', { cache: 'no-store', signal })
    const { headers } = await inTime(ask, PRECISE_TO_MS)
    const answeredAt = now()
    // The clock was put right meanwhile, or the phone has slept.
    if (Math.abs(answeredAt - sentAt) > PRECISE_TO_MS) return
    const told = Date.parse(headers.get('Date') ?? '')
    // A browser may hide it from the page.
    noteClock(Number.isNaN(told) ? 0 : told - (sentAt + answeredAt) / 2)
  } catch {
    // A later contact asks again.
  }
}
