import { aProduct } from '@/core/stock/testing/fixtures'
import { shelfQuestion } from './shelfQuestion'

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
