import { AuthError } from './authError'
import type { ProviderSignIn } from './types'

/** Stands for Google or Apple where this build or this device cannot sign in with them. */
export const NO_PROVIDER: ProviderSignIn = {
  isAvailable: false,
  signIn: () => Promise.reject(new AuthError('auth/operation-not-allowed')),
}
