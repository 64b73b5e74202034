/**
 * The settings that a build carries; `.env.example` explains each.
 * The bundler writes a value in only where its name is spelled out whole. For the same reason the
 * choice between Firebase and the built-in backend is spelled out beside each `require` that it decides.
 */

const address = (setting: string | undefined) => (setting ?? '').trim().replace(/\/+$/, '')

/** Where the product's web service answers. Empty with the built-in backend. */
export const API_BASE = address(process.env.EXPO_PUBLIC_API_BASE)

/** Without one, the device holds the only copy of the books. */
export const HAS_SERVER = API_BASE !== ''

/** The app's public web address, for links that others open. Empty where there is none. */
export const APP_ORIGIN = address(process.env.EXPO_PUBLIC_APP_ORIGIN) || API_BASE

/** For the browser's client. The phone's reads the files that the build was given. */
export const FIREBASE_SETTINGS = {
  apiKey: process.env.EXPO_PUBLIC_FIREBASE_API_KEY,
  projectId: process.env.EXPO_PUBLIC_FIREBASE_PROJECT_ID,
  appId: process.env.EXPO_PUBLIC_FIREBASE_APP_ID,
  authDomain: process.env.EXPO_PUBLIC_FIREBASE_AUTH_DOMAIN,
}

/** Without it, signing in with Google is not offered. */
export const GOOGLE_WEB_CLIENT_ID = process.env.EXPO_PUBLIC_GOOGLE_WEB_CLIENT_ID ?? ''
