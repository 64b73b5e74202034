import { memo, useCallback } from 'react'
import { Platform, StyleSheet, View } from 'react-native'
import { perList } from '@/core/records/lists'
import { formatMoney, lineTotal, parseMoney } from '@/core/values/money'
import { isBlankLine } from '@/features/catalogue/picker/picks'
import type { PickFocus } from '@/features/catalogue/picker/usePickFocus'
import { useRecord } from '@/store/state/snapshot'
import { Chip } from '@/ui/controls/Chip'
import { IconButton } from '@/ui/controls/IconButton'
import { NumericInput } from '@/ui/forms/Input'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Card } from '@/ui/page/Card'
import { ChoiceBox } from '@/ui/pickers/ChoiceBox'
import { FittedNum } from '@/ui/text/FittedNum'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { countOf, type EditLine } from './editLine'
import { useFormValue, useHeldForm } from './heldForm'
import type { InvoiceForm } from './invoiceForm'
import { LineUnits } from './LineUnits'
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

type WithLine = LineCardProps & { line: EditLine }

const linesByKey = perList((lines: readonly EditLine[]) => new Map(lines.map((line) => [line.key, line])))

/** One line: what is sold, its quantity times its price, and its devices. */
export const LineCard = memo((props: LineCardProps) => {
  const { lineKey: key, isRemovable, sellsDevices, actions } = props
  const { c } = useTheme()
  const line = useFormValue(useCallback(({ lines }: InvoiceForm) => linesByKey(lines).get(key), [key]))
  const product = useRecord('catalog', line?.productId)
  if (!line) return null

  return (
    <Card style={[styles.card, SKIPPED_OFF_SCREEN]}>
      <View style={styles.head}>
        <ProductChoice line={line} onOpen={(reached) => actions.pickProduct(key, reached)} />
        {isRemovable && (
          <IconButton label={`أزل ${line.name || 'السطر'}`} onPress={() => actions.remove(key)}>
            <LineIcon name="close" size={16} color={c.inkSoft} />
          </IconButton>
        )}
      </View>
      <Figures {...props} line={line} />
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

function ProductChoice({ line, onOpen }: { line: EditLine; onOpen: (reached: boolean) => void }) {
  const { c } = useTheme()
  const { name, pack, toCatalogue } = line
  const isBlank = isBlankLine(line)
  const shown = pack ? `${name} (${pack.unit})` : name
  return (
    <ChoiceBox
      aria-label={isBlank ? 'اختر الصنف' : name}
      reachable={isBlank}
      onReach={() => onOpen(true)}
      onPress={() => onOpen(false)}
      onCard
      style={[styles.choice, isBlank && { borderColor: c.accentFg }]}
    >
      <Text bold={!isBlank} tone={isBlank ? c.muted : c.ink} numberOfLines={2} grow>
        {isBlank ? 'اسم الصنف' : shown}
      </Text>
      {toCatalogue && <Chip tone="accent">يُحفظ</Chip>}
      <LineIcon name="down" color={c.muted} />
    </ChoiceBox>
  )
}

function Figures({ line, isLast, mayChangePrice, actions, focus }: WithLine) {
  const { decimals } = useHeldForm().get()
  const { key } = line
  const name = line.name || 'صنف'
  const price = parseMoney(line.price, decimals)

  /** The "next" key at the end of the last line goes on to a new one. */
  const addNext = () => {
    if (!isLast || isBlankLine(line)) return false
    actions.add(true)
    return true
  }

  return (
    <View style={styles.figures}>
      <View style={styles.qty}>
        <Muted size={11}>الكمية</Muted>
        {line.units ? (
          <Fixed figure={line.units.length} />
        ) : (
          <NumericInput
            ref={focus.ref(key, 'qty')}
            aria-label={`الكمية، ${name}`}
            selectTextOnFocus
            value={line.qty}
            style={styles.field}
            onChangeText={(qty) => actions.change(key, (now) => ({ ...now, qty }))}
            onFlowNext={mayChangePrice ? undefined : addNext}
          />
        )}
      </View>
      <Sign>×</Sign>
      <View style={styles.amount}>
        <Muted size={11}>السعر</Muted>
        {mayChangePrice ? (
          <NumericInput
            ref={focus.ref(key, 'price')}
            aria-label={`السعر، ${name}`}
            placeholder="0"
            selectTextOnFocus
            signed={(line.saved?.unitPrice ?? 0) < 0}
            value={line.price}
            style={styles.field}
            onChangeText={(typed) => actions.change(key, (now) => ({ ...now, price: typed }))}
            onFlowNext={addNext}
          />
        ) : (
          <Fixed figure={formatMoney(price, decimals)} />
        )}
      </View>
      <Sign>=</Sign>
      <View style={styles.amount}>
        <Muted size={11}>الإجمالي</Muted>
        <Fixed bold figure={formatMoney(lineTotal(price, countOf(line), decimals), decimals)} />
      </View>
    </View>
  )
}

function Fixed({ figure, bold }: { figure: string | number; bold?: boolean }) {
  return (
    <FittedNum bold={bold} style={styles.besideField}>
      {String(figure)}
    </FittedNum>
  )
}

function Sign({ children }: { children: string }) {
  return (
    <View aria-hidden style={styles.besideField}>
      <Muted>{children}</Muted>
    </View>
  )
}

/** Or a browser paints every line of a long sale again at each keystroke. The height is that of a plain line. */
const SKIPPED_OFF_SCREEN = Platform.select<object>({
  web: { contentVisibility: 'auto', containIntrinsicHeight: 'auto 116px' },
})

const styles = StyleSheet.create({
  card: { padding: 10, gap: 6, marginBottom: 10 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  choice: { flex: 1 },
  figures: { flexDirection: 'row', alignItems: 'flex-end', gap: 6 },
  qty: { flex: 5 },
  amount: { flex: 6 },
  field: { paddingHorizontal: 8 },
  besideField: { minHeight: TOUCH_TARGET, justifyContent: 'center' },
})
