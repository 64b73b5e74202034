/*
 * Lets the user edit what a recurring invoice sells: a card for each line, a button for another
 * line and a product picker for the line being chosen. The lines and the open picker live in the
 * editing object handed in, and each change goes back through its methods, so nothing is kept here
 * but a reference to the view around the button. Rights decide whether a price is a field or a
 * fixed figure.
 */
import { useRef } from 'react'
import { StyleSheet, View } from 'react-native'

import { baseUnitOf, packPrice } from '@/core/catalogue/packs'
import { unitPriced } from '@/core/catalogue/pieceOrPack'
import { parseMoney } from '@/core/values/money'
import { OtherUnitHint } from '@/features/catalogue/OtherUnitHint'
import { ProductPicker } from '@/features/catalogue/picker/ProductPicker'
import { isBlankLine } from '@/features/catalogue/picker/picks'
import type { EditLine } from '@/features/sales/editor/editLine'
import { useCapabilities } from '@/store/team/capabilities'
import { useProduct } from '@/store/views/lists'
import { useSetting, useWords } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { IconButton } from '@/ui/controls/IconButton'
import { Hint } from '@/ui/forms/Hint'
import { NumericInput } from '@/ui/forms/Input'
import { FixedFigure, LineFigure, LineFigures } from '@/ui/forms/LineFigures'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Card } from '@/ui/page/Card'
import { SectionTitle } from '@/ui/page/SectionTitle'
import { ChoiceBox } from '@/ui/pickers/ChoiceBox'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { ScheduleEditing } from './useScheduleForm'

/** What each invoice of the schedule sells. */
export function ScheduleLines({ editing }: { editing: ScheduleEditing }) {
  const { c } = useTheme()
  const { item, items, itemAnother } = useWords()
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  const { changePrices } = useCapabilities()
  // Marks the view around the add button, which the picker is given as the place past it when it
  // was reached through the keyboard flow. The wrapper is kept from collapsing, since Android may
  // otherwise drop a plain view and leave nothing behind the reference.
  const end = useRef<View>(null)
  const { form, picker } = editing
  // The picker remembers its line by key, not by place. If that line has been removed, nothing is
  // found and the picker is not shown.
  const open = form.lines.find(({ key }) => key === picker?.key)

  return (
    <View style={styles.lines}>
      <SectionTitle>{items}</SectionTitle>
      {form.lines.map((line, place) => (
        <Line key={line.key} line={line} place={place} editing={editing} />
      ))}
      <View ref={end} collapsable={false}>
        <Button
          variant="secondary"
          icon={<LineIcon name="plus" color={c.accentFg} stroke={2.5} />}
          onPress={() => editing.addLine(false)}
        >
          {itemAnother}
        </Button>
      </View>
      <Hint>
        {item === 'صنف'
          ? 'الصنف المختار من الأصناف يُسعَّر بسعر يوم الفاتورة، وما تكتب سعره بيدك يبقى على سعره هنا.'
          : `ما تختاره من ${items} يُسعَّر بسعر يوم الفاتورة، وما تكتبه بيدك يبقى على سعره هنا.`}
      </Hint>
      {picker && open && (
        <ProductPicker
          initialQuery={open.name}
          decimals={decimals}
          symbol={symbol}
          priceOf={editing.priceOf}
          allowCustom={changePrices}
          past={picker.reached ? end.current : undefined}
          onPick={(picks) => editing.land(open.key, picks)}
          onClose={() => editing.leavePicker(picker)}
        />
      )}
    </View>
  )
}

/**
 * The place counts from zero; the spoken labels add one, so the first line is read as number 1.
 */
type LineProps = { line: EditLine; place: number; editing: ScheduleEditing }

/**
 * Chosen products and typed figures go to the shared form at once under the key of the line. Only
 * a blank line can be reached by the keyboard flow; a filled one opens the picker on a press.
 */
function Line({ line, place, editing }: LineProps) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  const { itemPick } = useWords()
  // Whoever may not change prices sees a fixed figure, so the quantity becomes the last field of
  // the line and takes over the step to the next one.
  const { changePrices } = useCapabilities()
  // The quantity and the price are the text as typed; the price is parsed only for the hint about
  // the other unit.
  const { key, name, qty, price, auto, pack } = line
  // A line written by hand has no product, and then the hint at the bottom of the card is left
  // out.
  const product = useProduct(line.productId)
  // The unit of a chosen pack comes before the base unit of the product. With neither, the caption
  // says quantity alone.
  const unit = pack?.unit ?? (product && baseUnitOf(product))
  const isBlank = isBlankLine(line)
  const isLast = place === editing.form.lines.length - 1

  /** The "next" key at the end of the last line goes on to a new one. */
  const addNext = () => {
    // A blank last line adds nothing, so pressing "next" again and again does not pile up empty
    // lines.
    if (!isLast || isBlank) return false
    // The argument sets this apart from the button, which passes false.
    editing.addLine(true)
    return true
  }

  return (
    <Card style={styles.line}>
      <View style={styles.row}>
        <ChoiceBox
          aria-label={isBlank ? `اختر الصنف ${place + 1}` : `الصنف ${name}`}
          reachable={isBlank}
          onReach={() => editing.openPicker(key, true)}
          onPress={() => editing.openPicker(key, false)}
          onCard
          style={styles.grows}
        >
          <Text bold={!isBlank} tone={isBlank ? c.muted : c.ink} numberOfLines={2} grow>
            {isBlank ? itemPick : name}
          </Text>
          <LineIcon name="down" color={c.muted} />
        </ChoiceBox>
        <IconButton label={`حذف الصنف ${place + 1}`} onPress={() => editing.removeLine(key)}>
          <LineIcon name="close" size={16} color={c.inkSoft} />
        </IconButton>
      </View>
      <LineFigures>
        <LineFigure isQuantity caption={unit ? `الكمية (${unit})` : 'الكمية'}>
          <NumericInput
            ref={editing.focus.ref(key, 'qty')}
            aria-label={`كمية الصنف ${place + 1}`}
            value={qty}
            onChangeText={(typed) => editing.changeLine(key, { qty: typed })}
            onFlowNext={changePrices ? undefined : addNext}
          />
        </LineFigure>
        <LineFigure caption="السعر">
          {changePrices ? (
            <NumericInput
              ref={editing.focus.ref(key, 'price')}
              aria-label={`سعر الصنف ${place + 1}`}
              value={price}
              onChangeText={(typed) => editing.changeLine(key, { price: typed })}
              onFlowNext={addNext}
            />
          ) : (
            <FixedFigure figure={price || '0'} />
          )}
        </LineFigure>
      </LineFigures>
      {product && (
        <OtherUnitHint
          unitField="الكمية"
          product={product}
          pack={pack}
          price={price}
          auto={auto}
          meantFor={() => unitPriced(parseMoney(price, decimals), pack, product, packPrice)}
        />
      )}
    </Card>
  )
}

/**
 * The growing style gives the name all the width that the delete button leaves.
 */
const styles = StyleSheet.create({
  lines: { gap: 10 },
  line: { gap: 10, padding: 12 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  grows: { flex: 1 },
})
