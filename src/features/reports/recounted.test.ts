/** Goods that were sold and bought by the carton, and then by the can: every page adds them up in cans. */
import { saveProduct } from '@/books/catalogue/saveProduct'
import { saveSiteIssue } from '@/books/projects/siteIssues'
import { savePurchase } from '@/books/purchases/savePurchase'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { projectSales } from '@/core/projects/projectSales'
import { siteMaterials } from '@/core/projects/site/siteMaterials'
import { aProject } from '@/core/projects/testing/fixtures'
import { planCostBackfill, uncostedProducts } from '@/core/reports/costBackfill'
import { productFile } from '@/core/reports/productFile'
import { variantSales } from '@/core/reports/variantSales'
import { aCustomer, anInvoiceLine, aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem, aRecipe, aStockMove } from '@/core/stock/testing/fixtures'
import { formatDay, isoDay, isoTime } from '@/core/values/days'
import { getData, type StoreSnapshot } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { aReportContext, reportOf } from './testing/shop'
import { runView } from './views/runView'

/**
 * The whole story happens on one day, so a window of that day holds everything.
 */
const date = isoDay()
const today = { today: date, now: Date.now() }

const buy = (id: string, qty: number, unitCost: number) =>
  savePurchase(aPurchase({ id, date, items: [aPurchaseItem({ qty, unitCost })], goodsTotal: qty * unitCost }))

/**
 * The rice is always the first line and the dish the second. The return and the cost check below
 * find the rice by that place.
 */
const sell = (id: string, qty: number, unitPrice: number, dishes: number) =>
  saveInvoice(
    anInvoiceInput({
      id,
      date,
      projectId: 'villa',
      items: [
        anInvoiceLine({ productId: 'product', name: 'أرز', qty, unitPrice }),
        anInvoiceLine({ productId: 'dish', name: 'صحن', qty: dishes, unitPrice: 9_000 }),
      ],
    }),
  )

const issue = (qty: number) =>
  saveSiteIssue({
    projectId: 'villa',
    direction: 'out',
    lines: [{ productId: 'product', name: 'أرز', qty }],
  })

let books: StoreSnapshot

beforeAll(async () => {
  await openTestBusiness({
    settings: { businessType: 'grocery' },
    projects: [aProject({ id: 'villa' })],
    customers: [aCustomer()],
    suppliers: [aSupplier()],
    catalog: [
      aProduct({ name: 'أرز', unit: 'كرتون', stock: 0, costPrice: 0 }),
      aProduct({ id: 'dish', name: 'صحن', trackStock: false, recipe: aRecipe({ product: 0.5 }) }),
    ],
  })
  // These steps must run in this order, because what is saved before the unit changes is in
  // cartons and what comes after is in cans. Of 20 cartons, 5 are sold, 2 go to the site and 1
  // goes into two dishes at half a carton each, which leaves 12.
  await buy('cartons', 20, 24_000)
  await sell('old', 5, 36_000, 2)
  await issue(2)
  // The unit turns from carton to can while the 12 cartons left are counted as 144 cans. That is
  // where the 12 cans to a carton come from, and the cost falls from 24,000 to 2,000 with it.
  await saveProduct({ id: 'product', name: 'أرز', unit: 'علبة', stock: 12 * 12, costPrice: 2_000 })
  await buy('cans', 24, 2_000)
  // Three more dishes. The recipe now has to take 6 cans for each instead of half a carton, or the
  // 30 cans expected below would not come out: 2 x 6 + 3 x 6.
  await sell('new', 20, 3_000, 3)
  await issue(6)
  // One carton of the first line of the old invoice. It is not put back on the shelf, so the sales
  // fall by 12 cans while the stock stays as it was.
  const back = { allocations: [{ invoiceId: 'old', lineIndex: 0, qty: 1 }], restock: { 'old#0': false } }
  await createCustomerReturn({ customerId: 'customer-1', customerName: 'سالم' }, back)
  books = getData()
})

/** A carton came back, too damaged for the shelf. */
const SOLD = 5 * 12 + 20 - 12
/**
 * The first purchase was in cartons and the second in cans: 240 + 24 = 264.
 */
const BOUGHT = 20 * 12 + 24

/**
 * Puts the rows of all sections into one list, so a test can look for a row without knowing its
 * section.
 */
const cellsOf = (kind: Parameters<typeof reportOf>[0], question = {}) =>
  reportOf(kind, { ledger: books, ...today, ...question }).view.sections.flatMap(({ rows }) =>
    rows.map(({ cells }) => cells),
  )

// Sales come to 180 + 60 - 36 = 204. The damaged carton is not back in stock, so the cost stays
// that of 80 cans, 160, which leaves a profit of 44, or 0.647 for each of the 68 cans. In the rows
// on landed costs, the 240 cans are the 20 cartons.
it.each([
  ['sales', { group_by: 'product' }, ['أرز', `${SOLD}`, '204', '44']],
  ['margins', { group_by: 'product' }, ['أرز', `${SOLD}`, '204', '160', '44', '21.6%']],
  ['menu_engineering', {}, ['أرز', `${SOLD}`, '0.647', '44']],
  ['purchases', { group_by: 'product' }, ['أرز', `${BOUGHT}`, '528', '2']],
  ['consumption', {}, ['أرز', '30 علبة', '60', '·', '·']],
  ['landed_costs', {}, ['أرز', '240 علبة', '2', '0', '2']],
  ['landed_costs', { target: 'product' }, [formatDay(date), 'بدون مورّد', '240 علبة', '2', '·', '0', '2']],
] as const)('in the report on %s', (kind, question, cells) => {
  expect(cellsOf(kind, question)).toContainEqual(cells)
})

it('in the list of its moves, which come to what is on the shelf', () => {
  const { figures } = reportOf('stock_moves', { ledger: books, ...today, target: 'product' }).digest
  // In cans: 60 and 20 sold, 24 and 6 sent to the site, and 30 in the dishes, together 140. So 264
  // - 140 = 124 are left. The returned carton is not in this sum, as it never reached the shelf.
  const out = 5 * 12 + 20 + 2 * 12 + 6 + 30
  expect(figures).toMatchObject({ stock: BOUGHT - out, in: BOUGHT, out })
})

it.each([
  ['sales_lines', 'qty', SOLD],
  ['purchase_lines', 'qty', BOUGHT],
  ['stock_moves', 'in', BOUGHT],
  ['products', 'sold_30d', SOLD],
])("in a view of one's own over %s", (dataset, field, qty) => {
  // The products are filtered by their own name, while the other datasets name the product in a
  // field of that name.
  const filters = [{ field: dataset === 'products' ? 'name' : 'product', op: 'eq', value: 'أرز' }]
  const measures = [{ id: 'qty', label: 'الكمية', agg: 'sum', field }]
  const view = runView({ dataset, measures, filters }, aReportContext({ ledger: books, ...today }))
  expect(view).toMatchObject({ digest: { figures: { qty } } })
})

// Of 24 cans in two cartons, one carton of 12 was sold. When a carton proves to hold 24, the 12
// left become 24, which is the 12 of the last move. The earlier moves are then read anew as 48 in
// and 24 out, and the correction itself is not counted among the moves.
it('in both lists of moves with all that cartons of 12 have held, which turned out to be 24', () => {
  const carton = { unit: 'كرتونة', per: 12 }
  const packsNow = [{ ...carton, per: 24, was: 12 }]
  const moves = [
    { id: 'bought', reason: 'purchase', qty: 24, pack: carton },
    { id: 'sold', reason: 'sale', qty: -12, pack: carton },
    { id: 'resized', qty: 12, countedAnew: true, packsNow },
  ] as const
  const stockMoves = moves.map((move, at) => aStockMove({ ...move, date, createdAt: isoTime(at) }))
  const ledger = { ...books, stockMoves }
  const { figures } = reportOf('stock_moves', { ledger, ...today, target: 'product' }).digest
  expect(figures).toMatchObject({ in: 48, out: 24, moves: 2 })
  const measures = [{ id: 'out', label: 'صادر', agg: 'sum', field: 'out' }]
  const view = runView({ dataset: 'stock_moves', measures }, aReportContext({ ledger, ...today }))
  expect(view).toMatchObject({ digest: { figures: { out: 24 } } })
})

it("on the product's page, line by line and in all", () => {
  const file = productFile('product', books, date)
  expect(file).toMatchObject({ qtySold: SOLD, qtyReturned: 12, qtyBought: BOUGHT, avgPrice: 3_000 })
  expect(file.buyers).toMatchObject([{ qty: SOLD }])
  expect(file.months.at(-1)?.qty).toBe(SOLD)
  const figures = file.sales.map(({ qty, unitPrice, total }) => [qty, unitPrice, total])
  // The sales are sorted by quantity, so their order on the page does not matter. The carton price
  // of 36,000 becomes 3,000 a can, and the 12 are the carton that came back.
  expect(figures.sort(([a = 0], [b = 0]) => a - b)).toEqual([
    [12, 3_000, 36_000],
    [20, 3_000, 60_000],
    [60, 3_000, 180_000],
  ])
  expect(file.purchases.map(({ unitCost }) => unitCost)).toEqual([2_000, 2_000])
})

it('on the pages of a project, of styles, and of goods without a cost', () => {
  const { invoices, payments, expenses, stockMoves, catalog } = books
  const { sold } = projectSales('villa', { invoices, payments, expenses, stockMoves })
  expect(sold).toContainEqual(expect.objectContaining({ productId: 'product', qty: SOLD }))
  // The site holds 2 x 12 + 6 = 30 cans, worth 2,000 each.
  expect(siteMaterials('villa', books).held).toMatchObject([{ unit: 'علبة', qty: 30, value: 60_000 }])

  const styles = [
    { id: 's', name: 'أرز', sizes: ['M'], colours: [], variants: [{ size: 'M', productId: 'product' }] },
  ]
  const window = { from: date, to: date, decimals: 3 }
  expect(variantSales({ invoices, stockMoves, catalog, styles, ...window }).pieces).toBe(SOLD)

  // Takes the cost off each line, as if the goods had been sold before any cost was known.
  const uncosted = invoices?.map((invoice) => ({
    ...invoice,
    items: invoice.items.map(({ costAtSale: _, ...line }) => line),
  }))
  expect(uncostedProducts(uncosted, 3, undefined, stockMoves)).toContainEqual(
    expect.objectContaining({ productId: 'product', qty: SOLD }),
  )
  // The cost is given for a can, yet each line gets it in the unit it was sold in: 12 x 2,000 =
  // 24,000 for the old invoice, which counts in cartons, and 2,000 for the new one.
  const { writes } = planCostBackfill(uncosted, 'product', 2_000, undefined, stockMoves)
  const costs = writes.map(({ invoiceId, items }) => [invoiceId, items[0]?.costAtSale])
  expect(Object.fromEntries(costs)).toMatchObject({ old: 24_000, new: 2_000 })
})
