/**
 * The one Firebase app that the browser's database and sign-in share.
 * The phone has no twin of this file: its app is set up by native code, from the files of the build.
 */
import { type FirebaseApp, initializeApp } from 'firebase/app'

import { FIREBASE_SETTINGS } from './settings'

let app: FirebaseApp | undefined

export function getFirebaseApp(): FirebaseApp {
  app ??= initializeApp(FIREBASE_SETTINGS)
  return app
}
