/*
 * Signs a user in with a code sent by mail. A request that succeeds starts the resend countdown
 * and records the sending, and that record sets off timed questions about the fate of the mail. A
 * complete code is exchanged for a token, which Firebase then accepts as the sign-in. Requests and
 * checks go through the shared `attempt`, so they exclude each other and report failures in one
 * place; the status questions run beside it and fail silently.
 */
import { useEffect, useState } from 'react'
import { getFirebaseAuth, signInWithCustomToken } from '@/platform/signIn/auth'
import { askService, ServiceError } from '@/store/webService/askService'
import {
  CODE_LENGTH,
  type DeliveryNotice,
  deliveryMessage,
  RESEND_SECONDS,
  STATUS_CHECKS_MS,
} from './emailCode'
import { codeCheckError, codeRequestError } from './signInErrors'
import type { Attempts } from './useAttempts'
import { useCountdown } from './useCountdown'

type Sending = { readonly email: string }

export type CodeSignIn = ReturnType<typeof useCodeSignIn>

/** Asking for a code for the address, waiting for it, and checking it. */
export function useCodeSignIn(email: string, { attempt }: Attempts, onSent: () => void) {
  const [code, setCode] = useState('')
  const [lastSent, setLastSent] = useState<Sending>()
  const [secondsLeft, countDownFrom] = useCountdown()
  const delivery = useDelivery(lastSent)

  async function send() {
    try {
      await askAboutCode('request', { email })
    } catch (error) {
      const isTooSoon = error instanceof ServiceError && error.message === 'too_soon'
      // The service's own waiting time replaces the usual one. The error is still thrown on,
      // because `attempt` has to show its sentence.
      if (isTooSoon && error.retryAfter) countDownFrom(error.retryAfter)
      throw error
    }
    setCode('')
    countDownFrom(RESEND_SECONDS)
    // A new object each time, even for the same address: its identity is what restarts the status
    // checks.
    setLastSent({ email })
    onSent()
  }

  async function check(typed: string) {
    const { token } = await askAboutCode<{ token: string }>('verify', { email, code: typed })
    if (!token) throw new ServiceError('failed')
    await signInWithCustomToken(getFirebaseAuth(), token)
  }

  function requestCode() {
    if (email) attempt('email', send, codeRequestError)
  }

  function verifyCode(typed: string) {
    attempt('verify', () => check(typed), codeCheckError)
  }

  /** The last digit sends it. */
  function typeCode(text: string) {
    const typed = text.slice(0, CODE_LENGTH)
    setCode(typed)
    // A seventh digit after 123456 is cut off and leaves the same code, so it is not sent twice.
    if (typed.length === CODE_LENGTH && typed !== code) verifyCode(typed)
  }

  // Editing the address makes isSent false until a code is requested for the new one.
  return { code, secondsLeft, delivery, isSent: lastSent?.email === email, requestCode, verifyCode, typeCode }
}

function askAboutCode<Answer extends object>(step: 'request' | 'verify' | 'status', body: object) {
  return askService<Answer>(`/api/auth/otp/${step}`, { as: 'nobody', body })
}

/** What the service has said of the last mail. */
function useDelivery(sending: Sending | undefined): DeliveryNotice | null {
  const [notice, setNotice] = useState<DeliveryNotice | null>(null)

  useEffect(() => {
    if (!sending) return
    let isLast = true
    const check = () =>
      askAboutCode<{ state: string; reason: string }>('status', sending).then(
        ({ state, reason }) => isLast && setNotice(deliveryMessage(state, reason)),
        // The code may arrive all the same.
        () => undefined,
      )
    const timers = STATUS_CHECKS_MS.map((delay) => setTimeout(check, delay))
    return () => {
      // Clearing the timers stops checks that have not begun; this flag drops the answer of one
      // already under way.
      isLast = false
      timers.forEach(clearTimeout)
      setNotice(null)
    }
  }, [sending])

  return notice
}
