/*
 * Takes serials as an owner or a member and checks both the number given and where the counter
 * then stands. The role decides which record counts: the settings for the owner, a counter record
 * for a member. Several cases cut or slow the line first, write to the server behind the phone's
 * back, and reconnect to see how the two counts merge. The last cases only ask for a fresh number
 * and take none.
 */
import { anInvoice, aVoid } from '@/core/sales/testing/fixtures'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { Cache } from '@/platform/local/database/client/cache'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { publishShopState } from '@/store/state/shopState'
import { getData, publishData } from '@/store/state/snapshot'
import { auditEvents, continueAs, openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { currentSeries, freshNumberFor, nextSerial } from './numbering'
import { together } from './together'
import { inTurn } from './turns'

/**
 * Reading the counter and writing it on share one turn. Were they apart, calls made together could
 * read the same counter and get the same serial.
 */
const takeSerial = (...asked: Parameters<typeof nextSerial>) =>
  inTurn(async () => {
    const { value, take } = await nextSerial(...asked)
    await together(take)
    return value
  })

describe('a serial', () => {
  // The write is an increment from what was stored: 5 in use gives 6 and adds 2, to 7; 12 under a
  // floor of 40 gives 40 and adds 29, to 41. A document counter of 1 counts as unstored, so 2 is
  // written outright; adding 2 to a stored 1 would give 3.
  it.each([
    { counter: 'that was never stored', serial: 1 },
    { counter: 'stored as 1', nextNumber: 1, serial: 1 },
    {
      counter: 'at a number in use',
      nextNumber: 5,
      options: { taken: (serial: number) => serial === 5 },
      serial: 6,
    },
    { counter: 'below the floor', nextNumber: 12, options: { floor: 40 }, serial: 40 },
    { counter: 'above the floor', nextNumber: 50, options: { floor: 40 }, serial: 50 },
  ])('moves a counter $counter just past the serial', async ({ nextNumber, options, serial }) => {
    await openTestBusiness({ settings: nextNumber ? { nextNumber } : {} })

    expect(await takeSerial('nextNumber', options)).toBe(serial)
    expect(getData().settings?.nextNumber).toBe(serial + 1)
  })

  it('audits the counter of documents, and no other', async () => {
    await openTestBusiness({ settings: { nextNumber: 7 } })
    await takeSerial('nextNumber')
    await takeSerial('nextReceiptNumber')

    // The array must match in length too, so an event for the receipt counter would fail here.
    expect(await auditEvents()).toMatchObject([
      { action: 'settings', before: { nextNumber: 7 }, after: { nextNumber: 8 } },
    ])
  })

  it.each(['owner', 'cashier'] as const)(
    'gives the %s no serial twice, all at once and offline',
    async (role) => {
      await openTestBusiness()
      if (role !== 'owner') await continueAs(role)
      await setDatabaseLine({ state: 'unreachable' })

      // The three calls start together and queue for their turns, so each must find the previous
      // write in local data, as no server can confirm it.
      expect(await Promise.all([1, 2, 3].map(() => takeSerial('nextReceiptNumber')))).toEqual([1, 2, 3])
    },
  )

  it.each([
    { counters: 'that the store follows', isKnown: true },
    { counters: 'that only the cache holds so far', isKnown: false },
  ])('never lets a member wait for a slow line, with counters $counters', async ({ isKnown }) => {
    await openTestBusiness()
    await continueAs('cashier')
    await takeSerial('nextNumber')
    // No answer comes while the test runs, so whatever waits for one runs out of time.
    await setDatabaseLine({ state: 'slow', delayMs: 3_600_000 })
    // With `counters` undefined in the store, the serial has to come from the nearest copy of the
    // record, where the first one left the counter at 2.
    if (!isKnown) publishData({ counters: undefined })

    expect([await takeSerial('nextNumber'), await takeSerial('nextNumber')]).toEqual([2, 3])
  })

  it('numbers the first sales of a member who has restarted the app without a line', async () => {
    const { shop } = await openTestBusiness()
    const { uid } = await continueAs('cashier')
    await setDatabaseLine({ state: 'unreachable' })
    // A restarted app has forgotten which documents the server lacks.
    const memory = jest.spyOn(Cache.prototype, 'knowsMissing').mockReturnValue(false)
    // No counters in the store, none in the cache and a first load still open: the absence proves
    // nothing, so the serial is refused rather than started at 1.
    publishData({ counters: undefined })
    publishShopState({ firstSyncDone: false })
    await expect(takeSerial('nextNumber')).rejects.toThrow('تعذّر قراءة ترقيم')

    // Once the first load has ended, a missing record means that nothing was numbered, and
    // counting starts from 0.
    publishShopState({ firstSyncDone: true })
    expect([await takeSerial('nextNumber'), await takeSerial('nextNumber')]).toEqual([1, 2])
    memory.mockRestore()

    // What his other phone has numbered meanwhile stays numbered.
    await privilegedDb.transact((documents) => {
      // The two offline serials queued increments of 2 and 1, the first counted from 0. Added to
      // the 300 here they give 303, where a plain write would have put the counter back to 3.
      documents.set(`users/${shop}/counters/${uid}`, { nextNumber: 300 })
    })
    await setDatabaseLine({ state: 'reachable' })
    await writesAnswered()
    expect(getData().counters?.nextNumber).toBe(303)
  })

  it("counts a member's serials apart from the owner's", async () => {
    await openTestBusiness({ settings: { nextNumber: 30 } })
    await continueAs('cashier', { series: 'ب' })

    expect([currentSeries(), await takeSerial('nextNumber'), await takeSerial('nextNumber')]).toEqual([
      'ب',
      1,
      2,
    ])
    expect(getData()).toMatchObject({ counters: { nextNumber: 3 }, settings: { nextNumber: 30 } })
  })

  // Seen at 5, the counter gives 5 and grows by 1, to 301. Unseen during the first load, it gives
  // 1 and grows by 2, to 302; writing a plain 2 would have lost the 300.
  it.each([
    { phone: 'that has seen the counter', seen: { nextReceiptNumber: 5 }, firstSyncDone: true, ends: 301 },
    { phone: 'whose first load has not brought it yet', seen: {}, firstSyncDone: false, ends: 302 },
  ])('never sets a counter back from a phone $phone', async ({ seen, firstSyncDone, ends }) => {
    const { shop } = await openTestBusiness({ settings: seen })
    await setDatabaseLine({ state: 'unreachable' })
    publishShopState({ firstSyncDone })
    await privilegedDb.transact((documents) => {
      documents.set(`users/${shop}/meta/settings`, { nextReceiptNumber: 300 }, { merge: true })
    })

    await takeSerial('nextReceiptNumber')
    await setDatabaseLine({ state: 'reachable' })
    await writesAnswered()

    expect(getData().settings?.nextReceiptNumber).toBe(ends)
  })
})

// The owner's counter offers 20, but the void bears F20, so 21 is next. The colleague's counter is
// unknown to the owner, so the highest serial found in that series, 8, leads to 9, though it
// stands behind another prefix.
it.each([
  { series: "the owner's, past his counter and a void", number: 'F3', fresh: 'F21' },
  { series: "a colleague's, whose counter is not known here", number: 'ب-F2', fresh: 'ب-F9' },
])('offers a fresh number in $series', async ({ number, fresh }) => {
  await openTestBusiness({
    settings: { numberPrefix: 'F', nextNumber: 20 },
    invoices: [anInvoice({ number: 'ب-Q-8' })],
    voids: [aVoid({ number: 'F20' })],
  })

  expect(freshNumberFor({ number, type: 'sale' })).toBe(fresh)
})
