/** The recent end of the log in memory: what a tidying will take in, and whether it is time for one. */
import { mapInPieces, type Pieces } from '@/core/values/pieces'
import { type DocState, type DocumentTable, stateAt } from '@/platform/local/database/documents'
import { pathOf } from '@/platform/local/database/paths'
import type { LoggedDoc } from './loggedDoc'

/** More are slow to read: each was packed by itself, or not at all. */
const MOST_ENTRIES = 1_000
const MOST_DOCS = 10_000
const MOST_CHARACTERS = 8_000_000

export class Recent {
  /** The position of the last record before it. */
  readonly previous: number
  docs = 0
  private readonly entries: (readonly LoggedDoc[])[] = []
  /** Without what a tidying has left here, or it would be tidied again at every write. */
  private readonly untidied = { entries: 0, docs: 0, characters: 0 }

  constructor(previous: number) {
    this.previous = previous
  }

  get isLong(): boolean {
    const { entries, docs, characters } = this.untidied
    return entries > MOST_ENTRIES || docs > MOST_DOCS || characters > MOST_CHARACTERS
  }

  add(docs: readonly LoggedDoc[], characters: number, isTidied = false): void {
    this.entries.push(docs)
    this.docs += docs.length
    if (isTidied) return
    this.untidied.entries++
    this.untidied.docs += docs.length
    this.untidied.characters += characters
  }

  /** Counts all as tidied, though it was not: a full disk is not to be tried again at every write. */
  postponeTidying(): void {
    Object.assign(this.untidied, { entries: 0, docs: 0, characters: 0 })
  }

  /** The last state of each document in it, in the order in which they first came up. */
  *statesIn(documents: DocumentTable): Pieces<DocState[]> {
    const addresses = new Map<string, LoggedDoc>()
    for (const docs of this.entries) {
      for (const doc of docs) addresses.set(pathOf(doc), doc)
      yield
    }
    return yield* mapInPieces([...addresses.values()], (doc) => documents.get(doc) ?? stateAt(doc, undefined))
  }
}
