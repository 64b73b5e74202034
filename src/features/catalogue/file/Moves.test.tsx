import { renderAsync, screen } from '@testing-library/react-native'

import { aProduct, aStockMove } from '@/core/stock/testing/fixtures'
import { Moves } from './Moves'

it('tells apart goods that came with their product, went with it, or went back to the supplier', async () => {
  const moves = [
    aStockMove({ id: 'came', qty: 5, broughtIn: 10_000 }),
    aStockMove({ id: 'deleted', qty: -20, broughtIn: 0 }),
    aStockMove({ id: 'sent back', qty: -10, reason: 'purchase', purchaseReturnId: 'back' }),
  ]
  await renderAsync(<Moves product={aProduct()} moves={moves} />)
  expect(
    screen.getAllByText(/^(كمية أولى|تصحيح|شراء|راجع للمورّد)$/).map(({ props }) => props.children),
  ).toEqual(['كمية أولى', 'تصحيح', 'راجع للمورّد'])
})
