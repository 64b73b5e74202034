import { aProduct } from '@/core/stock/testing/fixtures'
import { shownIn, unitAnswerOf } from './unitAnswer'

it('asks anew once another phone has changed the unit of which the answer speaks', () => {
  const edits = { unit: 'حبة', unitAnswer: { small: 'حبة', large: 'كرتونة', count: '12' } }
  const cups = aProduct({ unit: 'كرتونة', stock: 9 })
  expect(unitAnswerOf(cups, edits, 3)).toMatchObject({ count: '12' })
  expect(unitAnswerOf({ ...cups, unit: 'علبة' }, edits, 3)).toMatchObject({ large: 'علبة', count: '' })
})

it.each([
  { what: 'the price of its carton', units: 1 / 24, salePrice: 96_000 },
  { what: 'as much as so many pieces', units: 1 / 12, salePrice: 51_060 },
  { what: 'the same under another name', units: 1, salePrice: 4_255 },
])('asks $what for one of the new unit', ({ units, salePrice }) => {
  const packs = [{ unit: 'كرتونة', per: 24, price: 96_000 }]
  expect(shownIn(aProduct({ salePrice: 4_255, packs }), { unit: 'كرتونة' }, units, 2).salePrice).toBe(
    salePrice,
  )
})
