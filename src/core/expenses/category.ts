/** Categories of products and of expenses. Each expense category is also an account of the books. */
import type { CostKind } from '@/core/projects/costKinds'
import type { StoredRecord } from '@/core/records/record'

export type CategoryKind = 'expense' | 'product'

export type Category = StoredRecord & {
  readonly name: string
  readonly kind: CategoryKind
  /** No longer offered in pickers; the records that name it keep it. */
  readonly archived?: boolean
  /** The line of a project's budget that its expenses count under, where the user chose one. */
  readonly costKind?: CostKind
}
