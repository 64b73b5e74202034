/** Reads a file of rules. Each form of the language is read and given its meaning in one place. */
import type { Run, Scope } from './run'
import {
  call,
  isTrue,
  itemAt,
  methodsOf,
  NAMESPACES,
  OPERATORS,
  Path,
  RuleError,
  rangeOf,
  TYPES,
  type Value,
} from './values'

/** An expression, ready to be worked out. */
type Code = (run: Run, scope: Scope) => Value

/** A name that an expression asks for. A function's has the count of `args`. */
export type Use = { readonly name: string; readonly args?: number; readonly line: number }

export type Declared = {
  readonly name: string
  readonly parameters: readonly string[]
  readonly bindings: readonly { readonly name: string; readonly value: Code }[]
  readonly result: Code
  readonly uses: readonly Use[]
  readonly line: number
}

export type Allow = {
  readonly methods: readonly string[]
  readonly condition: Code
  readonly uses: readonly Use[]
  readonly line: number
}

/** A plain segment is a text. A wildcard has a name, and takes one segment or, when `isDeep`, any number. */
export type PatternPart = string | { readonly name: string; readonly isDeep: boolean }

/**
 * The root has an empty pattern, and `matches` holds the blocks nested in this one. Their patterns
 * are relative to it.
 */
export type Match = {
  readonly pattern: readonly PatternPart[]
  readonly functions: ReadonlyMap<string, Declared>
  readonly allows: readonly Allow[]
  readonly matches: readonly Match[]
  readonly line: number
}

/**
 * `write` in an `allow` becomes `create`, `update` and `delete`. A method that has no entry here
 * stands for itself.
 */
const METHODS_IN: { readonly [name: string]: readonly string[] } = {
  read: ['get', 'list'],
  write: ['create', 'update', 'delete'],
}

/** From the loosest to the tightest. */
const LEVELS = [/\|\|/y, /&&/y, /[=!]=/y, /(in|is)\b/y, /[<>]=?/y, /[+-]/y, /\*/y]

/**
 * Sharing one expression between callers works because `take` sets `lastIndex` before each try.
 * The flag `y` matters in each form handed to `take`: without it the search would skip over text
 * to a later match.
 */
const NAME = /[A-Za-z_]\w*/y

/** Each node costs one expression. */
const node =
  (code: Code): Code =>
  (run, scope) => {
    // Spending comes first, so a request that passes its limit ends before this node does any
    // work.
    run.spend(1)
    return code(run, scope)
  }

export class Parser {
  private readonly source: string
  /**
   * The offset of the first character not yet read. It moves through `take`, and forwards only.
   */
  private at = 0
  /** Those of the function or condition that is being read. */
  private uses: Use[] = []

  constructor(source: string) {
    this.source = source
  }

  file(): Match {
    // `\1` asks for the same quote at the end as at the beginning.
    this.need(/rules_version\s*=\s*(['"])2\1\s*;/y, "rules_version = '2';")
    this.need(/service\s+cloud\.firestore\b/y, 'service cloud.firestore')
    const root = this.block([])
    // `take` has skipped blanks and comments by then, so one more character of any kind is text
    // that belongs to no block.
    if (this.take(/./y)) throw this.error('the end of the file')
    return root
  }

  /**
   * The caller has already read the word before the block and its pattern. This reads from `{` to
   * the `}` that closes it, and calls itself for each nested `match`.
   */
  private block(pattern: readonly PatternPart[]): Match {
    const line = this.line()
    const functions = new Map<string, Declared>()
    const allows: Allow[] = []
    const matches: Match[] = []
    this.need(/\{/y, '{')
    while (!this.take(/\}/y)) {
      if (this.take(/match\b/y)) matches.push(this.block(this.pattern()))
      else if (this.take(/allow\b/y)) allows.push(this.allow())
      else {
        this.need(/function\b/y, 'match, allow, function or }')
        const declared = this.function()
        // Without this check the map would quietly keep the later of two functions with one name.
        if (functions.has(declared.name)) throw this.error(`another name than ${declared.name}`)
        functions.set(declared.name, declared)
      }
    }
    return { pattern, functions, allows, matches, line }
  }

  private pattern(): PatternPart[] {
    // The whole path is taken first, so no blank may stand within it, and then cut into parts.
    // `/c/{id}` gives `'c'` and a wildcard `id`; `{rest=**}` gives a wildcard with `isDeep` true.
    const text = this.need(/(\/(\{\w+(=\*\*)?\}|[^\s/{}]+))+/y, 'a path')
    return [...text.matchAll(/\/(?:\{(\w+)(=\*\*)?\}|([^/]+))/g)].map(([, name, deep, plain = '']) =>
      name ? { name, isDeep: deep !== undefined } : plain,
    )
  }

  private allow(): Allow {
    const line = this.line()
    // A new array, not an emptied one: the function or condition read before this still holds the
    // old one.
    this.uses = []
    // The end is a lookahead, so the `:` or `;` stays unread for the steps that follow.
    const methods = this.listUntil(/(?=[:;])/y, () => {
      const name = this.need(/(read|write|get|list|create|update|delete)\b/y, 'a method')
      return METHODS_IN[name] ?? [name]
    })
    // An `allow` without a condition holds at no cost.
    const condition = this.take(/:\s*if\b/y) ? this.expression() : () => true
    this.need(/;/y, ';')
    return { methods: methods.flat(), condition, uses: this.uses, line }
  }

  private function(): Declared {
    const line = this.line()
    this.uses = []
    const name = this.need(NAME, 'a name')
    this.need(/\(/y, '(')
    const parameters = this.listUntil(/\)/y, () => this.need(NAME, 'a name'))
    this.need(/\{/y, '{')
    const bindings: { name: string; value: Code }[] = []
    while (this.take(/let\b/y)) {
      const bound = this.need(NAME, 'a name')
      this.need(/=/y, '=')
      // The extra node makes a binding cost one more than its expression: `let it = text;` costs
      // two.
      bindings.push({ name: bound, value: node(this.expression()) })
      this.need(/;/y, ';')
    }
    this.need(/return\b/y, 'return')
    const result = this.expression()
    this.take(/;/y)
    this.need(/\}/y, '}')
    return { name, parameters, bindings, result, uses: this.uses, line }
  }

  /**
   * Both branches are read with `expression` itself, so `a ? b : c ? d : e` takes `c ? d : e` as
   * its last branch. When it runs, one branch is worked out and the other costs nothing; choosing
   * the second costs two more.
   */
  private expression(): Code {
    const condition = this.operation(0)
    if (!this.take(/\?/y)) return condition
    const yes = this.expression()
    this.need(/:/y, ':')
    const no = this.expression()
    return (run, scope) => {
      run.spend(2)
      if (isTrue(condition(run, scope))) return yes(run, scope)
      run.spend(2)
      return no(run, scope)
    }
  }

  /**
   * Reads operators of one level, with operands from the next tighter level. In `1 + 2 * 3` the
   * right side of `+` is read one level on and comes back as `2 * 3`. The loop groups to the left,
   * so `5 - 2 - 1` is `(5 - 2) - 1`. Past the last level, `unary` takes over.
   */
  private operation(level: number): Code {
    const signs = LEVELS[level]
    if (!signs) return this.unary()
    let left = this.operation(level + 1)
    for (let sign = this.take(signs); sign; sign = this.take(signs)) {
      left = sign === 'is' ? this.typeTest(left) : operationOf(sign, left, this.operation(level + 1))
    }
    return left
  }

  /**
   * What follows `is` is the name of a type and not an expression, so it is settled while reading
   * and is not added to `uses`.
   */
  private typeTest(of: Code): Code {
    const isOfType = TYPES[this.need(/(bool|string|number|int|list|map)\b/y, 'a type')] ?? (() => false)
    return (run, scope) => {
      run.spend(2)
      return isOfType(of(run, scope))
    }
  }

  /**
   * `!` binds tighter than the operators in `LEVELS`: `!a == b` means `(!a) == b`.
   */
  private unary(): Code {
    if (!this.take(/!/y)) return this.postfix()
    const of = this.unary()
    return node((run, scope) => !isTrue(of(run, scope)))
  }

  private postfix(): Code {
    // The lookahead for a dot leaves a plain variable called `duration` to `primary`.
    const namespace = NAMESPACES[this.take(/(timestamp|duration)(?=\.)/y) ?? '']
    let of = namespace ? () => null : this.primary()
    for (;;) {
      // Each turn needs its own constant. A closure over `of` itself would see its last value and
      // end up calling itself without end.
      const holder = of
      if (this.take(/\./y)) {
        const name = this.need(NAME, 'a name')
        // Without a parenthesis `args` is undefined, and with `()` it is an empty list, which is
        // truthy. That is how a field is told from a method without arguments.
        const args = this.take(/\(/y) && this.listUntil(/\)/y, () => this.expression())
        of = node((run, scope) => {
          const value = holder(run, scope)
          if (!args) return itemAt(value, name)
          const values = args.map((arg) => arg(run, scope))
          // A null value picks the namespace for the first link. In `duration.time(1, 0, 0,
          // 0).toMillis()` the second link holds a time already and asks `methodsOf`.
          return call(namespace && value === null ? namespace : methodsOf(value), name, values)
        })
      } else if (this.take(/\[/y)) {
        const key = this.expression()
        const to = this.take(/:/y) && this.expression()
        this.need(/\]/y, ']')
        of = node((run, scope) => {
          const value = holder(run, scope)
          return to ? rangeOf(value, key(run, scope), to(run, scope)) : itemAt(value, key(run, scope))
        })
      } else return of
    }
  }

  private primary(): Code {
    if (this.take(/\(/y)) {
      const inner = this.expression()
      this.need(/\)/y, ')')
      return inner
    }
    if (this.take(/\[/y)) {
      const items = this.listUntil(/\]/y, () => this.expression())
      return node((run, scope) => items.map((item) => item(run, scope)))
    }
    if (this.take(/\{/y)) return this.map()
    // The lookahead matches without taking the slash and gives an empty text, hence the comparison
    // with `undefined`. `path` then reads the slash itself.
    if (this.take(/(?=\/)/y) !== undefined) return this.path()

    // The quotes are still part of `text`, so an empty literal passes the check below. A literal
    // with a backslash is not taken here.
    const text = this.take(/'[^'\\]*'|"[^"\\]*"/y)
    if (text) return node(() => text.slice(1, -1))
    const number = this.take(/\d+(\.\d+)?/y)
    if (number) return node(() => Number(number))
    const constant = this.take(/(null|true|false)\b/y)
    if (constant) return node(() => JSON.parse(constant))

    // Noted before the name and its arguments are read, so a call that runs over several lines is
    // reported where it begins.
    const line = this.line()
    const name = this.need(NAME, 'a value')
    const args = this.take(/\(/y) && this.listUntil(/\)/y, () => this.expression())
    this.uses.push({ name, args: args?.length, line })
    return node((run, scope) => {
      if (!args) return run.variable(name, scope)
      const values = args.map((arg) => arg(run, scope))
      return run.call(name, values, scope)
    })
  }

  private map(): Code {
    // Keys are expressions too: `{'a': 1}` has the key `a`, while `{a: 1}` asks for a variable
    // `a`. Of two equal keys the later one wins.
    const entries = this.listUntil(/\}/y, () => {
      const key = this.expression()
      this.need(/:/y, ':')
      return [key, this.expression()] as const
    })
    return node((run, scope) =>
      Object.fromEntries(entries.map(([key, value]) => [String(key(run, scope)), value(run, scope)])),
    )
  }

  private path(): Code {
    const segments: Code[] = []
    // Each segment is a node of its own, and so is the path:
    // `/databases/$(database)/documents/c/y` costs six.
    while (this.take(/\//y)) {
      if (this.take(/\$\(/y)) {
        segments.push(this.expression())
        this.need(/\)/y, ')')
      } else {
        const segment = this.need(/[\w.-]+/y, 'a segment')
        segments.push(node(() => segment))
      }
    }
    return node((run, scope) => new Path(segments.map((segment) => String(segment(run, scope)))))
  }

  /**
   * Tries `end` before each item, so an empty list is fine. After a comma an item must follow:
   * `[1, ]` is an error. An `end` that is a lookahead gives an empty text, so the result is
   * compared with `undefined`.
   */
  private listUntil<Item>(end: RegExp, item: () => Item): Item[] {
    const items: Item[] = []
    while (this.take(end) === undefined) {
      if (items.length > 0) this.need(/,/y, ',')
      items.push(item())
    }
    return items
  }

  /** What stands next, past blanks and comments, if it has this form. */
  private take(form: RegExp): string | undefined {
    // The flag `s` lets a block comment run over several lines. The form also matches nothing at
    // all, so `lastIndex` ends up where the next token begins.
    const blank = /(\s|\/\/[^\n]*|\/\*.*?\*\/)*/sy
    blank.lastIndex = this.at
    blank.exec(this.source)
    form.lastIndex = blank.lastIndex
    const found = form.exec(this.source)?.[0]
    // A failed try leaves the place as it was, so callers can try one form after another.
    if (found !== undefined) this.at = form.lastIndex
    return found
  }

  private need(form: RegExp, description: string): string {
    const found = this.take(form)
    if (found === undefined) throw this.error(description)
    return found
  }

  private line(): number {
    // Moves past blanks first, so that the line is that of the next token and not of the end of
    // the last one.
    this.take(/(?=.)/y)
    return this.source.slice(0, this.at).split('\n').length
  }

  private error(wanted: string): SyntaxError {
    return new SyntaxError(`Line ${this.line()}: here must stand ${wanted}`)
  }
}

/**
 * `either` decides for itself whether its right side runs. The other operators work out both
 * sides, the left one first.
 */
function operationOf(sign: string, left: Code, right: Code): Code {
  if (sign === '||') return either(true, left, right)
  if (sign === '&&') return either(false, left, right)
  return node((run, scope) => call(OPERATORS, sign, [left(run, scope), right(run, scope)]))
}

/** `||`, which true decides, and `&&`, which false does. */
function either(deciding: boolean, left: Code, right: Code): Code {
  return node((run, scope) => {
    let failure: unknown
    try {
      // When the left side decides, the right one neither runs nor costs anything, so documents it
      // would look up are not counted.
      if (isTrue(left(run, scope)) === deciding) return deciding
    } catch (error) {
      // Other errors, `OverLimit` among them, must end the whole request and so are not held back.
      if (!(error instanceof RuleError)) throw error
      failure = error
    }
    run.spend(1)
    const outcome = isTrue(right(run, scope))
    // After an error on the left, `|| true` still gives true, but `|| false` throws that error. An
    // error on the right leaves from the line above, whatever the left side gave.
    if (failure && outcome !== deciding) throw failure
    return outcome
  })
}
