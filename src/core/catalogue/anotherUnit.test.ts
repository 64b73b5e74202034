import { aProduct } from '@/core/stock/testing/fixtures'
import { unitQuestion } from './anotherUnit'

const cartons = aProduct({ unit: 'كرتونة', stock: 9, costPrice: 42_000 })
const pieces = aProduct({ unit: 'حبة', stock: 108, costPrice: 3_500 })
const inCarton = { small: 'حبة', large: 'كرتونة' }

describe('unitQuestion', () => {
  it.each([
    { where: 'nothing else is typed', typed: {}, count: undefined },
    { where: 'the shelf is worth the same', typed: { stock: 108, costPrice: 3_500 }, count: 12 },
    { where: 'some have broken', typed: { stock: 105, costPrice: 3_500 }, count: undefined },
    { where: 'the cost is not typed yet', typed: { stock: 108 }, count: undefined },
  ])('asks how many pieces a carton has, and knows $count where $where', ({ typed, count }) => {
    expect(unitQuestion(cartons, 'حبة', { ...cartons, ...typed })).toEqual({
      ...inCarton,
      ...(count && { count }),
    })
  })

  it.each([
    { is: 'a larger wrapping', product: pieces, unit: 'كرتونة', question: inCarton },
    {
      is: 'one of its packs',
      product: { ...pieces, packs: [{ unit: 'كرتونة', per: 12 }] },
      unit: 'كرتونة',
      question: { ...inCarton, usual: 12 },
    },
    {
      is: 'a known measure',
      product: { ...pieces, unit: 'كغ' },
      unit: 'غرام',
      question: { small: 'غرام', large: 'كغ', usual: 1_000 },
    },
    { is: 'a dozen', product: pieces, unit: 'دزينة', question: { small: 'حبة', large: 'دزينة', usual: 12 } },
    {
      is: 'larger by what is typed alone',
      product: { ...pieces, unit: 'متر' },
      unit: 'توب',
      typed: { stock: 5.4, costPrice: 70_000 },
      question: { small: 'متر', large: 'توب', count: 20 },
    },
    { is: 'another word for the same', product: pieces, unit: 'قطعة', question: undefined },
    { is: 'the first one', product: { ...pieces, unit: undefined }, unit: 'حبة', question: undefined },
    { is: 'that of an empty shelf', product: { ...pieces, stock: 0 }, unit: 'كرتونة', question: inCarton },
    {
      is: 'that of goods without a cost',
      product: { ...pieces, costPrice: 0 },
      unit: 'كرتونة',
      question: undefined,
    },
  ])('asks by the larger one where the new unit is $is', ({ product, unit, typed, question }) => {
    expect(unitQuestion(product, unit, typed ?? product)).toEqual(question)
  })

  it.each([
    ['متر', 'توب'],
    ['لتر', 'برميل'],
    ['كغ', 'شكارة'],
    ['حبة', 'قفص'],
    ['سم', 'متر'],
    ['كيس', 'طن'],
  ])('takes %s for smaller than %s, whichever is typed', (small, large) => {
    expect(unitQuestion({ ...pieces, unit: small }, large, pieces)).toEqual({ small, large })
    expect(unitQuestion({ ...pieces, unit: large }, small, pieces)).toEqual({ small, large })
  })
})
