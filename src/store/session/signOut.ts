/** Signing out, after what can only be done while still signed in, such as taking the phone off the notices. */
import { getFirebaseAuth, signOut } from '@/platform/signIn/auth'

type Step = () => Promise<void> | void

/** Without a line a step may never end, and the user still wants out. */
const STEPS_LIMIT_MS = 4_000

const steps = new Set<Step>()

/** Runs `step` before every sign-out, a forced one too. Gives the function that withdraws it. */
export function beforeSignOut(step: Step): () => void {
  steps.add(step)
  return () => void steps.delete(step)
}

export async function signOutUser(): Promise<void> {
  await new Promise<void>((resolve) => {
    const timer = setTimeout(resolve, STEPS_LIMIT_MS)
    void Promise.allSettled([...steps].map(async (step) => step())).then(() => {
      clearTimeout(timer)
      resolve()
    })
  })
  await signOut(getFirebaseAuth())
}
