/**
 * Signing in as the app knows it: one set of types over the Firebase clients of phone and browser
 * and over the built-in accounts. It names only what all three do alike.
 * A failure is an error with a `code` such as "auth/invalid-credential".
 */

export type IdTokenResult = {
  readonly token: string
  /** `staffOnly` is true for an account that an owner made for a member of his staff. */
  readonly claims: { readonly [name: string]: unknown }
  /** When this session began, as text that `Date.parse` reads. Firebase cuts it to whole seconds. */
  readonly authTime: string
}

/** One object for a whole session: `updateProfile` and `reload` change its fields in place. */
export type User = {
  readonly uid: string
  readonly displayName: string | null
  readonly email: string | null
  readonly phoneNumber: string | null
  readonly photoURL: string | null
  getIdToken(forceRefresh?: boolean): Promise<string>
  getIdTokenResult(forceRefresh?: boolean): Promise<IdTokenResult>
  reload(): Promise<void>
}

export type Auth = { readonly currentUser: User | null }

export type UserCredential = { readonly user: User }

/** Proof from Google or Apple of who somebody is. */
export type AuthCredential = { readonly providerId: string }

/** Names Google or Apple to one of the browser's flows. */
export type AuthProvider = object

export type Profile = { readonly displayName?: string | null; readonly photoURL?: string | null }

/** What each of the three bodies supplies. */
export type SignInBody = {
  getFirebaseAuth(): Auth
  /** Reports once soon after it is called, and then at every sign-in and sign-out. */
  onAuthStateChanged(auth: Auth, listener: (user: User | null) => void): () => void

  createUserWithEmailAndPassword(auth: Auth, email: string, password: string): Promise<UserCredential>
  signInWithEmailAndPassword(auth: Auth, email: string, password: string): Promise<UserCredential>
  signInWithCustomToken(auth: Auth, token: string): Promise<UserCredential>
  signInWithCredential(auth: Auth, credential: AuthCredential): Promise<UserCredential>
  sendPasswordResetEmail(auth: Auth, email: string): Promise<void>
  updateProfile(user: User, profile: Profile): Promise<void>
  signOut(auth: Auth): Promise<void>

  GoogleAuthProvider: { new (): AuthProvider; credential(idToken: string): AuthCredential }
  OAuthProvider: new (
    providerId: string,
  ) => AuthProvider & { credential(proof: { idToken: string; rawNonce?: string }): AuthCredential }

  /** These three are the browser's. On the phone each throws at once. */
  signInWithPopup(auth: Auth, provider: AuthProvider): Promise<UserCredential>
  signInWithRedirect(auth: Auth, provider: AuthProvider): Promise<never>
  getRedirectResult(auth: Auth): Promise<UserCredential | null>
}

/** Signing in with an account that the person has elsewhere. */
export type ProviderSignIn = {
  /** False where the build has no keys for it or the device has no such sign-in: draw no button then. */
  readonly isAvailable: boolean
  /** Signs the app in. Null when the person backed out. */
  signIn(): Promise<User | null>
}
