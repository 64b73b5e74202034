/*
 * Renders one line of the invoice form: its head, the quantity times price equation, and, where
 * they apply, a shelf note, a choice of unit and the devices sold. The card receives a key and
 * looks up its own line in the held form, so typing in one line need not render the others. Edits
 * go out through the shared actions under that key. Product, stock moves and the saved invoice are
 * consulted to decide which unit the quantity is captioned with.
 */
import { memo, useCallback } from 'react'
import { Platform, StyleSheet } from 'react-native'
import { PIECE, packedName } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { isAsSaved, isInOlderUnit } from '@/core/stock/unsavedLines'
import { formatMoney, lineTotal, parseMoney } from '@/core/values/money'
import { sameUnit } from '@/core/values/units'
import { LineHead } from '@/features/catalogue/picker/LineHead'
import { isBlankLine } from '@/features/catalogue/picker/picks'
import type { PickFocus } from '@/features/catalogue/picker/usePickFocus'
import { useData, useRecord } from '@/store/state/snapshot'
import { NumericInput } from '@/ui/forms/Input'
import { FixedFigure, LineFigure, LineFigures, LineSign, lineField } from '@/ui/forms/LineFigures'
import { Card } from '@/ui/page/Card'
import { type EditLine, itemOfLine } from './editLine'
import { lineWithKey } from './formLines'
import { useFormValue, useHeldForm } from './heldForm'
import type { InvoiceForm } from './invoiceForm'
import { LineUnits } from './LineUnits'
import { ShelfNote } from './ShelfNote'
import { SoldUnitField } from './SoldUnitField'
import type { LineActions } from './useLineEditing'

type LineCardProps = {
  lineKey: string
  isLast: boolean
  isRemovable: boolean
  mayChangePrice: boolean
  sellsDevices: boolean
  actions: LineActions
  focus: PickFocus
}

type FiguresProps = LineCardProps & {
  line: EditLine
  /** Where nothing else on the line names it, and it is no piece. */
  soldUnit: string | null | undefined
}

/** One line: what is sold, its quantity times its price, and its devices. */
export const LineCard = memo((props: LineCardProps) => {
  const { lineKey: key, isRemovable, sellsDevices, actions } = props
  // The selector is memoized by key, so it stays the same function from one render to the next. It
  // returns undefined once the line is removed, which is why the card returns null below, after
  // the hooks have run.
  const line = useFormValue(useCallback(({ lines }: InvoiceForm) => lineWithKey(lines, key), [key]))
  const product = useRecord('catalog', line?.productId)
  // What a saved sale has taken is off the shelf already.
  const takesFromShelf = useFormValue(({ type, saved }) => type === 'sale' && !saved)
  const paper = useHeldForm().get().saved?.invoice
  const isOlder = useData(({ stockMoves }) => line && isInOlderUnit(paper, line, stockMoves))
  if (!line) return null
  const before = isAsSaved(line) ? line.saved?.unit : undefined
  // Decides between the product's present unit and the one saved with the line. A line saved in
  // rolls before the product was recounted in metres keeps "rolls"; one added after the recount
  // shows metres, whatever it had stored.
  const isOfToday = before === product?.unit || (product?.unit && !isOlder)
  const unit = isOfToday ? product && onlyUnitOf(product) : before

  return (
    <Card style={[styles.card, SKIPPED_OFF_SCREEN]}>
      <LineHead
        line={line}
        shown={packedName(line.name, line.pack)}
        isRemovable={isRemovable}
        actions={actions}
      />
      <Figures {...props} line={line} soldUnit={line.pack ? undefined : unit} />
      {takesFromShelf && product && <ShelfNote line={line} product={product} />}
      {product && !line.units && <SoldUnitField line={line} product={product} actions={actions} />}
      {(line.units || (sellsDevices && product?.serialized)) && (
        <LineUnits
          units={line.units ?? []}
          onRemove={(unitId) => actions.removeDevice(key, unitId)}
          onPick={() => actions.pickDevices(key)}
        />
      )}
    </Card>
  )
})

/** Where there are packs to choose from, their field says it. */
const onlyUnitOf = ({ unit, packs }: Product) => (packs?.length || sameUnit(unit, PIECE) ? undefined : unit)

/**
 * The quantity is fixed when the line sells numbered devices, since their count is the quantity.
 * The price is fixed for a user who may not change prices.
 */
function Figures({ line, soldUnit, isLast, mayChangePrice, actions, focus }: FiguresProps) {
  const { decimals } = useHeldForm().get()
  const { key } = line
  const name = line.name || 'صنف'
  const price = parseMoney(line.price, decimals)
  // What was bought by amount is finer than its text.
  const { qty, unitPrice } = itemOfLine(line, decimals)

  /** The "next" key at the end of the last line goes on to a new one. */
  const addNext = () => {
    // Returns whether a line was added. A blank last line adds nothing, or repeated presses would
    // pile up empty lines.
    if (!isLast || isBlankLine(line)) return false
    actions.add(true)
    return true
  }

  // The last editable field takes over the step to a new line: the price, or the quantity when the
  // price is fixed. A minus sign is accepted just where the saved price was already below zero.
  // The total multiplies the values from itemOfLine, not the texts on screen, which may be
  // rounded.
  return (
    <LineFigures>
      <LineFigure isQuantity caption={soldUnit ? `الكمية (${soldUnit})` : 'الكمية'}>
        {line.units ? (
          <FixedFigure figure={line.units.length} />
        ) : (
          <NumericInput
            ref={focus.ref(key, 'qty')}
            aria-label={`الكمية، ${name}`}
            value={line.qty}
            style={lineField}
            onChangeText={(qty) => actions.change(key, (now) => ({ ...now, qty }))}
            onFlowNext={mayChangePrice ? undefined : addNext}
          />
        )}
      </LineFigure>
      <LineSign>×</LineSign>
      <LineFigure caption="السعر">
        {mayChangePrice ? (
          <NumericInput
            ref={focus.ref(key, 'price')}
            aria-label={`السعر، ${name}`}
            placeholder="0"
            signed={(line.saved?.unitPrice ?? 0) < 0}
            value={line.price}
            style={lineField}
            onChangeText={(typed) => actions.change(key, (now) => ({ ...now, price: typed }))}
            onFlowNext={addNext}
          />
        ) : (
          <FixedFigure figure={formatMoney(price, decimals)} />
        )}
      </LineFigure>
      <LineSign>=</LineSign>
      <LineFigure caption="الإجمالي">
        <FixedFigure bold figure={formatMoney(lineTotal(unitPrice, qty, decimals), decimals)} />
      </LineFigure>
    </LineFigures>
  )
}

/** Or a browser paints every line of a long sale again at each keystroke. The height is that of a plain line. */
const SKIPPED_OFF_SCREEN = Platform.select<object>({
  web: { contentVisibility: 'auto', containIntrinsicHeight: 'auto 116px' },
})

const styles = StyleSheet.create({
  card: { padding: 10, gap: 6, marginBottom: 10 },
})
