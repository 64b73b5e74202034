/**
 * Runs a file of Firestore security rules (version 2) without Google's service or its emulator:
 *
 *     const rules = new RulesFile(source)
 *     rules.problems              // what the service would refuse when the file is published
 *     rules.judge(request, read)  // whether the request passes, by which line, and what that cost
 *
 * What it does not know fails like any error in a rule. Two things are not documented, and are taken from what
 * others measured on the service: `||` and `&&` pass over an error when their other side decides, and what
 * counts as one of the 1,000 expressions that a request may cost.
 */
import type { AccessRequest, ReadDocument } from '@/platform/local/database/accessRules'
import { LIMITS } from './limits'
import { type Allow, type Match, Parser, type PatternPart } from './parser'
import { problemsIn } from './problems'
import { ANY_ID, ANY_PLACE, OverLimit, Run, type Scope, type Segment, type Variables } from './run'
import { isTrue, RuleError } from './values'

export type Verdict = {
  readonly isAllowed: boolean
  /** Of the `allow` that let the request pass. */
  readonly line?: number
  /** Those of the rules that failed by one. */
  readonly errors: readonly string[]
  /** The limit that ended the request. */
  readonly overLimit?: string
  readonly expressions: number
}

export class RulesFile {
  /** Each begins with its line. The service refuses a file that has one. */
  readonly problems: readonly string[]
  private readonly root: Match

  /** Throws a `SyntaxError` for what is none of the language. */
  constructor(source: string) {
    this.root = new Parser(source).file()
    const isTooLarge = new TextEncoder().encode(source).length > LIMITS.sourceBytes
    this.problems = [...(isTooLarge ? ['Line 1: the file is too large'] : []), ...problemsIn(this.root)]
  }

  /** The writes of one batch share `batch`: what one of them has looked up is free for the others. */
  judge(request: AccessRequest, read: ReadDocument, batch = new Set<string>()): Verdict {
    const run = new Run(request, read, batch)
    const errors: string[] = []
    try {
      for (const { allow, scope } of allowsFor(request.operation, this.root, segmentsOf(request))) {
        try {
          if (!isTrue(allow.condition(run, scope))) continue
          return { isAllowed: true, line: allow.line, errors, expressions: run.expressions }
        } catch (error) {
          if (!(error instanceof RuleError)) throw error
          errors.push(`Line ${allow.line}: ${error.message}`)
        }
      }
    } catch (error) {
      if (!(error instanceof OverLimit)) throw error
      return { isAllowed: false, errors, overLimit: error.message, expressions: run.expressions }
    }
    return { isAllowed: false, errors, expressions: run.expressions }
  }
}

function segmentsOf(request: AccessRequest): Segment[] {
  const start: Segment[] = ['databases', '(default)', 'documents']
  if (request.operation === 'list' && request.isGroup) start.push(ANY_PLACE)
  return start.concat(request.collection.split('/'), request.operation === 'list' ? ANY_ID : request.id)
}

/** Those whose path and method fit, in the order of the file. */
function* allowsFor(
  method: AccessRequest['operation'],
  match: Match,
  path: readonly Segment[],
  outer?: Scope,
): Generator<{ readonly allow: Allow; readonly scope: Scope }> {
  for (const { variables, rest } of fits(match.pattern, path)) {
    const scope = { outer, functions: match.functions, variables }
    const allows = rest.length > 0 ? [] : match.allows.filter(({ methods }) => methods.includes(method))
    for (const allow of allows) yield { allow, scope }
    for (const inner of match.matches) yield* allowsFor(method, inner, rest, scope)
  }
}

/** Every way in which the pattern takes the beginning of the path. */
function* fits(
  [part, ...others]: readonly PatternPart[],
  path: readonly Segment[],
): Generator<{ readonly variables: Variables; readonly rest: readonly Segment[] }> {
  if (part === undefined) return yield { variables: new Map(), rest: path }
  const [segment] = path
  const isOne = typeof part === 'string' ? part === segment : segment !== undefined && segment !== ANY_PLACE
  const isDeep = typeof part !== 'string' && part.isDeep
  const lengths = isDeep ? [0, ...path.map((_, index) => index + 1)] : isOne ? [1] : []
  for (const length of lengths) {
    for (const fit of fits(others, path.slice(length))) {
      if (typeof part !== 'string' && !isDeep) fit.variables.set(part.name, segment as string | typeof ANY_ID)
      yield fit
    }
  }
}
