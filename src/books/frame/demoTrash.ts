/** The trash of a demo, kept in memory. Importing this file makes it the keeper of the demo's trash paths. */
import type { Books } from '@/core/books'
import { byId } from '@/core/records/lists'
import type { TrashItem } from '@/core/trash/trashItem'
import { now } from '@/platform/device/clock'
import { createCell } from '@/store/base/cell'
import { type DemoChange, onDemoReseed, registerDemoSink } from '@/store/demo/demoBooks'
import { sampleTrash } from './sampleTrash'

/** What the user has done to the bin since the demo was seeded. */
export type DemoTrashEdits = {
  /** The newest first. */
  readonly added: readonly TrashItem[]
  /** The ids of restored and purged items, which may be those of the sample. */
  readonly removed: ReadonlySet<string>
}

const NO_EDITS: DemoTrashEdits = { added: [], removed: new Set() }

const edits = createCell(NO_EDITS)

export const demoTrashEdits = edits.get

export const subscribeDemoTrash = edits.subscribe

let sample: readonly TrashItem[] | undefined

/** What the user deleted, and below it what is left of the sample. */
export function demoTrashItems({ added, removed }: DemoTrashEdits, books: Books): TrashItem[] {
  // A reseeding empties the books for a moment, and a sample of those would stay empty.
  if (!sample?.length) sample = sampleTrash(books, now())
  return [...added, ...sample.filter(({ id }) => !removed.has(id) && !byId(added).has(id))]
}

function withChange(before: DemoTrashEdits, { parts, row }: DemoChange): DemoTrashEdits {
  const [, , , id = ''] = parts
  const others = before.added.filter((item) => item.id !== id)
  const removed = new Set(before.removed)
  if (!row) return { added: others, removed: removed.add(id) }
  removed.delete(id)
  return { added: [{ ...row, id } as TrashItem, ...others], removed }
}

registerDemoSink({
  owns: (parts) => parts.length === 4 && parts[0] === 'users' && parts[2] === 'trash',
  read: (parts) => demoTrashEdits().added.find(({ id }) => id === parts[3]),
  commit: (changes) => edits.set(changes.reduce(withChange, demoTrashEdits())),
})

onDemoReseed(() => {
  sample = undefined
  edits.set(NO_EDITS)
})
