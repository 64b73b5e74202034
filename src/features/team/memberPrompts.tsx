/** The three short questions about a member: his removal, his number, a new password. Each stays after a failure. */
import { type PropsWithChildren, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { ShopMembership } from '@/core/team/membership'
import { toName } from '@/core/values/arabicText'
import { removeMembership } from '@/store/team/rosterWrites'
import { resetStaffPassword, setStaffPhone } from '@/store/webService/staff'
import { Button } from '@/ui/controls/Button'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { StaffPass } from './StaffPassSheet'
import { isLongEnough, StaffPhoneField } from './StaffPhoneField'
import { staffErrorText } from './staffErrors'
import { memberName } from './wording'

/**
 * The caller mounts a prompt for one member and takes it away in onClose.
 */
type PromptProps = { member: ShopMembership; onClose: () => void }

/**
 * Asks before removing. The text says what is kept, because the entries he made stay in the books
 * under his name.
 */
export function RemovalPrompt({ member, onClose }: PromptProps) {
  const { isBusy, error, submit } = useSubmit((failure) =>
    refusalText(failure, 'تعذّرت إزالته. تأكد من الاتصال ثم حاول مجددًا.'),
  )
  // onClose is reached only when the removal has succeeded. A rejection skips it and becomes the
  // error text, so the question stays open for another try.
  const remove = async () => {
    await removeMembership(member.shopUid, member.uid)
    onClose()
  }
  return (
    <Prompt title={`تزيل ${memberName(member)} من الفريق؟`}>
      <Muted size={14}>لن يرى دفتر هذا النشاط بعد الآن. ما سجّله يبقى فيه باسمه.</Muted>
      <RefusalNote text={error} />
      <Button variant="danger" busy={isBusy} onPress={() => submit(remove)}>
        نعم، أزِله
      </Button>
      <Cancel disabled={isBusy} onPress={onClose} />
    </Prompt>
  )
}

/**
 * Has two faces: the form, and after a save the outcome in its place. It does not close by itself,
 * because the outcome may ask for a further step.
 */
export function PhonePrompt({ member, onClose, onSaved }: PromptProps & { onSaved: () => void }) {
  const { c } = useTheme()
  const [phone, setPhone] = useState('')
  // Undefined until a save succeeds; once set, it replaces the form, so the same number cannot be
  // sent twice.
  const [outcome, setOutcome] = useState<string>()
  const { isBusy, error, submit } = useSubmit((failure) =>
    staffErrorText(failure, 'تعذّر حفظ الرقم. حاول مجددًا.'),
  )

  // onSaved is called while the prompt is still open, and onClose only when the user presses the
  // last button. A caller that took the prompt away in onSaved would hide the outcome.
  const save = async () => {
    const { hasPassword } = await setStaffPhone(member.uid, phone.trim())
    // A number is of no use for signing in without a password, so somebody who has none is pointed
    // to the prompt that makes one.
    setOutcome(
      hasPassword
        ? 'حُفظ. يدخل الآن بهذا الرقم وكلمة السر التي عنده.'
        : 'حُفظ. ليدخل به، أنشئ له «كلمة سر جديدة».',
    )
    onSaved()
  }

  return (
    <Prompt title={`رقم هاتف ${memberName(member)}`}>
      {outcome ? (
        <>
          <Text role="status" bold size={14} tone={c.paid}>
            {outcome}
          </Text>
          <Button onPress={onClose}>تم</Button>
        </>
      ) : (
        <>
          <StaffPhoneField autoFocus value={phone} onChange={setPhone} />
          <RefusalNote text={error} />
          <Button busy={isBusy} disabled={!isLongEnough(phone)} onPress={() => submit(save)}>
            احفظ الرقم
          </Button>
          <Cancel disabled={isBusy} onPress={onClose} />
        </>
      )}
    </Prompt>
  )
}

/**
 * The general text for a failed reset. It says that the old password still works, so that nobody
 * is told to stop using it.
 */
const NO_NEW_PASSWORD = 'تعذّر إنشاء كلمة سر جديدة. القديمة ما زالت تعمل.'

/**
 * Makes a new password and hands it to the caller, who has to show it. The phone is optional here,
 * so the button is not held back by its length as in PhonePrompt.
 */
export function PasswordPrompt({
  member,
  onClose,
  onPass,
}: PromptProps & { onPass: (pass: StaffPass) => void }) {
  const [phone, setPhone] = useState('')
  const { isBusy, error, submit } = useSubmit((failure) => staffErrorText(failure, NO_NEW_PASSWORD))

  const reset = async () => {
    const answer = await resetStaffPassword(member.uid, phone)
    // The answer is spread first so that the fields after it win: the name as the team knows him,
    // and an empty phone where the service returns none, since StaffPass requires a string.
    // `reset` makes the card say that the old password has stopped.
    onPass({ ...answer, name: memberName(member), phone: answer.phone ?? '', reset: true })
    // Comes after onPass, because this prompt keeps no copy of the new password.
    onClose()
  }

  return (
    <Prompt title={`كلمة سر جديدة ${toName(memberName(member), 'لـ ')}`}>
      <Muted size={14}>تتوقف كلمة السر القديمة فورًا، وتظهر لك الجديدة مرة واحدة.</Muted>
      <StaffPhoneField
        label="رقم الهاتف (اختياري)"
        hint="اتركه فارغًا ليبقى رقمه كما هو. اكتبه إن لم يكن في حسابه رقم ولا بريد."
        value={phone}
        onChange={setPhone}
      />
      <RefusalNote text={error} />
      <Button busy={isBusy} onPress={() => submit(reset)}>
        أنشئ كلمة السر
      </Button>
      <Cancel disabled={isBusy} onPress={onClose} />
    </Prompt>
  )
}

/**
 * The common frame of the three prompts. Its title is marked as a heading so that a screen reader
 * can find it.
 */
function Prompt({ title, children }: PropsWithChildren<{ title: string }>) {
  return (
    <View style={styles.prompt}>
      <Text role="heading" aria-level={2} bold size={18}>
        {title}
      </Text>
      {children}
    </View>
  )
}

/**
 * Disabled while a request runs, so that the prompt is not closed before its answer or its error
 * can be shown.
 */
function Cancel(props: { disabled: boolean; onPress: () => void }) {
  return (
    <Button variant="ghost" {...props}>
      إلغاء
    </Button>
  )
}

const styles = StyleSheet.create({ prompt: { gap: 10, paddingBottom: 8 } })
