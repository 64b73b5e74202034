/** The sign-in client of this build: Firebase's where the build has its settings, else the built-in accounts. */
import type { SignInBody } from './types'

const body: SignInBody = process.env.EXPO_PUBLIC_FIREBASE_API_KEY
  ? require('./firebaseAuth').firebaseAuth
  : require('@/platform/local/accounts/builtInAuth').builtInAuth

export const getFirebaseAuth = body.getFirebaseAuth
export const onAuthStateChanged = body.onAuthStateChanged
export const createUserWithEmailAndPassword = body.createUserWithEmailAndPassword
export const signInWithEmailAndPassword = body.signInWithEmailAndPassword
export const signInWithCustomToken = body.signInWithCustomToken
export const signInWithCredential = body.signInWithCredential
export const sendPasswordResetEmail = body.sendPasswordResetEmail
export const updateProfile = body.updateProfile
export const signOut = body.signOut
export const GoogleAuthProvider = body.GoogleAuthProvider
export const OAuthProvider = body.OAuthProvider
export const signInWithPopup = body.signInWithPopup
export const signInWithRedirect = body.signInWithRedirect
export const getRedirectResult = body.getRedirectResult

/** Whether there is a database and a sign-in client. With the built-in backend to fall back on, there always is. */
export function isFirebaseConfigured(): boolean {
  return true
}
