import { renderAsync, screen } from '@testing-library/react-native'

import { aProduct, aStockMove } from '@/core/stock/testing/fixtures'
import { Moves } from './Moves'

it('tells apart goods that came with their product, went with it, went back to the supplier or were merged', async () => {
  const moves = [
    aStockMove({ id: 'came', qty: 5, broughtIn: 10_000 }),
    aStockMove({ id: 'deleted', qty: -20, broughtIn: 0 }),
    aStockMove({ id: 'sent back', qty: -10, reason: 'purchase', purchaseReturnId: 'back' }),
    aStockMove({ id: 'merged', qty: -42, reason: 'sale', mergeId: 'merge' }),
  ]
  await renderAsync(<Moves product={aProduct()} moves={moves} />)
  expect(
    screen.getAllByText(/^(كمية أولى|تصحيح|بيع|شراء|راجع للمورّد|دمج)$/).map(({ props }) => props.children),
  ).toEqual(['كمية أولى', 'تصحيح', 'راجع للمورّد', 'دمج'])
})

it('calls a count by its name only once, and keeps what else was noted', async () => {
  const count = aStockMove({ reason: 'count', note: 'جرد' })
  const moves = [count, { ...count, id: 'noted', note: 'جرد آخر السنة' }]
  await renderAsync(<Moves product={aProduct()} moves={moves} />)
  expect(screen.getAllByText(/جرد/).map(({ props }) => props.children)).toEqual([
    'جرد',
    'جرد',
    expect.stringMatching(/ · جرد آخر السنة$/),
  ])
})
