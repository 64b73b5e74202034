/*
 * Draws the two steps of confirming a number, one at a time. What is typed, sent and counted down
 * lives in `usePhoneVerify`; the steps show its values and call its methods, and a finished
 * request there decides which step is drawn next.
 */
import { StyleSheet, View } from 'react-native'
import { localMobile } from '@/core/values/localPhone'
import { WhatsAppMark } from '@/ui/brand/marks'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { figureFieldStyle, Input } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { TextLink } from '@/ui/forms/TextLink'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { font } from '@/ui/theme/tokens'
import { type PhoneVerify, usePhoneVerify } from './usePhoneVerify'

type PhoneVerifyFormProps = {
  /**
   * Called once the service has confirmed the number. A caller that leaves it out can follow the
   * shared phone state instead.
   */
  onDone?: () => void
  /** Offered only when no code can be sent. */
  onSkip?: () => void
}

/**
 * Counts signs as typed, not digits: `+218 91 234 5678` already takes 16.
 */
const LONGEST_PHONE = 20

export function PhoneVerifyForm({ onDone, onSkip }: PhoneVerifyFormProps) {
  // The hook is called here and not inside a step, because a step is unmounted when the other is
  // shown. This way the number, the code and the countdown outlive the change.
  const form = usePhoneVerify(onDone)
  return (
    <View style={styles.form}>
      {form.step === 'number' ? <NumberStep form={form} onSkip={onSkip} /> : <CodeStep form={form} />}
    </View>
  )
}

/**
 * The button for going on needs two things: a sending that was refused with `wa_disabled`, and a
 * caller that gave `onSkip`. The profile card gives none, so it does not appear there.
 */
function NumberStep({ form, onSkip }: { form: PhoneVerify; onSkip: (() => void) | undefined }) {
  const { c } = useTheme()
  return (
    <>
      <Field
        label="رقم هاتفك"
        hint="رقم واتساب الذي تستخدمه. غير رقم الهاتف المطبوع على فواتيرك، وذاك تغيّره متى شئت."
      >
        <Input
          placeholder="09xxxxxxxx"
          keyboardType="phone-pad"
          autoComplete="tel"
          returnKeyType="send"
          maxLength={LONGEST_PHONE}
          value={form.phone}
          onChangeText={form.typePhone}
          onSubmitEditing={form.send}
          style={figureFieldStyle}
        />
      </Field>
      <Button
        icon={<WhatsAppMark color={c.accentInk} />}
        busy={form.isBusy}
        disabled={!form.phone.trim()}
        onPress={form.send}
      >
        أرسل الرمز على واتساب
      </Button>
      <RefusalNote text={form.error} align="center" />
      {form.isWhatsAppDown && onSkip && (
        <Button variant="secondary" onPress={onSkip}>
          تابع الآن
        </Button>
      )}
    </>
  )
}

/**
 * The input has no length limit because `typeCode` does the cutting. A pasted `123 456` has seven
 * signs, and a limit of six would lose its last digit before the space is taken out. The button
 * sends the same six digits again after a failure, which typing them unchanged does not do.
 */
function CodeStep({ form }: { form: PhoneVerify }) {
  const { c } = useTheme()
  // The wait holds back the resend link but not the change of number. Asking from the number step
  // before the wait is over can therefore be refused as `too_soon`, which brings the user back
  // here.
  const { secondsLeft, isBusy } = form
  return (
    <>
      <View style={[styles.banner, { backgroundColor: c.paidSoft }]}>
        <WhatsAppMark size={24} color={c.paid} />
        <Text grow size={13}>
          {'أرسلنا رمزًا من 6 أرقام على واتساب إلى '}
          <Num bold size={13}>
            {localMobile(form.sentTo)}
          </Num>
        </Text>
      </View>
      <Field label="رمز التأكيد">
        <Input
          autoFocus
          placeholder="000000"
          keyboardType="number-pad"
          autoComplete="one-time-code"
          value={form.code}
          onChangeText={form.typeCode}
          onSubmitEditing={form.verify}
          style={styles.code}
        />
      </Field>
      <Button busy={isBusy} disabled={!form.isCodeWhole} onPress={form.verify}>
        تأكيد الرقم
      </Button>
      <RefusalNote text={form.error} align="center" />
      <View style={styles.links}>
        <TextLink
          label={secondsLeft > 0 ? `إعادة الإرسال بعد ${secondsLeft} ث` : 'إعادة إرسال الرمز'}
          disabled={isBusy || secondsLeft > 0}
          onPress={form.send}
        />
        <TextLink label="تغيير الرقم" onPress={form.changeNumber} />
      </View>
    </>
  )
}

const styles = StyleSheet.create({
  form: { gap: 12 },
  banner: { flexDirection: 'row', alignItems: 'center', gap: 10, padding: 12, borderRadius: 10 },
  code: { minHeight: 60, fontFamily: font.figureBold, fontSize: 26, letterSpacing: 8, textAlign: 'center' },
  links: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', gap: 12 },
})
