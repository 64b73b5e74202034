/** Signing in with Google on the phone, through Google's own sheet. */
import type * as Google from '@react-native-google-signin/google-signin'

import { GOOGLE_WEB_CLIENT_ID } from '@/platform/settings'
import { GoogleAuthProvider, getFirebaseAuth, signInWithCredential } from './auth'
import { NO_PROVIDER } from './noProvider'
import type { ProviderSignIn } from './types'

function throughSheet({ GoogleSignin }: typeof Google): ProviderSignIn {
  GoogleSignin.configure({ webClientId: GOOGLE_WEB_CLIENT_ID })
  return {
    isAvailable: true,
    async signIn() {
      await GoogleSignin.hasPlayServices({ showPlayServicesUpdateDialog: true })
      const idToken = (await GoogleSignin.signIn()).data?.idToken
      if (!idToken) return null
      return (await signInWithCredential(getFirebaseAuth(), GoogleAuthProvider.credential(idToken))).user
    },
  }
}

// A build without Firebase has no such native module, and merely loading its package would throw.
export const googleSignIn: ProviderSignIn =
  process.env.EXPO_PUBLIC_FIREBASE_API_KEY && GOOGLE_WEB_CLIENT_ID
    ? throughSheet(require('@react-native-google-signin/google-signin'))
    : NO_PROVIDER
