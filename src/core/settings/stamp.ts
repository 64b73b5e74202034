/** The images of the business's stamps and signatures, which are printed on its documents. */
import type { StoredRecord } from '@/core/records/record'

export type StampKind = 'stamp' | 'signature'

export type StampPlacement = 'footer-start' | 'footer-center' | 'footer-end' | 'beside-total'

export type StampRecord = StoredRecord & {
  /** The image in the asset store. */
  readonly assetId: string
  /** Tells the images apart in a list; never printed. */
  readonly name: string
  readonly kind: StampKind
  readonly placement: StampPlacement
  readonly scale: number
  /** True on the one image of each kind that is printed on every document. */
  readonly isDefault?: boolean
}
