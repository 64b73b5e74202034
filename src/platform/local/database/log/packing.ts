/**
 * Many documents in a fraction of the text that JSON needs for them. A start takes as long as the log is
 * large, and documents repeat their field names and most of their texts, so each of those is written once.
 *
 * What is left are steps, as a rule of one character each, that build the documents on a stack. A step lays
 * down a whole number or a leaf, or gathers the last few values into a list, a map or a document.
 */
import type { DocState } from '@/platform/local/database/documents'
import { type Fields, isMap, type Value } from '@/platform/local/database/values/value'

/** What the steps point at. */
export type Tables = {
  /** Every value that is not a list, a map or a small whole number. */
  readonly leaves: readonly Value[]
  /** For each sequence of field names, a map that has them all, set to null. */
  readonly blanks: readonly Fields[]
}

export type Packed = { readonly tables: Tables; readonly steps: string }

// The three lowest bits of a step are its kind, and the others a number.
/** The number itself. */
const WHOLE_NUMBER = 0
/** The leaf at that index. */
const LEAF = 1
/** Of so many values. */
const LIST = 2
/** With the names of the blank at that index. */
const MAP = 3
/** Of an id and its data (null where deleted), in the collection whose path is the leaf at that index. */
const DOC = 4
const KIND_BITS = 3
const KIND_MASK = (1 << KIND_BITS) - 1
const NUMBER_MASK = (1 << 26) - 1

/**
 * A large step takes two characters: its high bits, marked by `HIGH_BITS`, and then its low ones.
 * No character is a tab, a line's end or half a surrogate pair.
 */
const LOW_BITS = 15
const HIGH_BITS = 1 << LOW_BITS
const FIRST_CHARACTER = 0x20

/** Steps become text in pieces: engines limit the arguments of one call. */
const PIECE_LENGTH = 1024

export function pack(docs: readonly DocState[]): Packed {
  const packer = new Packer()
  docs.forEach((state) => void packer.addDoc(state))
  return packer.packed()
}

export function unpack(packed: Packed): DocState[] {
  const unpacker = new Unpacker(packed)
  const docs: DocState[] = []
  while (unpacker.hasMore()) docs.push(unpacker.nextDoc())
  return docs
}

/** Where a sequence of field names has led so far. */
type Shape = { readonly longer: Map<string, Shape>; blankIndex: number | undefined }

class Packer {
  private readonly leaves: Value[] = []
  private readonly leafIndexes = new Map<Value, number>()
  private readonly blanks: Fields[] = []
  private readonly emptyShape = newShape()
  private readonly piece: number[] = Array(PIECE_LENGTH).fill(0)
  private pieceLength = 0
  private fullPieces = ''

  addDoc({ collection, id, data }: DocState): void {
    this.add(id)
    this.add(data ?? null)
    this.addStep(DOC, this.indexOf(collection))
  }

  packed(): Packed {
    const steps = this.fullPieces + String.fromCharCode(...this.piece.slice(0, this.pieceLength))
    return { tables: { leaves: this.leaves, blanks: this.blanks }, steps }
  }

  private add(value: Value): void {
    if (typeof value === 'number' && isSmallWholeNumber(value)) this.addStep(WHOLE_NUMBER, value)
    else if (Array.isArray(value)) this.addList(value)
    else if (typeof value === 'object' && isMap(value)) this.addMap(value)
    else this.addStep(LEAF, this.indexOf(value))
  }

  private addList(items: readonly Value[]): void {
    for (let index = 0; index < items.length; index++) this.add(items[index] as Value)
    this.addStep(LIST, items.length)
  }

  private addMap(fields: Fields): void {
    let shape = this.emptyShape
    for (const name in fields) {
      const value = fields[name]
      // As in JSON. No caller's document has such a field, but a note of the database's own may.
      if (value === undefined) continue
      this.add(value)
      shape = extended(shape, name)
    }
    shape.blankIndex ??= this.blanks.push(blankOf(fields)) - 1
    this.addStep(MAP, shape.blankIndex)
  }

  private indexOf(leaf: Value): number {
    let index = this.leafIndexes.get(leaf)
    if (index === undefined) {
      index = this.leaves.push(leaf) - 1
      this.leafIndexes.set(leaf, index)
    }
    return index
  }

  private addStep(kind: number, number: number): void {
    const step = (number << KIND_BITS) | kind
    if (step >= HIGH_BITS) this.addCharacter(HIGH_BITS + (step >> LOW_BITS))
    this.addCharacter(step & (HIGH_BITS - 1))
  }

  private addCharacter(bits: number): void {
    this.piece[this.pieceLength++] = FIRST_CHARACTER + bits
    if (this.pieceLength < PIECE_LENGTH) return
    this.fullPieces += String.fromCharCode(...this.piece)
    this.pieceLength = 0
  }
}

/** -0 is none. So it never meets 0 among the leaves, where a `Map` would take the one for the other. */
function isSmallWholeNumber(value: number): boolean {
  return Object.is(value & NUMBER_MASK, value)
}

function newShape(): Shape {
  return { longer: new Map(), blankIndex: undefined }
}

function extended({ longer }: Shape, name: string): Shape {
  let shape = longer.get(name)
  if (!shape) {
    shape = newShape()
    longer.set(name, shape)
  }
  return shape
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

  hasMore(): boolean {
    return this.at < this.steps.length
  }

  nextDoc(): DocState {
    const { leaves, stack, steps } = this
    for (let top = 0; ; top++) {
      let step = steps.charCodeAt(this.at++) - FIRST_CHARACTER
      if (step >= HIGH_BITS)
        step = ((step - HIGH_BITS) << LOW_BITS) + steps.charCodeAt(this.at++) - FIRST_CHARACTER
      const number = step >> KIND_BITS
      switch (step & KIND_MASK) {
        case WHOLE_NUMBER:
          stack[top] = number
          break
        case LEAF:
          stack[top] = leaves[number] as Value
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
          const data = (stack[1] as Fields | null) ?? undefined
          return { collection: leaves[number] as string, id: stack[0] as string, data, isPending: false }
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
