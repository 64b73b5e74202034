/*
 * Asks a staff member for a phone number and a password inside the frame of Step. The values, the
 * check that they are filled and the signing in all come from byStaff, so nothing is held here.
 */
import { PillButton } from '@/ui/controls/PillButton'
import { PasswordField, PillField } from './fields'
import { Step, type StepFrame } from './Step'
import type { StaffSignIn } from './useStaffSignIn'

export function StaffStep({ byStaff, ...frame }: StepFrame & { byStaff: StaffSignIn }) {
  const { phone, setPhone, password, setPassword, isFilled, signIn } = byStaff
  // Taken from the attempts that also go on to Step within frame.
  const { busy } = frame.attempts

  return (
    <Step
      {...frame}
      picture="mobile"
      title="دخول الموظفين"
      lead="برقم هاتفك وكلمة السر التي أعطاك إياها صاحب النشاط."
    >
      <PillField
        autoFocus
        label="رقم الهاتف"
        keyboardType="phone-pad"
        autoComplete="tel"
        value={phone}
        onChangeText={setPhone}
      />
      <PasswordField value={password} onChangeText={setPassword} onSubmitEditing={signIn} />
      <PillButton label="دخول" busy={busy === 'staff'} disabled={!isFilled} onPress={signIn} />
    </Step>
  )
}
