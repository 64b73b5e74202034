/*
 * Checks how a loosely written view spec becomes a complete one or a refusal with a reason. The
 * tests lay small changes over one minimal sales spec and read it with an owner's rights, unless a
 * role is the point. The first tests cover what is filled in or repaired, the next what is
 * refused, and the last what a role may not see.
 */
import { capabilitiesOf } from '@/core/team/capabilities'
import { datasetsFor } from './datasets'
import { validateViewSpec } from './validateViewSpec'

const owner = capabilitiesOf('owner')

const count = { id: 'n', agg: 'count' }

const sales = { dataset: 'sales_lines', measures: [{ id: 'sales', agg: 'sum', field: 'line_total' }] }

/**
 * Later keys win, so a case that passes its own measures replaces the sales measure instead of
 * adding to it.
 */
const read = (spec: object, can = owner) => validateViewSpec({ ...sales, ...spec }, can)

it('fills what was left out', () => {
  // The title comes from the dataset's label and the measure's label from its field. The other
  // gaps become null or empty lists, so later code meets no missing key.
  expect(read({})).toEqual({
    spec: {
      title: 'سطور المبيعات',
      dataset: 'sales_lines',
      period: null,
      from: null,
      to: null,
      filters: [],
      group_by: [],
      measures: [{ id: 'sales', label: 'القيمة', agg: 'sum', field: 'line_total', formula: null }],
      sort: { by: null, dir: null },
      limit: null,
      show: 'table',
      inputs: [],
    },
  })
})

it.each([
  { given: { limit: '٢٠' }, read_as: { limit: 20 } },
  { given: { limit: 0 }, read_as: { limit: 1 } },
  { given: { limit: 75.9 }, read_as: { limit: 50 } },
  { given: { limit: 'abc' }, read_as: { limit: null } },
  { given: { show: 'bars' }, read_as: { show: 'figures' } },
  { given: { show: 'pie' }, read_as: { show: 'table' } },
  {
    given: { group_by: [{ field: 'date' }, { field: 'Date', bucket: 'day' }] },
    read_as: { group_by: [{ field: 'date', bucket: 'day' }] },
  },
  {
    given: { filters: [{ field: 'qty', op: 'in', value: 5, values: [] }] },
    read_as: { filters: [{ field: 'qty', op: 'in', value: null, values: ['5'] }] },
  },
  {
    given: { measures: [{ id: 'Total Sales', agg: 'avg', field: 'qty' }] },
    read_as: { measures: [expect.objectContaining({ id: 'total_sales', label: 'متوسط الكمية' })] },
  },
  {
    given: { inputs: [{ id: 'raise', value: '١٠٪' }] },
    read_as: { inputs: [{ id: 'raise', label: 'raise', kind: 'number', value: 10 }] },
  },
])('reads $given as $read_as', ({ given, read_as }) => {
  expect(read(given)).toEqual({ spec: expect.objectContaining(read_as) })
})

// Several cases guard less obvious paths. "constructor" exists on every plain object, so a
// careless lookup would find it. 2026-02-30 has the right form but is no real day. Seven equal
// measures meet the limit of 6 before the check for repeated ids. The formula case fails because
// its measures replace the one called sales.
it.each([
  { spec: 'sales', reason: 'A view needs a dataset and at least one measure.' },
  { spec: [], reason: /^There is no dataset ""/ },
  { spec: { dataset: 'constructor' }, reason: /^There is no dataset "constructor"/ },
  {
    spec: { dataset: 'products', measures: [count], period: 'this_month' },
    reason: /stands as of today.*sales_lines/,
  },
  { spec: { ...sales, from: '2026-02-30' }, reason: 'from and to are YYYY-MM-DD days, or null.' },
  { spec: { ...sales, filters: [{ field: 'price' }] }, reason: /^filter: sales_lines has no field "price"/ },
  {
    spec: { ...sales, filters: [{ field: 'qty', op: 'gt', value: 'x' }] },
    reason: 'filter qty: "x" is not a number.',
  },
  {
    spec: { ...sales, filters: [{ field: 'product', op: 'lt', value: 'x' }] },
    reason: /^lt compares numbers/,
  },
  {
    spec: { ...sales, group_by: [{ field: 'qty', bucket: 'week' }] },
    reason: /^bucket week is for a date field/,
  },
  {
    spec: { dataset: 'payments', measures: [count], group_by: [{ field: 'date', bucket: 'hour' }] },
    reason: /^payments.date carries no time of day. The hour is known for the date of: sales_lines, invoices/,
  },
  { spec: { dataset: 'invoices' }, reason: /^A view needs at least one measure/ },
  { spec: { ...sales, measures: Array(7).fill(count) }, reason: 'At most 6 measures.' },
  { spec: { ...sales, measures: [count, count] }, reason: /^"n" is used twice/ },
  {
    spec: { ...sales, measures: [{ id: 'x', agg: 'sum', field: 'date' }] },
    reason: /a date can be min or max, not sum/,
  },
  {
    spec: { ...sales, measures: [{ id: 'x', agg: 'formula', formula: 'sales * 2' }] },
    reason: /names "sales", which is neither an earlier measure \(none yet\) nor an input \(none\)/,
  },
  {
    spec: { ...sales, sort: { by: 'product' } },
    reason: /^sort.by "product" is neither a measure \(sales\) nor a group field \(none\)/,
  },
])('refuses $spec', ({ spec, reason }) => {
  // A plain string must match the whole reason, while a pattern pins down just the telling part.
  expect(validateViewSpec(spec, owner)).toEqual({
    error: 'bad_view',
    reason: typeof reason === 'string' ? reason : expect.stringMatching(reason),
  })
})

it('shows nobody what his role hides', () => {
  const cashier = capabilitiesOf('cashier')
  // The cashier is refused the whole dataset, so no single field is at issue.
  expect(read({}, cashier)).toMatchObject({ error: 'not_allowed' })
  const withoutCost = { ...owner, seeCost: false }
  const profit = { measures: [{ id: 'p', agg: 'sum', field: 'profit' }] }
  // Without seeCost the sales table stays open, but the profit field is refused by name, since it
  // would give the cost away.
  expect(read(profit, withoutCost)).toMatchObject({ error: 'not_allowed', field: 'profit' })
  expect(datasetsFor(withoutCost).sales_lines).not.toContain('cost')
  // Purchases disappears as a whole, because its gate asks for seeCost, whereas sales_lines merely
  // loses its cost fields.
  expect(datasetsFor(withoutCost)).not.toHaveProperty('purchases')
})
