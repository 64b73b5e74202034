/** For tests: a business that the owner works in with two phones, and his manager with a third. */
import { COLLECTIONS } from '@/core/books'
import { mergeSettings } from '@/core/settings/settings'
import type { PrivilegedReader } from '@/platform/local/database/accessRules'
import { addToRoster, settingsPath } from '@/platform/local/service/businesses'
import type { StoreSnapshot } from '@/store/state/snapshot'
import { PATIENCE_MS, type Phone } from './handset'
import type { Network } from './networks'
import { OPENING_BOOKS } from './steps'

const OWNER = 'owner'
const MANAGER = 'manager'

/**
 * The pause between two looks. It bounds how late a match is noticed, while PATIENCE_MS bounds how
 * long a mismatch is borne.
 */
const LOOK_AGAIN_MS = 10

export type SharedShop = {
  readonly phones: Readonly<Record<'owner' | 'ownersOther' | 'manager', Phone>>
  readonly managersSeries: string
  /** Brings every phone online, in their order. Gives the books once all phones show what the server holds. */
  readonly sync: () => Promise<StoreSnapshot>
  /** Back to the opening books. It spares starting the phones again, which takes longer than a test. */
  readonly startOver: () => Promise<void>
}

export async function openSharedShop({ documents, addPhone }: Network): Promise<SharedShop> {
  // The manager is on the roster before his phone opens the books. These are kept under the
  // owner's id, which is why every phone, his included, opens with OWNER.
  const { series = '' } = await documents.transact((writer) =>
    addToRoster(writer, OWNER, { uid: MANAGER, name: 'سالم', role: 'manager' }),
  )
  const phones = { owner: addPhone(OWNER), ownersOther: addPhone(OWNER), manager: addPhone(MANAGER) }
  const everyPhone = Object.values(phones)
  await Promise.all(everyPhone.map((phone) => phone.open(OWNER)))

  async function sendAll(): Promise<void> {
    // One after another, not with Promise.all: where two phones have changed the same record, the
    // manager's write then reaches the server last.
    for (const phone of everyPhone) await phone.sendAll()
  }

  async function sync(): Promise<StoreSnapshot> {
    await sendAll()
    // Counters are taken out because only the manager's phone is compared with them; the two
    // phones of the owner are expected to show the books without them.
    const { counters, ...books } = await documents.read(booksOnServer)
    const trash = await documents.read((reader) => reader.list(pathOf('trash')).map(({ data }) => data))
    for (const phone of everyPhone) {
      const his = comparable(phone === phones.manager ? { ...books, counters } : books)
      await untilEqual(async () => comparable(await phone.books()), his)
      await untilEqual(phone.trashItems, trash)
      // A refused write would leave the phone equal to the server again, and the change would be
      // lost without a mismatch. So the refusals are checked on their own.
      expect(await phone.refusedWrites()).toEqual([])
    }
    return phones.owner.books()
  }

  async function startOver(): Promise<void> {
    // Whatever still waits on a phone has to arrive before the records are deleted, or it would
    // land in the fresh books of the next test.
    await sendAll()
    await documents.transact((writer) => {
      const stored = [...COLLECTIONS, 'counters', 'trash'].flatMap((name) => writer.list(pathOf(name)))
      // Deleting and writing anew happen in one transaction, so that no phone is sent books that
      // are half empty.
      for (const { path } of stored) writer.delete(path)
      for (const [name, records] of Object.entries(OPENING_BOOKS)) {
        for (const record of records) writer.set(`${pathOf(name)}/${record.id}`, record)
      }
      writer.set(settingsPath(OWNER), { key: 'app', onboarded: true })
    })
    await sync()
  }

  return { phones, managersSeries: series, sync, startOver }
}

const pathOf = (name: string) => `users/${OWNER}/${name}`

function booksOnServer(reader: PrivilegedReader): StoreSnapshot {
  // A document without an id in its data is left out, since comparable files records under their
  // id.
  const recordsOf = (name: string) => reader.list(pathOf(name)).flatMap(({ data }) => (data.id ? [data] : []))
  return {
    ...Object.fromEntries(COLLECTIONS.map((name) => [name, recordsOf(name)])),
    settings: mergeSettings(reader.get(settingsPath(OWNER))),
    counters: reader.get(`${pathOf('counters')}/${MANAGER}`) ?? null,
  }
}

/** What a phone shows follows the server a moment later. */
export async function untilEqual(look: () => Promise<unknown>, expected: unknown): Promise<void> {
  const deadline = Date.now() + PATIENCE_MS
  for (;;) {
    const shown = await look()
    try {
      // The last mismatch is thrown as it is, so a failing test prints the difference and not
      // merely that time ran out.
      return expect(shown).toEqual(expected)
    } catch (mismatch) {
      if (Date.now() > deadline) throw mismatch
      await new Promise((resolve) => setTimeout(resolve, LOOK_AGAIN_MS))
    }
  }
}

function comparable(books: StoreSnapshot) {
  // Keyed by id, so that two lists which differ only in their order count as equal.
  const lists = COLLECTIONS.map((name) =>
    Object.fromEntries((books[name] ?? []).map((record) => [record.id, record])),
  )
  return { lists, settings: books.settings, counters: books.counters }
}
