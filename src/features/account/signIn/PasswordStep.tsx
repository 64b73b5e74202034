/*
 * Signs in with a password or creates an account with one, on a single step that switches between
 * the two. The mode, the name and the password live in byPassword, and the address comes from the
 * parent, so switching modes keeps the address. The mode picks the texts, the extra name field,
 * the password's autofill hint and whether a reset is offered.
 */
import { useState } from 'react'

import { PillButton } from '@/ui/controls/PillButton'
import { TextLink } from '@/ui/forms/TextLink'
import { type Address, EmailField, PasswordField, PillField } from './fields'
import { LinkRow, Step, type StepFrame } from './Step'
import type { PasswordSignIn } from './usePasswordSignIn'

type PasswordStepProps = StepFrame & { address: Address; byPassword: PasswordSignIn }

const SIGNING_IN = {
  title: 'أهلًا بعودتك',
  lead: 'اكتب بريدك وكلمة السر لتفتح دفترك.',
  action: 'دخول',
  otherWay: 'حساب جديد',
}

const CREATING = {
  title: 'حساب جديد',
  lead: 'بريدك، وكلمة سر من 6 أحرف على الأقل.',
  action: 'أنشئ الحساب',
  otherWay: 'عندي حساب',
}

export function PasswordStep({ address, byPassword, ...frame }: PasswordStepProps) {
  const { creating, withPassword } = byPassword
  // The same withPassword serves both modes, so these texts tell him which of the two the button
  // will do.
  const { title, lead, action, otherWay } = creating ? CREATING : SIGNING_IN
  const { busy } = frame.attempts
  const isBusy = busy !== null
  // Read once when the step opens, so typing the first letter of an address does not turn the
  // focus over to the password field. An address brought from the e-mail step focuses the
  // password, an empty one focuses the address, and a new account starts at the name.
  const [hasAddress] = useState(address.value !== '')

  return (
    <Step
      {...frame}
      picture="lock"
      title={title}
      lead={lead}
      links={
        <LinkRow>
          <TextLink label={otherWay} disabled={isBusy} onPress={() => byPassword.turnTo(!creating)} />
          {!creating && (
            <TextLink label="نسيت كلمة السر" disabled={isBusy} onPress={byPassword.resetPassword} />
          )}
        </LinkRow>
      }
    >
      {creating && (
        <PillField
          autoFocus
          label="الاسم"
          placeholder="اسمك (اختياري)"
          autoComplete="name"
          value={byPassword.name}
          onChangeText={byPassword.setName}
        />
      )}
      <EmailField address={address} autoFocus={!creating && !hasAddress} />
      <PasswordField
        autoFocus={!creating && hasAddress}
        autoComplete={creating ? 'new-password' : 'current-password'}
        value={byPassword.password}
        onChangeText={byPassword.setPassword}
        onSubmitEditing={withPassword}
      />
      <PillButton
        label={action}
        busy={busy === 'password'}
        disabled={isBusy || !byPassword.isFilled}
        onPress={withPassword}
      />
    </Step>
  )
}
