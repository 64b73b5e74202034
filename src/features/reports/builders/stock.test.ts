/*
 * Asks for whole reports and compares what a reader sees (the view) with what the assistant is
 * given (the digest). reportOf runs a report on the ledger of SHOP, and a test swaps in its own
 * ledger, target, dates or capabilities where the case needs them. Amounts are written in
 * thousandths, so a cost of 1_500 shows as 1.5. moveLabel and slowDays are called directly,
 * without a shop.
 */
import type { ReportArgs } from '@/core/reports/reportView'
import { aProduct, aStockMove } from '@/core/stock/testing/fixtures'
import { capabilitiesOf } from '@/core/team/capabilities'
import { ask, headlineOf, reportOf, SHOP, TODAY } from '@/features/reports/testing/shop'
import { moveLabel, slowDays } from './stock'

const rowsOf = ({ sections }: { sections: readonly { rows: readonly { cells: readonly string[] }[] }[] }) =>
  sections[0]?.rows.map(({ cells }) => cells)

it('values the stock at cost and as sold, and counts less for what was sold beyond it', () => {
  const oil = aProduct({
    id: 'oil',
    name: 'زيت',
    stock: -2,
    unit: 'كرتونة',
    costPrice: 1_500,
    salePrice: 2_000,
  })
  const { view, digest } = reportOf('stock_value', {
    ledger: { ...SHOP, catalog: [...(SHOP.catalog ?? []), oil] },
  })
  // The oil is worth -2 × 1_500 = -3_000, which takes 3 off the 204 of the other goods, and 4 off
  // their selling price. It is not among the 2 items in stock.
  expect(headlineOf(view)).toEqual({ بالتكلفة: '201', 'بسعر البيع': '287', 'أصناف في المخزون': '2' })
  expect(view.sections[0]?.rows.at(-1)).toEqual({
    cells: ['زيت', '2 كرتونة بالسالب', '1.5', '3 بالسالب'],
    tone: 'warn',
    href: '/product?id=oil',
  })
  expect(view.notes).toHaveLength(2)
  expect(digest.figures).toMatchObject({ value: 201, items: 2, negative_items: 1, negative_value: 3 })
})

describe('the moves of one product', () => {
  it('shows the newest first, and what a unit cost to those who may know', () => {
    const { view, digest } = reportOf('stock_moves', { target: 'ارز' })
    // 100 bought and 2 returned make 102 in; less the 30 that went out, that leaves the 72 in
    // stock.
    expect(headlineOf(view)).toEqual({ 'الرصيد الحالي': '72 كيس', وارد: '102', صادر: '30' })
    expect(rowsOf(view)?.[0]).toEqual(['15/05/2024', 'راجع', '2', '·', '·', ''])
    expect(digest.rows?.at(-1)).toEqual(['2024-04-02', 'شراء', 100, 2])

    const seenByCashier = reportOf('stock_moves', {
      target: 'rice',
      can: { ...capabilitiesOf('cashier'), seeReports: true },
    })
    expect(JSON.stringify(seenByCashier)).not.toContain('تكلفة')
    // The in, out and note columns have no name, so the digest leaves them out and tells the
    // direction by the sign of qty.
    expect(seenByCashier.digest.columns).toEqual(['date', 'move', 'qty'])
  })

  it('gives the assistant no more places than a quantity is read with', () => {
    // -5/24 never ends as a decimal, so both the total and the row must be cut to six places. The
    // total is positive, the row keeps its sign.
    const cans = aStockMove({ productId: 'rice', qty: -5 / 24, date: TODAY })
    const { digest } = reportOf('stock_moves', { target: 'rice', ledger: { ...SHOP, stockMoves: [cans] } })
    expect([digest.figures?.out, digest.rows?.[0]?.[2]]).toEqual([0.208333, -0.208333])
  })

  it.each([
    { target: null, refusal: { error: 'target_required' } },
    { target: 'طماطم', refusal: { error: 'not_found', candidates: [] } },
  ])('asks for another product than $target', ({ target, refusal }) => {
    expect(ask('stock_moves', { target })).toEqual(refusal)
  })

  // The cases that set two fields at once pin the order of the checks: a site issue wins over a
  // write-off, and a production run over the reason.
  it.each([
    { move: { siteIssueId: 'issue', writeOff: 'damaged', qty: -1 }, label: 'صرف لمشروع' },
    { move: { writeOff: 'damaged' }, label: 'إتلاف (تالف)' },
    { move: { writeOff: 'expired' }, label: 'إتلاف (منتهي الصلاحية)' },
    { move: { productionId: 'run', reason: 'sale' }, label: 'إنتاج' },
    { move: { reason: 'count' }, label: 'جرد' },
  ] as const)('calls a move $label', ({ move, label }) => {
    expect(moveLabel(aStockMove(move))).toBe(label)
  })
})

describe('slow stock', () => {
  it('lists what never sold first, then what has stood longest', () => {
    // Without a sale the idle days run from this date, which puts the tea well past the threshold
    // of 5 days.
    const since = { createdAt: '2023-01-01T08:00:00.000Z' }
    const { view } = reportOf('slow_stock', {
      from: '2024-05-15',
      ledger: { ...SHOP, catalog: [...(SHOP.catalog ?? []), aProduct({ id: 'tea', name: 'شاي', ...since })] },
    })
    expect(headlineOf(view)).toEqual({ 'بدون بيع من 5 أيام': '3', 'قيمتها بالتكلفة': '224' })
    expect(rowsOf(view)?.map(([name, , , days]) => [name, days])).toEqual([
      ['شاي', '·'],
      ['أرز', '17'],
      ['سكر', '10'],
    ])
  })

  // 'all' has no length of its own and gives no first day, so it falls back to 60. A first day of
  // today is 0 days ago and is raised to 1.
  it.each([
    { args: { period: 'last_quarter' }, days: 90 },
    { args: { period: 'all' }, days: 60 },
    { args: { from: TODAY }, days: 1 },
  ])('counts $days days when asked for $args', ({ args, days }) => {
    const asked: ReportArgs = { kind: 'slow_stock', ...args }
    expect(slowDays({ args: asked, today: TODAY })).toBe(days)
  })
})

it('lists what runs out, the emptiest shelf first', () => {
  const { view } = reportOf('low_stock', { can: capabilitiesOf('cashier') })
  // The match is exact, so it also proves that the sold-out figure is absent while no shelf is
  // empty.
  expect(headlineOf(view)).toEqual({ 'أصناف ناقصة': '1' })
  expect(rowsOf(view)).toEqual([['سكر', '15', '20']])
})
