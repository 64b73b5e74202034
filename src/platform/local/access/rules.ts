/**
 * Who may read and write what: the books as their rows in `core/books.ts` say, and all that lies beside them.
 * `firestore.rules` says the same to a real Firebase: change both, and the table of cases beside them.
 */
import { COLLECTION_ROWS } from '@/core/books'
import { writesHrRules } from '@/core/staff/hrFile'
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
  type Question,
  readOnSite,
} from '@/core/team/accessWords'
import { trashesBillAsItWas } from '@/core/team/billDrawers'
import { mayChangeRosterRow } from '@/core/team/membership'
import { mayDelete, requiredCapability } from '@/core/trash/targets'
import type { TrashItem } from '@/core/trash/trashItem'
import type { AccessRequest, AccessRules, Caller, Filter } from '@/platform/local/database/accessRules'
import { isSameValue } from '@/platform/local/database/values/order'
import type { Value } from '@/platform/local/database/values/value'
import { asRosterRow, memberOf } from './member'

const managesSettings = can('manageSettings')

const setsHrRules: Condition = ({ member }) => writesHrRules(member.role, member.can)

/** To open closed days again, all or some, takes a right of its own. */
const movesLock: Condition = (question) => {
  const [was, is] = [question.before, question.after].map((side = {}) => side.booksClosedThrough ?? '')
  // Books closed through a number or a map would be open.
  if (typeof was !== 'string' || typeof is !== 'string') return false
  return is < was ? can('reopenBooks')(question) : managesSettings(question)
}

/** Who may change a setting. Those that are not named here take `manageSettings`. */
const SETTING_RULES = new Map<string, Condition>([
  // A custody and a tenant's deposit each add their own hidden method.
  ...['key', 'paymentMethods', 'railTerms'].map((field) => [field, office] as const),
  ['customAccounts', can('seeReports', 'manageSettings')],
  ['expiryWarnDays', can('manageCatalogue', 'manageSettings')],
  ['hr', setsHrRules],
  ['booksClosedThrough', movesLock],
  ['bookClosings', can('reopenBooks', 'manageSettings')],
  // It closes the business to everybody, and only whoever restores may set it.
  ['restoring', nobody],
])

const changesHisSettings = allOf(office, (question) => {
  const { before = {}, after = {} } = question
  const isChanged = (field: string) => !isSameValue(before[field] as Value, after[field] as Value)
  return Object.keys({ ...before, ...after }).every(
    (field) => !isChanged(field) || (SETTING_RULES.get(field) ?? managesSettings)(question),
  )
})

const isHisDocument: Condition = ({ member, id }) => id === member.uid

/** Whoever may delete a kind of document may purge and restore it, and whoever deleted one may put it back. */
const emptiesTrash: Condition = (question) => {
  const { kind, payload } = (question.before ?? {}) as Partial<TrashItem>
  if (namesHim('by')({ ...question, after: undefined })) return true
  if (!kind || !requiredCapability(kind)) return can('deleteDocuments')(question)
  return mayDelete(question.member.can, kind, payload?.kind === 'entry' ? payload.entry : undefined)
}

const putsIntoTrash = allOf(({ member, after }) => after?.by === member.uid, trashesBillAsItWas)

/** What lies beside the collections of the books, whose rules stand in their rows. */
const BESIDE_THE_BOOKS: { readonly [name: string]: Access } = {
  meta: { read: anyMember, create: changesHisSettings, update: changesHisSettings, delete: nobody },
  counters: { read: isHisDocument, create: isHisDocument, update: isHisDocument, delete: isHisDocument },
  trash: {
    read: office,
    create: putsIntoTrash,
    update: allOf(putsIntoTrash, emptiesTrash),
    delete: emptiesTrash,
  },
}

/** The collections under users/{shop}. One that is not named here is closed to everybody. */
const BOOKS = new Map<string, Access>([
  ...Array.from(COLLECTION_ROWS, ([name, { access, site }]) => {
    const read = site ? anyOf(access.read, readOnSite(site)) : access.read
    return [name, { ...access, read }] as const
  }),
  ...Object.entries(BESIDE_THE_BOOKS),
])

const changesRoster: Condition = ({ member, id, before, after }) => {
  // Removing somebody whom another phone has just removed is no offence.
  if (!before && !after) return true
  const isInItsPlace = !after || (after.uid === id && after.shopUid === member.shop)
  return isInItsPlace && mayChangeRosterRow(member, asRosterRow(before), asRosterRow(after))
}

/** The service alone lets anybody in: a row that a stranger could write would open his business on that phone. */
const ROSTER: Access = { read: anyMember, create: nobody, update: changesRoster, delete: changesRoster }

const registersHim: Condition = ({ member, after }) => after?.uid === member.uid

/** A phone that changes hands keeps its token, so its registration may be written over. */
const DEVICES: Access = { read: nobody, create: registersHim, update: registersHim, delete: nobody }

const NEVER_CHANGED = { create: nobody, update: nobody, delete: nobody }

/** At the server's own time, since a phone's clock can be set back. */
const isWrittenNow: Condition = ({ after, time }) => isSameValue(after?.at as Value, time as Value)

const AUDIT_EVENTS: Access = {
  ...NEVER_CHANGED,
  read: can('seeActivity'),
  create: allOf(namesHim('by'), isWrittenNow),
}

const FROM_THE_SERVICE: Access = { ...NEVER_CHANGED, read: office }

/** What may lie under assistant/{shop}/people/{uid}. A collection named "members" there would pass for a roster. */
export const CONVERSATION_COLLECTIONS: readonly string[] = ['messages', 'views', 'routines', 'memory']

const HIS_CONVERSATION: Access = {
  read: anyMember,
  create: anyMember,
  update: anyMember,
  delete: anyMember,
}

/** The records that list goods. */
const HAS_LINES: ReadonlySet<string | undefined> = new Set([
  'invoices',
  'catalog',
  'purchases',
  'purchaseReturns',
  'recurring',
  'siteIssues',
  'workOrders',
  'styles',
  'promotions',
  'menu',
  'modifierGroups',
  'stockMoves',
])

/**
 * A phone that corrects what sold goods have cost, or merges products, writes all lines of a record, and names the `updatedAt`
 * of the one that it knows. Where another has edited the record since, his lines stay.
 */
const rewritesOlderLines = ({ before, after }: Pick<Question, 'before' | 'after'>) =>
  before !== undefined &&
  after?.linesAsOf !== undefined &&
  after.linesAsOf !== before.linesAsOf &&
  after.linesAsOf !== (before.updatedAt ?? '') &&
  after.updatedAt === before.updatedAt

export const accessRules: AccessRules = (request, read) => {
  const { caller } = request
  if (!caller) return false
  if (request.operation === 'list') {
    if (/(^|\/)members$/.test(request.collection) && asksForOwnRows(request.filters, caller)) return true
    if (request.isGroup) return false
  }

  const place = placeOf(request.collection)
  const id = request.operation === 'list' ? undefined : request.id
  const { area, shop = id ?? '' } = place
  if (area === 'config') return request.operation === 'get' && place.depth === 1
  if (area === 'memberships' && isHisAfterLeaving(request, place, caller)) return true

  const rule = ruleFor(place, id, caller)
  const member = rule && memberOf(shop, caller, read)
  if (!member) return false
  if (request.operation === 'update' && HAS_LINES.has(place.name) && rewritesOlderLines(request)) return false
  // Restoring a backup and wiping the books rewrite everything.
  if (area === 'users' && member.can.wipeLedger) return true

  if (request.operation === 'list') return rule.read({ member, read, filters: request.filters })

  const { before, after, time } = request
  const judge = request.operation === 'get' ? rule.read : rule[request.operation]
  return judge({ member, read, id, before, after, time })
}

/** The first segments of a collection's path, and how many it has. */
type Place = {
  readonly path: string
  readonly depth: number
  readonly area?: string
  readonly shop?: string
  readonly name?: string
  readonly person?: string
  readonly part?: string
}

let lastPlace: Place = { path: '', depth: 0 }

/** The writes of a large batch go to one collection as a rule, and its path is then split once. */
function placeOf(path: string): Place {
  if (path === lastPlace.path) return lastPlace
  const segments = path.split('/')
  const [area, shop, name, person, part] = segments
  lastPlace = { path, depth: segments.length, area, shop, name, person, part }
  return lastPlace
}

/** Without an `id`, for a query of the collection. */
function ruleFor(place: Place, id: string | undefined, caller: Caller): Access | undefined {
  const { area, name = '', person = id, part = '', depth } = place
  if (area === 'assistant') {
    const isConversation = depth === 3 || (depth === 5 && CONVERSATION_COLLECTIONS.includes(part))
    return name === 'people' && isConversation && person === caller.uid ? HIS_CONVERSATION : undefined
  }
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
