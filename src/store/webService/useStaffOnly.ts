import { useEffect, useState } from 'react'

import { getFirebaseAuth, onAuthStateChanged } from '@/platform/signIn/auth'
import type { User } from '@/platform/signIn/types'

/** Whether the user's account is one that an owner made for his staff. False when that cannot be read. */
async function hasStaffClaim(user: User | null): Promise<boolean> {
  const token = await user?.getIdTokenResult().catch(() => undefined)
  return token?.claims.staffOnly === true
}

/** Read once, it holds for every page that asks later: none begins as if he had a business to set up. */
let lastAnswer: { readonly uid: string | undefined; readonly staffOnly: boolean } | undefined

const answerFor = (uid: string | undefined) => lastAnswer?.uid === uid && lastAnswer?.staffOnly === true

/** Such an account has no book of its own and starts none. False until the token has been read. */
export function useStaffOnly(): boolean {
  const [staffOnly, setStaffOnly] = useState(() => answerFor(getFirebaseAuth().currentUser?.uid))

  useEffect(() => {
    const auth = getFirebaseAuth()
    let isWanted = true
    const stop = onAuthStateChanged(auth, async (user) => {
      const answer = await hasStaffClaim(user)
      if (auth.currentUser?.uid !== user?.uid) return
      lastAnswer = { uid: user?.uid, staffOnly: answer }
      if (isWanted) setStaffOnly(answer)
    })
    return () => {
      isWanted = false
      stop()
    }
  }, [])

  return staffOnly
}
