/*
 * Checks the kit's bookkeeping as a whole: each test builds a fresh kitchen, drives it through the
 * public steps, then reads the records those steps left. Amounts are exact, since small round
 * costs let every expected number be worked out by hand. The steps write into arrays owned by the
 * kit, so the tests look at the same arrays that finish later gathers into a ledger. Sales draw on
 * a serial that must be started first, and costs must be set before anything is sold.
 */
import { byId } from '@/core/records/lists'
import { demoLedger } from '@/features/demo/demoLedger'
import { d } from '@/features/demo/toolbox/amounts'
import { foodKit } from './foodKit'
import type { SaleSpec } from './service'

/**
 * A pie costs 0.2 × 2 + 0.05 × 20 = 1.4 dinars once costDishes has run. The bread is added after
 * that and keeps a cost of zero until a test produces some.
 */
function kitchen() {
  const kit = foodKit(demoLedger())
  kit.suppliers.push({ id: 'mill', name: 'مطاحن السهل' })
  kit.customers.push({ id: 'guest', name: 'هدى' })
  kit.ingredient('flour', 'دقيق', 'كيلو', 2)
  kit.ingredient('cheese', 'جبن', 'كيلو', 20)
  kit.dish('pie', 'فطيرة', 5, 'food', [
    ['flour', 0.2],
    ['cheese', 0.05],
  ])
  kit.costDishes()
  kit.baked('bread', 'خبز', 'رغيف', 0.75, 'food', [['flour', 10]], { yields: 100 })
  // Begins at 7 rather than 1, so that an expected 'fi-7' proves that the number came from here.
  kit.startSerial(7)
  const sell = (spec: Partial<SaleSpec>) =>
    kit.sale({ n: -1, when: kit.at(-1, 12), picks: [['pie', 2]], method: 'cash', ...spec })
  // Finds moves by the prefix of their ids, so the trailing dash matters: without it 'fi-7' would
  // also match 'fi-70'.
  const movesOf = (document: string) =>
    kit.stockMoves
      .filter(({ id }) => id.startsWith(`sm-${document}-`))
      .map(({ productId, qty, unitCost }) => [productId, qty, unitCost])
  return { kit, sell, movesOf }
}

const FINISH = {
  employees: [],
  payroll: [],
  place: 'المخبز',
  settings: { businessType: 'bakery', merchantName: 'مخبز' },
  categories: [],
} as const

// Two pies at 5 dinars make 10 each time. A null method leaves no payment at all, while a part
// payment leaves one of 4 and still makes a credit sale.
it.each([
  ['at once', {}, d(10), { paymentType: 'cash' }],
  ['in part', { paid: d(4) }, d(4), { paymentType: 'credit' }],
  ['later', { method: null }, undefined, { paymentType: 'credit' }],
])('is paid %s', (_, spec, amount, invoice) => {
  const { kit, sell } = kitchen()
  // The sale is of yesterday, so day 6 is seven days after it.
  const dueDate = invoice.paymentType === 'credit' ? kit.day(6) : undefined
  expect(sell(spec)).toMatchObject({ id: 'fi-7', number: '7', total: d(10), ...invoice })
  expect(kit.invoices[0]?.dueDate).toBe(dueDate)
  expect(kit.payments.map((payment) => payment.amount)).toEqual(amount === undefined ? [] : [amount])
})

it('takes from the shelf what went into a dish, once for each product, and nothing for an extra', () => {
  const { sell, movesOf } = kitchen()
  const garlic = { kind: 'add', label: 'ثومية', price: d(1) } as const
  const { items } = sell({
    picks: [
      ['pie', 2, [garlic]],
      ['pie', 1],
    ],
  })
  // The cost on a line is that of one pie, not of the two sold. The garlic is a line of its own
  // that follows the quantity of its dish.
  expect(items).toMatchObject([
    { name: 'فطيرة', costAtSale: d(1.4) },
    { name: '+ ثومية', qty: 2, unitPrice: d(1), costAtSale: 0, addOn: true },
    { name: 'فطيرة', qty: 1 },
  ])
  // Three pies over two lines join into one move for each product: 3 × 0.2 flour and 3 × 0.05
  // cheese.
  expect(movesOf('fi-7')).toEqual([
    ['flour', -0.6, undefined],
    ['cheese', -0.15, undefined],
  ])
})

it('sells packs as so many pieces', () => {
  const { sell } = kitchen()
  // Two packs of six are kept as 12 pieces at 3 / 6 = 0.5 dinar, which is 500 in the stored unit.
  const pack = { bread: { per: 6, price: d(3), unit: 'ربطة' } }
  expect(sell({ picks: [['bread', 2]], pack }).items).toMatchObject([
    { qty: 12, unitPrice: 500, packUnit: 'ربطة', packQty: 2 },
  ])
})

it('bakes goods out of flour, at what that cost', () => {
  const { kit, movesOf } = kitchen()
  // An empty run must leave neither moves nor a cost behind.
  kit.produce('nothing', -1, 'bread', 0)
  expect([kit.stockMoves, kit.product('bread').costPrice]).toEqual([[], 0])
  // The recipe gives 100 loaves from 10 kilos, so 250 take 25 kilos. That is 50 dinars of flour,
  // or 0.2 a loaf.
  kit.produce('night', -1, 'bread', 250)
  expect(movesOf('night')).toEqual([
    ['flour', -25, undefined],
    ['bread', 250, d(0.2)],
  ])
  expect(kit.product('bread').costPrice).toBe(d(0.2))
})

it('counts its till by all the cash of a day, and renames what the base ledger pays for', () => {
  const { kit, sell } = kitchen()
  // Written out of order on purpose: the serials expected below follow the dates, so p1 comes
  // first.
  kit.purchase('p2', -1, 'mill', [['flour', 50, 2]], 0)
  kit.purchase('p1', -9, 'mill', [['flour', 5, 2]], 10)
  sell({})
  kit.spend({ id: 'gas', n: -1, amount: d(3), method: 'cash', note: 'غاز' })
  const {
    shifts,
    catalog,
    purchases,
    expenses = [],
    settings,
    ...books
  } = kit.finish({
    ...FINISH,
    closed: [
      [-2, 0],
      [-1, -5],
    ],
  })
  // A day without cash shows 300. Yesterday adds 10 for the pies and loses 3 for gas, which makes
  // 307, and the count is 5 short of that.
  expect(shifts).toMatchObject([
    { expected: d(300), counted: d(300) },
    { expected: d(307), counted: d(302), variance: d(-5), note: 'نقص في الدرج، أُبلغ المالك' },
    { id: 'fs-3', drawerOpens: 1 },
  ])
  // 50 + 5 bought, less 2 × 0.2 in the pies, leaves 54.6. A dish made to order has no stock of its
  // own.
  expect(['flour', 'pie'].map((id) => byId(catalog).get(id)?.stock)).toEqual([54.6, 0])
  expect(purchases?.map(({ id, serial }) => [id, serial])).toEqual([
    ['p1', 1],
    ['p2', 2],
  ])
  // Apart from this test's own gas, only expenses that belong to a schedule may remain.
  expect(expenses.filter(({ scheduleId, id }) => !scheduleId && id !== 'gas')).toEqual([])
  expect(books.expenseSchedules?.map(({ name }) => name)).toContain('إيجار المخبز')
  expect(settings).toMatchObject({ nextNumber: 8, nextPurchaseNumber: 3, businessType: 'bakery' })
})

it('shows in the kitchen what is still to be cooked', () => {
  const { kit } = kitchen()
  const order = {
    picks: [
      ['pie', 1],
      ['bread', 1],
    ],
    channel: 'dinein',
    station: () => 'oven',
  } as const
  // The closed order takes a bill from the shared serial, hence 'fi-7'; its own number 3 goes only
  // into its id.
  kit.counter({ ...order, number: 3, minutes: 30 })
  // One ready line means the first pick, so the pie has its time and the bread has none.
  kit.counter({ ...order, number: 4, minutes: 6, readyLines: 1, open: true })
  const [served, open] = kit.orders
  expect(served).toMatchObject({ id: 'ro-3', status: 'closed', stage: 'served', bills: { 'fi-7': {} } })
  expect([
    open?.status,
    open?.stage,
    Object.values(open?.lines ?? {}).map(({ readyAt }) => !!readyAt),
  ]).toEqual(['open', undefined, [true, false]])
})
