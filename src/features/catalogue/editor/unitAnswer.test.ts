import { aProduct } from '@/core/stock/testing/fixtures'
import { unitAnswerOf } from './unitAnswer'

it('asks anew once another phone has changed the unit of which the answer speaks', () => {
  const edits = { unit: 'حبة', unitAnswer: { small: 'حبة', large: 'كرتونة', count: '12' } }
  const cups = aProduct({ unit: 'كرتونة', stock: 9 })
  expect(unitAnswerOf(cups, edits, 3)).toMatchObject({ count: '12' })
  expect(unitAnswerOf({ ...cups, unit: 'علبة' }, edits, 3)).toMatchObject({ large: 'علبة', count: '' })
})
