/** Everything that changes the lines of the return, and the sheet that is open for one of them. */
import { useEffect, useMemo, useState } from 'react'

import type { Product } from '@/core/catalogue/product'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { SoldUnitRef } from '@/core/stock/serials'
import { unitStatesIn, unitsInStock } from '@/core/stock/unitStates'
import { dropWalkedBlank, focusOn, landPicks, type ProductPick } from '@/features/catalogue/picker/picks'
import { usePickFocus } from '@/features/catalogue/picker/usePickFocus'
import { isUnpriced } from '@/features/purchases/editor/addingLines'
import { lineChanges, recounted } from '@/features/sales/editor/formLines'
import type { Cell } from '@/store/base/cell'
import { getData, storedRow, useData } from '@/store/state/snapshot'
import { useLiveBatches } from '@/store/views/batches'
import { useHasModule } from '@/store/views/settings'
import { useHeldForm } from './heldForm'
import { itemsOf, type ReturnForm, refilled } from './returnForm'
import { asBought, blankLine, pickedLine, type ReturnFormLine, type Shelf, withDevices } from './returnLine'

type OpenSheet =
  /** `reached`: the walk of the "next" key opened it. */
  | { readonly kind: 'products'; readonly key: string; readonly reached: boolean }
  | { readonly kind: 'devices'; readonly key: string }

/** What a line's card may do. They keep their identity, so that a card is drawn only when its own line changes. */
export type LineActions = ReturnType<typeof lineActions>

/** To whom the goods go back, and when: these decide which bills tell the prices. */
type GoingBack = Pick<ReturnForm, 'supplier' | 'date'>

export const shelfNow = (product: Product, { supplier, date }: GoingBack): Shelf => ({
  product,
  supplierId: supplier?.id,
  date,
  live: useLiveBatches.read(product.id),
  purchases: getData().purchases,
  purchaseReturns: getData().purchaseReturns,
  stockMoves: getData().stockMoves,
  serialUnits: getData().serialUnits,
})

/** None once the product is gone. */
export const storedShelves =
  (goingBack: GoingBack) =>
  (productId: RecordId): Shelf | undefined => {
    const product = storedRow('catalog', productId)
    return product && shelfNow(product, goingBack)
  }

/** What the lines would be saved as. */
export const itemsNow = (form: ReturnForm) => itemsOf(form, storedShelves(form))

/** Prices that were filled in follow whatever changes, on the form or in the books. */
export function changeReturn(held: Cell<ReturnForm>, fields: Partial<ReturnForm> = {}): void {
  const form = recounted({ ...held.get(), ...fields })
  held.set({ ...form, lines: refilled(form, storedShelves(form)) })
}

/** While it is open, another phone or tab may put a bill right, or begin to count its goods in another unit. */
function useBooksNow(held: Cell<ReturnForm>): void {
  const purchases = useData((books) => books.purchases)
  const purchaseReturns = useData((books) => books.purchaseReturns)
  const stockMoves = useData((books) => books.stockMoves)
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is the change that counts
  useEffect(() => {
    // Once it is saved, the return is among them itself.
    if (!storedRow('purchaseReturns', held.get().id)) changeReturn(held)
  }, [held, purchases, purchaseReturns, stockMoves])
}

/** Pieces that came without numbers go back without them. */
export function hasNumberedStock({ id, serialized }: Product): boolean {
  return Boolean(serialized) && unitsInStock(id, unitStatesIn(getData())).length > 0
}

function lineActions(held: Cell<ReturnForm>, openSheet: (sheet: OpenSheet) => void) {
  const changes = lineChanges<ReturnFormLine>(
    () => held.get().lines,
    (lines) => changeReturn(held, { lines }),
    blankLine,
  )
  const pickProduct = (key: string, reached: boolean) => openSheet({ kind: 'products', key, reached })
  return {
    ...changes,
    pickProduct,
    add: (reached: boolean) => pickProduct(changes.blankAtEnd().key, reached),
    pickDevices: (key: string) => openSheet({ kind: 'devices', key }),
    changeDevices: (key: string, changed: (units: readonly SoldUnitRef[]) => readonly SoldUnitRef[]) =>
      changes.change(key, (line) => withDevices(line, changed(line.units ?? NO_ROWS))),
  }
}

export function useReturnLines() {
  const held = useHeldForm()
  useBooksNow(held)
  const [sheet, setSheet] = useState<OpenSheet>()
  const actions = useMemo(() => lineActions(held, setSheet), [held])
  const focus = usePickFocus(sheet?.key)
  const hasSerials = useHasModule('serials')
  const closeSheet = () => setSheet(undefined)

  /** Only goods of the catalogue can have come from a supplier. */
  function land(key: string, picks: readonly ProductPick[]) {
    const form = held.get()
    const picked = picks
      .flatMap(({ product, qty }) => (product ? { product, qty } : []))
      .map(({ product, qty }, index) => {
        const hasDevices = hasSerials && hasNumberedStock(product)
        const shelf = shelfNow(product, form)
        const line = asBought(pickedLine({ shelf, qty, hasDevices }, form.decimals), shelf, form.decimals)
        return index === 0 ? { ...line, key } : line
      })
    actions.setLines(landPicks(form.lines, key, picked, { append: true, price: 'cost' }))
    const forDevices = picked.find(({ units }) => units)
    if (!forDevices) focus.after(focusOn(picked, isUnpriced))
    setSheet(forDevices && { kind: 'devices', key: forDevices.key })
  }

  function leavePicker(key: string) {
    actions.setLines(dropWalkedBlank(held.get().lines, key, blankLine()))
    closeSheet()
  }

  function addDevices(key: string, devices: readonly SoldUnitRef[]) {
    actions.changeDevices(key, (units) => [...units, ...devices])
    closeSheet()
  }

  return { sheet, actions, focus, land, leavePicker, addDevices, closeSheet }
}
