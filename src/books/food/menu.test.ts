import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { setSoldOut } from './menu'

it('marks a dish sold out for a day, and takes the mark off again', async () => {
  await openTestBusiness({ menu: [{ id: 'soup', station: 'oven' }] })
  await continueAs('cashier')
  await setSoldOut('soup', true, '2024-05-07')
  await setSoldOut('tea', true, '2024-05-07')
  expect(getData().menu).toEqual([
    { id: 'soup', station: 'oven', soldOutOn: '2024-05-07' },
    { id: 'tea', soldOutOn: '2024-05-07' },
  ])

  await setSoldOut('soup', false)
  await setSoldOut('unknown', false)
  expect(getData().menu).toEqual([
    { id: 'soup', station: 'oven' },
    { id: 'tea', soldOutOn: '2024-05-07' },
  ])
})
