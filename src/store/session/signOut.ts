/** Signing out, after what can only be done while still signed in, such as taking the phone off the notices. */
import { LedgerRefusal } from '@/core/values/refusal'
import { answerWithin } from '@/platform/device/answerWithin'
import { getFirebaseAuth, signOut } from '@/platform/signIn/auth'
import { DEMO_SERVER_MESSAGE, isDemo } from '@/store/demo/demoMode'

type Step = () => Promise<void> | void

/** Without a line a step may never end, and the user still wants out. */
const STEPS_LIMIT_MS = 4_000

const steps = new Set<Step>()

/** Runs `step` before every sign-out, a forced one too. Gives the function that withdraws it. */
export function beforeSignOut(step: Step): () => void {
  steps.add(step)
  return () => void steps.delete(step)
}

let isLeaving = false

/** Whether the user is on his way out. What a step has taken back must not be set up again. */
export function isSigningOut(): boolean {
  return isLeaving
}

export async function signOutUser(): Promise<void> {
  // Behind the demo is the session of whoever opened it, and no page of the demo would show that it has ended.
  if (isDemo()) throw new LedgerRefusal(DEMO_SERVER_MESSAGE)
  isLeaving = true
  try {
    await answerWithin(STEPS_LIMIT_MS, Promise.allSettled([...steps].map(async (step) => step())))
    await signOut(getFirebaseAuth())
  } finally {
    isLeaving = false
  }
}
