/*
 * Starts three calls of saleTagNamed at once, two with the same name, and expects one shared tag
 * for those two and both names stored.
 */
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { saleTagNamed } from './saleTagNamed'

it('adds a tag once under a double tap, and loses none that is added in the same instant', async () => {
  await openTestBusiness()
  const [first, again, other] = await Promise.all([
    saleTagNamed('مهم'),
    saleTagNamed('مهم'),
    saleTagNamed('جملة'),
  ])
  expect(again).toEqual(first)
  expect(getData().settings?.saleTags).toEqual([first, other])
})
