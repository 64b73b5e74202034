/** Signing in with Apple, through the iPhone's own sheet. */
import {
  type AppleAuthenticationCredential,
  AppleAuthenticationScope,
  signInAsync,
} from 'expo-apple-authentication'
import { Platform } from 'react-native'

import { randomUuid, sha256Hex } from '@/platform/device/random'
import { FIREBASE_SETTINGS } from '@/platform/settings'
import { getFirebaseAuth, OAuthProvider, signInWithCredential, updateProfile } from './auth'
import { authCodeOf } from './authError'
import { NO_PROVIDER } from './noProvider'
import type { ProviderSignIn, User } from './types'

async function signIn(): Promise<User | null> {
  // Apple is shown only the hash, so its token is of use to nobody who lacks the nonce itself.
  const rawNonce = randomUuid()
  const answer = await askApple(await sha256Hex(rawNonce))
  if (!answer?.identityToken) return null

  const credential = new OAuthProvider('apple.com').credential({ idToken: answer.identityToken, rawNonce })
  const { user } = await signInWithCredential(getFirebaseAuth(), credential)

  // Apple tells the name at the first sign-in and never again.
  const displayName = [answer.fullName?.givenName, answer.fullName?.familyName]
    .filter(Boolean)
    .join(' ')
    .trim()
  if (displayName && !user.displayName) {
    await updateProfile(user, { displayName })
    await user.reload()
  }
  return user
}

async function askApple(nonce: string): Promise<AppleAuthenticationCredential | null> {
  const requestedScopes = [AppleAuthenticationScope.FULL_NAME, AppleAuthenticationScope.EMAIL]
  try {
    return await signInAsync({ requestedScopes, nonce })
  } catch (error) {
    if (authCodeOf(error) === 'ERR_REQUEST_CANCELED') return null
    throw error
  }
}

export const appleSignIn: ProviderSignIn =
  FIREBASE_SETTINGS.apiKey && Platform.OS === 'ios' ? { isAvailable: true, signIn } : NO_PROVIDER
