/** What the service refuses when a file of rules is published. */
import { LIMITS, LOOKUPS } from './limits'
import type { Declared, Match, Use } from './parser'
import { FUNCTIONS } from './values'

/** What can be named at one place of the file. */
type Names = {
  /**
   * `around` holds the names where a function is declared, so calls within it are looked up there
   * and not where it is called.
   */
  readonly variables: readonly string[]
  readonly functions: ReadonlyMap<string, { readonly declared: Declared; readonly around: Names }>
}

const GLOBALS: Names = { variables: ['request', 'resource'], functions: new Map() }

/**
 * Walks down the tree of matches. The defaults suit the root; each nested match receives the
 * names, depth and path length gathered above it.
 */
export function* problemsIn(match: Match, outer = GLOBALS, depth = 0, length = 0): Generator<string> {
  const wildcards = match.pattern.flatMap((part) => (typeof part === 'string' ? [] : part.name))
  const functions = new Map(outer.functions)
  const names = { variables: [...outer.variables, ...wildcards], functions }
  // `names` already holds this same map, so filling it now lets functions call each other in
  // whichever order they are declared.
  for (const declared of match.functions.values()) functions.set(declared.name, { declared, around: names })

  const pathLength = length + match.pattern.length
  const isTooDeep = depth > LIMITS.matchDepth || pathLength > LIMITS.pathSegments
  // `request` and `resource` are taken off, so that wildcards alone are counted, those of outer
  // matches included.
  const hasTooMany = names.variables.length - GLOBALS.variables.length > LIMITS.wildcards
  if (isTooDeep || hasTooMany) yield `Line ${match.line}: too long a path, or too many wildcards`
  if (hasTwins(names.variables)) yield `Line ${match.line}: a wildcard hides another`

  for (const { name, parameters, bindings, uses, line } of match.functions.values()) {
    const own = [...parameters, ...bindings.map((binding) => binding.name)]
    const isTooLarge = parameters.length > LIMITS.parameters || bindings.length > LIMITS.bindings
    if (isTooLarge) yield `Line ${line}: ${name} has too many parameters or bindings`
    if (outer.functions.has(name)) yield `Line ${line}: ${name} hides another function`
    // For `f(database)` under `{database}` the joined list has the name twice, which is one
    // problem.
    if (hasTwins([...names.variables, ...own])) yield `Line ${line}: a name in ${name} hides another`
    yield* unknownNames(uses, { ...names, variables: [...names.variables, ...own] })
  }
  for (const { uses, line } of match.allows) {
    yield* unknownNames(uses, names)
    if (callDepth(uses, names) > LIMITS.callDepth) yield `Line ${line}: calls go too deep, or in a ring`
  }
  for (const inner of match.matches) yield* problemsIn(inner, names, depth + 1, pathLength)
}

const hasTwins = (names: readonly string[]) => new Set(names).size < names.length

function* unknownNames(uses: readonly Use[], { variables, functions }: Names): Generator<string> {
  for (const { name, args, line } of uses) {
    // A function of the file comes first, then the lookups with one argument, then the built-in
    // functions, whose `length` is their count of parameters.
    const wanted =
      functions.get(name)?.declared.parameters.length ??
      (LOOKUPS.includes(name) ? 1 : FUNCTIONS[name]?.length)
    const isKnown = args === undefined ? variables.includes(name) : args === wanted
    if (!isKnown)
      yield `Line ${line}: there is no ${name}${args === undefined ? '' : ` with ${args} arguments`}`
  }
}

/** Past the limit for calls in a ring, which would never end. */
function callDepth(uses: readonly Use[], { functions }: Names, depth = 0): number {
  // If `f` calls `g` and `g` calls `f`, the depth grows by one with each call until it passes the
  // limit here.
  if (depth > LIMITS.callDepth) return depth
  // Names without a declared function add no depth; `unknownNames` deals with those that are
  // unknown.
  const called = uses.flatMap(({ name, args }) => (args === undefined ? [] : (functions.get(name) ?? [])))
  return Math.max(depth, ...called.map(({ declared, around }) => callDepth(declared.uses, around, depth + 1)))
}
