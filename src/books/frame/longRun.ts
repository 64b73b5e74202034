/**
 * A loop of many operations. Their writes end without waiting for anything outside, so left alone it would
 * hold the only thread to its end: no progress would be drawn, and no stop button heard.
 */
import { startPausing } from '@/platform/device/inPieces'
import { pinBusiness } from './turns'

/** Gives what the loop awaits before each item. It lets the screen in now and then, and fails in another business. */
export function startLongRun(): () => Promise<void> {
  const assertSameBusiness = pinBusiness()
  const pause = startPausing()
  return async () => {
    await pause()
    assertSameBusiness()
  }
}
