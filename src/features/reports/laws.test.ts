/** On random books: what the reports total is what the rest of the books say, however days and lists are cut. */
import fc from 'fast-check'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { randomBooks } from '@/core/accounting/testing/randomBooks'
import type { Books } from '@/core/books'
import { ACCOUNT } from '@/core/money/chart'
import { aCategory } from '@/core/money/testing/fixtures'
import { onAccount } from '@/core/parties/balances'
import { aProject } from '@/core/projects/testing/fixtures'
import { costScopeOf, lineCost } from '@/core/reports/costCoverage'
import type { ReportKind } from '@/core/reports/reportKinds'
import type { ReportArgs, ReportDigest } from '@/core/reports/reportView'
import { aCustomer, aSupplier } from '@/core/sales/testing/fixtures'
import { costOf } from '@/core/sales/totals'
import { mergeSettings } from '@/core/settings/settings'
import { aProduct } from '@/core/stock/testing/fixtures'
import { capabilitiesOf } from '@/core/team/capabilities'
import { addDays } from '@/core/values/days'
import { formatMoney, SCALE } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import type { StoreSnapshot } from '@/store/state/snapshot'
import { holdIndexOf, type Report, type ReportContext } from './kit'
import { buildReport } from './registry'
import { DATASETS } from './views/datasets'
import { runView } from './views/runView'

/** All days of the random books. */
const [FIRST, LAST] = ['2024-01-01', '2024-01-21']
/**
 * The span of an uncut report, against which the sums of shorter spans and of rows are measured.
 */
const ALWAYS = { from: FIRST, to: LAST }

/**
 * The laws ask for a statement of each customer listed here. What the accounts hold under another
 * id, or under none, ends up in the nameless remainder of the receivables.
 */
const CUSTOMERS = ['customer-0', 'customer-1']
const SUPPLIERS = ['supplier-0', 'supplier-1']
/**
 * Settles two things at once: which products of the catalog track stock, and which ones the law on
 * stock moves asks about.
 */
const STOCKED = ['rice', 'oil']

/** Whom and what the random books are about. Everybody is called by his id. */
const NAMED = {
  customers: CUSTOMERS.map((id) => aCustomer({ id, name: id })),
  suppliers: SUPPLIERS.map((id) => aSupplier({ id, name: id })),
  projects: ['project-1', 'project-2'].map((id) => aProject({ id, name: id })),
  categories: [aCategory({ id: 'x-rent', name: 'إيجار' })],
  catalog: [...STOCKED, 'service', 'dish'].map((id) =>
    aProduct({ id, name: id, trackStock: STOCKED.includes(id), costAnchor: { qty: 0, cost: 2_000 } }),
  ),
} satisfies StoreSnapshot

/**
 * A line takes its product's id as its name, the same as in the catalog above. Lines without a
 * product share one fixed name.
 */
const named = <Line extends { readonly productId?: string }>(lines: readonly Line[]) =>
  lines.map((line) => ({ ...line, name: line.productId ?? 'أعمال' }))

/** Without some sales, whose payments and returns have stayed behind. */
function ledgerOf(
  { invoices = [], purchases = [], ...books }: Books,
  gone: readonly number[],
): StoreSnapshot {
  // The list holds positions, not ids, and a position past the end drops nothing: with five
  // invoices, [3, 20] removes just the fourth.
  const kept = invoices.filter((_, at) => !gone.includes(at))
  // Needed for the stock moves below. A move that names a dropped invoice goes with it, while a
  // move that names none stays.
  const ids = new Set(kept.map(({ id }) => id))
  // The order of the spreads matters: the named parties and catalog replace whatever the books
  // brought along. Invoices are numbered after the filter, so the numbers run from 1 without gaps.
  return {
    ...books,
    ...NAMED,
    invoices: kept.map((document, at) => ({
      ...document,
      number: String(at + 1),
      customerName: document.customerId ?? '',
      items: named(document.items),
    })),
    purchases: purchases.map((bill) => ({
      ...bill,
      supplierName: bill.supplierId ?? '',
      items: named(bill.items),
    })),
    stockMoves: (books.stockMoves ?? []).filter(({ invoiceId }) => !invoiceId || ids.has(invoiceId)),
  }
}

/** Kept in thousandths, where every figure is exact. */
const ledgers = fc
  .tuple(
    randomBooks.filter(({ settings }) => settings.decimals === 3),
    fc.uniqueArray(fc.nat(20), { maxLength: 2 }),
  )
  .map(([{ books, settings }, gone]) => ({
    ...ledgerOf(books, gone),
    settings: mergeSettings({ businessType: 'grocery', ...settings }),
  }))

/** On the last day, so that nothing lies ahead. */
const asOwner = (ledger: StoreSnapshot): ReportContext => ({
  ledger,
  can: capabilitiesOf('owner'),
  today: LAST,
  now: Date.parse(LAST),
})

/**
 * Throws when the report comes back as an error. Otherwise the missing figures would read as 0 on
 * both sides of a law, and it would hold for no reason.
 */
function reportOf(ledger: StoreSnapshot, kind: ReportKind, args: Partial<ReportArgs> = {}): Report {
  // A caller may override the limit of 30 rows but not the kind, which is spread in last.
  const report = buildReport({ limit: 30, ...args, kind }, asOwner(ledger))
  if ('error' in report) throw new Error(`${kind}: ${JSON.stringify(report)}`)
  return report
}

/**
 * Rounding makes whole numbers of the decimals in a digest, so that sums compare exactly: 1.005 ×
 * 1000 gives 1004.9999999999999 in floating point and becomes 1005. Blank cells and anything that
 * isn't a number count as 0.
 */
const exact = (units: unknown) => Math.round((Number(units) || 0) * SCALE)

/** Figures in thousandths; one that the report left out is 0. */
function figuresOf(ledger: StoreSnapshot, kind: ReportKind, args?: Partial<ReportArgs>) {
  // The report is built once here. The function returned only looks figures up, so a law can ask
  // for many names at no further cost.
  const { figures = {} } = reportOf(ledger, kind, args).digest
  return (name: string) => exact(figures[name])
}

/**
 * Rows that were cut off would make the sum fall short, so such a digest discards the whole random
 * run through fc.pre instead of failing it.
 */
function columnSum({ columns = [], rows = [], more }: ReportDigest, name: string): number {
  fc.pre(!more)
  const at = columns.indexOf(name)
  return sumOf(rows, (row) => exact(row[at]))
}

/** What is known of the cost of dishes that lack the rest of it. */
function knownInPart({ settings = mergeSettings({}), catalog, invoices }: StoreSnapshot): number {
  const scope = costScopeOf(settings, catalog)
  // Only lines whose cost is called missing are handed to costOf, which adds up what it does find
  // for them. Lines with a full cost add nothing, and quotes count as 0.
  return sumOf(invoices, ({ type, items }) =>
    type === 'quote'
      ? 0
      : onAccount(type, costOf({ items: items.filter((line) => lineCost(line, scope) === 'missing') })),
  )
}

/** What the totals count of retention beyond the documents themselves, as the notes of the reports say. */
function heldIn(ledger: StoreSnapshot): number {
  // An invoice that releases retention is taken off in full, and another one adds what was
  // retained from it. If 10,000 is retained from one invoice and later released by a second of
  // 10,000, the two cancel out. Both amounts pass through onAccount with the type of their
  // document.
  const { releases, retention } = holdIndexOf(ledger)
  return sumOf(ledger.invoices, ({ id, type, total }) =>
    type === 'quote' ? 0 : onAccount(type, releases.has(id) ? -total : (retention.get(id) ?? 0)),
  )
}

/**
 * The cut runs from 0 to 19 days after the first day, so the middle is at most 2024-01-20 and the
 * second part of the period keeps at least one day. Laws that don't divide the period ignore it.
 */
const check = (law: (ledger: StoreSnapshot, cut: number) => void, numRuns = 100) =>
  fc.assert(fc.property(ledgers, fc.nat(19), law), { numRuns })

/**
 * Only figures that come about within the days asked for belong here. A balance, such as the
 * closing of an account, carries the earlier days with it and would be counted twice when two
 * parts are added.
 */
const FLOWS: Partial<Record<ReportKind, readonly string[]>> = {
  sales: ['net_sales', 'tax', 'invoices', 'collected', 'uncollected', 'gross_profit'],
  returns: ['returns', 'count', 'refunded', 'credited'],
  margins: ['revenue', 'cost', 'profit'],
  invoices: ['count', 'total', 'paid', 'remaining', 'profit'],
  tax: ['tax', 'net_sales'],
  channels: ['orders', 'sales', 'app_commission'],
  sales_by_rep: ['sales', 'collected'],
  purchases: ['purchases', 'goods', 'extras', 'landed', 'paid', 'owed', 'stock_bought_as_expense'],
  expenses: ['total', 'count', 'supplier_payments', 'stock_purchases'],
  payroll: ['salaries_paid', 'advances_given'],
  income_statement: ['net_sales', 'cogs', 'expenses', 'other_revenue', 'adjustments', 'net_profit'],
  cash_flow: ['net', 'partner'],
  trial_balance: ['total_debit', 'total_credit'],
  journal: ['entries', 'total', 'unbalanced'],
  period_close: [
    'received_from_clients',
    'spent_on_projects',
    'fee_and_revenue',
    'profit_on_projects',
    'company_running_costs',
    'net',
  ],
}

it('adds up to the whole from the parts of a period', () => {
  check((ledger, cut) => {
    // The middle day belongs to the first part, and the second begins on the day after. With a cut
    // of 4 the parts are 1 to 5 January and 6 to 21 January, so no day is lost or counted twice.
    const middle = addDays(FIRST, cut)
    for (const [kind, names] of Object.entries(FLOWS) as [ReportKind, string[]][]) {
      const whole = figuresOf(ledger, kind, ALWAYS)
      const before = figuresOf(ledger, kind, { from: FIRST, to: middle })
      const after = figuresOf(ledger, kind, { from: addDays(middle, 1), to: LAST })
      // Kind and name travel with the number, so that a failure shows which figure of which report
      // went wrong.
      const parts = names.map((name) => [kind, name, before(name) + after(name)])
      expect(parts).toEqual(names.map((name) => [kind, name, whole(name)]))
    }
  })
})

it('opens each account as it was left the day before', () => {
  check((ledger, cut) => {
    const middle = addDays(FIRST, cut)
    const closed = { from: FIRST, to: middle }
    const opened = { from: addDays(middle, 1), to: LAST }
    for (const target of ['cash', ACCOUNT.receivable, ACCOUNT.payable, ACCOUNT.inventory]) {
      // The same account is read for both spans, and the closing of the first must be the opening
      // of the second.
      const [before, after] = [closed, opened].map((days) =>
        figuresOf(ledger, 'account_ledger', { ...days, target }),
      )
      expect(after?.('opening')).toBe(before?.('closing'))
    }
    for (const target of CUSTOMERS) {
      const before = figuresOf(ledger, 'customer_statement', { ...closed, target })
      const after = figuresOf(ledger, 'customer_statement', { ...opened, target })
      // The statement splits one balance into two figures by its direction, while the opening is a
      // single signed number. A customer with 5,000 of credit and no debt opens at -5,000.
      expect(after('opening')).toBe(before('owes_shop') - before('credit_with_shop'))
    }
    for (const target of SUPPLIERS) {
      const before = figuresOf(ledger, 'supplier_statement', { ...closed, target })
      const after = figuresOf(ledger, 'supplier_statement', { ...opened, target })
      // The sign is turned round for suppliers: a positive opening is what the shop owes.
      expect(after('opening')).toBe(before('shop_owes') - before('owes_shop'))
    }
  })
})

it('agrees with the journal, the accounts and the stock', () => {
  check((ledger) => {
    // The journal is drawn up from the same ledger without going through any report, which gives
    // the reports something independent to agree with.
    const balances = balancesOf(journalOfLedger(ledger))
    // Balances count debit as positive, so an account on the credit side comes out negative. An
    // account without entries counts as 0.
    const debitOf = (...ids: string[]) => sumOf(ids, (id) => balances.get(id) ?? 0)
    const [sales, income, tax] = (['sales', 'income_statement', 'tax'] as const).map((kind) =>
      figuresOf(ledger, kind, ALWAYS),
    ) as [Figures, Figures, Figures]
    // These two describe a state on a day, so they get only an end, unlike the three above, which
    // cover a span.
    const [cash, sheet] = (['cash_position', 'balance_sheet'] as const).map((kind) =>
      figuresOf(ledger, kind, { to: LAST }),
    ) as [Figures, Figures]
    const held = heldIn(ledger)
    // Signed, so a customer with credit comes out negative. The sum for the nameless needs that
    // sign, and the comparison with the aging report drops it later.
    const owedBy = CUSTOMERS.map((target) => {
      const statement = figuresOf(ledger, 'customer_statement', { target })
      return statement('owes_shop') - statement('credit_with_shop')
    })
    const owedTo = SUPPLIERS.map((target) => figuresOf(ledger, 'supplier_statement', { target })('shop_owes'))
    // What is left in the three customer accounts once the listed customers are taken out. If the
    // accounts come to 70,000 and the customers owe 50,000 and 0, then 20,000 was sold on account
    // to nobody by name.
    const nameless =
      debitOf(ACCOUNT.receivable, ACCOUNT.customerCredit, ACCOUNT.customerCustody) -
      sumOf(owedBy, (owed) => owed)

    // Receivables add up debts only: balances of 50,000 and -10,000 give 50,000, because one
    // customer's credit doesn't pay another's debt. For profit, take a dish sold at 10,000 with
    // 3,000 of its cost known: the sales report puts it under uncosted sales, and 10,000 - 3,000
    // is the 7,000 that the income statement shows. The + 0 after the tax turns -0 into 0, which
    // toEqual tells apart.
    expect({
      revenue: sales('net_sales'),
      // The journal takes what nobody knows the cost of for all profit, and says so.
      profit: sales('gross_profit') + sales('uncosted_sales') - knownInPart(ledger),
      margins: figuresOf(ledger, 'margins', ALWAYS)('profit'),
      tax: tax('owed_in_books'),
      money: cash('total'),
      assets: sheet('assets'),
      collected: sales('collected'),
      written: figuresOf(ledger, 'invoices', ALWAYS)('total') + held,
      byReps: figuresOf(ledger, 'sales_by_rep', ALWAYS)('sales') + held,
      receivable: figuresOf(ledger, 'receivables_aging')('total'),
      payable: figuresOf(ledger, 'payables_aging')('total'),
    }).toEqual({
      revenue: income('net_sales'),
      profit: income('gross_profit'),
      margins: sales('gross_profit'),
      tax: -debitOf(ACCOUNT.salesTax) + 0,
      money: sheet('cash_and_banks'),
      assets: sheet('liabilities') + sheet('equity'),
      collected: figuresOf(ledger, 'sales_by_rep', ALWAYS)('collected'),
      written: tax('net_sales'),
      byReps: tax('net_sales'),
      receivable: sumOf([...owedBy, nameless], (owed) => Math.max(0, owed)),
      payable: sumOf(owedTo, (owed) => owed),
    })
    // Quantities go through the same scaling as money here. Both sides are scaled alike, so the
    // comparison still holds, fractions included.
    for (const target of STOCKED) {
      const moves = figuresOf(ledger, 'stock_moves', { target })
      expect(moves('in') - moves('out')).toBe(moves('stock'))
    }
  })
})

type Figures = ReturnType<typeof figuresOf>

/** A column of the rows, and the figures that it comes to. */
const BREAKDOWNS: readonly [
  kind: ReportKind,
  groups: readonly string[],
  column: string,
  figures: readonly string[],
][] = [
  ['sales', ['project', 'seller'], 'net', ['net_sales', 'tax']],
  ['sales', ['project', 'seller'], 'profit', ['gross_profit']],
  ['margins', ['customer'], 'revenue', ['revenue']],
  ['margins', ['customer', 'invoice'], 'profit', ['profit']],
  ['purchases', ['supplier', 'month', 'invoice'], 'goods', ['goods']],
  ['purchases', ['supplier'], 'owed', ['owed']],
  ['expenses', ['category', 'month', 'method', 'supplier'], 'amount', ['total']],
]

/** These rows show the documents as they are written, without what the totals count of retention. */
const AS_WRITTEN: typeof BREAKDOWNS = [
  ['sales', ['product', 'category'], 'revenue', ['net_sales']],
  ['sales', ['day', 'week', 'month'], 'net', ['net_sales', 'tax']],
  ['margins', ['product', 'invoice'], 'revenue', ['revenue']],
]

// The rows are summed and compared with the report's own figures. Where the two are known to
// differ, the difference must also be written in the notes, so that a reader can reconcile them.
it('breaks a total down into rows that add up to it, or says by how much they differ', () => {
  check((ledger) => {
    const expectRows = (breakdowns: typeof BREAKDOWNS, difference: number) => {
      for (const [kind, groups, column, figures] of breakdowns) {
        for (const group_by of groups) {
          const { view, digest } = reportOf(ledger, kind, { ...ALWAYS, group_by })
          const total = sumOf(figures, (name) => exact(digest.figures?.[name]))
          // The difference is added to the rows, not to the total: rows of 90,000 with 10,000 held
          // must meet a total of 100,000.
          expect([kind, group_by, columnSum(digest, column) + difference]).toEqual([kind, group_by, total])
          // The space in front keeps an amount from matching the tail of a longer one, as 10 would
          // in 110. The sign is dropped because the note is searched for the bare amount.
          if (difference !== 0) expect(view.notes?.join()).toContain(` ${formatMoney(Math.abs(difference))}`)
        }
      }
    }
    const held = heldIn(ledger)
    // Sales without a customer have no row in the breakdown by customer, so their total is the
    // difference expected there.
    const nameless = sumOf(ledger.invoices, ({ type, total, customerId }) =>
      type === 'quote' || customerId ? 0 : onAccount(type, total),
    )
    expectRows(BREAKDOWNS, 0)
    expectRows(AS_WRITTEN, held)
    // Checked only when nothing is held, because expectRows looks for one amount in the notes and
    // two differences would blend into one.
    if (held === 0) expectRows([['sales', ['customer'], 'net', ['net_sales', 'tax']]], nameless)
  })
})

/** Every table of the assistant's views, with each of its fields that can be added up. */
const TABLES = [...DATASETS.values()].map(({ id, fields }) => ({
  dataset: id,
  fields,
  measures: [
    { id: 'rows', agg: 'count' },
    ...fields
      .filter(({ type }) => type === 'money' || type === 'number')
      .slice(0, 5)
      .map((field) => ({ id: `sum_${field.id}`, agg: 'sum', field: field.id })),
  ],
}))

// For a field, the law builds three views: one grouped, one filtered to the first group and one to
// the rest. That is repeated for the fields of every table, and the law makes 40 runs instead of
// the usual 100.
it('finds everything either in a filter or outside it, and in one group', () => {
  check((ledger) => {
    for (const { dataset, fields, measures } of TABLES) {
      const take = (spec: object) => {
        const built = runView({ dataset, measures, limit: 10, ...spec }, asOwner(ledger))
        if ('error' in built) throw new Error(JSON.stringify([dataset, spec, built]))
        const { figures = {} } = built.digest
        // The sums keep the order of the measures, which is also the order of the cells after the
        // first in a grouped row. The comparisons below rest on that.
        return { ...built.digest, sums: measures.map(({ id }) => exact(figures[id])) }
      }
      const { sums: all } = take({})
      for (const { id: field } of fields) {
        const grouped = take({ group_by: [{ field }] })
        const [first] = grouped.rows ?? []
        // An empty table has no group to filter by.
        if (!first) continue
        // Tested before columnSum is called, because its fc.pre would throw away the whole run as
        // soon as one field has more than ten groups.
        if (!grouped.more) expect(measures.map(({ id }) => columnSum(grouped, id))).toEqual(all)

        // A group without a value shows as an empty cell, but the filter expects null for it.
        const value = first[0] === '' ? null : first[0]
        const [kept, left] = ['eq', 'ne'].map((op) => take({ filters: [{ field, op, value }] }).sums)
        expect([dataset, field, ...(kept ?? [])]).toEqual([dataset, field, ...first.slice(1).map(exact)])
        // Nothing may fall between the two filters, rows without a value included: if 5 of 12 rows
        // equal the value, the opposite filter must count 7.
        expect(kept?.map((sum, at) => sum + (left?.[at] ?? 0))).toEqual(all)
      }
    }
  }, 40)
})
