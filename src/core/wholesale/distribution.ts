/** The distribution report: sales, money collected and debts, by rep, by customer group or by route. */

import { groupKey } from '@/core/catalogue/priceLists'
import type { CustomerRecord } from '@/core/parties/parties'
import { byId, type Rows } from '@/core/records/lists'
import { inOrderOfNames } from '@/core/records/names'
import { cleanText, type RecordId } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { type Dealing, dealingsOf, type RepBooks } from './repActivity'
import { repNames, routesOfCustomer, type SalesRep, type SalesRoute } from './reps'

/** The key of the row that gathers what has no rep, group or route. */
export const NONE_KEY = ''

const NONE_NAME = { rep: 'بدون مندوب', group: 'بدون فئة', route: 'بدون خط' } as const

export type DistributionInput = RepBooks & {
  readonly by: keyof typeof NONE_NAME
  /** Both days are inside. */
  readonly from: IsoDay
  readonly to: IsoDay
  readonly customers: Rows<CustomerRecord>
  readonly routes: Rows<SalesRoute>
  readonly reps: Rows<SalesRep>
  /** What each customer owes today, whatever the days of the report. Debts of nobody on record have the empty key. */
  readonly owed: ReadonlyMap<RecordId, MoneyAmount>
}

type Heading = { readonly key: string; readonly name: string }

type Tally = {
  sales: MoneyAmount
  invoices: number
  collected: MoneyAmount
  owed: MoneyAmount
  customers: number
}

export type DistributionRow = Heading & Readonly<Tally>

/** Under which rows a dealing stands, and under which a customer with his debt. */
type Split = {
  readonly alwaysShown: readonly Heading[]
  readonly ofDealing: (dealing: Dealing) => readonly Heading[]
  readonly ofCustomer: (customerId: RecordId) => readonly Heading[]
}

/** A sale belongs to the rep who wrote it, a debt to each rep whose route passes the customer. */
function splitByRep({ reps, routes }: DistributionInput): Split {
  const headings = new Map(Array.from(repNames(reps, routes), ([key, name]) => [key, { key, name }]))
  const ofRep = (uid = NONE_KEY) => headings.get(uid)
  return {
    alwaysShown: [...headings.values()],
    ofDealing: ({ by }) => [ofRep(by) ?? { key: NONE_KEY, name: NONE_NAME.rep }],
    ofCustomer: (id) => [
      ...new Set(routesOfCustomer(routes, id).flatMap(({ repUid }) => ofRep(repUid) ?? [])),
    ],
  }
}

/** A customer on two routes counts in both. */
function splitByCustomer({ by, customers, routes }: DistributionInput): Split {
  const ofGroup = (id: RecordId = ''): Heading[] => {
    const group = cleanText(byId(customers).get(id)?.group)
    return group ? [{ key: groupKey(group), name: group }] : []
  }
  const ofRoutes = (id?: RecordId) =>
    routesOfCustomer(routes, id).map((route) => ({ key: route.id, name: route.name }))
  const ofCustomer = (id?: RecordId) => {
    const own = by === 'group' ? ofGroup(id) : ofRoutes(id)
    return own.length > 0 ? own : [{ key: NONE_KEY, name: NONE_NAME[by] }]
  }
  return { alwaysShown: [], ofDealing: ({ customerId }) => ofCustomer(customerId), ofCustomer }
}

/** The best seller first, the row of nobody last. */
export function distributionReport(input: DistributionInput): DistributionRow[] {
  const split = input.by === 'rep' ? splitByRep(input) : splitByCustomer(input)
  const rows = new Map<string, Heading & Tally>()
  const rowUnder = (heading: Heading) => {
    const row = rows.get(heading.key) ?? {
      ...heading,
      sales: 0,
      invoices: 0,
      collected: 0,
      owed: 0,
      customers: 0,
    }
    rows.set(heading.key, row)
    return row
  }
  const alwaysShown = new Set(split.alwaysShown.map(rowUnder))

  for (const dealing of dealingsOf(input, ({ date }) => date >= input.from && date <= input.to)) {
    for (const row of split.ofDealing(dealing).map(rowUnder)) {
      row.sales += dealing.sales ?? 0
      row.invoices += dealing.invoices ?? 0
      row.collected += dealing.collected ?? 0
    }
  }
  for (const { id } of input.customers ?? []) {
    for (const row of split.ofCustomer(id).map(rowUnder)) row.customers += 1
  }
  for (const [id, owed] of input.owed) {
    for (const row of split.ofCustomer(id).map(rowUnder)) row.owed += Math.max(0, owed)
  }

  return [...rows.values()]
    .filter((row) => alwaysShown.has(row) || row.sales !== 0 || row.collected !== 0 || row.owed !== 0)
    .sort(
      (a, b) =>
        Number(a.key === NONE_KEY) - Number(b.key === NONE_KEY) || b.sales - a.sales || inOrderOfNames(a, b),
    )
}
