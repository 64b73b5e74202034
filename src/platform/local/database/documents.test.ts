import { Changes } from './changes'
import { type DocState, DocumentTable, stateAt } from './documents'
import { addressOf, pathOf } from './paths'

const written = (path: string) => stateAt(addressOf(path), {})
const deleted = (path: string) => stateAt(addressOf(path), undefined)

const WAYS_IN = {
  'as a list': (table: DocumentTable, states: DocState[]) => table.putAll(states),
  'as changes': (table: DocumentTable, states: DocState[]) => {
    const changes = new Changes()
    for (const state of states) changes.put(state)
    changes.moveInto(table)
  },
}

it.each(Object.entries(WAYS_IN))(
  'takes documents %s, keeps its order, and leaves a copy alone',
  (_, putInto) => {
    const table = new DocumentTable()
    const inOrder = (path: string) => table.sortedById(path).toArray().map(pathOf)
    table.put(written('sales/b'))
    expect(['sales', 'stock', 'notes'].flatMap(inOrder)).toEqual(['sales/b'])
    const copy = table.copy()

    putInto(table, [
      written('sales/c'),
      written('stock/oil'),
      written('sales/a'),
      deleted('sales/b'),
      written('notes/a'),
      deleted('notes/never-there'),
    ])

    expect(['sales', 'stock', 'notes'].flatMap(inOrder)).toEqual([
      'sales/a',
      'sales/c',
      'stock/oil',
      'notes/a',
    ])
    expect(table.size).toBe(4)
    expect(copy.all().map(pathOf)).toEqual(['sales/b'])
  },
)
