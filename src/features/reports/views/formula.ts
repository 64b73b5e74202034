/** The arithmetic of a measure: names of other measures and inputs, numbers, signs and brackets. */
import { isFiniteNumber } from '@/core/values/numbers'
import { toLatinDigits } from '@/core/values/typedNumbers'

type Operator = '+' | '-' | '*' | '/'

/**
 * Brackets are 'op' tokens too, which is why `v` is any string there and not an Operator.
 */
type Token =
  | { readonly k: 'num'; readonly v: number }
  | { readonly k: 'op'; readonly v: string }
  | { readonly k: 'id'; readonly v: string }

/**
 * Brackets leave no node, as the shape of the tree already holds them, and a leading plus leaves
 * none either.
 */
export type FormulaNode =
  | { readonly t: 'num'; readonly v: number }
  | { readonly t: 'ref'; readonly name: string }
  | { readonly t: 'neg'; readonly a: FormulaNode }
  | { readonly t: 'bin'; readonly op: Operator; readonly a: FormulaNode; readonly b: FormulaNode }

/** What is wrong, as the assistant's model reads it. */
export type FormulaError = { readonly error: string }

/**
 * The highest depth at which an expression may start. Each bracket or leading sign adds one, so 24
 * nested brackets pass and the 25th is refused.
 */
const DEEPEST = 24

/**
 * Sets errors in the formula's wording apart from faults in the program: `parseFormula` turns only
 * these into a result and throws the rest on.
 */
class Mistake extends Error {}

function tokensOf(text: string): Token[] {
  const written = toLatinDigits(text).replaceAll('×', '*').replaceAll('÷', '/')
  const tokens: Token[] = []
  for (let at = 0; at < written.length; ) {
    const rest = written.slice(at)
    // Anchored at the start, so the piece is what stands right here, or empty when nothing fits.
    // '2x' gives '2' and then 'x', and it is the parser that objects to the pair.
    const [piece = ''] = /^(\s+|\d+(\.\d+)?|\.\d+|[a-z_][a-z0-9_]*|[+\-*/()])/i.exec(rest) ?? []
    // A point counts only with a digit after it, so '. 5' ends here, and so does the point of
    // '5.'.
    if (!piece && rest.startsWith('.')) {
      throw new Mistake(`a number at «${rest.slice(0, 8)}» cannot be read`)
    }
    if (!piece) {
      // Destructuring a string takes a whole character, where an index could cut one outside the
      // basic range in half.
      const [character = ''] = rest
      throw new Mistake(`«${character}» is not allowed: use + - * / ( ), numbers, measure ids and input ids`)
    }
    // Names are put in lower case, so 'Sales' is looked up as 'sales'. Blanks match none of the
    // three branches and are dropped.
    if (/^[\d.]/.test(piece)) tokens.push({ k: 'num', v: Number(piece) })
    else if (/^[a-z_]/i.test(piece)) tokens.push({ k: 'id', v: piece.toLowerCase() })
    else if (piece.trim()) tokens.push({ k: 'op', v: piece })
    // An empty piece has thrown by now, so each round moves forward and the loop ends.
    at += piece.length
  }
  return tokens
}

export function parseFormula(text = ''): FormulaNode | FormulaError {
  try {
    return parsed(tokensOf(text))
  } catch (mistake) {
    if (mistake instanceof Mistake) return { error: mistake.message }
    throw mistake
  }
}

/**
 * Recursive descent over one shared position, `at`. `expression` reads sums of terms, `term`
 * products of factors, and `factor` a single operand or a bracket that holds another expression;
 * this nesting is what makes * and / bind tighter than + and -.
 */
function parsed(tokens: readonly Token[]): FormulaNode {
  let at = 0
  /** The operator that comes next, when it is one of these. */
  const taken = <Sign extends string>(...signs: Sign[]): Sign | undefined => {
    const next = tokens[at]
    const sign = next?.k === 'op' ? signs.find((each) => each === next.v) : undefined
    // Moves on only when a sign matched, so a failed try costs nothing and another can follow.
    if (sign) at += 1
    return sign
  }

  function expression(depth: number): FormulaNode {
    if (depth > DEEPEST) throw new Mistake('the formula is nested too deeply')
    let node = term(depth)
    // The loop groups from the left: 12 - 5 - 2 becomes (12 - 5) - 2 = 5. Recursion on the right
    // side would give 12 - (5 - 2) = 9.
    for (let op = taken('+', '-'); op; op = taken('+', '-')) node = { t: 'bin', op, a: node, b: term(depth) }
    return node
  }

  // In 2 + 3 * 4 / 2 this reads (3 * 4) / 2 = 6 as one operand, and the sum comes to 8.
  function term(depth: number): FormulaNode {
    let node = factor(depth)
    for (let op = taken('*', '/'); op; op = taken('*', '/')) {
      node = { t: 'bin', op, a: node, b: factor(depth) }
    }
    return node
  }

  function factor(depth: number): FormulaNode {
    // A sign belongs to the factor after it, so 'a * -b' can be read, and '-a * b' is (-a) * b.
    const sign = taken('+', '-')
    if (sign) {
      const operand = factor(depth + 1)
      return sign === '-' ? { t: 'neg', a: operand } : operand
    }
    if (taken('(')) {
      const inside = expression(depth + 1)
      if (!taken(')')) throw new Mistake('a bracket is never closed')
      return inside
    }
    const token = tokens[at]
    if (!token) throw new Mistake('the formula ends too early')
    if (token.k === 'op') throw outOfPlace(token)
    at += 1
    return token.k === 'num' ? { t: 'num', v: token.v } : { t: 'ref', name: token.v }
  }

  // Checked first, as `factor` would otherwise report that the formula ends too early.
  if (tokens.length === 0) throw new Mistake('the formula is empty')
  const tree = expression(0)
  // A tree may be complete before the tokens are: 'sales cost' gives the tree for sales, and cost
  // is left over.
  const left = tokens[at]
  if (left) throw outOfPlace(left)
  return tree
}

const outOfPlace = ({ v }: Token) => new Mistake(`«${v}» is out of place`)

/**
 * In the order of first appearance, in lower case as the tokens have them.
 */
export function formulaNames(tree: FormulaNode): string[] {
  switch (tree.t) {
    case 'num':
      return []
    case 'ref':
      return [tree.name]
    case 'neg':
      return formulaNames(tree.a)
    case 'bin':
      return [...new Set([...formulaNames(tree.a), ...formulaNames(tree.b)])]
  }
}

/** Null when something that it needs is missing, or when it divides by nothing. */
export function evalFormula(
  tree: FormulaNode,
  look: (name: string) => number | null | undefined,
): number | null {
  // A missing name and a division by zero both become NaN, which carries through all the
  // arithmetic above them, so this one check at the root is enough.
  const value = evaluated(tree, look)
  return isFiniteNumber(value) ? value : null
}

function evaluated(tree: FormulaNode, look: (name: string) => number | null | undefined): number {
  switch (tree.t) {
    case 'num':
      return tree.v
    case 'ref':
      // Only null and undefined count as missing; a measure that is 0 is used as 0.
      return look(tree.name) ?? Number.NaN
    case 'neg':
      return -evaluated(tree.a, look)
    case 'bin': {
      const [a, b] = [evaluated(tree.a, look), evaluated(tree.b, look)]
      switch (tree.op) {
        case '+':
          return a + b
        case '-':
          return a - b
        case '*':
          return a * b
        case '/':
          return b === 0 ? Number.NaN : a / b
      }
    }
  }
}

/** The power of money in a formula. A plain number takes on whatever it is added to. */
type Dimension = { readonly power: number; readonly isConstant: boolean }

/**
 * Judges by the shape of the formula and not by its values. 'profit / sales * 100' has power 1 - 1
 * = 0 and a multiplication by 100 at its root, so it is a percent; '100 * profit / sales' has the
 * division at its root and stays a number.
 */
export function formulaKind(
  tree: FormulaNode,
  isMoney: (name: string) => boolean,
): 'money' | 'percent' | 'number' {
  // Comes before the test for a hundred, so that 'sales * 100' is still money.
  if (dimensionOf(tree, isMoney).power >= 1) return 'money'
  const isHundred = (node: FormulaNode) => node.t === 'num' && node.v === 100
  return tree.t === 'bin' && tree.op === '*' && (isHundred(tree.a) || isHundred(tree.b))
    ? 'percent'
    : 'number'
}

function dimensionOf(tree: FormulaNode, isMoney: (name: string) => boolean): Dimension {
  switch (tree.t) {
    case 'num':
      return { power: 0, isConstant: true }
    case 'ref':
      return { power: Number(isMoney(tree.name)), isConstant: false }
    case 'neg':
      return dimensionOf(tree.a, isMoney)
    case 'bin': {
      const [a, b] = [dimensionOf(tree.a, isMoney), dimensionOf(tree.b, isMoney)]
      const isConstant = a.isConstant && b.isConstant
      if (tree.op === '*') return { power: a.power + b.power, isConstant }
      if (tree.op === '/') return { power: a.power - b.power, isConstant }
      // A constant takes the power of the other side: 'sales + 5' keeps the 1 of sales. When
      // neither side is constant the higher power wins, so money plus a count is money.
      if (a.isConstant) return b
      return b.isConstant ? a : { power: Math.max(a.power, b.power), isConstant: false }
    }
  }
}
