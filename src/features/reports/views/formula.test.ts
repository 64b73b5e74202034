/*
 * Checks the formula module from text to result: parsing, evaluation, the names used and the kind
 * of figure. Formulas that should work are parsed through a helper that throws on an error, while
 * broken ones are compared with the exact error object. A changed message therefore fails here.
 */
import { evalFormula, formulaKind, formulaNames, parseFormula } from './formula'

const treeOf = (text: string) => {
  const tree = parseFormula(text)
  if ('error' in tree) throw new Error(tree.error)
  return tree
}

const values = new Map([
  ['sales', 12],
  ['cost', 5],
  ['nothing', 0],
])

// The first case mixes a capital, the × sign and Arabic digits: 12 × 1.1 = 13.2. Null stands for a
// division by zero and for a name without a value.
it.each([
  ['Sales × ١٫١'.replace('٫', '.'), 13.2],
  ['sales - cost - 2', 5],
  ['2 + 3 * 4 / 2', 8],
  ['-(-sales)', 12],
  ['.5 * (sales + 2)', 7],
  ['sales / nothing', null],
  ['sales + unknown', null],
])('works out %s as %s', (text, value) => {
  const result = evalFormula(treeOf(text), (name) => values.get(name))
  if (value === null) expect(result).toBeNull()
  else expect(result).toBeCloseTo(value)
})

it.each([
  ['', 'the formula is empty'],
  ['(sales + 1', 'a bracket is never closed'],
  ['sales +', 'the formula ends too early'],
  ['sales cost', '«cost» is out of place'],
  [')', '«)» is out of place'],
  ['2x', '«x» is out of place'],
  ['10%', '«%» is not allowed: use + - * / ( ), numbers, measure ids and input ids'],
  ['. 5', 'a number at «. 5» cannot be read'],
  [`${'('.repeat(25)}1${')'.repeat(25)}`, 'the formula is nested too deeply'],
])('cannot read "%s"', (text, error) => {
  expect(parseFormula(text)).toEqual({ error })
})

// The innermost expression stands at depth 24, the last one allowed; the case with 25 brackets
// above is refused.
it('still reads 24 brackets, and names each name once', () => {
  expect(treeOf(`${'('.repeat(24)}1${')'.repeat(24)}`)).toEqual({ t: 'num', v: 1 })
  expect(formulaNames(treeOf('a + b * a'))).toEqual(['a', 'b'])
})

// Only `raise` is not money here.
it.each([
  ['profit / sales * 100', 'percent'],
  ['100 * profit / sales', 'number'],
  ['profit / sales', 'number'],
  ['sales * (1 + raise / 100)', 'money'],
  ['sales + 5', 'money'],
])('takes %s for %s', (text, kind) => {
  expect(formulaKind(treeOf(text), (name) => name !== 'raise')).toBe(kind)
})
