/**
 * Who may read and write what: the books as their rows in `core/books.ts` say, and all that lies beside them.
 * `firestore.rules` says the same to a real Firebase: change both, and the table of cases beside them.
 */
import { COLLECTION_ROWS } from '@/core/books'
import {
  type Access,
  allOf,
  anyMember,
  anyOf,
  type Condition,
  can,
  namesHim,
  nobody,
  office,
  officeOrSite,
  type Question,
  readOnSite,
} from '@/core/team/accessWords'
import type { Capability } from '@/core/team/capabilities'
import { mayChangeRosterRow } from '@/core/team/membership'
import type { AccessRequest, AccessRules, Caller, Filter } from '@/platform/local/database/accessRules'
import { isSameValue } from '@/platform/local/database/values/order'
import type { Value } from '@/platform/local/database/values/value'
import { asRosterRow, memberOf } from './member'

/** Settings that are saved from a page of daily work. All others need `manageSettings`. */
const SETTINGS_OF_DAILY_WORK = new Map<string, Capability>([
  ['key', 'closeAccounts'],
  // A custody and a tenant's deposit each add their own hidden method.
  ['paymentMethods', 'closeAccounts'],
  ['railTerms', 'closeAccounts'],
  ['customAccounts', 'seeReports'],
  ['expiryWarnDays', 'manageCatalogue'],
  ['hr', 'manageExpenses'],
])

const changesOnlyDailySettings: Condition = ({ member, before = {}, after = {} }) =>
  Object.keys({ ...before, ...after }).every((field) => {
    const capability = SETTINGS_OF_DAILY_WORK.get(field)
    return (
      (capability && member.can[capability]) || isSameValue(before[field] as Value, after[field] as Value)
    )
  })

const isHisDocument: Condition = ({ member, id }) => id === member.uid

/** What lies beside the collections of the books, whose rules stand in their rows. */
const BESIDE_THE_BOOKS: { readonly [name: string]: Access } = {
  meta: {
    read: anyMember,
    write: anyOf(can('manageSettings'), allOf(office, changesOnlyDailySettings)),
    delete: nobody,
  },
  counters: { read: isHisDocument, write: isHisDocument },
  trash: { read: office, write: officeOrSite(namesHim('by')), delete: office },
}

/** The collections under users/{shop}. One that is not named here is closed to everybody. */
const BOOKS = new Map<string, Access>([
  ...Array.from(COLLECTION_ROWS, ([name, { access, site }]) => {
    const read = site ? anyOf(access.read, readOnSite(site)) : access.read
    return [name, { ...access, read }] as const
  }),
  ...Object.entries(BESIDE_THE_BOOKS),
])

const ROSTER: Access = {
  read: anyMember,
  write: ({ member, id, before, after }) => {
    // Removing somebody whom another phone has just removed is no offence.
    if (!before && !after) return true
    const isInItsPlace = !after || (after.uid === id && after.shopUid === member.shop)
    return isInItsPlace && mayChangeRosterRow(member, asRosterRow(before), asRosterRow(after))
  },
}

/** A phone that changes hands keeps its token, so its registration may be written over. */
const DEVICES: Access = {
  read: nobody,
  write: ({ member, after }) => after?.uid === member.uid,
  delete: nobody,
}

const AUDIT_EVENTS: Access = { read: can('seeActivity'), write: nobody, create: namesHim('by') }

const FROM_THE_SERVICE: Access = { read: office, write: nobody }

const HIS_CONVERSATION: Access = { read: anyMember, write: anyMember }

export const accessRules: AccessRules = (request, read) => {
  const { caller } = request
  if (!caller) return false
  if (request.operation === 'list' && request.isGroup) {
    return request.collection === 'members' && asksForOwnRows(request.filters, caller)
  }

  const place = placeOf(request.collection)
  const id = request.operation === 'list' ? undefined : request.id
  const { area, shop = id ?? '' } = place
  if (area === 'config') return request.operation === 'get' && place.depth === 1
  if (area === 'memberships' && isHisAfterLeaving(request, place, caller)) return true

  const rule = ruleFor(place, id, caller)
  const member = rule && memberOf(shop, caller, read)
  if (!member) return false
  // Restoring a backup and wiping the books rewrite everything.
  if (area === 'users' && member.can.wipeLedger) return true

  if (request.operation === 'list') return rule.read({ member, read, filters: request.filters })

  const question: Question = {
    member,
    read,
    id,
    before: request.before,
    after: request.after,
  }
  return request.operation === 'get' ? rule.read(question) : (rule[request.operation] ?? rule.write)(question)
}

/** The first segments of a collection's path, and how many it has. */
type Place = {
  readonly path: string
  readonly depth: number
  readonly area?: string
  readonly shop?: string
  readonly name?: string
  readonly person?: string
}

let lastPlace: Place = { path: '', depth: 0 }

/** The writes of a large batch go to one collection as a rule, and its path is then split once. */
function placeOf(path: string): Place {
  if (path === lastPlace.path) return lastPlace
  const segments = path.split('/')
  const [area, shop, name, person] = segments
  lastPlace = { path, depth: segments.length, area, shop, name, person }
  return lastPlace
}

/** Without an `id`, for a query of the collection. */
function ruleFor(place: Place, id: string | undefined, caller: Caller): Access | undefined {
  const { area, name = '', person = id, depth } = place
  if (area === 'assistant') return name === 'people' && person === caller.uid ? HIS_CONVERSATION : undefined
  if (depth === 1)
    return id !== undefined && (area === 'approvers' || area === 'waNumbers') ? FROM_THE_SERVICE : undefined
  if (depth > 3) return undefined
  if (area === 'users') return BOOKS.get(name)
  if (area === 'audit') return name === 'events' ? AUDIT_EVENTS : undefined
  if (area !== 'memberships') return undefined
  if (name === 'members') return ROSTER
  return name === 'devices' ? DEVICES : undefined
}

function asksForOwnRows(filters: readonly Filter[], caller: Caller): boolean {
  return filters.some(
    ({ field, operator, value }) => field === 'uid' && operator === '==' && value === caller.uid,
  )
}

/** Somebody who is no member any more can still learn that, and take his phone off the business's notices. */
function isHisAfterLeaving(request: AccessRequest, { name, depth }: Place, caller: Caller): boolean {
  if (request.operation === 'list' || depth !== 3) return false
  if (name === 'members') return request.operation === 'get' && request.id === caller.uid
  const isHisDevice = name === 'devices' && (!request.before || request.before.uid === caller.uid)
  return isHisDevice && (request.operation === 'get' || request.operation === 'delete')
}
