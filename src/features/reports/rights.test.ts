/**
 * What a member may not see changes nothing in what he reads: whole answers are compared between two businesses that
 * differ in those amounts alone. So a sum, a share or an order that gives one away is found as well.
 */
import { REPORT_GROUPS, REPORT_KINDS } from '@/core/reports/reportKinds'
import type { ReportArgs } from '@/core/reports/reportView'
import { anEmployee, aPayrollEntry } from '@/core/staff/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import {
  type Capability,
  type CapabilitySet,
  capabilitiesFor,
  NO_CAPABILITIES,
} from '@/core/team/capabilities'
import type { StoreSnapshot } from '@/store/state/snapshot'
import { buildReport } from './registry'
import { aReportContext, SHOP } from './testing/shop'
import { DATASETS, datasetsFor } from './views/datasets'
import { runView } from './views/runView'

/**
 * Some usual roles, a few of them with single rights changed, and then one member for each right
 * alone. The latter are made from the keys of NO_CAPABILITIES, so a new right is tested without
 * being added here.
 */
const MEMBERS: Readonly<Record<string, CapabilitySet>> = {
  cashier: capabilitiesFor('cashier'),
  'cashier with reports': capabilitiesFor('cashier', { seeReports: true }),
  'manager without costs': capabilitiesFor('manager', { seeCost: false }),
  'accountant without costs': capabilitiesFor('accountant', { seeCost: false, seeActivity: true }),
  'accountant without reports': capabilitiesFor('accountant', { seeReports: false }),
  engineer: capabilitiesFor('engineer'),
  ...Object.fromEntries(
    (Object.keys(NO_CAPABILITIES) as Capability[]).map((name) => [
      `only ${name}`,
      { ...NO_CAPABILITIES, [name]: true },
    ]),
  ),
}

/**
 * One fixed stamp for the records it is spread over, so two shops do not differ in when or by whom
 * these were written.
 */
const WRITTEN = { createdAt: '2024-05-02T09:00:00.000Z', createdBy: 'owner', createdByName: 'المالك' }

/** How many times as much everything of a kind comes to. */
type Times = { readonly cost?: number; readonly pay?: number; readonly bills?: number }

/** The grocery with staff and two products that nobody buys. Only rice and dates cost more, so that goods change places. */
function shopWith({ cost = 1, pay = 1, bills = 1 }: Times): StoreSnapshot {
  // With a cost of 9, rice goes from 2,000 to 18,000 while sugar stays at 4,000, so an order by
  // cost turns round. If all costs rose alike, a leak through an order or a share would not show.
  const costing = (id: string | undefined, amount = 0) =>
    id === 'rice' || id === 'dates' ? amount * cost : amount
  const old = { createdAt: '2024-01-01T09:00:00.000Z' }
  // Neither is in a bill, a sale or a stock move of the grocery, so they reach reports through the
  // catalogue alone.
  const idle = [
    aProduct({ ...old, id: 'dates', name: 'تمر' }),
    aProduct({ ...old, id: 'honey', name: 'عسل', costPrice: 3_000 }),
  ]
  // Quantities and sale prices are the same in each shop. `bills` touches only the totals of a
  // purchase, not its unit costs: at 3, a goods total of 280,000 becomes 840,000 and the paid
  // 140,000 becomes 420,000.
  return {
    ...SHOP,
    catalog: [...(SHOP.catalog ?? []), ...idle].map((product) => ({
      ...product,
      costPrice: costing(product.id, product.costPrice),
    })),
    invoices: SHOP.invoices?.map((document) => ({
      ...document,
      items: document.items.map((line) => ({
        ...line,
        costAtSale: costing(line.productId, line.costAtSale),
      })),
    })),
    stockMoves: SHOP.stockMoves?.map((move) => ({
      ...move,
      ...WRITTEN,
      unitCost: costing(move.productId, move.unitCost),
    })),
    purchases: SHOP.purchases?.map((bill) => ({
      ...bill,
      ...WRITTEN,
      goodsTotal: bill.goodsTotal * bills,
      total: bill.total * bills,
      paid: bill.paid * bills,
      items: bill.items.map((item) => ({
        ...item,
        unitCost: costing(item.productId, item.unitCost),
        landedUnitCost: costing(item.productId, item.landedUnitCost),
      })),
    })),
    employees: [anEmployee({ ...WRITTEN, salary: 900_000 * pay })],
    payroll: [aPayrollEntry({ ...WRITTEN, date: '2024-05-02', amount: 700_000 * pay })],
  }
}

/**
 * The first asks for a report about nothing in particular. Rice, salem and oasis are a product, a
 * customer and a supplier of the grocery.
 */
const TARGETS = [undefined, 'rice', 'salem', 'oasis', 'cash', 'inventory', 'cogs', 'salaries', 'المخزون']

/**
 * Ten requests for each kind and one more for each grouping. Targets and groupings are not matched
 * to the kind: a refusal is an answer too and is compared like the rest.
 */
const REQUESTS: readonly ReportArgs[] = REPORT_KINDS.flatMap((kind) => [
  ...TARGETS.map((target) => ({ kind, target, period: 'all' })),
  { kind, period: 'last_7_days' },
  ...REPORT_GROUPS.map((group_by) => ({ kind, group_by, period: 'this_month', compare: true })),
])

/**
 * The answers come in a fixed order, so two lists can be compared place by place. `full` asks for
 * every row, so that no difference hides behind a row limit. The views use only the fields open to
 * this member: grouping by a field brings out its values, and `max` its largest.
 */
function everythingReadBy(can: CapabilitySet, ledger: StoreSnapshot) {
  const context = aReportContext({ ledger, can })
  const reports = REQUESTS.map((args) => buildReport(args, context, { full: true }))
  const views = Object.entries(datasetsFor(can)).flatMap(([dataset, fields]) =>
    fields.flatMap((field) => [
      runView({ dataset, group_by: [{ field }], measures: [{ id: 'n', agg: 'count' }] }, context),
      runView({ dataset, measures: [{ id: 'most', agg: 'max', field }] }, context),
    ]),
  )
  return [...reports, ...views]
}

const plain = shopWith({})
const dearer = shopWith({ cost: 9 })
const betterPaid = shopWith({ pay: 3 })
const biggerBills = shopWith({ bills: 3 })

it.each(Object.entries(MEMBERS))('%s reads nothing of what is not his to know', (_name, can) => {
  const read = everythingReadBy(can, plain)
  // Each comparison is made only for members who lack the right to those amounts.
  if (!can.seeCost) expect(everythingReadBy(can, dearer)).toEqual(read)
  if (!can.seeReports) expect(everythingReadBy(can, betterPaid)).toEqual(read)
  // Who manages expenses may know what the bills come to, so he is left out here even without the
  // right to reports.
  if (!can.seeReports && !can.manageExpenses) expect(everythingReadBy(can, biggerBills)).toEqual(read)
})

// The counterpart of the test above, which would also pass if the changed amounts reached no
// report at all. The owner has to see a difference in each of the three shops.
it('tells the owner all of it', () => {
  const owner = capabilitiesFor('owner')
  const read = everythingReadBy(owner, plain)
  for (const other of [dearer, betterPaid, biggerBills]) {
    expect(everythingReadBy(owner, other)).not.toEqual(read)
  }
})

// Here the closed fields are asked for by name, as a filter, as a grouping and as a measure. A
// filter matters as much as the others, since a count of what is above a value gives the value
// away bit by bit.
it.each(Object.entries(MEMBERS))('%s may not ask a view for it either, in whatever place', (_name, can) => {
  const count = [{ id: 'n', agg: 'count' }]
  const open = datasetsFor(can)
  const answers = [...DATASETS.values()].flatMap(({ id: dataset, fields }) =>
    fields
      .filter(({ id }) => !open[dataset]?.includes(id))
      .flatMap(({ id: field }) => [
        { dataset, measures: count, filters: [{ field, op: 'gt', value: '1' }] },
        { dataset, measures: count, group_by: [{ field }] },
        { dataset, measures: [{ id: 'most', agg: 'max', field }] },
      ])
      .map((spec) => runView(spec, aReportContext({ can }))),
  )
  // Comparing with an empty list, and not just counting, makes a failure print the answers that
  // got through.
  expect(answers.filter((answer) => !('error' in answer))).toEqual([])
})
