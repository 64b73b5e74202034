/**
 * Who may read and write the collections of a business's books; `core/books.ts` gives each its own.
 *
 * The screens decide by capability; these rules are the wall behind them. One action writes many
 * collections (a cashier's sale moves stock, adds a customer and spends his credit), and a refusal of
 * one of those writes would leave the books half changed. So whoever works in the office may write the
 * books, and what needs more than that is named here. What a site engineer reads stands in the rows.
 */
import {
  type Access,
  allOf,
  anyMember,
  anyOf,
  type Condition,
  can,
  keeps,
  namesHim,
  office,
  officeOrSite,
  onHisProject,
  stored,
  written,
} from './accessWords'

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

export const OFFICE: Access = { read: office, write: office }

export const INVOICES: Access = {
  ...OFFICE,
  update: anyOf(
    can('editSales'),
    allOf(office, keeps('createdBy'), anyOf(hisOwn, keeps('total'), stored('type', 'quote'))),
  ),
  delete: anyOf(deletesDocuments, allOf(office, hisOwn)),
}

export const PAYMENTS: Access = {
  ...OFFICE,
  update: anyOf(correctsPayments, allOf(office, keeps('createdBy'), anyOf(hisOwn, keeps('amount')))),
  delete: anyOf(correctsPayments, deletesDocuments, allOf(office, anyOf(hisOwn, paysHisInvoice))),
}

export const EXPENSES: Access = {
  read: office,
  write: officeOrSite(custodySpend),
  update: anyOf(
    can('manageExpenses'),
    allOf(office, keeps('createdBy', 'amount')),
    allOf(hisOwn, officeOrSite(custodySpend)),
  ),
  delete: anyOf(can('manageExpenses'), deletesDocuments, allOf(hisOwn, officeOrSite(custodySpend))),
}

export const CUSTOMERS: Access = { ...OFFICE, delete: anyOf(deletesDocuments, allOf(office, hisOwn)) }

export const CATALOGUE: Access = {
  ...OFFICE,
  update: anyOf(
    can('manageCatalogue', 'manageExpenses', 'manageSettings'),
    allOf(office, keeps('salePrice')),
  ),
  delete: anyOf(can('manageCatalogue'), deletesDocuments, allOf(office, hisOwn)),
}

export const EMPLOYEES: Access = { read: office, write: can('manageExpenses', 'manageSettings') }

export const EXPENSE_SCHEDULES: Access = { read: office, write: can('manageExpenses'), update: office }

export const MANUAL_ENTRIES: Access = {
  read: office,
  write: can('seeReports', 'manageExpenses', 'manageSettings'),
}

export const STAMPS: Access = { read: office, write: can('manageSettings') }

export const STAFF_FILES: Access = { read: can('manageExpenses'), write: can('manageExpenses') }

export const SITE_RECORDS: Access = { read: office, write: officeOrSite(onHisProject) }

/** Paying wages from a custody first adds their category, or shows it again. */
export const CATEGORIES: Access = {
  ...OFFICE,
  create: officeOrSite(written('kind', 'expense')),
  update: officeOrSite(
    allOf(stored('kind', 'expense'), keeps('name', 'kind', 'costKind'), written('archived', undefined)),
  ),
}

export const ATTACHMENTS: Access = { read: office, write: officeOrSite(hisOwn) }

/** Two phones that delete one record offline both leave its trace, and a write whose answer was lost is sent again. */
const isSameTrace = keeps('coll', 'docId', 'label', 'kind', 'number', 'date', 'total', 'party')

/** Left behind by a deletion and taken away by a restore, never rewritten. */
export const TRACES: Access = {
  ...OFFICE,
  create: officeOrSite(anyMember),
  update: allOf(officeOrSite(anyMember), isSameTrace),
}
