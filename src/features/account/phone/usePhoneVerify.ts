/*
 * Holds the state of both steps and moves between them. A sent code leads to the code step and
 * starts the wait for a resend; a whole code is checked, and success ends in `onDone`. The
 * requests give their failures back as results, so each handler here sets the error sentence
 * itself.
 */
import { useEffect, useState } from 'react'
import { localMobile } from '@/core/values/localPhone'
import { digitsOnly, toLatinDigits } from '@/core/values/typedNumbers'
import { useCountdown } from '@/features/account/signIn/useCountdown'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useAccountPhone } from './accountPhone'
import { type PhoneFailure, requestPhoneCode, verifyPhoneCode } from './phoneCodes'

const CODE_LENGTH = 6

/** After these the typed code is of no more use, however it is mended. */
const NEEDS_NEW_CODE = new Set(['too_many', 'expired', 'no_code'])

export type PhoneVerify = ReturnType<typeof usePhoneVerify>

/** The two steps of confirming a number: a code is sent to it, and the code is typed. */
export function usePhoneVerify(onDone?: () => void) {
  const { suggest } = useAccountPhone()
  const [step, setStep] = useState<'number' | 'code'>('number')
  const [phone, setPhone] = useState('')
  const [sentTo, setSentTo] = useState('')
  const [code, setCode] = useState('')
  const [isWhatsAppDown, setWhatsAppDown] = useState(false)
  const [secondsLeft, countDownFrom] = useCountdown()
  const { isBusy, error, setError, submit } = useSubmit()

  // The suggestion may arrive after the form is drawn. It fills an empty field and leaves anything
  // already typed alone.
  useEffect(() => setPhone((typed) => typed || localMobile(suggest)), [suggest])

  function send() {
    if (!phone.trim()) return
    submit(async () => {
      const result = await requestPhoneCode(phone)
      if (!result.ok) return notSent(result)
      setSentTo(result.phone ?? '')
      setCode('')
      setStep('code')
      countDownFrom(result.resendAfter ?? 0)
    })
  }

  function notSent({ error: reason, retryAfter, message }: PhoneFailure) {
    if (reason === 'wa_disabled') setWhatsAppDown(true)
    if (reason === 'too_soon' && retryAfter) {
      countDownFrom(retryAfter)
      // A code is already out, so the user can type it. With no number known to this form, as
      // after it was opened afresh, it stays on the number step with the countdown running.
      if (sentTo) setStep('code')
    }
    setError(message)
  }

  function verify(typed: string) {
    if (typed.length !== CODE_LENGTH) return
    submit(async () => {
      const result = await verifyPhoneCode(typed)
      if (result.ok) return onDone?.()
      // After `wrong_code` the digits stay, so that one of them can be mended.
      if (NEEDS_NEW_CODE.has(result.error)) setCode('')
      setError(result.message)
    })
  }

  /** The last digit sends it. One more changes nothing, and must not cost another attempt. */
  function typeCode(text: string) {
    const typed = digitsOnly(toLatinDigits(text)).slice(0, CODE_LENGTH)
    setCode(typed)
    if (typed !== code) verify(typed)
  }

  // `sentTo` and the countdown are kept: `notSent` needs the first to find the way back to the
  // code step.
  function changeNumber() {
    setStep('number')
    setError(undefined)
  }

  return {
    step,
    phone,
    sentTo,
    code,
    isCodeWhole: code.length === CODE_LENGTH,
    isWhatsAppDown,
    secondsLeft,
    isBusy,
    error,
    typePhone: setPhone,
    send,
    typeCode,
    // Wrapped because a press or submit handler passes its event, which must not be taken for the
    // typed code.
    verify: () => verify(code),
    changeNumber,
  }
}
