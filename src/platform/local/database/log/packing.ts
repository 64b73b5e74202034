/**
 * Many documents in a fraction of the text that JSON needs for them, and in a form of which `JSON.parse` does
 * most of the reading: a phone's engine runs a loop of ours many times slower than its own code.
 *
 * Documents repeat their field names, most of their texts and many of the maps inside them, so each of those
 * is written once. A document is told as the last one of its shape, with the fields that differ.
 */
import type { DocState } from '@/platform/local/database/documents'
import { type Fields, isList, isMap, type Value } from '@/platform/local/database/values/value'

/** Plain lists, for `JSON.stringify`. */
export type Packed = {
  /** Every value that is not a list, a map, a small whole number or its document's id, as it first comes up. */
  readonly leaves: readonly Value[]
  /** Each sequence of field names, with the shapes of maps and of documents. */
  readonly shapes: readonly (readonly string[])[]
  /** What a document can differ in: the path of its collection, its shape, and the names of the fields. */
  readonly layouts: readonly Layout[]
  /** For each document those of its layout, of its id and of the fields that differ. */
  readonly steps: readonly number[]
}

/** A deleted document has no shape. */
type Layout = readonly [collection: string, shape: number | null, ...names: string[]]

/** The next leaf that has not come up yet. Any other step is a number above a kind, which has the lowest bits. */
const NEXT_LEAF = 0
/** The number itself. */
const WHOLE_NUMBER = 1
/** The leaf at that index. */
const LEAF = 2
/** The id of the document at hand, which most documents hold as a field too. Never inside a map. */
const OWN_ID = 3
/** Of so many values, whose steps follow. */
const LIST = 4
/** Of that shape. The steps of its fields follow. */
const MAP = 5
/** The map that came up as that one in their order. Documents share it. */
const KNOWN_MAP = 6
/** The layout at that index, with which a document begins. */
const LAYOUT = 7
const KIND_BITS = 3
const KIND_MASK = (1 << KIND_BITS) - 1
const NUMBER_MASK = (1 << 26) - 1

/** Its steps hold only until the next packing. */
export function pack(docs: readonly DocState[]): Packed {
  knownStarts.fill(0)
  const packer = new Packer()
  for (const doc of docs) packer.add(doc)
  packer.finish()
  return packer
}

export function unpack(packed: Packed): DocState[] {
  return new Unpacker(packed).docs()
}

/** Where a sequence of names has led so far. */
class Path {
  index: number | undefined
  /** For a shape: the last document that had it, and the root of the sequences that one can differ in. */
  latest: Fields = {}
  differing: Path | undefined
  readonly names: readonly string[]
  private readonly lastName: string
  private readonly longer = new Map<string, Path>()
  /** Tried first: a document mostly has the fields of the one before it. */
  private recent: Path | undefined

  constructor(names: readonly string[] = [], lastName = '') {
    this.names = names
    this.lastName = lastName
  }

  followedBy(name: string): Path {
    if (this.recent?.lastName === name) return this.recent
    this.recent = this.longer.get(name) ?? new Path([...this.names, name], name)
    this.longer.set(name, this.recent)
    return this.recent
  }
}

/** A power of two. More maps than these push each other out, and are written again. */
const KNOWN_MAPS = 1 << 13
/** For each hash, where the last map that had it begins, and its place in the order of maps. One packer works at a time. */
const knownStarts = new Int32Array(KNOWN_MAPS)
const knownIndexes = new Int32Array(KNOWN_MAPS)
/** Of the packer at work. A new list for each would grow through several sizes, and leave them all to be cleared away. */
const stepsAtHand: number[] = []

class Packer implements Packed {
  readonly leaves: Value[] = []
  readonly shapes: (readonly string[])[] = []
  readonly layouts: Layout[] = []
  readonly steps = stepsAtHand
  /** What lies behind it among the steps has been taken back. */
  private end = 0
  private readonly leafSteps = new Map<Value, number>()
  private mapCount = 0
  private readonly mapShapes = new Path()
  /** Both by collection. */
  private readonly docShapes = new Map<string, Path>()
  private readonly deletions = new Map<string, Path>()

  add({ collection, id, data }: DocState): void {
    // Which layout it is, the fields will tell.
    const place = this.end++
    // Few documents name others of their batch, so nobody looks for the id again.
    this.steps[place] = LAYOUT
    this.steps[this.end++] = stepOf(LEAF, this.leaves.push(id) - 1)
    this.steps[place] = stepOf(
      LAYOUT,
      data
        ? this.addDifferences(data, id, collection)
        : this.layoutAt(pathFor(collection, this.deletions), collection, null),
    )
  }

  /** Most leaves are ids and times, which come up once. */
  finish(): void {
    const { steps, leaves } = this
    steps.length = this.end
    // They first come up in their order. A loop of ours over all steps would take much longer.
    for (let leaf = 0, at = 0; leaf < leaves.length; leaf++) {
      at = steps.indexOf(stepOf(LEAF, leaf), at)
      steps[at] = NEXT_LEAF
    }
  }

  /** Gives the layout. */
  private addDifferences(data: Fields, id: string, collection: string): number {
    const shape = pathOf(data, pathFor(collection, this.docShapes))
    shape.differing ??= new Path()
    const { latest } = shape
    let { differing } = shape
    for (const name in data) {
      const value = data[name]
      if (value === undefined || Object.is(value, latest[name])) continue
      differing = differing.followedBy(name)
      this.addValue(value, id)
    }
    shape.latest = data
    return this.layoutAt(differing, collection, this.shapeAt(shape))
  }

  private layoutAt(differing: Path, collection: string, shape: number | null): number {
    differing.index ??= this.layouts.push([collection, shape, ...differing.names]) - 1
    return differing.index
  }

  private shapeAt(shape: Path): number {
    shape.index ??= this.shapes.push(shape.names) - 1
    return shape.index
  }

  /** It calls itself directly: functions that call each other in a ring keep the engine's compiler busy for long. */
  private addValue(value: Value, id: string | undefined): void {
    const { steps } = this
    if (typeof value === 'string') steps[this.end++] = value === id ? OWN_ID : this.leafStep(value)
    else if (typeof value === 'number' && isSmallWholeNumber(value))
      steps[this.end++] = stepOf(WHOLE_NUMBER, value)
    else if (isList(value)) {
      steps[this.end++] = stepOf(LIST, value.length)
      for (let index = 0; index < value.length; index++) this.addValue(value[index] as Value, id)
    } else if (isMap(value)) {
      const start = this.end++
      steps[start] = MAP
      const mapsBefore = this.mapCount
      let shape = this.mapShapes
      for (const name in value) {
        const field = value[name]
        if (field === undefined) continue
        shape = shape.followedBy(name)
        this.addValue(field, undefined)
      }
      steps[start] = stepOf(MAP, this.shapeAt(shape))
      this.shareMap(start, mapsBefore === this.mapCount)
    } else steps[this.end++] = this.leafStep(value)
  }

  /** Takes back the steps of a map that has come up before. */
  private shareMap(start: number, holdsKnownOnly: boolean): void {
    const { steps, end } = this
    let hash = 0
    for (let index = start; index < end; index++) {
      hash = Math.imul(hash ^ (steps[index] as number), 0x9e3779b1)
      hash ^= hash >>> 15
    }
    const slot = hash & (KNOWN_MAPS - 1)
    const known = knownStarts[slot] as number
    // The first step is a document's, so none begins at 0.
    let isKnown = holdsKnownOnly && known > 0
    for (let index = start; isKnown && index < end; index++)
      isKnown = steps[index] === steps[known + index - start]
    if (isKnown) {
      steps[start] = stepOf(KNOWN_MAP, knownIndexes[slot] as number)
      this.end = start + 1
      return
    }
    knownStarts[slot] = start
    knownIndexes[slot] = this.mapCount++
  }

  private leafStep(leaf: Value): number {
    let step = this.leafSteps.get(leaf)
    if (step === undefined) {
      step = stepOf(LEAF, this.leaves.push(leaf) - 1)
      this.leafSteps.set(leaf, step)
    }
    return step
  }
}

function pathFor(collection: string, paths: Map<string, Path>): Path {
  let path = paths.get(collection)
  if (!path) {
    path = new Path()
    paths.set(collection, path)
  }
  return path
}

/** As in JSON, a field without a value is left out. No caller's document has one, but the database's own may. */
function pathOf(fields: Fields, start: Path): Path {
  let path = start
  for (const name in fields) if (fields[name] !== undefined) path = path.followedBy(name)
  return path
}

function stepOf(kind: number, number: number): number {
  return (number << KIND_BITS) | kind
}

/** -0 is none. So it never meets 0 among the leaves, where a `Map` would take the one for the other. */
function isSmallWholeNumber(value: number): boolean {
  return Object.is(value & NUMBER_MASK, value)
}

/** A document is made as a copy of the last one of its shape: one that grows field by field takes much longer. */
type Shape = { readonly names: readonly string[]; readonly blank: Fields; latest: Fields }

/** Made once: to take its list apart for each document would cost as much as the rest of the document. */
type DocLayout = {
  readonly collection: string
  readonly shape: Shape | undefined
  readonly names: readonly string[]
}

class Unpacker {
  private readonly leaves: readonly Value[]
  private readonly shapes: readonly Shape[]
  private readonly layouts: readonly DocLayout[]
  private readonly steps: readonly number[]
  private readonly maps: Fields[] = []
  /** Of the lists at hand. A list that grew by itself would keep room for more. */
  private readonly items: Value[] = [null]
  private itemCount = 0
  private id = ''
  private nextLeaf = 0
  private at = 0

  constructor({ leaves, shapes, layouts, steps }: Packed) {
    this.leaves = leaves
    this.steps = steps
    this.shapes = shapes.map((names) => {
      const blank = Object.fromEntries(names.map((name) => [name, null]))
      return { names, blank, latest: blank }
    })
    this.layouts = layouts.map(([collection, shape, ...names]) => ({
      collection,
      shape: shape === null ? undefined : this.shapes[shape],
      names,
    }))
  }

  docs(): DocState[] {
    const docs: DocState[] = []
    while (this.at < this.steps.length) {
      const layout = this.layouts[(this.steps[this.at++] as number) >> KIND_BITS] as DocLayout
      const { collection, shape, names } = layout
      this.id = this.nextValue() as string
      const data = shape && this.nextData(shape, names)
      docs.push({ collection, id: this.id, data, isPending: false })
    }
    return docs
  }

  private nextData(shape: Shape, differing: readonly string[]): Fields {
    shape.latest = this.filled(shape.latest, differing)
    return shape.latest
  }

  private filled(model: Fields, names: readonly string[]): Fields {
    const fields: Record<string, Value> = { ...model }
    for (let index = 0; index < names.length; index++) fields[names[index] as string] = this.nextValue()
    return fields
  }

  private nextValue(): Value {
    const step = this.steps[this.at++] as number
    if (step === NEXT_LEAF) return this.leaves[this.nextLeaf++] as Value
    const number = step >> KIND_BITS
    switch (step & KIND_MASK) {
      case WHOLE_NUMBER:
        return number
      case LEAF:
        return this.leaves[number] as Value
      case OWN_ID:
        return this.id
      case KNOWN_MAP:
        return this.maps[number] as Fields
      case MAP: {
        const { blank, names } = this.shapes[number] as Shape
        const map = this.filled(blank, names)
        this.maps.push(map)
        return map
      }
      default: {
        const { items, itemCount: start } = this
        for (let index = 0; index < number; index++) {
          const item = this.nextValue()
          items[this.itemCount++] = item
        }
        this.itemCount = start
        return items.slice(start, start + number)
      }
    }
  }
}
