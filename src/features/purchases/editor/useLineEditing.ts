/** Everything that changes the lines of the bill, and the product picker that is open for one of them. */
import { useMemo, useState } from 'react'

import { billingCurrency } from '@/core/parties/supplierLedger'
import type { RecordId } from '@/core/records/record'
import { isInOlderUnit } from '@/core/stock/unsavedLines'
import { resolveScan } from '@/core/till/resolveScan'
import { dropWalkedBlank, type ProductPick } from '@/features/catalogue/picker/picks'
import type { TakenCode } from '@/features/catalogue/picker/ScanItems'
import { usePickFocus } from '@/features/catalogue/picker/usePickFocus'
import { lineChanges } from '@/features/sales/editor/formLines'
import type { Cell } from '@/store/base/cell'
import { getData, storedRow } from '@/store/state/snapshot'
import { useScanContext } from '@/store/views/scanContext'
import { changeForm } from '@/ui/forms/heldForm'
import { focusAfterPick, withPicks, withScanned, withSupplier } from './addingLines'
import { useHeldForm } from './heldForm'
import { countedByNumbers } from './numberedLines'
import type { PurchaseForm } from './purchaseForm'
import { blankLine, type PurchaseFormLine } from './purchaseLine'
import { isComplete } from './saveForm'

export const productStored = (id: RecordId) => storedRow('catalog', id)

/** Of a supplier without an account yet, nothing is known. */
export const currencyStored = (supplierId: RecordId) =>
  billingCurrency(storedRow('suppliers', supplierId) ?? { id: supplierId }, getData())

/** `reached`: the walk of the "next" key opened it. */
type OpenPicker = { readonly key: string; readonly reached: boolean }

/** What a line's card may do. They keep their identity, so that a card is drawn only when its own line changes. */
export type LineActions = ReturnType<typeof lineActions>

function lineActions(held: Cell<PurchaseForm>, openPicker: (picker: OpenPicker) => void) {
  const changes = lineChanges<PurchaseFormLine>(
    () => held.get().lines,
    (lines) => changeForm(held, { lines }),
    blankLine,
  )
  const pickProduct = (key: string, reached: boolean) => openPicker({ key, reached })
  return {
    ...changes,
    remove(key: string) {
      changes.remove(key)
      held.set(countedByNumbers(held.get()))
    },
    pickProduct,
    add: () => pickProduct(changes.blankAtEnd().key, false),
    /** The "next" key at the end of the last line. False while that line still lacks something. */
    addNext(): boolean {
      const last = held.get().lines.at(-1)
      if (!last || !isComplete(last, getData())) return false
      pickProduct(changes.blankAtEnd().key, true)
      return true
    },
  }
}

export function useLineEditing() {
  const held = useHeldForm()
  const [picker, setPicker] = useState<OpenPicker>()
  const actions = useMemo(() => lineActions(held, setPicker), [held])
  const focus = usePickFocus(picker?.key)

  function land(key: string, picks: readonly ProductPick[]) {
    const form = held.get()
    const picked = { ...form, lines: withPicks(form.lines, key, picks, form) }
    const usual = storedRow('suppliers', picks[0]?.product?.supplierId ?? '')
    const isOpen = !form.saved && !form.supplier && !form.isSupplierCleared && usual
    // His currency can leave the lines without a price.
    const landed = isOpen
      ? withSupplier(picked, { id: usual.id, name: usual.name }, currencyStored, productStored)
      : picked
    held.set(countedByNumbers(landed))
    focus.after(focusAfterPick(landed.lines, key, picks))
    setPicker(undefined)
  }

  function leavePicker(key: string) {
    actions.setLines(dropWalkedBlank(held.get().lines, key, blankLine()))
    setPicker(undefined)
  }

  /** Nothing for a code that names no product. */
  function takeCode(text: string): TakenCode | undefined {
    const { hit, qty = 1 } = resolveScan(text, useScanContext.read())
    if (!hit || hit.kind === 'unit' || hit.kind === 'member') return undefined
    const form = held.get()
    const pack = hit.kind === 'pack' ? hit.pack : undefined
    const isOlder = (line: PurchaseFormLine) => isInOlderUnit(form.saved, line, getData().stockMoves)
    actions.setLines(withScanned(form.lines, { product: hit.product, qty, pack }, form, isOlder))
    return hit.product
  }

  return { picker, actions, focus, land, leavePicker, takeCode }
}
