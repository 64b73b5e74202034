/*
 * Saves stations side by side and deletes them down to the last, reading the settings back to see
 * that the zones outlive both.
 */
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { deleteStation, saveStation } from './stations'

it('adds stations beside the one that every kitchen has, keeps the zones, and never deletes the last', async () => {
  const zones = [{ id: 'near', name: 'قريب', fee: 5_000 }]
  await openTestBusiness({ settings: { restaurant: { zones } } })
  const bar = { id: 'bar', name: 'البار', categoryIds: ['drinks'] }
  // These start together, and each must build on the list that the one before it left.
  await Promise.all([
    saveStation(bar),
    saveStation({ ...bar, id: 'grill', name: 'الشواية' }),
    saveStation(bar),
  ])
  const restaurant = () => getData().settings?.restaurant
  // Both stations claim 'drinks', and the bar, saved last, ends up with it.
  expect(restaurant()?.stations).toEqual([
    { id: 'main', name: 'المطبخ', categoryIds: [] },
    bar,
    { id: 'grill', name: 'الشواية', categoryIds: [] },
  ])
  await deleteStation('main')
  await deleteStation('grill')
  await expect(deleteStation('bar')).rejects.toThrow('يحتاج المطبخ إلى قسم واحد على الأقل.')
  expect(restaurant()).toEqual({ zones, stations: [bar] })
})
