/*
 * Shows and edits a single line of a return. The card finds its line in the held form by key, so
 * that it can follow its own line while the list above it stays still. Batch, unit, quantity and
 * price changes go back through the shared actions as functions of the newest line, not of the one
 * last rendered. Prices come from a shelf built out of the stored books, the supplier, the date
 * and the lines above, since earlier lines use up the same bills first.
 */
import { memo, useCallback } from 'react'
import { StyleSheet } from 'react-native'
import { inPacks, packChoice } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { looseQty } from '@/core/stock/batches'
import { batchRow } from '@/core/stock/expiryWords'
import { formatMoney } from '@/core/values/money'
import { LineHead } from '@/features/catalogue/picker/LineHead'
import { isBlankLine } from '@/features/catalogue/picker/picks'
import type { PickFocus } from '@/features/catalogue/picker/usePickFocus'
import { lineWithKey } from '@/features/sales/editor/formLines'
import { LineUnits } from '@/features/sales/editor/LineUnits'
import { useLiveBatches } from '@/store/views/batches'
import { useCurrentDay } from '@/store/views/currentDay'
import { useProduct } from '@/store/views/lists'
import { useHasModule, useSetting } from '@/store/views/settings'
import { NumericInput } from '@/ui/forms/Input'
import { FixedFigure, LineFigure, LineFigures, lineField } from '@/ui/forms/LineFigures'
import { TextLink } from '@/ui/forms/TextLink'
import { UnitPicker } from '@/ui/forms/UnitPicker'
import { Card } from '@/ui/page/Card'
import { Picker } from '@/ui/pickers/Picker'
import { useFormValue, useHeldForm } from './heldForm'
import { linesAbove, type ReturnForm, shelfFor, totalOf } from './returnForm'
import {
  countedIn,
  fromBatch,
  itemsOfLine,
  otherBilledText,
  type ReturnFormLine,
  type Shelf,
} from './returnLine'
import { type LineActions, shelfNow, storedShelves } from './useReturnLines'

/**
 * The card is given a key instead of the line itself. With stable actions and focus, memo can then
 * skip it when only another line changes.
 */
type ReturnLineCardProps = {
  lineKey: string
  isLast: boolean
  isRemovable: boolean
  actions: LineActions
  focus: PickFocus
}

/**
 * For the parts that are drawn only after the line was found.
 */
type WithLine = ReturnLineCardProps & { line: ReturnFormLine }

/**
 * The shelf may be undefined, so whatever shows a price has to cope without one.
 */
type WithShelf = WithLine & { shelf: Shelf | undefined }

type WithProduct = { line: ReturnFormLine; product: Product; actions: LineActions }

/** One line: what goes back, out of which batch, how much of it and at what price. */
export const ReturnLineCard = memo((props: ReturnLineCardProps) => {
  const { lineKey: key, isRemovable, actions } = props
  // The selector is memoised on the key so that its identity changes only when the card is given
  // another line.
  const line = useFormValue(useCallback(({ lines }: ReturnForm) => lineWithKey(lines, key), [key]))
  const product = useProduct(line?.productId)
  // Both hooks above have to run before this exit, so the product lookup must accept an undefined
  // id when the form no longer holds the key.
  if (!line) return null

  return (
    <Card style={styles.card}>
      <LineHead line={line} isRemovable={isRemovable} removeLabel="إزالة الصنف" actions={actions} />
      {product && <BatchField line={line} product={product} actions={actions} />}
      {product && <UnitField line={line} product={product} actions={actions} />}
      <Prices {...props} line={line} />
      {line.units && (
        <LineUnits
          units={line.units}
          onRemove={(unitId) =>
            actions.changeDevices(key, (units) => units.filter(({ id }) => id !== unitId))
          }
          onPick={() => actions.pickDevices(key)}
        />
      )}
    </Card>
  )
})

/**
 * Lets the line move to another batch, and is drawn only for a product that has live batches. The
 * choice is applied to the newest line with a shelf read at that moment, because stock or other
 * lines may have changed since the render. A price that was proposed follows the batch, while a
 * typed one stays.
 */
function BatchField({ line, product, actions }: WithProduct) {
  const held = useHeldForm()
  const { decimals } = held.get()
  const today = useCurrentDay()
  const dateFormat = useSetting('dateFormat')
  const live = useLiveBatches(product.id)
  if (live.length === 0) return null

  const loose = looseQty(product, live)
  const options = live.map(({ batch, left }) => ({
    value: batch.id,
    label: batchRow(batch, left, product, dateFormat, today),
  }))
  // Stock outside of batches is offered when there is some, and also when the line has no batch,
  // so that the current value has a matching option. With ten in stock and batches of four and six
  // nothing is loose, and the option is left out once a batch is chosen.
  if (loose > 0 || !line.batchId)
    options.push({ value: '', label: `بدون تاريخ انتهاء · ${inPacks(loose, product)}` })
  return (
    <Picker
      label="تاريخ الانتهاء"
      flow={false}
      value={line.batchId}
      options={options}
      onChange={(batchId) =>
        actions.change(line.key, (now) => fromBatch(now, batchId, shelfNow(product, held.get()), decimals))
      }
    />
  )
}

/**
 * Switches between the base unit and a pack. countedIn carries the price along: 1.7 a piece
 * becomes 20.4 for a carton of twelve.
 */
function UnitField({ line, product, actions }: WithProduct) {
  const held = useHeldForm()
  const { decimals } = held.get()
  // The module decides only whether packs are offered anew. A line that already has a pack keeps
  // the field even when the module is off, or it could not be set back to the base unit.
  const hasPacks = useHasModule('packs')
  const { offered, chosen } = packChoice(product.packs, line.pack)
  // Devices are counted one by one.
  if (line.units || !(line.pack || (hasPacks && offered.length > 0))) return null
  return (
    <UnitPicker
      label="الوحدة"
      base={product.unit}
      packs={offered}
      value={chosen}
      onChange={(pack) =>
        actions.change(line.key, (now) => countedIn(now, pack, shelfNow(product, held.get()), decimals))
      }
    />
  )
}

/**
 * Gathers what the line can be priced by. Supplier and date are subscribed to, because a change of
 * either selects other bills. Decimals are merely read, without a subscription.
 */
function useShelf(line: ReturnFormLine): Shelf | undefined {
  const { decimals } = useHeldForm().get()
  const supplier = useFormValue((form) => form.supplier)
  const date = useFormValue((form) => form.date)
  // Lines above count first against a bill. If the latest bill brought ten and the line above
  // takes eight, this one gets two at that price and the rest from an earlier bill. Lines below
  // have no say and are left out.
  const above = useFormValue(useCallback((form: ReturnForm) => linesAbove(line, form), [line]))
  return shelfFor(line, { lines: [...above, line], decimals }, storedShelves({ supplier, date }))
}

/**
 * Builds the shelf once for both children, so the total and the offered bill price rest on the
 * same bills.
 */
function Prices(props: WithLine) {
  const shelf = useShelf(props.line)
  return (
    <>
      <Figures {...props} shelf={shelf} />
      <BilledPrice {...props} shelf={shelf} />
    </>
  )
}

function Figures({ line, shelf, isLast, actions, focus }: WithShelf) {
  const { key, pack, units } = line
  const { decimals } = useHeldForm().get()
  const symbol = useSetting('currencySymbol')
  // The total comes from the items, not from quantity times the shown price. Two devices at 500
  // and one at 700 show a unit price of 566.667, which times three gives 1,700.001, while the
  // items add up to 1,700.
  const total = totalOf(itemsOfLine(line, shelf, decimals), decimals)
  const name = line.name || 'صنف'
  return (
    <LineFigures>
      <LineFigure isQuantity caption={pack ? `الكمية (${pack.unit})` : 'الكمية'}>
        {units ? (
          <FixedFigure figure={String(units.length)} />
        ) : (
          <NumericInput
            ref={focus.ref(key, 'qty')}
            aria-label={`الكمية، ${name}`}
            value={line.qty}
            style={lineField}
            onChangeText={(qty) => actions.change(key, (now) => ({ ...now, qty }))}
          />
        )}
      </LineFigure>
      <LineFigure caption={`سعر الوحدة ${symbol}`}>
        <NumericInput
          ref={focus.ref(key, 'price')}
          aria-label={`سعر الوحدة، ${name}`}
          placeholder="0"
          value={line.cost}
          style={lineField}
          onChangeText={(cost) => actions.change(key, (now) => ({ ...now, cost }))}
          onFlowNext={() => {
            // Returning false leaves the move to the next field to the input. Only the last line,
            // once it has something on it, opens another and reports the move as handled. Without
            // the blank check, pressing next on an empty line would pile up empty lines.
            if (!isLast || isBlankLine(line)) return false
            actions.add(true)
            return true
          }}
        />
      </LineFigure>
      <LineFigure caption="الإجمالي">
        <FixedFigure bold figure={formatMoney(total, decimals)} />
      </LineFigure>
    </LineFigures>
  )
}

/** For a price that was typed. */
function BilledPrice({ line, shelf, actions }: WithShelf) {
  const { decimals } = useHeldForm().get()
  // There is a text only where the bill says something other than the line does. A line at 2 whose
  // bill says 1.9 is offered 1.9, or 22.8 once it is counted in cartons of twelve. Setting both
  // cost and auto makes the price a proposed one again, so it follows later changes of batch or
  // unit.
  const billed = shelf && otherBilledText(line, shelf, decimals)
  if (!billed) return null
  return (
    <TextLink
      label={`استعمل سعر فاتورة الشراء: ${billed}`}
      accessibilityLabel={`استعمل سعر فاتورة الشراء: ${billed}، ${line.name}`}
      onPress={() => actions.change(line.key, (now) => ({ ...now, cost: billed, auto: billed }))}
    />
  )
}

const styles = StyleSheet.create({
  card: { padding: 10, gap: 8, marginBottom: 10 },
})
