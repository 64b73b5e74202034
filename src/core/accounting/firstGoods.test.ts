import { rewritten } from '@/core/records/testing/rewritten'
import { aProduct } from '@/core/stock/testing/fixtures'
import { openingOf } from './firstGoods'

const typedOn = (id: string, day: string, cost = 2_000) =>
  aProduct({ id, createdAt: `${day}T08:00:00.000Z`, costAnchor: { qty: 5, cost } })

it('begins with the first goods that are still there, whether or not others were known before', () => {
  const catalog = [typedOn('mistaken', '2024-01-05'), typedOn('rice', '2024-02-05')]
  expect(openingOf({}, { catalog })).toMatchObject({ date: '2024-01-05', stock: 20_000 })
  const left = rewritten(catalog, { removed: ['mistaken'] })
  expect(openingOf({}, { catalog: left })).toMatchObject({ date: '2024-02-05', stock: 10_000 })
})

it('begins with goods of which no cost is known yet, so that a closing writes them down before there is one', () => {
  const catalog = [typedOn('rice', '2024-01-05', 0)]
  expect(openingOf({}, { catalog })).toMatchObject({ date: '2024-01-05', stock: 0 })
})

it('leaves a period alone that was closed before anybody wrote the opening figures down', () => {
  const catalog = [typedOn('rice', '2022-01-05')]
  expect(openingOf({ booksClosedThrough: '2023-12-31' }, { catalog })).toMatchObject({ date: '2024-01-01' })
})
