/*
 * Runs two real Firestore clients, signed in as amal and badr, against one loopback server, and
 * checks what each comes to see of the other's writes. Every test gets a new server with its log
 * in a new folder, and both callers are put on the team before the clients open. Listeners are
 * checked through `watch`, which polls, because news reaches a client some time after the write is
 * answered. Several tests take badr offline, let writes queue up, and compare what both sides hold
 * once he is back.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

import { firestore } from '@/platform/database/firestore'
import type { Database, Query } from '@/platform/database/types'
import type { AccessRules } from '@/platform/local/database/accessRules'
import { fileHome } from '@/platform/local/database/log/fileHome'
import { closeRealClient, openRealClient } from './realClient'
import { type Loopback, startLoopback } from './server'

const { collection, doc, setDoc, updateDoc, deleteDoc, increment, disableNetwork, enableNetwork } = firestore

/** Anybody on the team may do anything, but only Amal may write prices. */
const rules: AccessRules = ({ caller, collection }, read) =>
  read(`team/${caller?.uid}`) !== undefined && (collection !== 'prices' || caller?.uid === 'amal')

let folder: string
let loopback: Loopback
let amal: Database
let badr: Database

/**
 * Without a port the system picks a free one. A call with the old port, while `folder` is the
 * same, is a restart on the same log.
 */
const start = (port?: number) => startLoopback({ port, rules, home: fileHome(join(folder, 'log')) })

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'loopback-'))
  loopback = await start()
  // Written on the server itself: the rules refuse whoever has no team document, so no client
  // could add the first one.
  await loopback.documents.transact((documents) => {
    documents.set('team/amal', {})
    documents.set('team/badr', {})
  })
  amal = openRealClient(loopback.port, 'amal')
  badr = openRealClient(loopback.port, 'badr')
})

afterEach(async () => {
  // The clients go before the server, so that none is left trying to reconnect, and the folder
  // goes last because the log lies in it.
  await Promise.all([amal, badr].map(closeRealClient))
  await loopback.stop()
  await rm(folder, { recursive: true })
})

/** What a listener shows, and a way to wait until it shows something; a wait that is in vain fails. */
function watch(query: Query) {
  // Undefined until the first snapshot, which matches no expectation, so `shows` also waits for
  // that one.
  let shown: object | undefined
  firestore.onSnapshot(query, { includeMetadataChanges: true }, ({ docs, metadata }) => {
    shown = { ...metadata, docs: Object.fromEntries(docs.map((each) => [each.id, each.data()])) }
  })
  return async function shows(docs: object, metadata = { fromCache: false, hasPendingWrites: false }) {
    const deadline = Date.now() + 20_000
    for (;;) {
      try {
        return expect(shown).toEqual({ ...metadata, docs })
      } catch (mismatch) {
        // Throwing the last mismatch makes the failure tell what was shown instead.
        if (Date.now() > deadline) throw mismatch
        await new Promise((resolve) => setTimeout(resolve, 10))
      }
    }
  }
}

const OFFLINE_AND_PENDING = { fromCache: true, hasPendingWrites: true }

it('carries every kind of value and edit from one client to the other', async () => {
  const values = {
    text: 'زيت 😀',
    whole: -(2 ** 40),
    part: 0.5,
    nan: Number.NaN,
    none: null,
    list: [{ yes: false }],
  }
  // The name with a dot and a backtick has to be quoted in a field path, and so puts
  // `fieldPathFrom` to the test.
  await setDoc(doc(amal, 'notes/a'), { ...values, day: new Date(1_500), map: { 'a.`b': 1, 7: 1, gone: 1 } })
  await setDoc(
    doc(amal, 'notes/a'),
    {
      map: { 'a.`b': increment(2), gone: firestore.deleteField() },
      tags: firestore.arrayUnion('x'),
      seen: firestore.serverTimestamp(),
    },
    { merge: true },
  )

  // The increment makes 1 + 2 = 3, and 7 stays since the merge does not name it. A precision of -2
  // lets the time differ by less than 50 seconds.
  expect((await firestore.getDoc(doc(badr, 'notes/a'))).data()).toEqual({
    ...values,
    day: expect.objectContaining({ seconds: 1, nanoseconds: 5e8 }),
    map: { 'a.`b': 3, 7: 1 },
    tags: ['x'],
    seen: expect.objectContaining({ seconds: expect.closeTo(Date.now() / 1000, -2) }),
  })
})

it('keeps a filtered, limited query true while the other client writes', async () => {
  const { query, where, orderBy, limit } = firestore
  const shows = watch(
    query(collection(badr, 'sales'), where('total', '>', 1), orderBy('total', 'desc'), limit(2)),
  )
  for (const total of [1, 2, 3, 4]) await setDoc(doc(amal, `sales/s${total}`), { total })
  await shows({ s4: { total: 4 }, s3: { total: 3 } })

  // With s4 gone and s3 at 0, s2 has to move up from beyond the limit; s1 stays out, as 1 is not
  // more than 1.
  await deleteDoc(doc(amal, 'sales/s4'))
  await updateDoc(doc(amal, 'sales/s3'), { total: 0 })
  await shows({ s2: { total: 2 } })
})

it('adds up what both sold offline, and tells each what he missed', async () => {
  await setDoc(doc(amal, 'catalog/oil'), { stock: 10 })
  await setDoc(doc(amal, 'catalog/salt'), { stock: 1 })
  const [amalShows, badrShows] = [watch(collection(amal, 'catalog')), watch(collection(badr, 'catalog'))]
  // Badr must hold both documents before he goes offline, or his cache would have no 10 to
  // subtract from.
  await badrShows({ oil: { stock: 10 }, salt: { stock: 1 } })

  await disableNetwork(badr)
  // Not awaited here: the promise settles only when the server answers, which it cannot before the
  // network is back.
  const sold = updateDoc(doc(badr, 'catalog/oil'), { stock: increment(-3) })
  await updateDoc(doc(amal, 'catalog/oil'), { stock: increment(-2) })
  await deleteDoc(doc(amal, 'catalog/salt'))
  // He sees his own 10 - 3 = 7, but neither the other sale nor the deletion of the salt.
  await badrShows({ oil: { stock: 7 }, salt: { stock: 1 } }, OFFLINE_AND_PENDING)

  await enableNetwork(badr)
  await sold
  // Both increments count: 10 - 2 - 3 = 5.
  await amalShows({ oil: { stock: 5 } })
  await badrShows({ oil: { stock: 5 } })
})

it('tells somebody what he missed in a document, also where his own late write changes nothing there', async () => {
  // It keeps the listeners' stream busy until the answer to the write has come on the other.
  const picture = { data: 'x'.repeat(900_000) }
  await setDoc(doc(amal, 'pictures/oil'), picture)
  await setDoc(doc(amal, 'catalog/oil'), { stock: 10 })
  await watch(collection(badr, 'pictures'))({ oil: picture })
  const shows = watch(collection(badr, 'catalog'))
  await shows({ oil: { stock: 10 } })

  await disableNetwork(badr)
  const sent = updateDoc(doc(badr, 'catalog/oil'), { unit: 'can' })
  // This already sets the unit, so badr's queued write will change nothing on the server, yet he
  // still has to learn of the stock of 8.
  await updateDoc(doc(amal, 'catalog/oil'), { unit: 'can', stock: 8 })
  await enableNetwork(badr)
  await sent
  await shows({ oil: { unit: 'can', stock: 8 } })
})

it('rolls a refused batch back whole, and keeps the writes around it once', async () => {
  const shows = watch(collection(badr, 'sales'))
  await disableNetwork(badr)
  const count = () => setDoc(doc(badr, 'sales/count'), { sold: increment(1) }, { merge: true })
  // `allSettled`, because two of the four are meant to fail and their codes are compared in order.
  const answers = Promise.allSettled([
    count(),
    firestore.writeBatch(badr).set(doc(badr, 'sales/cheap'), {}).set(doc(badr, 'prices/oil'), {}).commit(),
    updateDoc(doc(badr, 'sales/missing'), { total: 1 }),
    count(),
  ])
  // Offline, `cheap` shows although its batch will be refused, and the update of a missing
  // document shows nothing.
  await shows({ cheap: {}, count: { sold: 2 } }, OFFLINE_AND_PENDING)

  await enableNetwork(badr)
  const codes = (await answers).map((answer) => (answer.status === 'rejected' ? answer.reason.code : 'kept'))
  expect(codes).toEqual(['kept', 'permission-denied', 'not-found', 'kept'])
  // `cheap` goes with the refused price of its batch. A sum of 2 proves that neither count was
  // lost or sent twice with effect.
  await shows({ count: { sold: 2 } })
})

it('ends the listener of somebody who leaves the team', async () => {
  const failure = new Promise((resolve) => {
    // The first snapshot removes badr from the team. `resolve` stands as the error callback, so
    // the promise yields the listener's error.
    firestore.onSnapshot(collection(badr, 'sales'), () => void deleteDoc(doc(amal, 'team/badr')), resolve)
  })
  expect(await failure).toMatchObject({ code: 'permission-denied' })
})

it('restarts on its log, and the clients go on by themselves', async () => {
  const shows = watch(collection(badr, 'sales'))
  await setDoc(doc(amal, 'sales/before'), { total: 1 })
  await shows({ before: { total: 1 } })

  await loopback.stop()
  // Sent while no server runs, so it is awaited only after the restart. The port must be the old
  // one, as the clients keep their address.
  const written = setDoc(doc(amal, 'sales/meanwhile'), { total: 2 })
  loopback = await start(loopback.port)

  await written
  await shows({ before: { total: 1 }, meanwhile: { total: 2 } })
})
