/*
 * Holds the printed text scale between 0.85 and the paper's own ceiling, with 1 for a scale that
 * is missing.
 */
import { textScaleOf } from './documentDesign'

it.each([
  { scale: 2, paper: 'a4', printed: 1.4 },
  { scale: 2, paper: '80mm', printed: 1.3 },
  { scale: 1.3, paper: '58mm', printed: 1.15 },
  { scale: 0.5, paper: 'a5', printed: 0.85 },
  { scale: undefined, paper: 'a4', printed: 1 },
] as const)('prints a scale of $scale on $paper at $printed', ({ scale, paper, printed }) => {
  expect(textScaleOf(scale, paper)).toBe(printed)
})
