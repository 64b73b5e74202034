import { useState } from 'react'

import type { RecordId } from '@/core/records/record'
import type { QtyByProduct } from '@/core/wholesale/vanLoads'

export type Quantities = {
  /** As typed; absent where nothing was. */
  readonly textOf: (productId: RecordId) => string
  readonly type: (productId: RecordId, text: string) => void
  readonly isTyped: boolean
}

/** The quantity of each product as it is typed, beginning with those that are stored. */
export function useQuantities(stored: QtyByProduct | undefined): Quantities {
  const [texts, setTexts] = useState<ReadonlyMap<RecordId, string>>(
    () => new Map(Object.entries(stored ?? {}).map(([id, qty]) => [id, String(qty)])),
  )
  const [isTyped, setTyped] = useState(false)
  return {
    textOf: (productId) => texts.get(productId)?.trim() ?? '',
    type(productId, text) {
      setTexts((before) => new Map(before).set(productId, text))
      setTyped(true)
    },
    isTyped,
  }
}
