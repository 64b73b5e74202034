/** What customers owe and suppliers are owed: all of them in a list, and each one's running account. */
import type { Books } from '@/core/books'
import { shopBuysForeign } from '@/core/money/currencies'
import { accountLines, type PartyStatementRow } from '@/core/parties/accountStatement'
import { supplierBalancesOf } from '@/core/parties/balances'
import { debtorKey } from '@/core/parties/debtorAccounts'
import {
  customersInCredit,
  type DebtorRow,
  mostPressingFirst,
  NAMELESS,
  summariseDebtors,
} from '@/core/parties/debtors'
import { foreignPayables, recordsOf } from '@/core/parties/foreignPayables'
import { openBillsOf } from '@/core/parties/openBills'
import { entriesByParty, type PartyKind } from '@/core/parties/partyEntry'
import { creditFor, refundableFor, spentByCustomer } from '@/core/parties/remaining'
import { supplierLedgerRows } from '@/core/parties/supplierLedger'
import { byId, groupedBy, NO_ROWS, type Rows } from '@/core/records/lists'
import { newestFirst, oldestFirst, type RecordId } from '@/core/records/record'
import { payablesAgingFor, totalPayable } from '@/core/reports/aging'
import { reportAllowed } from '@/core/reports/reportKinds'
import type { DueInvoice } from '@/core/sales/dues'
import { documentsByCustomer } from '@/core/sales/invoice'
import { paymentsByInvoice } from '@/core/sales/payment'
import type { CapabilitySet } from '@/core/team/capabilities'
import { unsettledDocuments, withDue } from './kept/invoices'
import { keptRows } from './kept/keptRows'
import { sharedView, viewHook } from './view'

function ofParty<Row extends { readonly party: PartyKind; readonly partyId: RecordId }>(
  rows: Rows<Row>,
  party: PartyKind,
  partyId: RecordId,
): Row[] {
  return (rows ?? NO_ROWS).filter((row) => row.partyId === partyId && row.party === party)
}

const owedAfter = (lines: readonly PartyStatementRow[]) => lines.at(-1)?.balance ?? 0

type DebtBooks = Pick<Books, 'entries' | 'customers'> & { readonly open: readonly DueInvoice[] }

/** Whoever is written without a name is one debtor. */
const keyOf = (party: DueInvoice | DebtorRow) => debtorKey(party) || NAMELESS

const openByDebtor = groupedBy<DueInvoice, string>(keyOf, newestFirst)

const accountRows = (summarise: typeof summariseDebtors) =>
  keptRows<DebtBooks, string, DebtorRow>({
    rule: ({ open, entries, customers }) =>
      summarise(open, entries, { get: (id) => byId(customers).get(id)?.name }),
    touched: {
      open: (document) => [keyOf(document)],
      entries: ({ partyId }) => [partyId],
      customers: ({ id }) => [id],
    },
    only: (books, keys) => ({
      ...books,
      open: keys.flatMap((key) => openByDebtor(books.open).get(key) ?? NO_ROWS),
      entries: keys.flatMap((key) => entriesByParty(books.entries).get(key) ?? NO_ROWS),
    }),
    keyOf,
    order: mostPressingFirst,
  })

const debtorRows = accountRows(summariseDebtors)
const creditRows = accountRows(customersInCredit)

/** The most pressing first. */
export const debtors = sharedView((books) => {
  const { invoices, customers, entries } = books
  return invoices && customers && debtorRows({ open: unsettledDocuments(books), entries, customers })
})

export const useDebtors = viewHook(debtors)

/** The sales on account that name nobody, the newest first. No customer's page has their debt. */
export const useNamelessDebts = viewHook(
  (books) =>
    books.invoices &&
    openByDebtor(unsettledDocuments(books))
      .get(NAMELESS)
      ?.filter((sale) => sale.type === 'sale' && sale.due > 0 && debtorKey(sale) === ''),
)

/** Whoever has money with the business. What remains on his account is below zero. */
export const useCustomersInCredit = viewHook((books) => {
  const { invoices, customers, entries } = books
  return invoices && customers && creditRows({ open: unsettledDocuments(books), entries, customers })
})

/** What he can spend; nothing for a walk-in customer. */
export const useCreditOf = viewHook((books, customerId: RecordId | undefined) =>
  customerId ? creditFor(books, customerId) : 0,
)

/** Nothing for one who owes nothing. */
export const useDebtor = viewHook((books, customerId: RecordId) =>
  debtors(books)?.find((debtor) => debtor.customerId === customerId),
)

/**
 * `rows` are his documents, the oldest first; `lines` is his statement; `credit` is what may be paid back to him; `spent` is what
 * had become free on his documents and has left them.
 */
export const useCustomerLedger = viewHook((books, customerId: RecordId | undefined) => {
  if (!customerId) return null
  if (!books.invoices || !books.customers) return undefined
  const customer = byId(books.customers).get(customerId)
  if (!customer) return null

  const rows = [...(documentsByCustomer(books.invoices).get(customerId) ?? NO_ROWS)]
    .sort(oldestFirst)
    .map(withDue(books))
  const payments = rows.flatMap(({ id }) => paymentsByInvoice(books.payments).get(id) ?? NO_ROWS)
  const entries = ofParty(entriesByParty(books.entries).get(customerId), 'customer', customerId)
  const closings = ofParty(books.closings, 'customer', customerId)
  const lines = accountLines(rows, entries, { payments, closings, paidBy: books.settings })
  const credit = refundableFor(books, customerId)
  const spent = spentByCustomer(books, customerId)
  return { customer, rows, payments, entries, lines, closings, owed: owedAfter(lines), credit, spent }
})

/**
 * `ledger` is his entries, payments and purchases in one shape; `lines` is his statement. It waits for all of them:
 * a balance of half his account would be a wrong one.
 */
export const useSupplierLedger = viewHook((books, supplierId: RecordId | undefined) => {
  if (!supplierId) return null
  if (!books.suppliers || !hasSupplierAccounts(books)) return undefined
  const supplier = byId(books.suppliers).get(supplierId)
  if (!supplier) return null

  const { entries, expenses, purchases } = recordsOf(supplierId, books)
  const ledger = supplierLedgerRows(supplierId, entries, expenses, purchases)
  const closings = ofParty(books.closings, 'supplier', supplierId)
  const lines = accountLines(NO_ROWS, ledger, { closings, paidBy: books.settings })
  return { supplier, entries, expenses, purchases, ledger, closings, lines, owed: owedAfter(lines) }
})

/** How old it is what he is owed. */
export const useSupplierAges = viewHook(({ entries, expenses, purchases, today }, supplierId: RecordId) =>
  payablesAgingFor(supplierId, entries, expenses, purchases, today),
)

const hasSupplierAccounts = ({ entries, expenses, purchases }: Books) =>
  Boolean(entries && expenses && purchases)

/** Whoever is not in the map is owed nothing. */
export const useSupplierBalances = viewHook((books) =>
  hasSupplierAccounts(books) ? supplierBalancesOf(books.entries, books.expenses, books.purchases) : undefined,
)

/** What all suppliers together are owed. */
export const useTotalPayable = viewHook((books) =>
  hasSupplierAccounts(books) ? totalPayable(books.entries, books.expenses, books.purchases) : undefined,
)

/**
 * Nothing for a purchase that is settled, or that was bought without a supplier's account. Whoever may not see that account
 * learns what the bill itself says, and not what was paid since.
 */
export const useOpenBill = viewHook((books, id: RecordId | undefined, can: CapabilitySet) => {
  const bill = id ? byId(books.purchases).get(id) : undefined
  if (!bill?.supplierId) return undefined
  const seen = reportAllowed('supplier_statement', can)
    ? books
    : { purchases: [bill], entries: NO_ROWS, expenses: NO_ROWS }
  return openBillsOf(bill.supplierId, seen).get(bill.id)
})

export const useForeignPayables = viewHook(({ purchases, entries, expenses }) =>
  foreignPayables(purchases, entries, expenses),
)

export const useShopBuysForeign = viewHook(({ purchases, entries }) => shopBuysForeign(purchases, entries))
