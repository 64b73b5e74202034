/*
 * Switches to another shop while the first of three items is being planned, and checks that
 * nothing is written and every item comes back as failed.
 */
import { openTestBusiness } from '@/store/testing/testBusiness'
import { setActiveShop } from '@/store/writes/paths'
import { writeTogether } from './writeTogether'

it('tells of each item that was not written, also of those behind the one at which another business was opened', async () => {
  const { shop } = await openTestBusiness()
  const write = jest.fn()
  const { written, failed } = await writeTogether(
    ['first', 'second', 'third'],
    (item) => {
      if (item === 'first') setActiveShop('other')
      return item
    },
    write,
  )
  // The active shop outlives this call, so it is put back.
  setActiveShop(shop)
  expect(written).toEqual([])
  expect(failed.map(({ item }) => item)).toEqual(['first', 'second', 'third'])
  expect(write).not.toHaveBeenCalled()
})
