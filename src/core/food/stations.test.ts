/*
 * Tries out saving a kitchen station and checking its name, with two stations that share no
 * category at the start.
 */
import { stationProblem, withStation } from './stations'

const grill = { id: 'grill', name: 'الشواية', categoryIds: ['meat', 'fish'] }
const bar = { id: 'bar', name: 'البار', categoryIds: ['drinks'], screen: false }

it('lets a category be cooked at one station only', () => {
  // Here screen is present but undefined, and toStrictEqual would notice the key if it were still
  // there after saving.
  const moved = { ...bar, name: ' المشروبات ', categoryIds: ['drinks', 'fish'], screen: undefined }
  expect(withStation([grill, bar], moved)).toStrictEqual([
    { ...grill, categoryIds: ['meat'] },
    { id: 'bar', name: 'المشروبات', categoryIds: ['drinks', 'fish'] },
  ])
  expect(withStation([grill], bar)).toEqual([grill, bar])
})

it.each([
  { station: { ...bar, name: ' ' }, problem: 'اكتب اسم القسم.' },
  { station: { ...bar, name: 'الشوايه ' }, problem: 'القسم «الشوايه» موجود من قبل.' },
  { station: grill, problem: null },
])('says of the station "$station.name": $problem', ({ station, problem }) => {
  expect(stationProblem([grill, bar], station)).toBe(problem)
})
