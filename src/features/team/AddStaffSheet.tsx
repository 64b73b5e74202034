/*
 * Collects a name, phone, role and optional email, and asks the service for an account. Success
 * replaces the form with the pass, while a number that is already taken adds the offer of an
 * invite below the error. Both ways call onAdded, so the parent hears of either, and neither
 * closes the sheet by itself.
 */
import { useState } from 'react'

import { cleanName, cleanText } from '@/core/records/record'
import type { StaffRole } from '@/core/team/membership'
import { createStaffAccount } from '@/store/webService/staff'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { Input } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { EditSheet } from '@/ui/sheets/EditSheet'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { InviteInstead } from './InviteInstead'
import { likeliestRole, RolePicker } from './RolePicker'
import { PassBody, type StaffPass } from './StaffPassSheet'
import { isLongEnough, StaffPhoneField } from './StaffPhoneField'
import { STAFF_ERRORS, staffErrorText } from './staffErrors'

type AddStaffSheetProps = { roles: readonly StaffRole[]; onClose: () => void; onAdded: () => void }

const NOT_ADDED = 'تعذّرت الإضافة. تأكد من الاتصال ثم حاول مجددًا.'

/** Makes an account for a new member of staff, and then turns into his pass. */
export function AddStaffSheet({ roles, onClose, onAdded }: AddStaffSheetProps) {
  const { c } = useTheme()
  const [typedName, setName] = useState('')
  const [phone, setPhone] = useState('')
  const [email, setEmail] = useState('')
  // The roles give only the starting choice. If the list changes later, the chosen role stays as
  // it is.
  const [role, setRole] = useState(likeliestRole(roles))
  const [pass, setPass] = useState<StaffPass>()
  const [invitedPhone, setInvitedPhone] = useState<string>()
  // The failure is kept as text, and the form below compares that text with the 'phone_taken'
  // entry of STAFF_ERRORS to decide on InviteInstead. staffErrorText must therefore hand back that
  // entry unchanged.
  const { isBusy, error, submit } = useSubmit((failure) => staffErrorText(failure, NOT_ADDED))
  // The cleaned name is what is sent, what titles the pass and what enables the button, so all
  // three agree.
  const name = cleanName(typedName)

  const add = async () => {
    const account = await createStaffAccount({ phone: phone.trim(), name, role, email: cleanText(email) })
    // Reached only when the account was made. A failure leaves the function at the await, so the
    // typed form stays and onAdded is not called.
    setPass({ name, ...account })
    onAdded()
  }

  const finishInvite = () => {
    // The sheet gets isTyped false only while the field still holds this number. Before an invite
    // it is undefined, which differs even from an empty field, and changing the number afterwards
    // ends the match, so the new typing counts again.
    setInvitedPhone(phone)
    onAdded()
  }

  // Once there is a pass, the form is not drawn again by this instance. Closing the sheet and
  // finishing the pass both end in onClose.
  if (pass) {
    return (
      <EditSheet title={pass.name} onClose={onClose}>
        <PassBody pass={pass} onDone={onClose} />
      </EditSheet>
    )
  }

  return (
    // Closed while the service works, the sheet would lose a password that is told only once.
    <EditSheet
      title="موظف جديد"
      busy={isBusy}
      isTyped={phone === invitedPhone ? false : undefined}
      onClose={onClose}
    >
      <Muted>
        يدخل برقم هاتفه وكلمة سر تظهر لك بعد الإضافة. لا يحتاج أن يسجّل بنفسه، ولا يُنشأ له دفتر خاص.
      </Muted>
      <Field label="الاسم">
        <Input
          autoFocus
          placeholder="اسم الموظف"
          autoComplete="off"
          value={typedName}
          onChangeText={setName}
        />
      </Field>
      <StaffPhoneField value={phone} onChange={setPhone} />
      <RolePicker
        roles={roles}
        value={role}
        onChange={setRole}
        hint={roles.includes('partner') ? undefined : 'المدير يضيف بائعًا أو محاسبًا فقط.'}
      />
      <Field label="البريد الإلكتروني (اختياري)">
        <Input
          placeholder="name@example.com"
          keyboardType="email-address"
          autoCapitalize="none"
          autoComplete="off"
          autoCorrect={false}
          value={email}
          onChangeText={setEmail}
        />
      </Field>
      <RefusalNote text={error} />
      {error === STAFF_ERRORS.get('phone_taken') && <InviteInstead role={role} onCreated={finishInvite} />}
      <Button
        icon={<FlatIcon name="user-plus-rounded" size={20} color={c.accentInk} />}
        busy={isBusy}
        disabled={!name || !isLongEnough(phone)}
        onPress={() => submit(add)}
      >
        أضف الموظف
      </Button>
    </EditSheet>
  )
}
