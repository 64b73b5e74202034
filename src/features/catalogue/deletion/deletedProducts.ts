/** The last products that were deleted, wherever that was. The list of products offers to take it back. */
import type { DeletedProducts } from '@/books/catalogue/deleteProducts'
import { createCell } from '@/store/base/cell'
import { whenBooksClose } from '@/store/views/forgetting'

export const deletedProducts = createCell<DeletedProducts | undefined>(undefined)

// Undone in another business, it would be written into the wrong books.
whenBooksClose(() => deletedProducts.get() && deletedProducts.set(undefined))
