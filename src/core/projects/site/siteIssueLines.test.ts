/*
 * Checks the lines of goods sent to a site and brought back: which are refused, and at what cost
 * the rest move. A return is held against what the site still has and is priced at the average
 * there. An issue takes the store's average cost at its own moment, replayed from an anchor
 * through the moves before it. Goods bought straight for a site divide the bill between stocked
 * items and the others.
 */
import { anchorOf } from '@/core/stock/costAnchor'
import { aProduct, aPurchase, aPurchaseItem, aStockMove } from '@/core/stock/testing/fixtures'
import { costAtPoint, purchaseIssueLines, returnUnitCost, siteIssueProblem } from './siteIssueLines'

describe('siteIssueProblem', () => {
  const cement = (qty: number) => ({ productId: 'cement', name: 'إسمنت', qty })
  const held = [{ ...cement(0.3), value: 1_000 }]

  // An issue of 99 passes because only returns are measured against `held`. Lines of one product
  // are added up first: 0.2 twice is more than the 0.3 left, while 0.1 and 0.2 pass although their
  // floating-point sum is slightly above 0.3.
  it.each([
    { direction: 'out', lines: [cement(0)], problem: 'اختر الأصناف المصروفة وكمياتها.' },
    { direction: 'back', lines: [], problem: 'اختر ما رجع من الموقع وكميته.' },
    { direction: 'out', lines: [{ name: 'رمل', qty: 1 }], problem: 'اختر الصنف من الأصناف.' },
    { direction: 'out', lines: [cement(-1)], problem: 'الكمية يجب أن تكون أكثر من صفر (إسمنت).' },
    { direction: 'out', lines: [cement(99), { name: '', qty: 0 }], problem: null },
    { direction: 'back', lines: [cement(0.1), cement(0.2)], problem: null },
    {
      direction: 'back',
      lines: [cement(0.2), cement(0.2)],
      problem: 'لا يمكن إرجاع أكثر مما بقي من «إسمنت» في الموقع (0.3).',
    },
    {
      direction: 'back',
      lines: [{ productId: 'iron', name: 'حديد', qty: 1 }],
      problem: 'لم يُصرف من «حديد» شيء لهذا المشروع، فلا يمكن إرجاع شيء منه.',
    },
  ] as const)('answers $direction $lines with $problem', ({ direction, lines, problem }) => {
    expect(siteIssueProblem(direction, lines, held)).toBe(problem)
  })
})

it('tells in cans what is left of a carton on the site', () => {
  const cola = aProduct({ name: 'كولا', unit: 'كرتونة', packs: [{ unit: 'حبة', per: 1 / 24 }] })
  const line = { productId: cola.id, name: cola.name }
  // 0.208333 of a carton of 24 is 4.999992 cans, which has to read as 5.
  const held = [{ ...line, qty: 0.208333, value: 1_000 }]
  expect(siteIssueProblem('back', [{ ...line, qty: 1 }], held, [cola])).toContain('(5 حبة)')
})

it('returns goods at the average of what is on the site', () => {
  // 5,001 over 2 is 2,500.5, rounded up to a whole amount. With nothing on the site there is no
  // average, and the cost is 0 instead of a division by zero.
  expect(returnUnitCost({ qty: 2, value: 5_001 })).toBe(2_501)
  expect(returnUnitCost({ qty: 0, value: 1_001 })).toBe(0)
})

describe('the cost of an issue', () => {
  const noon = '2024-05-07T12:00:00.000Z'
  const bought = aStockMove({
    productId: 'cement',
    date: '2024-05-07',
    createdAt: noon,
    qty: 10,
    unitCost: 3_000,
  })
  const anchor = { qty: 10, cost: 1_000 }

  it('starts from the stored anchor, or else from the stock before all moves', () => {
    const product = aProduct({ id: 'cement', stock: 20, costPrice: 2_000, costAnchor: undefined })
    const moves = [bought, aStockMove({ productId: 'iron' })]
    // The stock of 20 less the 10 bought leaves 10 before the moves; the move of iron has no part
    // in it.
    expect(anchorOf(product, moves)).toEqual({ qty: 10, cost: 2_000 })
    // A stored anchor is handed back as the same object, with no reckoning from the stock.
    expect(anchorOf({ ...product, costAnchor: anchor }, moves)).toBe(anchor)
  })

  // The day is compared before the time of entry, so an issue entered in June but dated 6 May does
  // not see the purchase of 7 May. Nor does one at the same instant. A millisecond later the
  // average is (10 × 1,000 + 10 × 3,000) / 20 = 2,000.
  it.each([
    {
      when: 'dated back before a purchase',
      date: '2024-05-06',
      createdAt: '2024-06-01T00:00:00.000Z',
      cost: 1_000,
    },
    { when: 'at its very moment', date: '2024-05-07', createdAt: noon, cost: 1_000 },
    { when: 'just after it', date: '2024-05-07', createdAt: '2024-05-07T12:00:00.001Z', cost: 2_000 },
  ])('is $cost $when', ({ cost, ...point }) => {
    expect(costAtPoint(anchor, [bought], point)).toBe(cost)
  })
})

it("sends stocked goods at the store's cost, and puts the bill's rest on the last of the others", () => {
  const items = [
    aPurchaseItem({ productId: 'sand', name: 'رمل', qty: 2, unitCost: 400 }),
    aPurchaseItem({ productId: undefined, name: 'نقل', qty: 1, unitCost: 200 }),
    aPurchaseItem({ productId: 'cement', name: 'إسمنت', qty: 2, unitCost: 1_000 }),
    aPurchaseItem({ productId: undefined, qty: 0 }),
  ]
  const stocked = (productId: string) => (productId === 'cement' ? { unit: 'كيس' } : undefined)
  // Cement leaves the bill at its billed 2 × 1,000, though it is sent at the store's 900. Of the
  // remaining 1,250, sand takes 800 and the last of the others takes 450, whatever its own price
  // of 200. Sand is not stocked, so it loses its product id, and the item with no quantity is
  // dropped.
  expect(purchaseIssueLines(aPurchase({ items, total: 3_250 }), stocked, () => 900)).toStrictEqual([
    { name: 'رمل', qty: 2, unitCost: 400, amount: 800 },
    { name: 'نقل', qty: 1, unitCost: 200, amount: 450 },
    { productId: 'cement', name: 'إسمنت', unit: 'كيس', qty: 2, unitCost: 900 },
  ])
})
