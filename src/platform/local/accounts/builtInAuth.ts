/** The sign-in client of a build without Firebase. Its accounts live on this one device. */
import { cleanText } from '@/core/records/record'
import { isoTime } from '@/core/values/days'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { isServerReached } from '@/platform/local/reach'
import { AuthError } from '@/platform/signIn/authError'
import { REFUSED_BROWSER_FLOWS } from '@/platform/signIn/browserFlows'
import type { Auth, IdTokenResult, Profile, SignInBody, User, UserCredential } from '@/platform/signIn/types'
import { accountOf, saveAccount } from './account'
import { createAccount, offerPasswordReset, provePassword } from './passwordSignIn'
import { currentSession, keepSession, onSessionChange, type Session } from './session'
import { endSession, type SignedIn, spendCustomToken, startSession, whoHasToken } from './tokens'

/**
 * Stands for one session, recognised by its token. Callers may hold on to the object, so reload
 * writes a changed profile into it instead of making another.
 */
class BuiltInUser implements User {
  readonly uid: string
  displayName: string | null = null
  email: string | null = null
  phoneNumber: string | null = null
  photoURL: string | null = null
  readonly #session: Session

  constructor(session: Session) {
    this.uid = session.uid
    this.#session = session
    this.#show(session)
  }

  belongsTo(session: Session): boolean {
    return session.token === this.#session.token
  }

  /**
   * The token is never exchanged for a new one. Without forceRefresh it is handed out unasked,
   * even if the server has ended it; with it, reload first makes sure that it still holds.
   */
  async getIdToken(forceRefresh = false): Promise<string> {
    if (forceRefresh) await this.reload()
    return this.#session.token
  }

  async getIdTokenResult(forceRefresh = false): Promise<IdTokenResult> {
    const { claims, authTime } = this.#session
    return { token: await this.getIdToken(forceRefresh), claims, authTime: isoTime(authTime) }
  }

  /** A session that the server has ended is ended here too. */
  async reload(): Promise<void> {
    // Comes first, so that a missing line fails as a network error and is not taken for an ended
    // session, which would sign the user out.
    await reachServer()
    const { token } = this.#session
    const signedIn = await whoHasToken(token)
    const fresh = signedIn ? sessionOf(token, signedIn) : null
    // Another sign-in may have replaced the session during the waits above, and an old user object
    // must not overwrite it. Keeping null here is what signs the user out, before the error is
    // thrown.
    if (currentSession()?.token === token) keepSession(fresh)
    if (!fresh) throw new AuthError('auth/user-token-expired')
    this.#show(fresh)
  }

  #show(session: Session): void {
    this.displayName = session.displayName ?? null
    this.email = session.email ?? null
    this.phoneNumber = session.phoneNumber ?? null
    this.photoURL = session.photoURL ?? null
  }
}

/**
 * One object is kept for each run of the same token, so that auth.currentUser gives the same one
 * at every reading. onAuthStateChanged compares users by identity and relies on this.
 */
let lastUser: BuiltInUser | undefined

function userOf(session: Session): User {
  if (!lastUser?.belongsTo(session)) lastUser = new BuiltInUser(session)
  return lastUser
}

const auth: Auth = {
  get currentUser() {
    const session = currentSession()
    return session && userOf(session)
  },
}

function sessionOf(token: string, { account, authTime }: SignedIn): Session {
  const { uid, displayName, email, phone, photoURL, staffOnly } = account
  const claims = staffOnly ? { staffOnly } : {}
  return { token, uid, authTime, claims, displayName, email, phoneNumber: phone, photoURL }
}

async function reachServer(): Promise<void> {
  if (!(await isServerReached())) throw new AuthError('auth/network-request-failed')
}

/** `prove` answers whose account it is, or fails. */
async function signIn(prove: () => Promise<string>): Promise<UserCredential> {
  // Asked before prove runs, so that without a line no password attempt is counted and no custom
  // token is spent.
  await reachServer()
  const started = await startSession(await prove())
  // The account can be gone between the proof and the start of the session.
  if (!started) throw new AuthError('auth/user-not-found')
  const session = sessionOf(started.token, started)
  await replaceSession(session)
  return { user: userOf(session) }
}

async function replaceSession(next: Session | null): Promise<void> {
  // Read before keepSession overwrites it. If keepSession throws, the previous session stays in
  // use and is not ended on the server either.
  const previous = currentSession()
  keepSession(next)
  // The only copy of that token has just been dropped, so a full disk need not fail a sign-out.
  if (previous) await endSession(previous.token).catch(() => undefined)
}

async function proveCustomToken(token: string): Promise<string> {
  // An empty token fails without a look into the database. Any other is used up here, even if
  // starting the session fails afterwards.
  const uid = token && (await spendCustomToken(token))
  if (!uid) throw new AuthError('auth/invalid-custom-token')
  return uid
}

async function updateProfile(user: User, profile: Profile): Promise<void> {
  await reachServer()
  const signedIn = await whoHasToken(await user.getIdToken())
  // When the session has ended, nothing is saved, and the reload below throws
  // auth/user-token-expired.
  if (signedIn) {
    await privilegedDb.transact((documents) => {
      const account = accountOf(documents, user.uid)
      if (!account) return
      // A field left out keeps its value, while an empty photoURL removes the picture: { photoURL:
      // '' } leaves the name and clears the photo.
      const { displayName = account.displayName, photoURL = account.photoURL } = profile
      saveAccount(documents, {
        ...account,
        displayName: cleanText(displayName),
        photoURL: photoURL || undefined,
      })
    })
  }
  // Brings the saved profile into the kept session and into this user object, which still show the
  // old one.
  await user.reload()
}

function onAuthStateChanged(listener: (user: User | null) => void): () => void {
  let isListening = true
  // It starts as undefined, which differs from null, so that a listener is also told at first that
  // nobody is signed in.
  let reported: User | null | undefined
  // Later, never inside the call that caused it, and once for each user.
  const report = async () => {
    // After this wait the present user is read, so two changes in one go give one call, and a
    // listener stopped meanwhile hears nothing.
    await Promise.resolve()
    if (!isListening || reported === auth.currentUser) return
    reported = auth.currentUser
    listener(reported)
  }
  const stop = onSessionChange(report)
  // The first report needs no change of session.
  void report()
  return () => {
    isListening = false
    stop()
  }
}

/** Credentials can be made, as with any client. Nobody here could check one. */
class OAuthProvider {
  readonly providerId: string

  constructor(providerId: string) {
    this.providerId = providerId
  }

  credential() {
    return { providerId: this.providerId }
  }
}

class GoogleAuthProvider extends OAuthProvider {
  /**
   * Called on the class itself, without an instance, as with Firebase. It carries only the
   * provider's id, and signInWithCredential refuses it in any case.
   */
  static credential = () => new GoogleAuthProvider().credential()

  constructor() {
    super('google.com')
  }
}

/**
 * There is a single client, so the auth argument is ignored. The three ways in differ only in the
 * proof that they hand to signIn.
 */
export const builtInAuth: SignInBody = {
  getFirebaseAuth: () => auth,
  onAuthStateChanged: (_auth, listener) => onAuthStateChanged(listener),
  createUserWithEmailAndPassword: (_auth, email, password) => signIn(() => createAccount(email, password)),
  signInWithEmailAndPassword: (_auth, email, password) => signIn(() => provePassword(email, password)),
  signInWithCustomToken: (_auth, token) => signIn(() => proveCustomToken(token)),
  signInWithCredential: () => Promise.reject(new AuthError('auth/operation-not-allowed')),
  sendPasswordResetEmail: (_auth, email) => reachServer().then(() => offerPasswordReset(email)),
  updateProfile,
  // Does not ask for the server first, so signing out also works without a line.
  signOut: () => replaceSession(null),
  GoogleAuthProvider,
  OAuthProvider,
  ...REFUSED_BROWSER_FLOWS,
}
