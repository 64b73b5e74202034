/** What some writes have made of the documents that they touched: the last state at each address. */
import type { DocState, DocumentTable } from './documents'
import type { Address } from './paths'

export class Changes {
  /** By collection, then by id. */
  private readonly collections = new Map<string, Map<string, DocState>>()

  /** Nothing for an address that was not touched. */
  get({ collection, id }: Address): DocState | undefined {
    return this.collections.get(collection)?.get(id)
  }

  put(state: DocState): void {
    const states = this.collections.get(state.collection)
    if (states) states.set(state.id, state)
    else this.collections.set(state.collection, new Map([[state.id, state]]))
  }

  all(): DocState[] {
    const lists = Array.from(this.collections.values(), (states) => [...states.values()])
    return ([] as DocState[]).concat(...lists)
  }

  /** Leaves nothing here. */
  moveInto(table: DocumentTable): void {
    for (const [collection, states] of this.collections) table.takeOver(collection, states)
    this.collections.clear()
  }
}
