import { renderAsync, screen } from '@testing-library/react-native'

import { aProduct, aStockMove } from '@/core/stock/testing/fixtures'
import { Moves } from './Moves'

it('calls goods first that came with their product, and not those that went with it', async () => {
  const moves = [
    aStockMove({ id: 'came', qty: 5, broughtIn: 10_000 }),
    aStockMove({ id: 'deleted', qty: -20, broughtIn: 0 }),
  ]
  await renderAsync(<Moves product={aProduct()} moves={moves} />)
  expect(screen.getAllByText(/^(كمية أولى|تصحيح)$/).map(({ props }) => props.children)).toEqual([
    'كمية أولى',
    'تصحيح',
  ])
})
