/** The last document deleted on a page that has no undo bar. It waits here until the invoices tab takes it. */
import type { DeletedInvoice } from '@/core/trash/trashItem'
import { whenBooksClose } from '@/store/views/forgetting'

let waiting: DeletedInvoice | undefined

// Undone in another business, it would be written into the wrong books.
whenBooksClose(() => {
  waiting = undefined
})

export function stashDeletedInvoice(deletion: DeletedInvoice): void {
  waiting = deletion
}

/** Gives it once. */
export function takeDeletedInvoice(): DeletedInvoice | undefined {
  const deletion = waiting
  waiting = undefined
  return deletion
}
