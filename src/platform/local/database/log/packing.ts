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

export function pack(docs: readonly DocState[]): Packed {
  const packer = new Packer()
  for (const doc of docs) packer.add(doc)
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

class Packer implements Packed {
  readonly leaves: Value[] = []
  readonly shapes: (readonly string[])[] = []
  readonly layouts: Layout[] = []
  private readonly allSteps: number[] = []
  private readonly leafSteps = new Map<Value, number>()
  /** The last that came up with each hash. */
  private readonly knownMaps = new Map<
    number,
    { readonly steps: readonly number[]; readonly index: number }
  >()
  private mapCount = 0
  private readonly mapShapes = new Path()
  /** Both by collection. */
  private readonly docShapes = new Map<string, Path>()
  private readonly deletions = new Map<string, Path>()

  add({ collection, id, data }: DocState): void {
    // Which layout it is, the fields will tell.
    const place = this.allSteps.push(0) - 1
    this.allSteps.push(this.leafStep(id))
    this.allSteps[place] = stepOf(
      LAYOUT,
      data
        ? this.addDifferences(data, id, collection)
        : this.layoutAt(pathFor(collection, this.deletions), collection, null),
    )
  }

  /** Most leaves are ids and times, which come up once. */
  get steps(): readonly number[] {
    let nextLeaf = stepOf(LEAF, 0)
    return this.allSteps.map((step) => {
      if (step !== nextLeaf) return step
      nextLeaf += 1 << KIND_BITS
      return NEXT_LEAF
    })
  }

  /** Gives the layout. */
  private addDifferences(data: Fields, id: string, collection: string): number {
    const shape = pathOf(data, pathFor(collection, this.docShapes))
    shape.differing ??= new Path()
    let { differing } = shape
    for (const name in data) {
      const value = data[name]
      if (value === undefined || Object.is(value, shape.latest[name])) continue
      differing = differing.followedBy(name)
      this.addSteps(value, id, this.allSteps)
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

  private addSteps(value: Value, id: string | undefined, steps: number[]): void {
    if (typeof value === 'string') steps.push(value === id ? OWN_ID : this.leafStep(value))
    else if (typeof value === 'number' && isSmallWholeNumber(value)) steps.push(stepOf(WHOLE_NUMBER, value))
    else if (isList(value)) {
      steps.push(stepOf(LIST, value.length))
      for (const item of value) this.addSteps(item, id, steps)
    } else if (isMap(value)) this.addMap(value, steps)
    else steps.push(this.leafStep(value))
  }

  private addMap(map: Fields, steps: number[]): void {
    const own = [MAP]
    let shape = this.mapShapes
    for (const name in map) {
      const value = map[name]
      if (value === undefined) continue
      shape = shape.followedBy(name)
      this.addSteps(value, undefined, own)
    }
    own[0] = stepOf(MAP, this.shapeAt(shape))

    let hash = 0
    for (let index = 0; index < own.length; index++)
      hash = Math.imul(hash ^ (own[index] as number), 0x9e3779b1)
    const known = this.knownMaps.get(hash)
    if (known && isSameList(known.steps, own)) {
      steps.push(stepOf(KNOWN_MAP, known.index))
      return
    }
    this.knownMaps.set(hash, { steps: own, index: this.mapCount++ })
    for (const step of own) steps.push(step)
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

function isSameList(a: readonly number[], b: readonly number[]): boolean {
  return a.length === b.length && a.every((step, index) => step === b[index])
}

function pathFor(collection: string, paths: Map<string, Path>): Path {
  const path = paths.get(collection) ?? new Path()
  paths.set(collection, path)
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

class Unpacker {
  private readonly leaves: readonly Value[]
  private readonly shapes: readonly Shape[]
  private readonly layouts: readonly Layout[]
  private readonly steps: readonly number[]
  private readonly maps: Fields[] = []
  private id = ''
  private nextLeaf = 0
  private at = 0

  constructor({ leaves, shapes, layouts, steps }: Packed) {
    this.leaves = leaves
    this.layouts = layouts
    this.steps = steps
    this.shapes = shapes.map((names) => {
      const blank = Object.fromEntries(names.map((name) => [name, null]))
      return { names, blank, latest: blank }
    })
  }

  docs(): DocState[] {
    const docs: DocState[] = []
    while (this.at < this.steps.length) {
      const [collection, shape, ...names] = this.layouts[
        (this.steps[this.at++] as number) >> KIND_BITS
      ] as Layout
      this.id = this.nextValue() as string
      const data = shape === null ? undefined : this.nextData(this.shapes[shape] as Shape, names)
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
        const items: Value[] = []
        for (let index = 0; index < number; index++) items.push(this.nextValue())
        return items
      }
    }
  }
}
