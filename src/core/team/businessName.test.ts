/*
 * Checks businessNameProblem at its edges: spaces are trimmed before the length is measured, so 80
 * letters inside 82 characters still pass.
 */
import { businessNameProblem } from './businessName'

it.each([
  { which: 'of spaces', name: '   ', problem: 'اكتب اسم النشاط.' },
  { which: 'of 80 letters between spaces', name: ` ${'م'.repeat(80)} `, problem: null },
  { which: 'of 81 letters', name: 'م'.repeat(81), problem: 'الاسم أطول من 80 حرفًا.' },
])('judges a name $which', ({ name, problem }) => {
  expect(businessNameProblem(name)).toBe(problem)
})
