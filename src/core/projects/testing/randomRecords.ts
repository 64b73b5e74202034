/** Random records of two projects. They have few ids, so they name each other, and often one that is gone or elsewhere. */
import fc from 'fast-check'

import { anExpense } from '@/core/money/testing/fixtures'
import { anInvoice, anInvoiceLine, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { aPayrollEntry } from '@/core/staff/testing/fixtures'
import { aPurchase, aStockMove } from '@/core/stock/testing/fixtures'
import {
  aContract,
  aFundLine,
  aFundStatement,
  aHold,
  aLabourDay,
  anEquipmentDay,
  aProject,
  aSiteIssue,
  aSubClaim,
} from './fixtures'

/**
 * The string is spread into its letters, so there are three ids. Records of every kind draw from
 * them, both for their own id and for those they refer to, which is why a reference often hits.
 */
const anyId = fc.constantFrom(...'abc')
const anyProject = fc.constantFrom('villa', 'school')
/**
 * 31 March and 1 April are neighbours on either side of a month's end, so a mistake of one day at
 * a period's edge can show.
 */
const date = fc.constantFrom('2024-02-10', '2024-03-31', '2024-04-01', '2024-11-30')
/**
 * `fc.option` gives null by default, but an optional field of a record is undefined when it is
 * missing. The key itself stays present, so it also overrides a default of the maker.
 */
const maybe = <Value>(value: fc.Arbitrary<Value>) => fc.option(value, { nil: undefined })
/** A tenth of it is a whole number, so percentages of its parts add up. */
const amount = fc.nat(50).map((tens) => 10 * tens)

const filed = { id: anyId, projectId: anyProject, date }
/**
 * For records that may belong to no project: an undefined `projectId` replaces the one a maker
 * would fill in.
 */
const maybeFiled = { id: anyId, projectId: maybe(anyProject), date }

/**
 * Price and hold are drawn apart, so a retention line may have a positive price and a plain line a
 * negative one.
 */
const anySoldLine = fc
  .record({
    unitPrice: fc.constantFrom(1_000, -100),
    hold: fc.constantFrom(undefined, 'retention' as const, 'release' as const),
    sourceId: maybe(anyId),
    sourceLine: fc.constant(0),
  })
  .map(anInvoiceLine)

/**
 * Here `productId` may be absent as a key, not just undefined, as it is not among the required
 * ones. A quantity of 0 is possible too.
 */
const anyIssuedLine = fc.record(
  { productId: anyId, name: fc.constant('إسمنت'), qty: fc.nat(3), unitCost: fc.constant(100) },
  { requiredKeys: ['name', 'qty', 'unitCost'] },
)

/**
 * Each entry draws the fields that link records or steer the sums, and its maker fills in the
 * rest, so a hold keeps its default amount of 500. The contract's fee of 10% suits amounts in
 * tens: 10% of 370 is 37, with nothing to round. Links are drawn without regard to kind or
 * project, and figures without regard to each other: a claim with a gross of 0 may have a
 * retention of 9.
 */
export const RANDOM_RECORDS = {
  projects: fc.record({ id: anyProject, funding: fc.constantFrom('client', 'fixed') }).map(aProject),
  contracts: fc
    .record({
      id: anyProject,
      labourOn: fc.constantFrom('client', 'contractor'),
      materialsOn: fc.constantFrom('client', 'contractor'),
    })
    .map((terms) => aContract({ earn: 'pct', feePct: 10, ...terms })),
  invoices: fc
    .record({
      ...maybeFiled,
      type: fc.constantFrom('sale', 'return', 'quote'),
      customerId: fc.constantFrom('customer-1', 'customer-2'),
      items: fc.array(anySoldLine, { minLength: 1, maxLength: 2 }),
    })
    .map(anInvoice),
  payments: fc.record({ id: anyId, date, invoiceId: anyId, fromBalance: fc.boolean() }).map(aPayment),
  expenses: fc
    .record({
      ...maybeFiled,
      amount,
      categoryId: fc.constantFrom(undefined, 'x-wage', 'x-subc'),
      stockPurchase: fc.boolean(),
      supplierId: maybe(anyId),
    })
    .map(anExpense),
  purchases: fc.record({ ...maybeFiled, toStore: fc.boolean(), total: amount }).map(aPurchase),
  payroll: fc.record({ ...maybeFiled, net: amount }).map(aPayrollEntry),
  labourDays: fc.record({ ...filed, rate: amount, expenseId: maybe(anyId) }).map(aLabourDay),
  equipmentDays: fc
    .record({ ...filed, rate: amount, expenseId: maybe(anyId), entryId: maybe(anyId), owned: fc.boolean() })
    .map(anEquipmentDay),
  siteIssues: fc
    .record({
      ...filed,
      direction: fc.constantFrom('out', 'back'),
      purchaseId: maybe(anyId),
      lines: fc.array(anyIssuedLine, { minLength: 1, maxLength: 2 }),
    })
    .map(aSiteIssue),
  stockMoves: fc
    .record({ id: anyId, siteIssueId: anyId, qty: fc.constantFrom(-1, -2), unitCost: fc.constant(100) })
    .map(aStockMove),
  entries: fc
    .record({
      id: anyId,
      date,
      kind: fc.constantFrom('bill', 'credit'),
      party: fc.constantFrom('customer', 'supplier'),
    })
    .map(aPartyEntry),
  subClaims: fc.record({ ...filed, gross: amount, entryId: anyId, retention: fc.nat(9) }).map(aSubClaim),
  projectHolds: fc
    .record({
      ...filed,
      kind: fc.constantFrom('retention', 'release', 'advance', 'fund'),
      party: fc.constantFrom('customer', 'supplier'),
      invoiceId: maybe(anyId),
      entryId: maybe(anyId),
      subClaimId: maybe(anyId),
    })
    .map(aHold),
  fundStatements: fc
    .record({
      ...filed,
      invoiceId: maybe(anyId),
      fee: amount,
      lines: fc.array(fc.record({ key: anyId.map((id) => `x:${id}`), date, amount }).map(aFundLine), {
        maxLength: 2,
      }),
    })
    .map(aFundStatement),
}

/**
 * Ids are unique within a list, so a lookup by id has one answer, but lists of different kinds
 * share ids. With three letters to draw from, three rows are the most there can be, and two for
 * projects and contracts. A list may also be empty.
 */
const listOf = <Row extends { readonly id: string }>(record: fc.Arbitrary<Row>) =>
  fc.uniqueArray(record, { selector: ({ id }) => id, maxLength: 3 })

/** Complete books of such records. */
export const anyProjectBooks = fc.record({
  projects: listOf(RANDOM_RECORDS.projects),
  contracts: listOf(RANDOM_RECORDS.contracts),
  invoices: listOf(RANDOM_RECORDS.invoices),
  payments: listOf(RANDOM_RECORDS.payments),
  expenses: listOf(RANDOM_RECORDS.expenses),
  purchases: listOf(RANDOM_RECORDS.purchases),
  payroll: listOf(RANDOM_RECORDS.payroll),
  labourDays: listOf(RANDOM_RECORDS.labourDays),
  equipmentDays: listOf(RANDOM_RECORDS.equipmentDays),
  siteIssues: listOf(RANDOM_RECORDS.siteIssues),
  stockMoves: listOf(RANDOM_RECORDS.stockMoves),
  entries: listOf(RANDOM_RECORDS.entries),
  subClaims: listOf(RANDOM_RECORDS.subClaims),
  projectHolds: listOf(RANDOM_RECORDS.projectHolds),
  fundStatements: listOf(RANDOM_RECORDS.fundStatements),
})
