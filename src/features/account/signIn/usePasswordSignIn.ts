/*
 * Holds the password form, which serves both signing in and creating an account, and sends the
 * mail for a new password. `creating` decides which of the two the form's single action does. Work
 * runs through the shared `attempt`, and what it throws is turned into a sentence here. Checks
 * made on the device throw AuthError with Firebase's codes, so they take the same path to a
 * message as a refusal from Firebase.
 */
import { useState } from 'react'
import { cleanText } from '@/core/records/record'
import {
  createUserWithEmailAndPassword,
  getFirebaseAuth,
  sendPasswordResetEmail,
  signInWithEmailAndPassword,
} from '@/platform/signIn/auth'
import { AuthError, authCodeOf } from '@/platform/signIn/authError'
import { saveProfile } from '@/store/webService/account'
import { authError, MIN_PASSWORD_LENGTH } from './signInErrors'
import type { Attempts } from './useAttempts'

export type PasswordSignIn = ReturnType<typeof usePasswordSignIn>

/** Signing in with the address and a password, making such an account, and asking for a new password. */
export function usePasswordSignIn(email: string, { attempt, tell, clearMessages }: Attempts) {
  const [password, setPassword] = useState('')
  const [name, setName] = useState('')
  const [creating, setCreating] = useState(false)
  const isFilled = Boolean(email && password)

  async function createAccount() {
    if (password.length < MIN_PASSWORD_LENGTH) throw new AuthError('auth/weak-password')
    // Creating the account also signs the user in, so the name is saved afterwards, and only if
    // something is left of it once cleaned.
    await createUserWithEmailAndPassword(getFirebaseAuth(), email, password)
    const displayName = cleanText(name)
    if (displayName) await saveProfile({ displayName })
  }

  const signIn = () => signInWithEmailAndPassword(getFirebaseAuth(), email, password)

  // More than a translation: when the address already has an account it also leaves creating mode,
  // so the next press signs in with the same fields.
  function recover(error: unknown): string {
    if (authCodeOf(error) !== 'auth/email-already-in-use')
      return authError(error, 'تعذّر تسجيل الدخول. حاول مجددًا.')
    setCreating(false)
    return 'هذا البريد له حساب بالفعل، أدخل كلمة سرّه للدخول.'
  }

  async function sendReset() {
    if (!email) throw new AuthError('auth/invalid-email')
    await sendPasswordResetEmail(getFirebaseAuth(), email)
    // It does not tell a stranger whether the address has an account.
    tell('إن كان لهذا البريد حساب، وصلته رسالة لتغيير كلمة السر.')
  }

  function withPassword() {
    if (isFilled) attempt('password', creating ? createAccount : signIn, recover)
  }

  function resetPassword() {
    attempt('reset', sendReset, (error) => authError(error, 'تعذّر إرسال الرسالة. حاول مجددًا.'))
  }

  function turnTo(isCreating: boolean) {
    // Messages about one mode would mislead in the other.
    clearMessages()
    setCreating(isCreating)
  }

  return { password, setPassword, name, setName, creating, turnTo, isFilled, withPassword, resetPassword }
}
