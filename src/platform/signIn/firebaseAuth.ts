/** Firebase's sign-in client in the browser. */
import {
  createUserWithEmailAndPassword,
  GoogleAuthProvider,
  getAuth,
  getRedirectResult,
  OAuthProvider,
  onAuthStateChanged,
  sendPasswordResetEmail,
  signInWithCredential,
  signInWithCustomToken,
  signInWithEmailAndPassword,
  signInWithPopup,
  signInWithRedirect,
  signOut,
  updateProfile,
} from 'firebase/auth'

import { getFirebaseApp } from '@/platform/firebaseApp'
import type { SignInBody } from './types'

/**
 * It has the same keys as the phone's body, so auth.ts can re-export either one. The three flows
 * at the end are real here, where the phone has ones that refuse.
 */
export const firebaseAuth: SignInBody = {
  // The app is asked for inside the function, so `getFirebaseApp` runs at a call and not while
  // this module loads.
  getFirebaseAuth: () => getAuth(getFirebaseApp()),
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
  signInWithPopup,
  signInWithRedirect,
  getRedirectResult,
}
