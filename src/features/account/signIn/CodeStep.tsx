/*
 * Takes the code that was sent to the e-mail address and hands it over for checking. The code, the
 * countdown and any trouble with delivery live in byCode, so this step keeps no state and loses
 * nothing when it is left and opened again. Both ways of correcting the address use the frame's
 * onBack.
 */
import { PillButton } from '@/ui/controls/PillButton'
import { TextLink } from '@/ui/forms/TextLink'
import { Num } from '@/ui/text/Num'
import { CODE_LENGTH } from './emailCode'
import { CodeField } from './fields'
import { LinkRow, Notice, Step, type StepFrame } from './Step'
import type { CodeSignIn } from './useCodeSignIn'

type CodeStepProps = StepFrame & { email: string; byCode: CodeSignIn }

export function CodeStep({ email, byCode, ...frame }: CodeStepProps) {
  const { code, secondsLeft, delivery } = byCode
  // Names the attempt that is running, or is null. Only 'verify' makes the button here show as
  // busy, but any attempt disables it and the links.
  const { busy } = frame.attempts
  const isBusy = busy !== null
  // Shared by the keyboard's submit key and the button, so both check the same code.
  const verify = () => byCode.verifyCode(code)

  // With secondsLeft at 20 the resend link shows the 20 and is disabled; at 0 it turns into a
  // plain resend link, unless an attempt is running.
  return (
    <Step
      {...frame}
      picture="shield"
      title="اكتب الرمز الذي أرسلناه"
      lead={<Num>{email}</Num>}
      links={
        <LinkRow>
          <TextLink
            label={secondsLeft > 0 ? `أعد الإرسال بعد ${secondsLeft} ث` : 'أعد إرسال الرمز'}
            disabled={isBusy || secondsLeft > 0}
            onPress={byCode.requestCode}
          />
          <TextLink label="غيّر البريد" disabled={isBusy} onPress={frame.onBack} />
        </LinkRow>
      }
    >
      <CodeField
        autoFocus
        label="رمز الدخول"
        placeholder={'·'.repeat(CODE_LENGTH)}
        keyboardType="number-pad"
        autoComplete="one-time-code"
        value={code}
        onChangeText={byCode.typeCode}
        onSubmitEditing={verify}
      />
      <PillButton
        label="تأكيد"
        busy={busy === 'verify'}
        disabled={isBusy || code.length < CODE_LENGTH}
        onPress={verify}
      />
      {delivery && (
        <Notice tone="warn" text={delivery.text}>
          {delivery.backToEmail && <TextLink label="صحّح البريد" onPress={frame.onBack} />}
        </Notice>
      )}
    </Step>
  )
}
