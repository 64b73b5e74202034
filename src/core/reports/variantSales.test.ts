/*
 * Runs `variantSales` over one shared question and checks the rows by size, colour and style. The
 * tests spread that question and replace a field or two, so its stock and its May invoices stand
 * behind most of the figures.
 */
import { aStyle } from '@/core/catalogue/testing/fixtures'
import { anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct, aStockMove } from '@/core/stock/testing/fixtures'
import { variantSales } from './variantSales'

const sold = (productId: string, qty: number) => anInvoiceLine({ productId, qty, unitPrice: 20_000 })

const sizes = ['S', 'M', 'L']

/**
 * Nine S on a quote and nine on a June sale must both stay out, or S would lead the ranking.
 */
const question = {
  styles: [
    aStyle({
      id: 'shirt',
      sizes,
      colours: ['أبيض'],
      variants: sizes.map((size) => ({ productId: size, size, colour: 'أبيض' })),
    }),
    aStyle({ id: 'shoe', name: 'حذاء', sizes: ['42'], variants: [{ productId: '42', size: '42' }] }),
  ],
  catalog: [
    aProduct({ id: 'S', stock: -1 }),
    aProduct({ id: 'M', stock: 6 }),
    aProduct({ id: 'L', stock: 1 }),
  ],
  invoices: [
    anInvoice({
      items: [sold('M', 2), sold('42', 1), sold('belt', 2)],
      discount: { mode: 'amount', value: 10_000 },
      taxRate: 15,
    }),
    anInvoice({ type: 'return', items: [sold('L', 1)] }),
    anInvoice({ type: 'quote', items: [sold('S', 9)] }),
    anInvoice({ date: '2024-06-01', items: [sold('S', 9)] }),
  ],
  from: '2024-05-01',
  to: '2024-05-31',
}

// The discount leaves 90,000 of 100,000, so M brings 40,000 × 0.9 = 36,000. The belt belongs to no
// style, yet its price shares in that discount. Stock of -1 counts as 0, and M sold 2 of 2 + 6,
// hence 0.25.
it('ranks the sizes by what sold, less returns and discounts', () => {
  expect(variantSales(question).bySize).toEqual([
    { key: 'M', qty: 2, amount: 36_000, left: 6, sellThrough: 0.25 },
    { key: '42', qty: 1, amount: 18_000, left: 0, sellThrough: 1 },
    { key: 'S', qty: 0, amount: 0, left: 0, sellThrough: 0 },
    { key: 'L', qty: -1, amount: -20_000, left: 1, sellThrough: 0 },
  ])
})

it('tells what is left of goods by the metre as they are measured', () => {
  const catalog = [aProduct({ id: 'M', stock: 12.4 }), aProduct({ id: 'L', stock: 7.3 })]
  expect(variantSales({ ...question, catalog, styleId: 'shirt' }).byColour).toMatchObject([{ left: 19.7 }])
})

// The discount is still spread over the whole invoice, shoe and belt included: 36,000 less the
// 20,000 returned is 16,000.
it('answers for one style alone', () => {
  expect(variantSales({ ...question, styleId: 'shirt' })).toMatchObject({
    pieces: 1,
    amount: 16_000,
    byColour: [{ key: 'أبيض', qty: 1, left: 7 }],
    byStyle: [{ styleId: 'shirt', name: 'قميص كتان', amount: 16_000 }],
  })
})

it('counts shirts that were sold one by one, and are counted by ten now', () => {
  const at = '2024-05-20T10:00:00.000Z'
  const recount = aStockMove({
    productId: 'M',
    recount: { at, seen: {}, units: 0.1, isNamed: true },
    createdAt: at,
  })
  // Each old sale now counts as 0.1. Ten of them add up to slightly less than 1 in binary, so the
  // sum must be rounded.
  const invoices = Array.from({ length: 10 }, () => anInvoice({ items: [sold('M', 1)] }))
  const { pieces, bySize } = variantSales({ ...question, invoices, stockMoves: [recount] })
  expect([pieces, bySize[0]?.qty]).toEqual([1, 1])
})
