/*
 * Draws one line of the bill as a card, found in the held form by its key. The card works out the
 * product and what its goods need, then passes the line on to the parts that edit it, which write
 * back through the shared actions. Quantity and price stay as typed text in the form, and the
 * total is worked out from them at each draw.
 */
import { memo, useCallback } from 'react'
import { StyleSheet } from 'react-native'
import { currencyInfo } from '@/core/money/currencies'
import { lineValue } from '@/core/purchases/landedCost'
import { unitsTrulyOn } from '@/core/stock/recounts'
import { isInOlderUnit } from '@/core/stock/unsavedLines'
import { formatMoney } from '@/core/values/money'
import { LineHead } from '@/features/catalogue/picker/LineHead'
import type { PickFocus } from '@/features/catalogue/picker/usePickFocus'
import { lineWithKey, packNow } from '@/features/sales/editor/formLines'
import { useData } from '@/store/state/snapshot'
import { useHasModule } from '@/store/views/settings'
import { NumericInput } from '@/ui/forms/Input'
import { FixedFigure, LineFigure, LineFigures, lineField } from '@/ui/forms/LineFigures'
import { Card } from '@/ui/page/Card'
import { FoundGoodsField } from './FoundGoodsField'
import { useFormValue, useHeldForm } from './heldForm'
import { LineDevices } from './LineDevices'
import { LineExtras } from './LineExtras'
import { billDecimals, type PurchaseForm } from './purchaseForm'
import { boughtOn, isFirstBilled, type PurchaseFormLine, productOn } from './purchaseLine'
import { needsOf } from './saveForm'
import { TypedGoods } from './TypedGoods'
import type { LineActions } from './useLineEditing'

type LineCardProps = {
  lineKey: string
  isLast: boolean
  isRemovable: boolean
  actions: LineActions
  focus: PickFocus
}

/**
 * For the parts drawn once the line is known to exist.
 */
type WithLine = LineCardProps & { line: PurchaseFormLine }

/** One line: what was bought, its quantity and cost, and what its goods carry: a day, a batch code, numbers. */
export const LineCard = memo((props: LineCardProps) => {
  const { lineKey: key, isRemovable, actions } = props
  // The selector picks this line alone, so typing on another one leaves the card undrawn, as memo
  // does for unchanged props. useCallback keeps it the same function until the key changes.
  const line = useFormValue(useCallback(({ lines }: PurchaseForm) => lineWithKey(lines, key), [key]))
  const product = useData(({ catalog }) => line && productOn(line, catalog))
  // Guards against a missing line itself, since hooks must run before the early return below.
  const isFirst = useData((books) => line !== undefined && isFirstBilled(line, books))
  const modules = { serials: useHasModule('serials'), batches: useHasModule('batches') }
  if (!line) return null

  // Depends on the modules that are switched on as well as on the product: it decides below
  // whether expiry and device numbers are asked for.
  const needs = needsOf(line, product, { ...modules, isFirst })
  return (
    <Card style={styles.card}>
      <LineHead line={line} isRemovable={isRemovable} actions={actions} />
      <Figures {...props} line={line} />
      <TypedGoods line={line} isLast={props.isLast} actions={actions} />
      <FoundGoodsField line={line} actions={actions} />
      <LineExtras line={line} product={product} takesExpiry={needs.expiry} actions={actions} />
      {needs.numbers && <LineDevices line={line} actions={actions} />}
    </Card>
  )
})

function Figures({ line, isLast, actions, focus }: WithLine) {
  const { key } = line
  const name = line.name || 'صنف'
  const symbol = useFormValue(({ currency }) => currencyInfo(currency).symbol)
  const decimals = useFormValue(billDecimals)
  const bill = useHeldForm().get().saved
  // Finds the unit that the typed quantity is counted in. The line's own pack comes first, then
  // the unit that a saved line was counted in at its time, and last the product's present one. A
  // bill saved in cans, whose product has since gone over to cartons, therefore still says cans
  // beside its figure.
  const unit = useData(({ stockMoves, catalog }) => {
    const product = productOn(line, catalog)
    const { pack, saved } = line
    // Only a saved line of a saved bill can be in an older unit; a line added to that bill today
    // is in the present one.
    const isOlder = bill && saved && isInOlderUnit(bill, line, stockMoves)
    const before = isOlder ? packNow(line, unitsTrulyOn(bill, saved, stockMoves)) : undefined
    return (pack ?? before ?? product)?.unit
  })
  return (
    <LineFigures>
      <LineFigure isQuantity caption={unit ? `الكمية (${unit})` : 'الكمية'}>
        {line.isByNumbers ? (
          <FixedFigure figure={line.qty} />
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
      <LineFigure caption={`سعر الشراء ${symbol}`}>
        <NumericInput
          ref={focus.ref(key, 'price')}
          aria-label={`سعر الشراء، ${name}`}
          placeholder="0"
          value={line.cost}
          style={lineField}
          onChangeText={(cost) => actions.change(key, (now) => ({ ...now, cost }))}
          onFlowNext={() => isLast && !line.toCatalogue && actions.addNext()}
        />
      </LineFigure>
      <LineFigure caption="الإجمالي">
        <FixedFigure bold figure={formatMoney(lineValue(boughtOn(line, decimals), decimals), decimals)} />
      </LineFigure>
    </LineFigures>
  )
}

const styles = StyleSheet.create({
  card: { padding: 10, gap: 8, marginBottom: 10 },
})
