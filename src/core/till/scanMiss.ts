/** What is said when a code names nothing, and where it becomes a new product. */
import { looksLikeBarcode, toLatinDigits } from '@/core/values/typedNumbers'

export type ScanMiss = {
  readonly title: string
  readonly hint: string
  /** Whether to offer a new product with this barcode. */
  readonly offerAdd: boolean
}

type MissOptions = {
  /** As he typed it. Absent for what the camera read. */
  readonly typed?: string
  /** Whether he may add to the catalogue. */
  readonly canAdd: boolean
}

export const SCAN_NOT_FOUND = 'لا يوجد صنف بهذا الباركود'
export const SCAN_ADD_PRODUCT = 'أضفه صنفًا جديدًا'

const ASK_MANAGER = 'اطلب من المدير إضافته إلى الأصناف.'
const ADD_BARCODE = 'أضفه إلى الأصناف بهذا الباركود.'
const ADD_BY_NAME = 'أضفه من «الأصناف والمخزون».'

const cleaned = (text: string) => toLatinDigits(text).trim()

export function scanMiss(code: string, { typed, canAdd }: MissOptions): ScanMiss {
  const isBarcode = typed === undefined || looksLikeBarcode(code)
  const whatToAdd = isBarcode ? ADD_BARCODE : ADD_BY_NAME
  return {
    title: isBarcode ? `${SCAN_NOT_FOUND}: ${cleaned(code)}` : `لا يوجد صنف باسم «${typed}»`,
    hint: canAdd ? whatToAdd : ASK_MANAGER,
    offerAdd: canAdd && isBarcode,
  }
}

export function newProductHref(code: string): `/product?barcode=${string}` {
  return `/product?barcode=${encodeURIComponent(cleaned(code))}`
}
