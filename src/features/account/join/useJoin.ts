import { router } from 'expo-router'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { cleanName } from '@/core/records/record'
import { messageOf } from '@/core/values/refusal'
import { seeWelcome } from '@/features/onboarding/welcome/welcomeSeen'
import { useSession } from '@/store/session/session'
import { chooseShop } from '@/store/session/switching'
import { saveProfile } from '@/store/webService/account'
import { inviteError, redeemInvite } from '@/store/webService/invites'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { INVITE_CODE_LENGTH, normaliseCode, parseScanned, prettyCode } from './inviteCode'
import { clearPendingInvite, setPendingInvite, usePendingInvite } from './pendingInvite'

/** These say nothing about the code, so it is kept for another try. */
const PASSING_FAILURES = new Set(['', 'failed', 'rate_limited'])

export type Joining = ReturnType<typeof useJoin>

/** `given` only fills the field: a link never joins anybody to a business without a tap of his. */
export function useJoin(given: string | undefined) {
  const { status, user } = useSession()
  const pending = usePendingInvite()
  const [codeText, setCodeText] = useState(parseScanned(given) ?? '')
  const [name, setName] = useState('')
  const [tried, setTried] = useState<string | null>(null)
  const [error, setError] = useState<string | null>(null)
  const { isBusy, run } = useOneAtATime()
  const hasTried = useRef(false)

  const isSignedIn = status === 'authed'
  const needsName = isSignedIn && !user?.displayName?.trim()
  const code = normaliseCode(codeText)
  const isComplete = code.length === INVITE_CODE_LENGTH

  async function redeem(invite: string) {
    if (!needsName || name.trim()) await run(() => tryToJoin(invite))
  }

  async function tryToJoin(invite: string) {
    // A try by hand counts too, or saving the name would set off the automatic one beside it.
    hasTried.current = true
    setTried(invite)
    setError(null)
    try {
      if (needsName) await introduce()
      const { shopUid, shopName } = await redeemInvite(invite)
      chooseShop(shopUid, shopName)
      goHome()
    } catch (failure) {
      if (messageOf(failure) === 'own_shop') goHome()
      else showFailure(failure, invite)
    }
  }

  /** The service takes the name for the roster from the token. */
  async function introduce() {
    await saveProfile({ displayName: cleanName(name) })
    await user?.getIdToken(true)
  }

  function showFailure(failure: unknown, invite: string) {
    setError(inviteError(failure, 'تعذّر استخدام هذا الرمز. تأكّد من الاتصال ثم حاول مجددًا.'))
    setCodeText(prettyCode(invite))
    if (!PASSING_FAILURES.has(messageOf(failure))) clearPendingInvite()
  }

  function submitCode() {
    if (!isComplete) return
    if (!isSignedIn) return keepForAfterSignIn(code)
    if (!needsName) return redeem(code)
    // The code waits as a pending invite, for which the name is asked.
    setError(null)
    setPendingInvite(code)
  }

  const redeemOnce = useEffectEvent((invite: string) => hasTried.current || redeem(invite))
  const waiting = isSignedIn && !needsName ? pending : null
  useEffect(() => {
    if (waiting) redeemOnce(waiting)
  }, [waiting])

  return {
    /** The code that is being redeemed with nothing left to ask. */
    underWay: waiting && !error ? (tried ?? waiting) : null,
    asksName: needsName && pending !== null,
    isSignedIn,
    isBusy,
    isComplete,
    error,
    codeText,
    name,
    setName,
    /** A whole link may be pasted. */
    typeCode: (text: string) =>
      setCodeText(((text.includes('=') && parseScanned(text)) || text).toUpperCase()),
    submitCode,
    submitName: () => pending && redeem(pending),
    goHome,
  }
}

function keepForAfterSignIn(code: string): void {
  seeWelcome()
  setPendingInvite(code)
  // Back to the sign-in screen where he came from it, and to a new one in this one's place where he did not.
  router.dismissTo('/signin')
}

function goHome(): void {
  clearPendingInvite()
  router.replace('/home')
}
