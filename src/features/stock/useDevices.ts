import { useState } from 'react'

import type { Product } from '@/core/catalogue/product'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { SoldUnitRef } from '@/core/stock/serials'
import { shelfRoom, unitStatesIn, unitsInStock } from '@/core/stock/unitStates'
import { useData } from '@/store/state/snapshot'
import { useHasModule } from '@/store/views/settings'

/** The numbered devices that leave the stock with a product's goods. Nothing for a product without numbers. */
export function useDevices(product: Product) {
  const isNumbered = useHasModule('serials') && product.serialized
  const states = useData((books) =>
    isNumbered && books.serialUnits && books.invoices ? unitStatesIn(books) : undefined,
  )
  const [chosen, setChosen] = useState<readonly SoldUnitRef[]>(NO_ROWS)
  if (!states) return undefined

  const isChosen = (id: RecordId) => chosen.some((unit) => unit.id === id)
  return {
    chosen,
    onOffer: unitsInStock(product.id, states).filter(({ id }) => !isChosen(id)),
    /** Pieces that were never given a number: their count is enough. */
    withoutNumber: shelfRoom(product, states),
    add: (units: readonly SoldUnitRef[]) => setChosen([...chosen, ...units]),
    remove: (id: RecordId) => setChosen(chosen.filter((unit) => unit.id !== id)),
  }
}

export type Devices = NonNullable<ReturnType<typeof useDevices>>
