/** Signing in with Google in the browser, through Firebase's own window. */
import { FIREBASE_SETTINGS, GOOGLE_WEB_CLIENT_ID } from '@/platform/settings'
import { GoogleAuthProvider, getFirebaseAuth, signInWithPopup } from './auth'
import { authCodeOf } from './authError'
import { NO_PROVIDER } from './noProvider'
import type { ProviderSignIn, User } from './types'

/**
 * Firebase's codes for a window that was closed, replaced by a newer request, or declined. They
 * end as null and not as a failure.
 */
const BACKED_OUT = ['auth/popup-closed-by-user', 'auth/cancelled-popup-request', 'auth/user-cancelled']

async function signIn(): Promise<User | null> {
  try {
    return (await signInWithPopup(getFirebaseAuth(), new GoogleAuthProvider())).user
  } catch (error) {
    // An error without a text code counts as '', which is not in the list, so it is thrown on.
    if (BACKED_OUT.includes(authCodeOf(error) ?? '')) return null
    throw error
  }
}

/**
 * The popup is never handed the client id: here it only decides whether Google is offered.
 */
const hasKeys = Boolean(FIREBASE_SETTINGS.apiKey && FIREBASE_SETTINGS.authDomain && GOOGLE_WEB_CLIENT_ID)

export const googleSignIn: ProviderSignIn = hasKeys ? { isAvailable: true, signIn } : NO_PROVIDER
