/*
 * Checks the weekday wording, the lookup of live routes and reps, and the refusals of a route
 * form, all against one small set of routes. Two of these are live and one is archived, so each
 * lookup also shows that a retired route is passed over.
 */
import { aRoute } from '@/core/trade/testing/fixtures'
import { daysWords, repsOf, routeProblem, routesOn } from './reps'

it.each([
  { days: [1, 0, 6], words: 'السبت، الأحد والاثنين' },
  { days: [2, 2], words: 'الثلاثاء' },
  { days: [0, 1, 2, 3, 4, 5, 6], words: 'كل يوم' },
  { days: [7, 9], words: 'بدون أيام' },
])('says $days as $words', ({ days, words }) => {
  // Output follows the week from Saturday, whatever the order given: 1, 0, 6 reads as 6, 0, 1.
  // Repeats collapse, and 7 and 9 match no weekday.
  expect(daysWords(days)).toBe(words)
})

const routes = [
  aRoute({ repUid: 'omar', repName: 'اسم قديم' }),
  aRoute({ id: 'second', name: 'الساحل', repUid: 'nameless' }),
  aRoute({ id: 'retired', name: 'الجبل', repUid: 'gone', archived: true }),
]

it('finds the live routes of a weekday', () => {
  // This day is a Tuesday, weekday 2, and the next one a Wednesday. The archived route keeps the
  // count at two.
  expect(routesOn(routes, '2024-05-07')).toHaveLength(2)
  expect(routesOn(routes, '2024-05-07', 'omar')).toEqual([routes[0]])
  expect(routesOn(routes, '2024-05-08')).toEqual([])
})

it('counts as reps those hired as such and those who drive a live route', () => {
  const members = [
    { uid: 'omar', name: ' عمر ', job: 'rep' },
    { uid: 'cook', job: 'kitchen' },
  ] as const
  // Members come first, so the trimmed member name beats the route's old one.
  expect(repsOf(members, routes)).toEqual([
    { uid: 'omar', name: 'عمر' },
    { uid: 'nameless', name: 'مندوب' },
  ])
})

it.each([
  { input: { name: ' ' }, problem: 'اكتب اسم الخط، مثل «خط الثلاثاء».' },
  { input: { name: 'س'.repeat(41) }, problem: 'اسم الخط طويل. اختصره.' },
  { input: { days: [] }, problem: 'اختر يومًا واحدًا على الأقل.' },
  { input: { days: [1.5] }, problem: 'اليوم غير صحيح.' },
  { input: { name: 'السّاحل' }, problem: 'يوجد خط باسم «الساحل».' },
  { input: { name: 'الساحل', id: 'second' }, problem: null },
  { input: { name: 'الجبل' }, problem: null },
])('answers $input with $problem', ({ input, problem }) => {
  // The defaults are valid, so each case breaks one rule at most. Editing `second` may keep its
  // own name, and an archived route's name is free again.
  expect(routeProblem({ name: 'جديد', days: [0], ...input }, routes)).toBe(problem)
})
