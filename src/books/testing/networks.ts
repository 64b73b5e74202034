/** For tests: one server and several phones, each with its own store, cache and queue of writes. */
import { fork } from 'node:child_process'
import { once } from 'node:events'
import { join } from 'node:path'

import { accessRules } from '@/platform/local/access/rules'
import type { PrivilegedDatabase } from '@/platform/local/database/accessRules'
import { aSharedHome } from '@/platform/local/database/log/testing/fixtures'
import { privilegedAccess } from '@/platform/local/database/privileged'
import { DocumentServer } from '@/platform/local/database/server'
import { REAL_CLIENT_ENV } from '@/platform/local/testing/realClient'
import { startLoopback } from '@/platform/local/testing/server'
import { handset, type Phone } from './handset'
import type { Reply, Request } from './phoneProcess'

/**
 * The same shape whatever lies behind it, so one test body runs on both kinds of network.
 */
export type Network = {
  /**
   * Works on the server's side, past the phones and their queues: for seeding, and for seeing what
   * has arrived.
   */
  readonly documents: PrivilegedDatabase
  /** A new phone on which this user is signed in. */
  readonly addPhone: (uid: string) => Phone
  readonly stop: () => Promise<void>
}

/**
 * Holds the functions, not running networks: nothing starts until a test calls `start`.
 */
export const NETWORKS = [
  { database: 'the built-in database', start: startBuiltIn },
  { database: "Firebase's client", start: startRealClients },
] as const

/** The phones meet in one log, as tabs do, but none sees what another has yet to send. */
async function startBuiltIn(): Promise<Network> {
  // Shared by the phones and by the server that `documents` reads.
  const home = aSharedHome()
  const phones: Phone[] = []

  function addPhone(uid: string): Phone {
    // Only a starting value for the type. The block below puts the phone's own copy in its place.
    let phone = handset
    // Modules required in here are loaded anew, so each phone gets its own store. The database and
    // the session are set up before the handset loads on top of them.
    jest.isolateModules(() => {
      const { openFreshDatabase } = require('@/platform/local/database/builtInDatabase')
      const { keepSession } = require('@/platform/local/accounts/session')
      // The phone is added to the list only later, so the first is called 0 and the second 1.
      openFreshDatabase({ home, rules: accessRules, phone: `${phones.length}` })
      keepSession({ token: uid, uid, displayName: uid, authTime: Date.now(), claims: {} })
      phone = require('./handset').handset
    })
    phones.push(phone)
    return phone
  }

  return {
    documents: privilegedAccess(new DocumentServer(home)),
    addPhone,
    async stop() {
      for (const phone of phones) await phone.close()
    },
  }
}

async function startRealClients(): Promise<Network> {
  const server = await startLoopback({ rules: accessRules })
  const stops: (() => Promise<void>)[] = []
  return {
    documents: server.documents,
    addPhone(uid) {
      const { phone, stop } = startPhoneProcess(server.port, uid)
      stops.push(stop)
      return phone
    },
    async stop() {
      // Phones first, so that none is left running against a server that has gone.
      await Promise.all(stops.map((stop) => stop()))
      await server.stop()
    },
  }
}

function startPhoneProcess(port: number, uid: string): { phone: Phone; stop: () => Promise<void> } {
  const child = fork(join(__dirname, 'phoneProcess.ts'), [String(port), uid], {
    execArgv: ['--import', 'tsx'],
    env: { ...process.env, ...REAL_CLIENT_ENV },
  })
  // Listened for from the start, so an early death is not missed.
  const exited = once(child, 'exit')
  // Answered entries stay in the map: its size is the next id, and removing one would give an id
  // out twice.
  const waiting = new Map<number, (reply: Reply) => void>()
  child.on('message', (reply: Reply) => waiting.get(reply.id)?.(reply))

  async function ask(name: Request['name'], args: Request['args']): Promise<unknown> {
    const id = waiting.size
    const reply = new Promise<Reply>((resolve) => waiting.set(id, resolve))
    child.send({ id, name, args } satisfies Request)
    // Without this, a question to a dead process would hang until the test's time is up.
    const death = exited.then((): Reply => ({ id, failure: 'The phone has died' }))
    const { result, failure } = await Promise.race([reply, death])
    // Errors travel as text and are thrown again here, so a failed command rejects as it would in
    // this process.
    if (failure) throw new Error(failure)
    return result
  }

  // Only the names are used: this process's own handset is never called here.
  const names = Object.keys(handset) as Request['name'][]
  const commands = names.map((name) => [name, (...args: unknown[]) => ask(name, args)])
  return {
    phone: Object.fromEntries(commands),
    async stop() {
      // `kill` merely sends the signal, so the exit is awaited as well.
      child.kill()
      await exited
    },
  }
}
