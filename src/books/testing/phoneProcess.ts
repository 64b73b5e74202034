/** For tests: one phone with Firebase's real client, as a process. Its arguments are the server's port and its user. */
import { getDb } from '@/platform/database/database'
import { pointAtLoopback } from '@/platform/local/testing/realClient'
import { getFirebaseAuth, onAuthStateChanged } from '@/platform/signIn/auth'
import { handset, type Phone } from './handset'

export type Request = { readonly id: number; readonly name: keyof Phone; readonly args: readonly unknown[] }

export type Reply = { readonly id: number; readonly result?: unknown; readonly failure?: string }

const [port, uid] = process.argv.slice(2)

pointAtLoopback(getDb(), Number(port), uid)

/** There is no sign-in service here, and the server believes what it is told. So the user is simply put in place. */
const signedIn = new Promise<void>((resolve) => {
  const stop = onAuthStateChanged(getFirebaseAuth(), () => {
    stop()
    Object.assign(getFirebaseAuth(), { currentUser: { uid, displayName: uid } })
    resolve()
  })
})

async function answer({ id, name, args }: Request): Promise<Reply> {
  await signedIn
  try {
    return { id, result: await Reflect.apply(handset[name], undefined, args) }
  } catch (error) {
    return { id, failure: error instanceof Error ? error.stack : String(error) }
  }
}

process.on('message', async (request: Request) => process.send?.(await answer(request)))
process.on('disconnect', () => process.exit())
