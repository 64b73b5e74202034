/*
 * Asks for the e-mail address and requests a code for it, with side ways to the password step. The
 * address belongs to the parent, so it is still there in the steps that follow. Moving on is left
 * to callbacks, and a link to the code step appears once a code has been sent.
 */
import { PillButton } from '@/ui/controls/PillButton'
import { QuietLink } from '@/ui/forms/QuietLink'
import { TextLink } from '@/ui/forms/TextLink'
import { type Address, EmailField } from './fields'
import { LinkRow, Step, type StepFrame } from './Step'
import type { CodeSignIn } from './useCodeSignIn'

type EmailStepProps = StepFrame & {
  address: Address
  byCode: CodeSignIn
  /**
   * Only reopens the code step for a code already sent; requesting a new one goes through
   * byCode.requestCode.
   */
  onCode: () => void
  /**
   * True opens the password step for a new account, false for an existing one.
   */
  onPassword: (isCreating: boolean) => void
}

export function EmailStep({ address, byCode, onCode, onPassword, ...frame }: EmailStepProps) {
  const { busy } = frame.attempts
  // Any running attempt locks the field and the links, so the address cannot change under a
  // request that is using it.
  const isBusy = busy !== null
  return (
    <Step
      {...frame}
      picture="mail"
      title="ادخل ببريدك"
      lead="نرسل إليك رمزًا من 6 أرقام. إن لم يكن لك حساب أنشأناه لك."
      links={
        <>
          {byCode.isSent && (
            <QuietLink lead="وصلك الرمز؟" label="اكتبه الآن" disabled={isBusy} onPress={onCode} />
          )}
          <LinkRow>
            <TextLink label="الدخول بكلمة السر" disabled={isBusy} onPress={() => onPassword(false)} />
            <TextLink label="حساب جديد بكلمة سر" disabled={isBusy} onPress={() => onPassword(true)} />
          </LinkRow>
        </>
      }
    >
      <EmailField
        autoFocus
        address={address}
        readOnly={isBusy}
        returnKeyType="send"
        onSubmitEditing={byCode.requestCode}
      />
      <PillButton
        label="أرسل الرمز"
        busy={busy === 'email'}
        disabled={address.value.trim() === ''}
        onPress={byCode.requestCode}
      />
    </Step>
  )
}
