/*
 * Runs exports and restores of whole books against the local database, and compares what the
 * server holds afterwards with what it held before. Most cases start from `restoring()`, which
 * exports one business and then opens another whose books the file is to replace. Failures come in
 * through the mocked `commitAnswered`, whose call count tells which write of a restore is under
 * way, and through `keepFile` for a full device. A count only fits when the mock is cleared after
 * `restoring()` and before `importBackup`. What a cut-off restore leaves behind is then carried on
 * with `resumeRestore`, as at a next start.
 */
import { BUSINESS_COLLECTIONS } from '@/core/books'
import { aCustomer, anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import type { StoredSettings } from '@/core/settings/settings'
import { aProduct } from '@/core/stock/testing/fixtures'
import { type DeviceFile, fileBody, writeTemporaryFile } from '@/platform/device/files'
import { keepFile, keptFile } from '@/platform/device/keptFiles'
import { saveMadeFile } from '@/platform/device/saveFile'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { DatabaseError } from '@/platform/local/database/databaseError'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { DEMO_UNKEPT_MESSAGE, setDemoFlag } from '@/store/demo/demoMode'
import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { putDoc } from '@/store/writes/primitives'
import { isReplacingBooks, isRestored } from '@/store/writes/replacingBooks'
import { restoreNote } from '@/store/writes/restoreNote'
import { commitAnswered } from '@/store/writes/restoreWrites'
import { exportBackup } from './exportBackup'
import { importBackup, inspectBackup } from './importBackup'
import { resumeRestore } from './restore'

// No share sheet opens here. The recorded calls are how the tests get hold of the file that was
// handed to the user.
jest.mock('@/platform/device/saveFile', () => ({ saveMadeFile: jest.fn(async () => 'shared') }))
// Files are really kept unless a test queues a failure, so a later `keptFile` reads what a restore
// did lay.
jest.mock('@/platform/device/keptFiles', () => {
  const real = jest.requireActual('@/platform/device/keptFiles')
  return { ...real, keepFile: jest.fn(real.keepFile) }
})
jest.mock('@/store/writes/restoreWrites', () => {
  const real = jest.requireActual('@/store/writes/restoreWrites')
  return { commitAnswered: jest.fn(real.commitAnswered) }
})
const commit = jest.mocked(commitAnswered)
const { commitAnswered: reallyCommit } = jest.requireActual('@/store/writes/restoreWrites')

// `mockClear` forgets the calls but keeps the implementation. The calls of `commit` are not
// cleared here, so a test that counts them does so itself.
beforeEach(() => {
  commit.mockImplementation(reallyCommit)
  jest.mocked(saveMadeFile).mockClear()
})

/**
 * Signed by others than the user who restores, at an old time: a restore that signed the records
 * anew would fail the comparison with the backup.
 */
const stamps = { createdBy: 'cashier', updatedBy: 'owner', updatedAt: '2021-05-05T00:00:00.000Z' }
const items = [{ name: 'سكر', qty: 1, unitPrice: 10_000, costAtSale: 7_000 }]
/**
 * 900 sales do not fit one portion of the export: `inPortions` gives four of 200 and a last one of
 * 100. The closed period covers old records, which the restore must write nevertheless.
 */
const backedUp = {
  invoices: Array.from({ length: 900 }, (_, at) => anInvoice({ id: `sale-${at}`, items, ...stamps })),
  payments: [aPayment({ id: 'paid', ...stamps })],
  customers: [aCustomer(stamps)],
  orders: [{ id: 'order', ...stamps }] as never,
  settings: { merchantName: 'محل النور', booksClosedThrough: '2025-12-31', decimals: 2 },
} as const
/**
 * The single invoice matters: `handOver` gives the copy of the present books to the user only if
 * they hold one, and two tests rely on that call. The period is closed a month later than in the
 * backup, so the two settings can be told apart.
 */
const present = {
  invoices: [anInvoice({ id: 'mine' })],
  customers: Array.from({ length: 500 }, (_, at) => aCustomer({ id: `customer-${at}` })),
  settings: { merchantName: 'محل الوادي', booksClosedThrough: '2026-01-31' },
}

/** All that the server holds of the open business's books. */
async function stored(shop: string) {
  // Without this wait, the read could come before writes that are still on their way.
  await writesAnswered()
  return privilegedDb.read((documents) => ({
    settings: documents.get(`users/${shop}/meta/settings`) as StoredSettings,
    records: BUSINESS_COLLECTIONS.flatMap((name) =>
      documents.list(`users/${shop}/${name}`).map(({ data }) => [name, data]),
    ),
  }))
}

/** Exports the open business, and gives what its user was handed. */
async function exported(): Promise<DeviceFile> {
  await exportBackup()
  const [file] = jest.mocked(saveMadeFile).mock.lastCall ?? []
  return file as DeviceFile
}

/**
 * The order counts: `exportBackup` takes the business that is open, so the file must be made
 * before the second one is opened. `before` is read last, as the state to which a failed restore
 * has to return.
 */
async function restoring() {
  const from = await openTestBusiness(backedUp)
  const file = await exported()
  const backup = await stored(from.shop)
  const { shop } = await openTestBusiness(present)
  return { file, backup, shop, before: await stored(shop) }
}

/**
 * The code decides how a restore ends: after `unavailable` it can be resumed towards the backup,
 * after `resource-exhausted` it turns back to the old books.
 */
const failure = (code: 'resource-exhausted' | 'unavailable') => new DatabaseError(code, 'a test')

it('writes a file of all records, and notes when', async () => {
  const { shop } = await openTestBusiness(backedUp)
  const file = await exported()
  const read = JSON.parse(await (await fileBody(file)).text())

  expect(file.name).toMatch(/^sabrel-backup-\d{4}-\d\d-\d\d\.json$/)
  // Four members are the head: app, version, exportedAt and settings. The others are the lists of
  // records, where an empty one counts too, since `inPortions` yields a last portion for each
  // list.
  expect(Object.keys(read)).toHaveLength(4 + 69)
  expect(read).toMatchObject({ app: 'sabrel', settings: backedUp.settings, orders: [{ id: 'order' }] })
  const { settings } = await stored(shop)
  // ISO times sort as text. The time is saved after the file is made, so it cannot be earlier than
  // the head's; if it were absent, the empty string would sort first and fail.
  expect((settings.lastBackupAt ?? '') >= read.exportedAt).toBe(true)
  expect(await inspectBackup(file)).toMatchObject({ invoices: 900, payments: 1, customers: 1 })
})

it('makes the books those of the file, closed period and all, for a partner too', async () => {
  const { file, backup, shop } = await restoring()
  await continueAs('partner')
  expect(await importBackup(file)).toMatchObject({ invoices: 900, payments: 1, upgraded: false })

  const { records, settings } = await stored(shop)
  expect(records).toEqual(backup.records)
  // `layBackup` adds `onboarded` to the settings of the file; the rest must be the file's own,
  // including the earlier closing date.
  expect(settings).toMatchObject({ ...backedUp.settings, onboarded: true })
  expect(settings).not.toHaveProperty('restoring')
  expect(isReplacingBooks()).toBe(false)
  // The last file handed out is no longer the export but the copy of the books that were replaced.
  expect(jest.mocked(saveMadeFile).mock.lastCall?.[0].name).toMatch(/^sabrel-قبل-الاستعادة-/)
})

it('touches nothing without room for both files and the books, for another kind of books, or for somebody without the right', async () => {
  const { file, shop, before } = await restoring()
  for (const failing of [1, 2, 3]) {
    const keep = jest.mocked(keepFile)
    const real = jest.requireActual('@/platform/device/keptFiles').keepFile
    // Queued implementations are used up in order. For `failing` = 3, two calls really keep their
    // file and the third is refused.
    for (let call = 1; call < failing; call++) keep.mockImplementationOnce(real)
    keep.mockRejectedValueOnce(new Error('QuotaExceededError'))
    await expect(importBackup(file)).rejects.toThrow('لا تتسع ذاكرة هذا الجهاز')
  }
  const wallet = {
    app: 'sabrel',
    version: 1,
    exportedAt: '',
    settings: { businessType: 'personal' },
    invoices: [],
    payments: [],
  }
  // The kind of books is compared after the file is checked, so this one has to be a readable
  // backup with nothing in it.
  const ofWallet = await writeTemporaryFile('a.json', 'application/json', JSON.stringify(wallet))
  await expect(importBackup(ofWallet)).rejects.toThrow('هذه نسخة من «محفظتي»')
  await continueAs('manager')
  await expect(importBackup(file)).rejects.toThrow('لصاحب النشاط أو شريكه')

  expect(await stored(shop)).toEqual(before)
  expect(restoreNote(shop)).toBeUndefined()
  expect(await keptFile('restore', `${shop}/before.json`)).toBeUndefined()
})

it('lays no demo on the device, and replaces none', async () => {
  const { file } = await restoring()
  setDemoFlag(true)
  // `restoring()` and earlier tests may have kept files; only calls from here on count.
  jest.mocked(keepFile).mockClear()
  await expect(importBackup(file)).rejects.toThrow(DEMO_UNKEPT_MESSAGE)
  expect(keepFile).not.toHaveBeenCalled()
  setDemoFlag(false)
})

it('holds back every save while its mark stands', async () => {
  const { file, shop } = await restoring()
  // The first write sets the mark and succeeds, the second fails. So the restore has begun, and
  // the mark stays in the settings.
  commit.mockImplementationOnce(reallyCommit).mockRejectedValueOnce(failure('unavailable'))
  await expect(importBackup(file)).rejects.toThrow()
  await writesAnswered()

  expect(getData().settings).toMatchObject({ onboarded: true, restoring: { to: 'backup' } })
  expect(isReplacingBooks()).toBe(true)
  await expect(putDoc('customers', aCustomer())).rejects.toThrow('تُستعاد الآن نسخة احتياطية')
  // As at the next start, before the settings are read.
  expect(isRestored({})).toBe(true)
  // The queued failure is used up, so the remaining writes go through and the mark is lifted.
  expect(await resumeRestore(shop)).toBe('restored')
  expect(isRestored({})).toBe(false)
  await putDoc('customers', aCustomer())
})

it('turns back to what other phones had saved by the time it began, deletions and settings too', async () => {
  const { file, shop } = await restoring()
  // `handOver` calls this after the copy is laid and before the mark is set, the gap that
  // `addLateChanges` has to cover. It is queued after `restoring()`, whose export would otherwise
  // use it up.
  jest.mocked(saveMadeFile).mockImplementationOnce(async () => {
    await privilegedDb.transact((documents) => {
      documents.set(`users/${shop}/catalog/late`, aProduct({ id: 'late' }))
      documents.delete(`users/${shop}/customers/customer-7`)
      documents.set(`users/${shop}/meta/settings`, { merchantName: 'اسم جديد' }, { merge: true })
    })
    return 'shared'
  })
  commit.mockClear()
  // The call under way is counted already, so 3 means the third write. Only that one fails, which
  // leaves the writes of the way back free to succeed.
  commit.mockImplementation((add) =>
    commit.mock.calls.length === 3 ? Promise.reject(failure('resource-exhausted')) : reallyCommit(add),
  )
  await expect(importBackup(file)).rejects.toThrow('فأعدنا دفترك')
  await writesAnswered()

  const { catalog, customers, settings } = getData()
  expect(catalog).toMatchObject([{ id: 'late' }])
  // Of the 500 customers, the one deleted meanwhile must not return with the copy.
  expect(customers).toHaveLength(499)
  expect(settings?.merchantName).toBe('اسم جديد')
})

it('closes no business through a device that comes back after its restore was taken over', async () => {
  const { file, shop } = await restoring()
  commit.mockClear()
  commit.mockImplementation(async (add) => {
    // The line drops with the news of how far it has come, and another device has finished meanwhile.
    if (commit.mock.calls.length !== 5) return reallyCommit(add)
    await setDatabaseLine({ state: 'unreachable' })
    // Not awaited yet: the write is sent while the line is down, and its answer is asked for only
    // once the other device is done and the line is back.
    const sent = reallyCommit(add)
    await privilegedDb.transact((documents) => {
      for (const name of BUSINESS_COLLECTIONS) {
        for (const { id } of documents.list(`users/${shop}/${name}`))
          documents.delete(`users/${shop}/${name}/${id}`)
      }
      // Set without `merge`, this replaces the settings whole, and the mark of the first device
      // goes with them.
      documents.set(`users/${shop}/meta/settings`, { key: 'app', merchantName: 'من جهاز آخر' })
    })
    await setDatabaseLine({ state: 'reachable' })
    return sent
  })
  await expect(importBackup(file)).rejects.toThrow()
  await writesAnswered()

  expect(getData()).toMatchObject({ invoices: [], payments: [], settings: { merchantName: 'من جهاز آخر' } })
  expect(isReplacingBooks()).toBe(false)
  await putDoc('customers', aCustomer())
})

describe('when a write fails', () => {
  /** Until one restore gets through: the mark, the wipe, the records and the settings. */
  async function forEachWrite(
    fail: (at: number) => void,
    check: (case_: Awaited<ReturnType<typeof restoring>>, end: unknown) => Promise<void>,
  ) {
    // Each round starts with fresh books and fails one write later. The round in which the import
    // succeeds ends the loop.
    for (let at = 1; at < 20; at++) {
      const books = await restoring()
      commit.mockClear()
      fail(at)
      const end = await importBackup(books.file).catch((error) => error)
      // Ending at 8 or later proves that at least seven rounds were cut off and checked, so the
      // loop cannot pass by succeeding early.
      if (!(end instanceof Error)) return expect(at).toBeGreaterThan(7)
      await check(books, end)
    }
    throw new Error('It never came to an end')
  }

  // Both ends are included: `failAt(3, 3)` refuses the third write alone, and an infinite `last`
  // refuses it and all that follow. A refused write never reaches the database.
  const failAt = (first: number, last: number, code: Parameters<typeof failure>[0]) =>
    commit.mockImplementation((add) => {
      const at = commit.mock.calls.length
      return at >= first && at <= last ? Promise.reject(failure(code)) : reallyCommit(add)
    })

  it('goes on at the next start with what was cut off, at whichever write', () =>
    forEachWrite(
      (at) => failAt(at, at, 'unavailable'),
      async ({ shop, before, backup }) => {
        const end = await resumeRestore(shop)
        const { records } = await stored(shop)
        // The first write is the mark: without it, nothing has begun.
        expect(end).toBe(commit.mock.calls.length > 1 ? 'restored' : undefined)
        // With the mark refused, `resumeRestore` finds nothing to do and the old books stand; from
        // the second write on, it must complete those of the backup.
        expect(records).toEqual(end ? backup.records : before.records)
        expect(restoreNote(shop)).toBe(end)
      },
    ))

  it('brings the old books back when the device is full, at whichever write', () =>
    forEachWrite(
      (at) => failAt(at, at, 'resource-exhausted'),
      async ({ shop, before }, end) => {
        expect((await stored(shop)).records).toEqual(before.records)
        expect((await stored(shop)).settings).toMatchObject(before.settings)
        // If the mark itself was refused, nothing was changed, so the message about returned books
        // is not expected.
        if (commit.mock.calls.length > 1)
          expect(end).toMatchObject({ message: expect.stringContaining('فأعدنا دفترك') })
      },
    ))

  it('waits for room when there is none to turn back either', () =>
    forEachWrite(
      (at) => failAt(at, Number.POSITIVE_INFINITY, 'resource-exhausted'),
      async ({ shop, before }) => {
        commit.mockImplementation(reallyCommit)
        // There is room again, and the restore finishes turning back instead of trying the backup
        // once more. It gives undefined when the mark was never set, which counts as returned
        // here.
        expect((await resumeRestore(shop)) ?? 'returned').toBe('returned')
        expect((await stored(shop)).records).toEqual(before.records)
        expect((await stored(shop)).settings).toMatchObject(before.settings)
      },
    ))
})
