/**
 * Many documents in a fraction of the text that JSON needs for them. A start takes as long as the log is
 * large, and documents repeat their field names and most of their texts, so each of those is written once.
 *
 * What is left are steps of a few characters each, that build the documents on a stack. A step lays down
 * a whole number or a leaf, or gathers the last few values into a list, a map or a document.
 */
import type { DocState } from '@/platform/local/database/documents'
import { type Fields, isMap, type Value } from '@/platform/local/database/values/value'

/** What the steps point at. */
export type Tables = {
  /** Every value that is not a list, a map, a small whole number or its document's id. */
  readonly leaves: readonly Value[]
  /** For each sequence of field names, a map that has them all, set to null. */
  readonly blanks: readonly Fields[]
}

export type Packed = { readonly ids: readonly string[]; readonly tables: Tables; readonly steps: string }

// The three lowest bits of a step are its kind, and the others a number.
/** The number itself. */
const WHOLE_NUMBER = 0
/** The leaf at that index. */
const LEAF = 1
/** The id of the document at hand, which most documents hold as a field too. */
const OWN_ID = 2
/** Of so many values. */
const LIST = 3
/** With the names of the blank at that index. */
const MAP = 4
/** Of its data (null where deleted), in the collection whose path is the leaf at that index. */
const DOC = 5
const KIND_BITS = 3
const KIND_MASK = (1 << KIND_BITS) - 1
const NUMBER_MASK = (1 << 26) - 1

// A step is written from its low bits up, in ASCII without tab or line's end, so a character takes one byte
// wherever it is kept. Each of these two marks is also the count of the characters that it marks.
/** Five bits, and more follow. */
const EARLIER = 0x20
/** The step's last six bits. */
const LAST = 0x40
const EARLIER_BITS = 5

/** Steps become text in pieces: engines limit the arguments of one call. */
const PIECE_LENGTH = 1024

export function pack(docs: readonly DocState[]): Packed {
  const packer = new Packer()
  docs.forEach((state) => void packer.addDoc(state))
  return { ids: docs.map(({ id }) => id), tables: packer.tables(), steps: packer.steps() }
}

export function unpack(packed: Packed): DocState[] {
  const unpacker = new Unpacker(packed)
  return packed.ids.map((id) => unpacker.nextDoc(id))
}

class Packer {
  // No list starts empty: the engine would take it for one of numbers, and compile anew at the first item.
  private readonly leaves: Value[] = [null]
  private readonly leafIndexes = new Map<Value, number>([[null, 0]])
  private readonly blanks: Fields[] = [{}]
  private readonly pieces = ['']
  private readonly emptyShape = new Shape('', 0)
  /** The characters of the piece at hand, as far as `length`. */
  private readonly codes: number[] = Array(PIECE_LENGTH).fill(0)
  private length = 0

  addDoc({ collection, id, data }: DocState): void {
    this.add(this.stepFor(data ?? null, id))
    this.add(stepOf(DOC, this.indexOf(collection)))
  }

  tables(): Tables {
    return { leaves: this.leaves, blanks: this.blanks }
  }

  steps(): string {
    this.endPiece()
    return this.pieces.join('')
  }

  /**
   * Adds the steps of what a list or a map holds, and gives the one that ends the value. It calls itself
   * directly: functions that call each other in a ring keep the engine's compiler busy for most of an import.
   */
  private stepFor(value: Value, id: string): number {
    if (typeof value === 'number' && isSmallWholeNumber(value)) return stepOf(WHOLE_NUMBER, value)
    if (typeof value === 'string' && value === id) return OWN_ID
    if (Array.isArray(value)) {
      for (let index = 0; index < value.length; index++) this.add(this.stepFor(value[index], id))
      return stepOf(LIST, value.length)
    }
    if (typeof value !== 'object' || !isMap(value)) return stepOf(LEAF, this.indexOf(value))

    let shape = this.emptyShape
    for (const name in value) {
      const field = value[name]
      // As in JSON. No caller's document has such a field, but a note of the database's own may.
      if (field === undefined) continue
      this.add(this.stepFor(field, id))
      shape = shape.followedBy(name)
    }
    shape.blankIndex ??= this.blanks.push(blankOf(value)) - 1
    return stepOf(MAP, shape.blankIndex)
  }

  private indexOf(leaf: Value): number {
    let index = this.leafIndexes.get(leaf)
    if (index === undefined) {
      index = this.leaves.push(leaf) - 1
      this.leafIndexes.set(leaf, index)
    }
    return index
  }

  private add(step: number): void {
    const { codes } = this
    let rest = step
    for (; rest >= LAST; rest >>= EARLIER_BITS) codes[this.length++] = EARLIER + (rest & (EARLIER - 1))
    codes[this.length++] = LAST + rest
    // A step has six characters at most.
    if (this.length > PIECE_LENGTH - 6) this.endPiece()
  }

  private endPiece(): void {
    this.pieces.push(String.fromCharCode.apply(undefined, this.codes.slice(0, this.length)))
    this.length = 0
  }
}

function stepOf(kind: number, number: number): number {
  return (number << KIND_BITS) | kind
}

/** -0 is none. So it never meets 0 among the leaves, where a `Map` would take the one for the other. */
function isSmallWholeNumber(value: number): boolean {
  return Object.is(value & NUMBER_MASK, value)
}

/** Where a sequence of field names has led so far. */
class Shape {
  blankIndex: number | undefined
  private readonly lastName: string
  private readonly longer = new Map<string, Shape>()
  /** Tried first: a document mostly has the fields of the one before it. */
  private recent: Shape | undefined = undefined

  constructor(lastName: string, blankIndex?: number) {
    this.blankIndex = blankIndex
    this.lastName = lastName
  }

  followedBy(name: string): Shape {
    if (this.recent?.lastName === name) return this.recent
    this.recent = this.longer.get(name) ?? new Shape(name)
    this.longer.set(name, this.recent)
    return this.recent
  }
}

function blankOf(fields: Fields): Fields {
  const names = Object.keys(fields).filter((name) => fields[name] !== undefined)
  return Object.fromEntries(names.map((name) => [name, null]))
}

class Unpacker {
  private readonly leaves: readonly Value[]
  private readonly blanks: readonly Fields[]
  private readonly names: readonly string[][]
  private readonly steps: string
  private readonly stack: Value[] = [null]
  private at = 0

  constructor({ tables, steps }: Packed) {
    this.leaves = tables.leaves
    this.blanks = tables.blanks
    this.names = Array.from(tables.blanks, (blank) => Object.keys(blank))
    this.steps = steps
  }

  nextDoc(id: string): DocState {
    const { leaves, stack, steps } = this
    let { at } = this
    for (let top = 0; ; top++) {
      let step = 0
      let shift = 0
      let code = steps.charCodeAt(at++)
      for (; code < LAST; shift += EARLIER_BITS) {
        step |= (code - EARLIER) << shift
        code = steps.charCodeAt(at++)
      }
      step |= (code - LAST) << shift

      const number = step >> KIND_BITS
      switch (step & KIND_MASK) {
        case WHOLE_NUMBER:
          stack[top] = number
          break
        case LEAF:
          stack[top] = leaves[number] as Value
          break
        case OWN_ID:
          stack[top] = id
          break
        case LIST:
          top -= number
          stack[top] = stack.slice(top, top + number)
          break
        case MAP: {
          const names = this.names[number] as string[]
          top -= names.length
          stack[top] = filled(this.blanks[number] as Fields, names, stack, top)
          break
        }
        default: {
          this.at = at
          const data = (stack[0] as Fields | null) ?? undefined
          return { collection: leaves[number] as string, id, data, isPending: false }
        }
      }
    }
  }
}

/** A copy of a blank is made in one piece. A map that grows field by field is slower to make and to read. */
function filled(blank: Fields, names: readonly string[], values: readonly Value[], first: number): Fields {
  const fields = { ...blank }
  for (let index = 0; index < names.length; index++)
    fields[names[index] as string] = values[first + index] as Value
  return fields
}
