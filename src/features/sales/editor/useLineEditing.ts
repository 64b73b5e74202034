/** Everything that changes the form's lines, and the two sheets that are opened for a line. */
import { useMemo, useState } from 'react'
import type { SoldUnitRef } from '@/core/stock/serials'
import { isInOlderUnit } from '@/core/stock/unsavedLines'
import { resolveScan } from '@/core/till/resolveScan'
import { dropWalkedBlank, landPicks, type ProductPick } from '@/features/catalogue/picker/picks'
import type { TakenCode } from '@/features/catalogue/picker/ScanItems'
import { usePickFocus } from '@/features/catalogue/picker/usePickFocus'
import type { Cell } from '@/store/base/cell'
import { getData } from '@/store/state/snapshot'
import { getCapabilities } from '@/store/team/capabilities'
import { useScanContext } from '@/store/views/scanContext'
import { useHasModule } from '@/store/views/settings'
import { changeForm } from '@/ui/forms/heldForm'
import { focusAfterPick, type LineTerms, pickedLines, withGoods, withMoreDevices } from './addingLines'
import { blankLine, type EditLine, withDevices } from './editLine'
import { lineChanges } from './formLines'
import { useHeldForm } from './heldForm'
import { type InvoiceForm, withCustomer } from './invoiceForm'
import { scanOutcome } from './scanning'
import { useFormPricing } from './useFormPricing'

/**
 * One value holds whichever sheet is open, so the two can't be open together. `key` is that of the
 * line it was opened for.
 */
type OpenSheet =
  /** `reached`: the walk of the "next" key opened it. */
  | { readonly kind: 'products'; readonly key: string; readonly reached: boolean }
  | { readonly kind: 'devices'; readonly key: string }

/** What a line's card may do. They keep their identity, so that a card is drawn only when its own line changes. */
export type LineActions = ReturnType<typeof lineActions>

/**
 * The lines are read from `held` at each call and not kept here, so actions made once still work
 * on the form as it is now.
 */
function lineActions(held: Cell<InvoiceForm>, openSheet: (sheet: OpenSheet) => void) {
  const changes = lineChanges<EditLine>(
    () => held.get().lines,
    (lines) => changeForm(held, { lines }),
    blankLine,
  )
  const pickProduct = (key: string, reached: boolean) => openSheet({ kind: 'products', key, reached })
  return {
    ...changes,
    pickProduct,
    // The key comes from `blankAtEnd`, so the picker opens for that line and what is picked lands
    // there.
    add: (reached: boolean) => pickProduct(changes.blankAtEnd().key, reached),
    pickDevices: (key: string) => openSheet({ kind: 'devices', key }),
    // A line without a list of units is handled as one with no devices left.
    removeDevice: (key: string, unitId: string) =>
      changes.change(key, (line) => withDevices(line, line.units?.filter(({ id }) => id !== unitId) ?? [])),
  }
}

export function useLineEditing() {
  const held = useHeldForm()
  const [sheet, setSheet] = useState<OpenSheet>()
  // `held` is the only dependency because React keeps `setSheet` the same between renders. Making
  // the actions anew at each render would redraw every card.
  const actions = useMemo(() => lineActions(held, setSheet), [held])
  const focus = usePickFocus(sheet?.key)
  const { listPrice, repriced, withAuto } = useFormPricing()
  const { decimals, type } = held.get()
  // The hook stands before the `&&` so that it runs at each render, whatever the form's type;
  // hooks may not be skipped.
  const terms: LineTerms = { decimals, listPrice, sellsDevices: useHasModule('serials') && type === 'sale' }

  // Puts the picked products in the place of the line `key`, moves the focus on, and leaves open
  // either the devices sheet or none.
  function land(key: string, picks: readonly ProductPick[]) {
    const picked = pickedLines(picks, key, terms)
    // The first picked line with a list of units gets the devices sheet. Where there is none,
    // `setSheet` below receives undefined and the picker closes.
    const forDevices = picked.find(({ units }) => units)
    // What is proposed for one product means nothing for another.
    const isReplaced = (line: EditLine) => line.key === key && line.productId !== picked[0]?.productId
    // This must come before `landPicks`, while the line still has its old product to compare
    // prices with. Sugar sold at its list price of 10 is marked as proposed here, so rice at 15
    // can replace that price; an agreed 8 isn't marked and stays.
    const lines = held.get().lines.map((line) => (isReplaced(line) ? withAuto(line) : line))
    actions.setLines(landPicks(lines, key, picked))
    focus.after(focusAfterPick(picked, getCapabilities().changePrices))
    setSheet(forDevices && { kind: 'devices', key: forDevices.key })
  }

  // Closing without a pick also hands the line to `dropWalkedBlank`, with a fresh blank to measure
  // it against.
  function leavePicker(key: string) {
    actions.setLines(dropWalkedBlank(held.get().lines, key, blankLine()))
    setSheet(undefined)
  }

  function addDevices(key: string, devices: readonly SoldUnitRef[]) {
    actions.change(key, (line) => withMoreDevices(line, devices))
    setSheet(undefined)
  }

  // Undefined tells the scanner that the code names nothing, and a refusal leaves the form as it
  // was. Otherwise the product or customer that was taken is returned.
  function takeCode(text: string): TakenCode | undefined {
    const form = held.get()
    // The context is read when a code arrives and not subscribed to, so a change in it doesn't
    // redraw the editor.
    const outcome = scanOutcome(resolveScan(text, useScanContext.read({ members: true })), form, getData())
    if (!outcome) return undefined
    if (outcome.kind === 'refused') return { refusal: outcome.reason }
    if (outcome.kind === 'goods') {
      // Marks lines still counted in a unit from before a recount. A can scanned on a sale of 2
      // cartons thus gets its own line and doesn't make them 3.
      const isOlder = (line: EditLine) => isInOlderUnit(form.saved?.invoice, line, getData().stockMoves)
      actions.setLines(withGoods(form.lines, outcome.goods, terms, isOlder))
      return outcome.goods.product
    }
    const { customer } = outcome
    held.set(withCustomer(form, { name: customer.name, customer }, repriced))
    return customer
  }

  const closeSheet = () => setSheet(undefined)
  return {
    sheet,
    actions,
    focus,
    listPrice,
    sellsDevices: terms.sellsDevices,
    land,
    leavePicker,
    addDevices,
    closeSheet,
    takeCode,
  }
}
