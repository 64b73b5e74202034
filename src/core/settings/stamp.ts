/** The images of the business's stamps and signatures, which are printed on its documents. */
import type { Rows } from '@/core/records/lists'
import type { StoredRecord } from '@/core/records/record'
import { clamp, isFiniteNumber } from '@/core/values/numbers'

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

export const STAMP_KIND_LABEL: Readonly<Record<StampKind, string>> = { stamp: 'ختم', signature: 'توقيع' }

/** As the reader sees the paper. */
export const STAMP_PLACEMENTS: readonly { readonly value: StampPlacement; readonly label: string }[] = [
  { value: 'footer-start', label: 'يمينًا' },
  { value: 'footer-center', label: 'وسطًا' },
  { value: 'footer-end', label: 'يسارًا' },
  { value: 'beside-total', label: 'عند الإجمالي' },
]

/** How much smaller or larger than usual a stamp may be printed. */
export const STAMP_SCALE_MIN = 0.3
export const STAMP_SCALE_MAX = 2.5

/** What is printed on every document: the stamp first, then the signature. */
export function defaultStamps(stamps: Rows<StampRecord>): StampRecord[] {
  return (['stamp', 'signature'] as const).flatMap(
    (kind) => stamps?.find((stamp) => stamp.kind === kind && stamp.isDefault) ?? [],
  )
}

export function stampScaleOf(scale: number | undefined): number {
  return isFiniteNumber(scale) ? clamp(scale, STAMP_SCALE_MIN, STAMP_SCALE_MAX) : 1
}
