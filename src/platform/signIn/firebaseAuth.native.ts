/** Firebase's sign-in client on the phone. */
import {
  createUserWithEmailAndPassword,
  GoogleAuthProvider,
  getAuth,
  OAuthProvider,
  onAuthStateChanged,
  sendPasswordResetEmail,
  signInWithCredential,
  signInWithCustomToken,
  signInWithEmailAndPassword,
  signOut,
  updateProfile,
} from '@react-native-firebase/auth'

import { REFUSED_BROWSER_FLOWS } from './browserFlows'
import type { SignInBody } from './types'

/**
 * The library's functions already take the client as their first argument, so they go in
 * unwrapped. The spread puts in the three browser flows, which throw instead of returning a
 * promise.
 */
export const firebaseAuth: SignInBody = {
  // With no app named, `getAuth` gives the default app's client.
  getFirebaseAuth: () => getAuth(),
  onAuthStateChanged,
  createUserWithEmailAndPassword,
  signInWithEmailAndPassword,
  signInWithCustomToken,
  signInWithCredential,
  sendPasswordResetEmail,
  updateProfile,
  signOut,
  GoogleAuthProvider,
  OAuthProvider,
  ...REFUSED_BROWSER_FLOWS,
}
