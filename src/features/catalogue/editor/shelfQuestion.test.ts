import { aProduct } from '@/core/stock/testing/fixtures'
import { shelfQuestion } from './shelfQuestion'
import { toldUnit } from './unitInDoubt'

const packs = [{ key: 'carton', unit: 'كرتونة', per: '24', price: '36', barcode: '' }]

it.each([
  { goods: 'new goods', typed: { salePrice: '1.5', stock: '5' } },
  {
    goods: 'stored goods',
    product: aProduct({ unit: 'حبة', stock: 5, costPrice: 0, salePrice: 1_500 }),
    typed: {},
  },
])('asks what $goods were counted in, unless they are not counted', ({ product, typed }) => {
  const isAsked = (trackStock: boolean) =>
    shelfQuestion(product, { ...typed, packs, trackStock }, 3, true).isAsked
  expect([isAsked(true), isAsked(false)]).toEqual([true, false])
})

it.each([
  { size: '2', cost: '10', price: '15', ofOne: '5' },
  { size: '3', cost: '10', price: '18', ofOne: '3.333' },
  { size: '6', cost: '10', price: '25', ofOne: '1.667' },
  { size: '12', cost: '10', price: '36', ofOne: '0.833333' },
  // A piece that is sold at a loss, in cartons of 36.
  { size: '24', cost: '1.6', price: '36', ofOne: '1.6' },
])('takes a cost of $cost for that of a box of $size at $price, unless it is of a piece', (each) => {
  const { size, cost, price, ofOne } = each
  const boxes = [{ key: 'box', unit: 'علبة', per: size, price: '', barcode: '' }]
  const typed = { salePrice: price, costPrice: cost, stock: '5', lowStockAt: '2', packs: boxes }
  const told = { ...toldUnit(typed, 'علبة'), pricedBy: 'علبة' }
  const { edits } = shelfQuestion(undefined, told, 3, true)
  expect(edits).toMatchObject({
    costPrice: ofOne,
    stock: String(5 * Number(size)),
    lowStockAt: String(2 * Number(size)),
  })
})
