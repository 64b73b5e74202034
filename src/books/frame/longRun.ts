/**
 * A loop of many operations. Their writes end without waiting for anything outside, so left alone it would
 * hold the only thread to its end: no progress would be drawn, and no stop button heard.
 */
import { now } from '@/platform/device/clock'
import { pinBusiness } from './turns'

const LONGEST_STRETCH_MS = 50

/** Gives what the loop awaits before each item. It lets the screen in now and then, and fails in another business. */
export function startLongRun(): () => Promise<void> {
  const assertSameBusiness = pinBusiness()
  let busySince = now()
  return async () => {
    if (now() - busySince >= LONGEST_STRETCH_MS) {
      await new Promise((resume) => setTimeout(resume))
      busySince = now()
    }
    assertSameBusiness()
  }
}
