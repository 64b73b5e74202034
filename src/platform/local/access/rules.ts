/**
 * Who may read and write what. `firestore.rules` says the same to a real Firebase: change both,
 * and the table of cases beside them.
 *
 * The screens decide by capability; these rules are the wall behind them. One action writes many
 * collections (a cashier's sale moves stock, adds a customer and spends his credit), and a refusal of
 * one of those writes would leave the books half changed. So whoever works in the office may write the
 * books, and the table names what needs more than that.
 */
import type { CollectionName } from '@/core/books'
import type { Capability } from '@/core/team/capabilities'
import { mayChangeRosterRow } from '@/core/team/membership'
import type { AccessRequest, AccessRules, Caller, Filter } from '@/platform/local/database/accessRules'
import { isSameValue } from '@/platform/local/database/values/order'
import type { Value } from '@/platform/local/database/values/value'
import {
  allOf,
  anyMember,
  anyOf,
  type Condition,
  can,
  keeps,
  namesHim,
  nobody,
  onHisProject,
  type Question,
  stored,
  written,
} from './conditions'
import { asRosterRow, memberOf } from './member'

/** `write` stands for each of `create`, `update` and `delete` that is not given. */
type Rule = {
  readonly read: Condition
  readonly write: Condition
  readonly create?: Condition
  readonly update?: Condition
  readonly delete?: Condition
}

/** Every role but the site engineer has this capability, and no grant moves it. */
const office = can('closeAccounts')

const officeOrSite = (condition: Condition) => anyOf(office, allOf(can('siteWork'), condition))

/** Whoever made a record may take it back: the assistant's "undo" asks for no capability. */
const hisOwn = namesHim('createdBy')

/** Undoing an import and repairing a migration delete what others wrote, and need only the settings. */
const deletesDocuments = can('deleteDocuments', 'manageSettings')

const correctsPayments = can('deletePayments', 'editSales', 'adjustAccounts')

/** An invoice takes its payments along, whoever collected them. */
const paysHisInvoice: Condition = ({ member, before, read }) =>
  read(`users/${member.shop}/invoices/${before?.invoiceId}`)?.createdBy === member.uid

const goesToHisProject: Condition = (question) => onHisProject({ ...question, before: undefined })

/** An engineer pays only from his own custody, and books nothing to the projects of others. */
const custodySpend = allOf(
  namesHim('custodyHolder'),
  anyOf(written('projectId', undefined), keeps('projectId'), goesToHisProject),
)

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

const OFFICE_BOOKS: Rule = { read: office, write: office }

const STAFF_FILES: Rule = { read: can('manageExpenses'), write: can('manageExpenses') }

const SITE_RECORDS: Rule = { read: officeOrSite(onHisProject), write: officeOrSite(onHisProject) }

/** Left behind by a deletion and taken away by a restore, never rewritten. */
const TRACES: Rule = { read: office, write: office, create: officeOrSite(anyMember), update: nobody }

/** The collections under users/{shop}. One that is not named here is `OFFICE_BOOKS`. */
const BOOKS: { readonly [Name in CollectionName | 'meta' | 'counters' | 'trash']?: Rule } = {
  meta: {
    read: anyMember,
    write: anyOf(can('manageSettings'), allOf(office, changesOnlyDailySettings)),
    delete: nobody,
  },
  counters: { read: isHisDocument, write: isHisDocument },

  invoices: {
    ...OFFICE_BOOKS,
    update: anyOf(
      can('editSales'),
      allOf(office, keeps('createdBy'), anyOf(hisOwn, keeps('total'), stored('type', 'quote'))),
    ),
    delete: anyOf(deletesDocuments, allOf(office, hisOwn)),
  },
  payments: {
    ...OFFICE_BOOKS,
    update: anyOf(correctsPayments, allOf(office, keeps('createdBy'), anyOf(hisOwn, keeps('amount')))),
    delete: anyOf(correctsPayments, deletesDocuments, allOf(office, anyOf(hisOwn, paysHisInvoice))),
  },
  expenses: {
    read: officeOrSite(anyOf(onHisProject, namesHim('custodyHolder'))),
    write: officeOrSite(custodySpend),
    update: anyOf(
      can('manageExpenses'),
      allOf(office, keeps('createdBy', 'amount')),
      allOf(hisOwn, officeOrSite(custodySpend)),
    ),
    delete: anyOf(can('manageExpenses'), deletesDocuments, allOf(hisOwn, officeOrSite(custodySpend))),
  },
  customers: { ...OFFICE_BOOKS, delete: anyOf(deletesDocuments, allOf(office, hisOwn)) },
  catalog: {
    ...OFFICE_BOOKS,
    update: anyOf(
      can('manageCatalogue', 'manageExpenses', 'manageSettings'),
      allOf(office, keeps('salePrice')),
    ),
    delete: anyOf(can('manageCatalogue'), deletesDocuments, allOf(office, hisOwn)),
  },
  employees: { read: office, write: can('manageExpenses', 'manageSettings') },
  expenseSchedules: { read: office, write: can('manageExpenses'), update: office },
  manualEntries: { read: office, write: can('seeReports', 'manageExpenses', 'manageSettings') },
  stamps: { read: office, write: can('manageSettings') },

  hrFiles: STAFF_FILES,
  punches: STAFF_FILES,
  attendanceFixes: STAFF_FILES,
  schedules: STAFF_FILES,
  attendanceDevices: STAFF_FILES,

  projects: {
    read: officeOrSite(({ member, id }) => id !== undefined && member.projects.includes(id)),
    write: office,
  },
  labourDays: SITE_RECORDS,
  siteDiary: SITE_RECORDS,
  workers: { read: officeOrSite(anyMember), write: office },
  // Paying wages from a custody first adds their category, or shows it again.
  categories: {
    read: officeOrSite(anyMember),
    write: office,
    create: officeOrSite(written('kind', 'expense')),
    update: officeOrSite(
      allOf(stored('kind', 'expense'), keeps('name', 'kind', 'costKind'), written('archived', undefined)),
    ),
  },
  transfers: { read: officeOrSite(namesHim('custodyHolder')), write: office },
  staffCustodies: { read: officeOrSite(namesHim('holderUid')), write: office },
  documents: { read: officeOrSite(hisOwn), write: officeOrSite(hisOwn) },

  trail: TRACES,
  voids: TRACES,
  trash: { read: office, write: officeOrSite(namesHim('by')), delete: office },
}

const BOOK_RULES = new Map<string, Rule>(Object.entries(BOOKS))

const ROSTER: Rule = {
  read: anyMember,
  write: ({ member, id, before, after }) => {
    // Removing somebody whom another phone has just removed is no offence.
    if (!before && !after) return true
    const isInItsPlace = !after || (after.uid === id && after.shopUid === member.shop)
    return isInItsPlace && mayChangeRosterRow(member, asRosterRow(before), asRosterRow(after))
  },
}

/** A phone that changes hands keeps its token, so its registration may be written over. */
const DEVICES: Rule = {
  read: nobody,
  write: ({ member, after }) => after?.uid === member.uid,
  delete: nobody,
}

const AUDIT_EVENTS: Rule = { read: can('seeActivity'), write: nobody, create: namesHim('by') }

const FROM_THE_SERVICE: Rule = { read: office, write: nobody }

const HIS_CONVERSATION: Rule = { read: anyMember, write: anyMember }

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

  const member = memberOf(shop, caller, read)
  if (!member) return false
  // Restoring a backup and wiping the books rewrite everything.
  if (area === 'users' && member.can.wipeLedger) return true

  const rule = ruleFor(place, id, caller)
  if (!rule) return false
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
function ruleFor(place: Place, id: string | undefined, caller: Caller): Rule | undefined {
  const { area, name = '', person = id, depth } = place
  if (area === 'assistant') return name === 'people' && person === caller.uid ? HIS_CONVERSATION : undefined
  if (depth === 1)
    return id !== undefined && (area === 'approvers' || area === 'waNumbers') ? FROM_THE_SERVICE : undefined
  if (depth > 3) return undefined
  if (area === 'users') return BOOK_RULES.get(name) ?? OFFICE_BOOKS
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
