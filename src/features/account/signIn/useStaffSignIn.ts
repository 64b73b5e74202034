import { useState } from 'react'

import { signInWithStaffPassword } from '@/store/webService/staff'
import { staffSignInError } from './signInErrors'
import type { Attempts } from './useAttempts'

export type StaffSignIn = ReturnType<typeof useStaffSignIn>

/** Signing in with a phone number and the password that the owner handed over. */
export function useStaffSignIn({ attempt }: Attempts) {
  const [phone, setPhone] = useState('')
  const [password, setPassword] = useState('')
  const isFilled = Boolean(phone.trim() && password)

  function signIn() {
    if (isFilled) attempt('staff', () => signInWithStaffPassword(phone, password), staffSignInError)
  }

  return { phone, setPhone, password, setPassword, isFilled, signIn }
}
