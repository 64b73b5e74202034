/*
 * Holds the built-in access rules and the published Firebase rules to one table of cases, and then
 * to each other. `requestOf` turns a case into the request of one caller, and `read` serves the
 * few stored documents that either judge looks up. Each case is asked for everybody in `PEOPLE`,
 * so it checks refusals as well as permissions. The last two tests have no expected answers: they
 * only demand that both judges agree, first on queries of each collection and then on random
 * requests.
 */
import fc from 'fast-check'

import { COLLECTION_ROWS } from '@/core/books'
import { withoutAbsent } from '@/core/records/record'
import type { DocumentData } from '@/platform/database/types'
import {
  ACCESS_CASES,
  type AccessCase,
  HIMSELF,
  NOW,
  OTHER_DOCUMENTS,
  ROSTER,
  SIGNED_IN_AT,
} from '@/platform/local/access/testing/cases'
import type { AccessRequest, Caller } from '@/platform/local/database/accessRules'
import { addressOf } from '@/platform/local/database/paths'
import { StoredTimestamp } from '@/platform/local/database/values/timestamps'
import { rosterRowPath } from './member'
import { accessRules } from './rules'
import { publishedRules } from './testing/publishedRules'

/**
 * Sorted because `filter` keeps this order and the result is compared with the sorted `allowed`.
 * The owner and the stranger are added by hand, as neither has a row in the roster.
 */
const PEOPLE = ['owner', 'stranger', ...Object.keys(ROSTER)].sort()

/**
 * Only what the rules look up on the side. The document that a request is about travels in its own
 * `before`, so a case need not store it here.
 */
const documents = new Map<string, DocumentData>([
  ...Object.values(ROSTER).map((row) => [rosterRowPath(row.shopUid, row.uid), withoutAbsent(row)] as const),
  ...Object.entries(OTHER_DOCUMENTS),
])

const read = (path: string) => documents.get(path)

/**
 * For an update, `after` becomes the whole document: a sale of 9,000 with `after: { total: 1 }` is
 * sent with its type, customer and author unchanged and a total of 1.
 */
function requestOf(
  { operation, path, before, after, where = {} }: Omit<AccessCase, 'to' | 'allowed'>,
  caller: Caller | null,
): AccessRequest {
  if (operation === 'list' || operation === 'listGroup') {
    const filters = Object.entries(where).map(([field, value]) => ({ field, operator: '==' as const, value }))
    return { operation: 'list', caller, collection: path, isGroup: operation === 'listGroup', filters }
  }
  // Only fields at the top level are looked at, so `HIMSELF` inside a map or a list would stay a
  // plain text.
  const named = (data: DocumentData) =>
    withoutAbsent(
      Object.fromEntries(
        Object.entries(data).map(([field, value]) => [field, value === HIMSELF ? caller?.uid : value]),
      ),
    )
  return {
    operation,
    caller,
    ...addressOf(path),
    before: before && named(before),
    after: after && named({ ...before, ...after }),
    time: NOW,
  }
}

/**
 * The first of February lies after the sign-out of 15 January that most rows carry, and before the
 * one of 1 March that shuts out `signedOut`.
 */
const callerOf = (uid: string): Caller => ({ uid, authTime: Date.parse(SIGNED_IN_AT) })

describe.each(ACCESS_CASES)('who may $to', (accessCase) => {
  const allowed = [...accessCase.allowed].sort()

  it('on the built-in database', () => {
    const passes = (caller: Caller | null) => accessRules(requestOf(accessCase, caller), read)
    expect(PEOPLE.filter((uid) => passes(callerOf(uid)))).toEqual(allowed)
    expect(passes(null)).toBe(false)
  })

  it('on a real Firebase, at a cost that it bears', () => {
    const judge = (caller: Caller | null) => publishedRules.judge(requestOf(accessCase, caller), read)
    const verdicts = PEOPLE.map((uid) => ({ uid, ...judge(callerOf(uid)) }))
    expect(verdicts.flatMap(({ uid, isAllowed }) => (isAllowed ? uid : []))).toEqual(allowed)
    // Compares the verdicts themselves, not their number, so that a failure shows who ran over the
    // limit.
    expect(verdicts.filter(({ overLimit }) => overLimit)).toEqual([])
    expect(judge(null).isAllowed).toBe(false)
  })
})

it('would be published', () => expect(publishedRules.problems).toEqual([]))

/**
 * `retired` is missing from the roster. Only `readAll` in the last test gives him a row; elsewhere
 * he would be a stranger.
 */
const UIDS = [...PEOPLE, 'retired']
const BOOKS = [...COLLECTION_ROWS.keys(), 'meta', 'counters', 'trash', 'no collection'].map(
  (name) => `users/owner/${name}`,
)
const PLACES = [...BOOKS, 'memberships/owner/members', 'memberships/owner/devices', 'audit/owner/events']

/** The fields that the rules ask for, each with values that make a difference to them. */
const FIELDS = {
  ...Object.fromEntries(
    ['createdBy', 'updatedBy', 'custodyHolder', 'holderUid', 'by', 'deletedBy', 'openedBy', 'uid'].map(
      (field) => [field, UIDS],
    ),
  ),
  shopUid: ['owner', 'other'],
  drawerOf: ['seller', 'cashier'],
  paidLater: ['seller', 'cashier'].map((by) => [{ by, amount: 1 }]),
  inPlaceOf: ['gone'],
  docId: ['bought', 'gone'],
  owner: [true],
  role: ['partner', 'manager', 'cashier', 'engineer', 'waiter'],
  grants: [{ seeCost: true }],
  projectId: ['p1', 'p2'],
  invoiceId: ['sold', 'gone'],
  custodyId: ['his', 'gone'],
  method: ['cash', 'custody-his'],
  type: ['sale', 'quote'],
  kind: ['expense', 'product', 'invoice', 'payment', 'entry', 'closing', 'customer', 'purchase'],
  payload: ['bill', 'opening'].map((kind) => ({ kind: 'entry', entry: { kind } })),
  archived: [true],
  repCash: [true],
  closedAt: [SIGNED_IN_AT],
  booksClosedThrough: ['2025-01-31', '2025-12-31'],
  ...Object.fromEntries(['updatedAt', 'linesAsOf'].map((field) => [field, ['', '1', '2']])),
  at: [NOW, StoredTimestamp.fromMillis(0)],
  ...Object.fromEntries(
    [
      ...[
        'total',
        'counted',
        'amount',
        'salePrice',
        'wholesalePrice',
        'customerId',
        'name',
        'coll',
        'number',
        'date',
        'party',
      ],
      ...['hr', 'key', 'paymentMethods', 'customAccounts', 'expiryWarnDays', 'bookClosings', 'decimals'],
    ].map((field) => [field, [1, 2]]),
  ),
}

/**
 * Picks some fields first and then one value for each, for example `projectId` and `archived`,
 * giving `{ projectId: 'p2', archived: true }`. The choice may also be empty.
 */
const someFields = (maxLength?: number) =>
  fc
    .subarray(Object.entries(FIELDS), { maxLength })
    .chain((chosen) =>
      fc.tuple(...chosen.map(([field, values]) => fc.constantFrom(...values).map((value) => [field, value]))),
    )
    .map((entries): DocumentData => Object.fromEntries(entries))

/** Most writes leave most of a document as it was. */
const someSides = fc.oneof(
  fc.record({ operation: fc.constant('list' as const), where: someFields(2) }),
  fc.record({
    operation: fc.constantFrom('get' as const, 'delete' as const),
    before: fc.option(someFields()),
  }),
  fc.record({ operation: fc.constant('create' as const), after: someFields() }),
  fc.record({ operation: fc.constant('update' as const), before: someFields(), after: someFields(2) }),
)

/** What a site engineer may ask for: all, his projects' or his own. */
const QUESTIONS: readonly DocumentData[] = [
  {},
  { projectId: 'p1' },
  ...['createdBy', 'custodyHolder', 'holderUid'].map((field) => ({ [field]: HIMSELF })),
]

// Chance seldom meets one person at one collection, and a single wrong row would open the payroll to a building site.
it.each(PLACES)('opens %s to the same people on both', (place) => {
  for (const where of QUESTIONS) {
    const readers = (passes: (request: AccessRequest) => boolean) =>
      PEOPLE.filter((uid) => passes(requestOf({ operation: 'list', path: place, where }, callerOf(uid))))
    // Comparing lists of people, not single answers, makes a failure name the person on whom the
    // two disagree.
    expect(readers((request) => publishedRules.judge(request, read).isAllowed)).toEqual(
      readers((request) => accessRules(request, read)),
    )
  }
})

it('judges every request alike on both', () => {
  // He keeps the engineer's projects and grants under a role that nobody in the roster has, so
  // both judges must treat an unfamiliar role alike.
  const retired = { ...ROSTER.engineer, uid: 'retired', role: 'waiter' }
  const readAll = (path: string) => (path === rosterRowPath('owner', 'retired') ? retired : read(path))
  // The ids are drawn from the uids too, so that a caller now and then meets his own counter or
  // roster row.
  const someRequest = fc.tuple(
    fc.constantFrom(...UIDS),
    fc.constantFrom(...PLACES),
    fc.constantFrom(...UIDS),
    someSides,
  )
  fc.assert(
    fc.property(someRequest, ([uid, place, id, { operation, ...sides }]) => {
      const { before, after, where } = { before: undefined, after: undefined, where: undefined, ...sides }
      // A row that is stored lies in its place.
      const stored =
        before && place.endsWith('members')
          ? { role: 'cashier', ...before, uid: id, shopUid: 'owner' }
          : before
      const path = operation === 'list' ? place : `${place}/${id}`
      // `fc.option` yields null for a document that is not there, while a request says so with
      // `undefined`.
      const request = requestOf({ operation, path, before: stored ?? undefined, after, where }, callerOf(uid))

      const { isAllowed, overLimit } = publishedRules.judge(request, readAll)
      expect({ isAllowed, overLimit }).toEqual({
        isAllowed: accessRules(request, readAll),
        overLimit: undefined,
      })
    }),
    { numRuns: 2_000 },
  )
})
