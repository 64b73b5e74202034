/**
 * A loop of many operations. Their writes end without waiting for anything outside, so left alone it would
 * hold the only thread to its end: no progress would be drawn, and no stop button heard.
 */
import { now } from '@/platform/device/clock'
import { LONGEST_PIECE_MS } from '@/platform/device/inPieces'
import { nextTask } from '@/platform/device/nextTask'
import { pinBusiness } from './turns'

/** Gives what the loop awaits before each item. It lets the screen in now and then, and fails in another business. */
export function startLongRun(): () => Promise<void> {
  const assertSameBusiness = pinBusiness()
  let busySince = now()
  return async () => {
    if (now() - busySince >= LONGEST_PIECE_MS) {
      await nextTask()
      busySince = now()
    }
    assertSameBusiness()
  }
}
