/*
 * Hosts all the ways in and moves between their steps. SignIn looks at the session and decides
 * whether to redirect, wait or show the steps; Steps holds the current step, the address and the
 * sign-in hooks, so what those hold outlasts a change of step. One attempts object runs through
 * everything, which lets a running attempt block navigation and hold back the redirect.
 */
import { Redirect } from 'expo-router'
import { useState } from 'react'

import { usePendingInvite } from '@/features/account/join/pendingInvite'
import { FluidBackdrop } from '@/features/onboarding/welcome/FluidBackdrop'
import { hasSeenWelcome } from '@/features/onboarding/welcome/welcomeSeen'
import { useSession } from '@/store/session/session'
import { ColumnScroll } from '@/ui/page/ColumnScroll'
import { Screen } from '@/ui/page/Screen'
import { useBackKey } from '@/ui/page/useBackKey'
import { CodeStep } from './CodeStep'
import { EmailStep } from './EmailStep'
import { FirstStep } from './FirstStep'
import { PasswordStep } from './PasswordStep'
import { StaffStep } from './StaffStep'
import { type Attempts, useAttempts } from './useAttempts'
import { useCodeSignIn } from './useCodeSignIn'
import { usePasswordSignIn } from './usePasswordSignIn'
import { useStaffSignIn } from './useStaffSignIn'

type StepName = 'first' | 'email' | 'code' | 'password' | 'staff'

/**
 * The first step leads to itself, which keeps the record complete for each StepName.
 */
const STEP_BEFORE: Record<StepName, StepName> = {
  first: 'first',
  email: 'first',
  code: 'email',
  password: 'email',
  staff: 'first',
}

/** Every way in. None of them navigates: the screen gives way when the session says that somebody is in. */
export function SignIn() {
  const { status } = useSession()
  const pendingInvite = usePendingInvite()
  const attempts = useAttempts()

  // A new account is signed in before it has its name, which the next page would then ask for again.
  if (status === 'authed' && !attempts.busy) return <Redirect href={pendingInvite ? '/join' : '/home'} />
  // Someone who has not seen the welcome page goes there first, but only once the session is known
  // to be anonymous; while it is loading, just the backdrop shows.
  if (status === 'anon' && !hasSeenWelcome()) return <Redirect href="/welcome" />

  return (
    <Screen>
      <FluidBackdrop />
      {status !== 'loading' && <Steps attempts={attempts} />}
    </Screen>
  )
}

function Steps({ attempts }: { attempts: Attempts }) {
  const [step, setStep] = useState<StepName>('first')
  const [typedEmail, setTypedEmail] = useState('')
  // The hooks and the code step get the trimmed address, while the field keeps the raw text so
  // that typing is not disturbed.
  const email = typedEmail.trim()
  // Passes setStep directly and not show, so this move is neither refused by the busy check nor
  // clears the messages.
  const byCode = useCodeSignIn(email, attempts, () => setStep('code'))
  const byPassword = usePasswordSignIn(email, attempts)
  const byStaff = useStaffSignIn(attempts)

  function show(next: StepName) {
    // Leaving a step during an attempt would detach its outcome from the fields it belongs to.
    // This also covers the back key, which no disabled button guards.
    if (attempts.busy) return
    attempts.clearMessages()
    setStep(next)
  }

  function showPassword(isCreating: boolean) {
    // The mode is set before the step opens, so the password step mounts in the right one and its
    // initial focus fits.
    byPassword.turnTo(isCreating)
    show('password')
  }

  const onBack = () => show(STEP_BEFORE[step])
  // The first step has nothing before it within this screen, so no handler is given there.
  useBackKey(step === 'first' ? undefined : onBack)

  const frame = { attempts, onBack }
  const address = { value: typedEmail, onChange: setTypedEmail }
  // The key remounts the scroll view with each step, so a new step does not inherit the scroll
  // position of the last one, and its autofocus runs afresh.
  return (
    <ColumnScroll key={step}>
      {step === 'first' && (
        <FirstStep attempts={attempts} onEmail={() => show('email')} onStaff={() => show('staff')} />
      )}
      {step === 'email' && (
        <EmailStep
          {...frame}
          address={address}
          byCode={byCode}
          onCode={() => show('code')}
          onPassword={showPassword}
        />
      )}
      {step === 'code' && <CodeStep {...frame} email={email} byCode={byCode} />}
      {step === 'password' && <PasswordStep {...frame} address={address} byPassword={byPassword} />}
      {step === 'staff' && <StaffStep {...frame} byStaff={byStaff} />}
    </ColumnScroll>
  )
}
