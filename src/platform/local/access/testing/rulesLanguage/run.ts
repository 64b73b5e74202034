/** One request while the rules judge it: what their names stand for, and what it has cost so far. */
import type { AccessRequest, ReadDocument } from '@/platform/local/database/accessRules'
import { LIMITS, LOOKUPS } from './limits'
import type { Declared } from './parser'
import { call, type Fields, FUNCTIONS, itemAt, Path, QueriedFields, RuleError, type Value } from './values'

/** In the path of a query, the id that it does not tell; in that of a group, also the place. */
export const ANY_ID = Symbol('any id')
/**
 * A symbol equals no text, so a plain segment of a pattern cannot match it.
 */
export const ANY_PLACE = Symbol('any place')

export type Segment = string | typeof ANY_ID | typeof ANY_PLACE

/**
 * `ANY_ID` is no `Value`, so it has to be sorted out before an expression can use it.
 */
export type Variables = Map<string, Value | typeof ANY_ID>

/** What a `match` or a function adds to the names around it. */
export type Scope = {
  readonly outer?: Scope
  readonly functions?: ReadonlyMap<string, Declared>
  readonly variables: Variables
}

/** Ends the whole request. */
export class OverLimit extends Error {}

/**
 * Holds the state of one request: its cost and the documents it has looked up. `batch` comes from
 * the caller and grows with each lookup, so that requests which share it count together.
 */
export class Run {
  expressions = 0
  private readonly globals: Fields
  private readonly read: ReadDocument
  private readonly batch: Set<string>
  private readonly lookedUp = new Set<string>()

  constructor(request: AccessRequest, read: ReadDocument, batch: Set<string>) {
    this.globals = globalsOf(request)
    this.read = read
    this.batch = batch
  }

  spend(expressions: number): void {
    // Added before the check, so the total reported after an `OverLimit` includes the step that
    // went too far. A total equal to the limit still passes.
    this.expressions += expressions
    if (this.expressions > LIMITS.expressions) throw new OverLimit('expressions')
  }

  /**
   * Searches from the innermost scope outwards and ends at the globals.
   */
  variable(name: string, scope: Scope | undefined): Value {
    if (!scope) return itemAt(this.globals, name)
    const found = scope.variables.get(name)
    if (found === ANY_ID) throw new RuleError(`a query does not tell ${name}`)
    // Null is a value that was found; `undefined` alone leads on to the outer scope.
    return found === undefined ? this.variable(name, scope.outer) : found
  }

  call(name: string, args: readonly Value[], scope: Scope | undefined): Value {
    if (!scope) return LOOKUPS.includes(name) ? this.lookUp(name, args[0]) : call(FUNCTIONS, name, args)
    const declared = scope.functions?.get(name)
    if (!declared) return this.call(name, args, scope.outer)

    const given = declared.parameters.map((parameter, index) => [parameter, args[index] ?? null] as const)
    // By now `scope` is the one that declares the function, not the caller's. The body therefore
    // sees the names around its declaration and none of the caller's own.
    const inner = { outer: scope, variables: new Map<string, Value>(given) }
    // Added one by one, so a binding can use those before it. Each is worked out once per call,
    // even if the result does not need it.
    for (const binding of declared.bindings) inner.variables.set(binding.name, binding.value(this, inner))
    return declared.result(this, inner)
  }

  private lookUp(name: string, path: Value | undefined): Value {
    if (!(path instanceof Path)) throw new RuleError(`${name}() needs a path`)
    // The path begins with "databases", the database and "documents".
    const document = path.segments.slice(3).join('/')
    // Both are sets, so looking up a document again uses up nothing. Counting comes before
    // reading: the document that passes a limit is not read.
    this.lookedUp.add(document)
    this.batch.add(document)
    const isOverLimit = this.lookedUp.size > LIMITS.lookups || this.batch.size > LIMITS.lookupsOfBatch
    if (isOverLimit) throw new OverLimit('documents looked up')

    const data = this.read(document)
    if (name === 'exists') return data !== undefined
    if (data) return { data: data as Fields }
    throw new RuleError(`there is no ${document}`)
  }
}

function globalsOf(request: AccessRequest): Fields {
  const { caller, operation: method } = request
  // Milliseconds become whole seconds: 1500 gives 1. Without a caller `auth` is null.
  const auth = caller && { uid: caller.uid, token: { auth_time: Math.floor((caller.authTime ?? 0) / 1000) } }
  if (request.operation === 'list') {
    // A filter with `==` fixes the value of its field for each result; other operators do not tell
    // one value.
    const known = request.filters.flatMap(({ field, operator, value }) =>
      operator === '==' ? [[field, value as Value] as const] : [],
    )
    return {
      request: { method, auth, resource: null },
      resource: { data: new QueriedFields(Object.fromEntries(known)) },
    }
  }
  const { before, after, time } = request
  // A missing document is null, so asking for its `data` is an error in the rule.
  const documentOf = (data: typeof before) => (data ? { data: data as Fields } : null)
  return {
    request: { method, auth, resource: documentOf(after), time: (time as Value | undefined) ?? null },
    resource: documentOf(before),
  }
}
