/** The last products that were deleted, wherever that was. The list of products offers to take it back. */
import type { DeletedProducts } from '@/books/catalogue/deleteProducts'
import { createCell } from '@/store/base/cell'
import { whenBooksClose } from '@/store/views/forgetting'

const OFFERED_MS = 10_000

export const deletedProducts = createCell<DeletedProducts | undefined>(undefined)

/** The time runs on while the list is not on screen: by then others may be working with what the deletion left. */
export function offerProductsBack(deletion: DeletedProducts): void {
  deletedProducts.set(deletion)
  setTimeout(() => deletedProducts.get() === deletion && deletedProducts.set(undefined), OFFERED_MS)
}

// Undone in another business, it would be written into the wrong books.
whenBooksClose(() => deletedProducts.get() && deletedProducts.set(undefined))
