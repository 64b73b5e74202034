/*
 * Checks how routes are saved, reordered, filled, emptied and deleted, against a test business
 * with three customers and one stored route. The tests call the writing functions and then read
 * the route back from the store, so they see what was kept and not what was passed in.
 */
import { aCustomer } from '@/core/sales/testing/fixtures'
import { aRoute } from '@/core/trade/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { addToRoute, deleteRoute, moveStop, removeFromRoute, saveRoute } from './routes'

const CUSTOMERS = ['a', 'b', 'c'].map((id) => aCustomer({ id, name: id }))
const TUESDAY = aRoute({ id: 'tuesday', name: 'خط الثلاثاء', days: [2], customerIds: ['a', 'b', 'c'] })

const routeNow = (id = 'tuesday') => getData().routes?.find((route) => route.id === id)

beforeEach(() => openTestBusiness({ customers: CUSTOMERS, routes: [TUESDAY] }))

it('makes a route of clean days and of customers that there are', async () => {
  // The days become a set and are sorted, so [3, 1, 3] ends as [1, 3]. The second 'a' and the
  // unknown 'gone' drop out of the stops, and the blank rep name and note are not kept.
  const id = await saveRoute({
    name: ' خط الجمعة ',
    days: [3, 1, 3],
    customerIds: ['a', 'b', 'a', 'gone'],
    rep: { uid: 'ali', name: ' ' },
    note: ' ',
  })
  const route = routeNow(id)
  expect(route).toMatchObject({
    name: 'خط الجمعة',
    days: [1, 3],
    customerIds: ['a', 'b'],
    repUid: 'ali',
    createdAt: expect.any(String),
  })
  expect([route?.repName, route?.note]).toEqual([undefined, undefined])
})

it('changes of a route what it is told, and keeps the rest', async () => {
  const edit = { id: 'tuesday', name: 'خط الأحد', days: [0] }
  await saveRoute({ ...edit, rep: { uid: 'ali', name: 'علي' }, note: 'باكرًا' })
  // Rep, note and stops are absent here, which keeps the stored ones. Only null for the rep and a
  // blank note, as further down, take them away.
  await saveRoute(edit)
  expect(routeNow()).toMatchObject({
    ...edit,
    repUid: 'ali',
    repName: 'علي',
    note: 'باكرًا',
    customerIds: ['a', 'b', 'c'],
  })
  await saveRoute({ ...edit, rep: null, note: '' })
  expect(routeNow()).not.toHaveProperty('repUid')
  expect(routeNow()).not.toHaveProperty('repName')
  expect(routeNow()).not.toHaveProperty('note')
})

// The taken name is typed with two spaces and still counts as the same. The route that is gone has
// a good name and day, so that its id is what gets it refused.
it.each([
  { what: 'a day that is none', input: { name: 'جديد', days: [7] }, says: 'اليوم غير صحيح.' },
  {
    what: 'a name that is taken',
    input: { name: 'خط  الثلاثاء', days: [1] },
    says: 'يوجد خط باسم «خط الثلاثاء».',
  },
  {
    what: 'a route that is gone',
    input: { id: 'gone', name: 'جديد', days: [1] },
    says: 'هذا الخط غير موجود.',
  },
])('refuses $what', async ({ input, says }) => {
  await expect(saveRoute(input)).rejects.toThrow(says)
  expect(getData().routes).toHaveLength(1)
})

it('puts the stops in order, one step after another', async () => {
  // Started together, yet the second must build on the first: a, b, c becomes b, a, c and then b,
  // c, a. If both read the same order, 'a' would move only one place.
  await Promise.all([moveStop('tuesday', 'a', 1), moveStop('tuesday', 'a', 1)])
  expect(routeNow()?.customerIds).toEqual(['b', 'c', 'a'])

  // The first stop cannot go back, the last cannot go on, and an unknown one has no place. The
  // very same object must remain, since an unchanged order is not written.
  const before = routeNow()
  await moveStop('tuesday', 'b', -1)
  await moveStop('tuesday', 'a', 1)
  await moveStop('tuesday', 'gone', 1)
  expect(routeNow()).toBe(before)

  await removeFromRoute('tuesday', ['c', 'gone'])
  // 'a' is already a stop and keeps its place, 'c' returns at the end, and 'gone' is no customer.
  await addToRoute('tuesday', ['a', 'c', 'gone'])
  expect(routeNow()?.customerIds).toEqual(['b', 'a', 'c'])
  await expect(addToRoute('gone', ['a'])).rejects.toThrow('هذا الخط غير موجود.')
})

it('leaves a trace of a deleted route', async () => {
  await deleteRoute('tuesday')
  // Finds no route any more and does nothing, so the trail holds one entry and not two.
  await deleteRoute('tuesday')
  expect(getData()).toMatchObject({ routes: [], trail: [{ coll: 'routes', docId: 'tuesday' }] })
})
