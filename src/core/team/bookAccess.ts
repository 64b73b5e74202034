/**
 * Who may read and write the collections of a business's books; `core/books.ts` gives each its own.
 *
 * The screens decide by capability; these rules are the wall behind them. One action writes many
 * collections (a cashier's sale moves stock, adds a customer and spends his credit), and a refusal of
 * one of those writes would refuse them all. So whoever works in the office may write the books, and what
 * needs more than that is named here. What a site engineer reads stands in the rows.
 */
import { writesHrRules } from '@/core/staff/hrFile'
import {
  type Access,
  allOf,
  anyOf,
  type Condition,
  can,
  keeps,
  keepsAuthor,
  namesHim,
  office,
  officeOrSite,
  onHisProject,
  onSite,
  signsHimself,
  stored,
  written,
} from './accessWords'
import { keepsDrawersOfBill } from './billDrawers'
import { isApprover } from './membership'

/** Whoever made a record may take it back: the assistant's "undo" asks for no capability. */
const hisOwn = namesHim('createdBy')

/** Undoing an import and repairing a migration delete what others wrote, and need only the settings. */
const deletesDocuments = can('deleteDocuments', 'manageSettings')

const correctsPayments = can('deletePayments', 'editSales', 'adjustAccounts')

/** An invoice takes its payments along, whoever collected them. */
const paysHisInvoice: Condition = ({ member, before, read }) =>
  read(`users/${member.shop}/invoices/${before?.invoiceId}`)?.createdBy === member.uid

const goesToHisProject: Condition = (question) => onHisProject({ ...question, before: undefined })

/** Naming himself is not enough: the money must leave by the method of a custody that he holds. */
const paysFromHisHand: Condition = ({ member, after, read }) => {
  if (!after) return true
  const custody = read(`users/${member.shop}/staffCustodies/${after.custodyId}`)
  return custody?.holderUid === member.uid && custody.methodId === after.method
}

/** An engineer pays only from his own custody, and books nothing to the projects of others. */
const custodySpend = allOf(
  namesHim('custodyHolder'),
  paysFromHisHand,
  anyOf(written('projectId', undefined), keeps('projectId'), goesToHisProject),
)

/** Whoever puts another's record back from the trash leaves it as it was. */
const putsBackAnothers: Condition = ({ member, before, after }) =>
  !before && (after?.createdBy ?? member.uid) !== member.uid

const keepsDrawer = anyOf(keeps('drawerOf'), can('adjustAccounts'), putsBackAnothers)

/** A record may name the drawer in which its cash counts. A cashier could hide his own shortage with that. */
function movingCash({ create, update, ...access }: Access, keepsIts = keepsDrawer): Access {
  return { ...access, create: allOf(create, keepsIts), update: allOf(update, keepsIts) }
}

/** Whoever may write these may delete them too. */
function writtenBy(writer: Condition): Access {
  const signs = allOf(writer, signsHimself)
  return { read: office, create: signs, update: signs, delete: writer }
}

/**
 * Books whose author may change and take back what he wrote. So a record comes to another author only through
 * somebody who may change another's, as when two phones post the same run of a schedule; and only whoever may
 * delete another's can put it back under that name, as its last writer.
 */
function ownedBooks(may: {
  readonly deleteOthers: Condition
  readonly changeOthers: Condition
  /** What everybody in the office may do with a record of his own or another's. */
  readonly touch: Condition
}): Access {
  return {
    read: office,
    create: allOf(office, anyOf(keepsAuthor, allOf(may.deleteOthers, signsHimself))),
    update: anyOf(allOf(office, keepsAuthor, may.touch), allOf(may.changeOthers, signsHimself)),
    delete: anyOf(may.deleteOthers, allOf(office, hisOwn)),
  }
}

export const OFFICE = movingCash(writtenBy(office))

/** The whole office writes them. Taking another's away is for fewer. */
function officeBooks(deletesOthers: Condition): Access {
  return { ...OFFICE, delete: anyOf(deletesOthers, allOf(office, hisOwn)) }
}

export const PURCHASE_RETURNS = officeBooks(allOf(can('manageCatalogue'), can('seeCost')))

export const PURCHASES: Access = {
  ...movingCash(writtenBy(office), keepsDrawersOfBill),
  delete: PURCHASE_RETURNS.delete,
}

/** Undoing an import deletes those that it added, and needs only the settings. */
export const SUPPLIERS = officeBooks(can('manageExpenses', 'manageSettings'))

export const INVOICES = ownedBooks({
  deleteOthers: deletesDocuments,
  changeOthers: can('editSales'),
  touch: anyOf(
    hisOwn,
    keeps('total', 'type', 'customerId', 'date'),
    allOf(stored('type', 'quote'), written('type', 'quote')),
  ),
})

export const PAYMENTS = movingCash(
  ownedBooks({
    deleteOthers: anyOf(correctsPayments, deletesDocuments, allOf(office, paysHisInvoice)),
    changeOthers: correctsPayments,
    touch: anyOf(hisOwn, keeps('amount', 'date', 'method', 'bankAccountId', 'fromBalance', 'invoiceId')),
  }),
)

const OFFICE_EXPENSES = ownedBooks({
  deleteOthers: can('manageExpenses', 'deleteDocuments', 'manageSettings'),
  changeOthers: can('manageExpenses'),
  touch: anyOf(hisOwn, keeps('amount')),
})

const spendsHisOwn = allOf(onSite, hisOwn, custodySpend)

export const EXPENSES = movingCash({
  read: office,
  create: anyOf(OFFICE_EXPENSES.create, spendsHisOwn),
  update: anyOf(OFFICE_EXPENSES.update, spendsHisOwn),
  delete: anyOf(OFFICE_EXPENSES.delete, spendsHisOwn),
})

export const CUSTOMERS = ownedBooks({
  deleteOthers: deletesDocuments,
  changeOthers: deletesDocuments,
  touch: anyOf(can('manageCatalogue'), keeps('creditLimit', 'paymentTermsDays')),
})

export const CATALOGUE = ownedBooks({
  deleteOthers: can('manageCatalogue', 'deleteDocuments', 'manageSettings'),
  changeOthers: can('manageCatalogue', 'manageExpenses', 'manageSettings'),
  touch: keeps('salePrice', 'wholesalePrice'),
})

/** They price what everybody sells, and whoever deletes or merges products takes those out of them. */
export const PRICE_LISTS = writtenBy(can('manageCatalogue', 'deleteDocuments', 'manageSettings'))

const managesShop: Condition = ({ member }) => isApprover(member.role)

/** A rep writes down his own van, and whoever sees the reports anybody's. Whoever merges products renames what it carries. */
export const VAN_LOADS = writtenBy(allOf(office, anyOf(can('seeReports'), managesShop, namesHim('repUid'))))

const isNoRepCash: Condition = ({ before, after }) => !before?.repCash && !after?.repCash

const isHisOpenDrawer: Condition = ({ member, before }) =>
  !before || !!before.repCash || (!before.closedAt && before.openedBy === member.uid)

const leavesCount: Condition = (question) =>
  !!question.after &&
  keeps('closedAt', 'float', 'counted', 'expected', 'booked', 'variance', 'sharedWith')(question)

/**
 * A cashier opens and closes his own drawer, and does not count it anew after that. To say that a rep has handed over his
 * cash takes the right to receive it, and to say that it lies in somebody else's drawer, the right to name one.
 */
export const SHIFTS = writtenBy(
  allOf(
    office,
    anyOf(isHisOpenDrawer, managesShop, leavesCount),
    anyOf(isNoRepCash, can('managePayments')),
    anyOf(keeps('drawerOf'), can('adjustAccounts'), namesHim('drawerOf')),
  ),
)

/** The counter and the workshop write them. */
export const TICKETS = officeBooks(deletesDocuments)

/** The counter sells memberships as it writes tickets; the plans are goods of the catalogue. */
export const MEMBER_TERMS = TICKETS

export const MEMBER_PLANS = writtenBy(can('manageCatalogue'))

/** Whoever settles a driver books what he was short of. What somebody else has paid out is for whoever may pay. */
export const PAYROLL = movingCash(
  ownedBooks({
    deleteOthers: can('manageExpenses', 'deleteDocuments', 'manageSettings'),
    changeOthers: can('manageExpenses'),
    touch: anyOf(
      hisOwn,
      keeps('employeeId', 'kind', 'date', 'amount', 'deducted', 'net', 'methodId', 'bankAccountId'),
    ),
  }),
)

export const EMPLOYEES = writtenBy(can('manageExpenses', 'manageSettings'))

/** Properties, units and leases. A deposit is moved on its lease. */
export const RENTALS = writtenBy(can('manageExpenses'))

export const EXPENSE_SCHEDULES: Access = {
  ...writtenBy(can('manageExpenses')),
  update: allOf(office, signsHimself),
}

export const MANUAL_ENTRIES = writtenBy(can('seeReports', 'manageExpenses', 'manageSettings'))

export const STAMPS = writtenBy(can('manageSettings'))

export const STAFF_FILES: Access = { ...writtenBy(can('manageExpenses')), read: can('manageExpenses') }

/** By these, attendance is judged. */
export const WORK_SCHEDULES: Access = {
  ...writtenBy(({ member }) => writesHrRules(member.role, member.can)),
  read: STAFF_FILES.read,
}

export const SITE_RECORDS = writtenBy(officeOrSite(onHisProject))

export const ATTACHMENTS = writtenBy(officeOrSite(hisOwn))

/** Paying wages from a custody first adds their category, or shows it again. */
export const CATEGORIES: Access = {
  ...OFFICE,
  create: allOf(officeOrSite(written('kind', 'expense')), signsHimself),
  update: allOf(
    officeOrSite(
      allOf(stored('kind', 'expense'), keeps('name', 'kind', 'costKind'), written('archived', undefined)),
    ),
    signsHimself,
  ),
}

/** Two phones that delete one record offline both leave its trace, and a write whose answer was lost is sent again. */
const tellsTheSame = keeps('coll', 'docId', 'label', 'kind', 'number', 'date', 'total', 'party')

/** Left behind by a deletion, under the name of whoever deleted, and taken away by a restore. */
function traceOf(deleter: string): Access {
  const leaves: Condition = ({ member, after }) => after?.[deleter] === member.uid
  return { read: office, create: leaves, update: allOf(leaves, tellsTheSame), delete: office }
}

export const TRAIL = traceOf('by')

export const VOIDS = traceOf('deletedBy')
