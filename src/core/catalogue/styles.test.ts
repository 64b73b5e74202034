/*
 * Checks the rules for a valid style, the wording of its shape and variant names, and how pieces
 * are spread over sizes.
 */
import { spreadRun, styleProblem, styleShape, variantName, wantedCells } from './styles'

/**
 * Distinct names, so that a long list fails on its length and not as a duplicate.
 */
const numbered = (count: number) => Array.from({ length: count }, (_item, at) => `${at}`)

it.each([
  { style: { name: ' ' }, problem: 'اكتب اسم الصنف.' },
  { style: {}, problem: 'أضف مقاسًا أو لونًا واحدًا على الأقل.' },
  { style: { sizes: numbered(20), colours: numbered(12) }, problem: null },
  { style: { sizes: numbered(21) }, problem: 'الحد الأقصى 20 مقاسًا للصنف الواحد.' },
  { style: { colours: numbered(13) }, problem: 'الحد الأقصى 12 لونًا للصنف الواحد.' },
  { style: { sizes: [' '] }, problem: 'أحد المقاسات فارغ.' },
  { style: { sizes: ['m', 'M'] }, problem: 'مقاس مكرر في القائمة.' },
  { style: { colours: [' '] }, problem: 'أحد الألوان فارغ.' },
  { style: { colours: ['أحمر', 'احمر'] }, problem: 'لون مكرر في القائمة.' },
])('judges a style: $problem', ({ style, problem }) => {
  // Each case overrides a valid name and two empty lists, so the first problem found is the one
  // under test.
  expect(styleProblem({ name: 'قميص', sizes: [], colours: [], ...style })).toBe(problem)
})

it.each([
  {
    sizes: ['L'],
    colours: ['أبيض', 'بيج'],
    shape: 'مقاس واحد × لونين',
    names: ['قميص أبيض، مقاس L', 'قميص بيج، مقاس L'],
  },
  { sizes: ['40', '42'], colours: [], shape: 'مقاسين', names: ['قميص، مقاس 40', 'قميص، مقاس 42'] },
  { sizes: [], colours: [], shape: '', names: ['قميص'] },
])('names the variants of a style of "$shape"', ({ sizes, colours, shape, names }) => {
  expect(styleShape({ sizes, colours })).toBe(shape)
  // Empty lists still give one cell, named after the style alone, with the outer spaces trimmed.
  expect(wantedCells(sizes, colours).map(({ size, colour }) => variantName(' قميص ', size, colour))).toEqual(
    names,
  )
})

// 7 over 5 gives 1 each, and the 2 left go to the middle and, on a tie, its earlier neighbour.
// Fractions are cut off, so 2.9 over 2.5 is 2 over 2, and negative pieces count as none.
it.each([
  { pieces: 10, cells: 4, run: [2, 3, 3, 2] },
  { pieces: 7, cells: 5, run: [1, 2, 2, 1, 1] },
  { pieces: 3, cells: 4, run: [1, 1, 1, 0] },
  { pieces: 2.9, cells: 2.5, run: [1, 1] },
  { pieces: -3, cells: 2, run: [0, 0] },
  { pieces: 5, cells: 0, run: [] },
])('spreads $pieces pieces over $cells cells from the middle', ({ pieces, cells, run }) => {
  expect(spreadRun(pieces, cells)).toEqual(run)
})
