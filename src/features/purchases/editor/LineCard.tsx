import { memo, useCallback } from 'react'
import { StyleSheet, View } from 'react-native'

import { currencyInfo } from '@/core/money/currencies'
import { lineValue } from '@/core/purchases/landedCost'
import { groupedBy, NO_ROWS, perList } from '@/core/records/lists'
import type { SerialUnit } from '@/core/stock/serials'
import { formatMoney } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'
import { isBlankLine } from '@/features/catalogue/picker/picks'
import type { PickFocus } from '@/features/catalogue/picker/usePickFocus'
import { SerialEntries } from '@/features/stock/serials/SerialEntries'
import { useData, useRecord } from '@/store/state/snapshot'
import { useHasModule } from '@/store/views/settings'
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
import { useFormValue, useHeldForm } from './heldForm'
import { LineExtras } from './LineExtras'
import { hasTypedSerials, registeredOn, withSerials } from './numberedLines'
import { billDecimals, type PurchaseForm } from './purchaseForm'
import { boughtOn, type PurchaseFormLine } from './purchaseLine'
import { needsOf } from './saveForm'
import type { LineActions } from './useLineEditing'

type LineCardProps = {
  lineKey: string
  isLast: boolean
  isRemovable: boolean
  actions: LineActions
  focus: PickFocus
}

type WithLine = LineCardProps & { line: PurchaseFormLine }

const linesByKey = perList(
  (lines: readonly PurchaseFormLine[]) => new Map(lines.map((line) => [line.key, line])),
)

/** One line: what was bought, its quantity and cost, and what its goods carry: a day, a batch code, numbers. */
export const LineCard = memo((props: LineCardProps) => {
  const { lineKey: key, isRemovable, actions } = props
  const { c } = useTheme()
  const line = useFormValue(useCallback(({ lines }: PurchaseForm) => linesByKey(lines).get(key), [key]))
  const product = useRecord('catalog', line?.productId) ?? undefined
  const modules = { serials: useHasModule('serials'), batches: useHasModule('batches') }
  if (!line) return null

  const needs = needsOf(line, product, modules)
  return (
    <Card style={styles.card}>
      <View style={styles.head}>
        <ProductChoice line={line} onOpen={(reached) => actions.pickProduct(key, reached)} />
        {isRemovable && (
          <IconButton label={`أزل ${line.name || 'السطر'}`} onPress={() => actions.remove(key)}>
            <LineIcon name="close" size={16} color={c.inkSoft} />
          </IconButton>
        )}
      </View>
      <Figures {...props} line={line} />
      <LineExtras line={line} product={product} takesExpiry={needs.expiry} actions={actions} />
      {needs.numbers && <Devices line={line} actions={actions} />}
    </Card>
  )
})

function ProductChoice({ line, onOpen }: { line: PurchaseFormLine; onOpen: (reached: boolean) => void }) {
  const { c } = useTheme()
  const isBlank = isBlankLine(line)
  return (
    <ChoiceBox
      aria-label={isBlank ? 'اختر الصنف' : line.name}
      reachable={isBlank}
      onReach={() => onOpen(true)}
      onPress={() => onOpen(false)}
      onCard
      style={[styles.choice, isBlank && { borderColor: c.accentFg }]}
    >
      <Text bold={!isBlank} tone={isBlank ? c.muted : c.ink} numberOfLines={2} grow>
        {isBlank ? 'اسم الصنف' : line.name}
      </Text>
      {line.toCatalogue && <Chip tone="accent">يُحفظ</Chip>}
      <LineIcon name="down" color={c.muted} />
    </ChoiceBox>
  )
}

function Figures({ line, isLast, actions, focus }: WithLine) {
  const { key } = line
  const name = line.name || 'صنف'
  const symbol = useFormValue(({ currency }) => currencyInfo(currency).symbol)
  const decimals = useFormValue(billDecimals)
  return (
    <View style={styles.figures}>
      <View style={styles.qty}>
        <Muted size={11}>الكمية</Muted>
        {hasTypedSerials(line) ? (
          <Fixed figure={line.qty} />
        ) : (
          <NumericInput
            ref={focus.ref(key, 'qty')}
            aria-label={`الكمية، ${name}`}
            selectTextOnFocus
            value={line.qty}
            style={styles.field}
            onChangeText={(qty) => actions.change(key, (now) => ({ ...now, qty }))}
          />
        )}
      </View>
      <View style={styles.amount}>
        <Muted size={11}>{`سعر الشراء ${symbol}`}</Muted>
        <NumericInput
          ref={focus.ref(key, 'price')}
          aria-label={`سعر الشراء، ${name}`}
          placeholder="0"
          selectTextOnFocus
          value={line.cost}
          style={styles.field}
          onChangeText={(cost) => actions.change(key, (now) => ({ ...now, cost }))}
          onFlowNext={() => isLast && actions.addNext()}
        />
      </View>
      <View style={styles.amount}>
        <Muted size={11}>الإجمالي</Muted>
        <Fixed bold figure={formatMoney(lineValue(boughtOn(line, decimals), decimals), decimals)} />
      </View>
    </View>
  )
}

function Fixed({ figure, bold }: { figure: string; bold?: boolean }) {
  return (
    <FittedNum bold={bold} style={styles.besideField}>
      {figure}
    </FittedNum>
  )
}

const unitsByPurchase = groupedBy(({ purchaseId }: SerialUnit) => purchaseId)

function Devices({ line, actions }: Pick<WithLine, 'line' | 'actions'>) {
  const held = useHeldForm()
  const { id } = held.get()
  const registered = useData(({ serialUnits }) => unitsByPurchase(serialUnits).get(id)) ?? NO_ROWS
  const existing = useFormValue(({ lines }) => registeredOn(line, lines, registered))
  return (
    <SerialEntries
      existing={existing}
      entries={line.serials ?? NO_ROWS}
      bought={roundHalfUp(parseQty(line.qty))}
      onChange={(serials) =>
        actions.change(line.key, (now) =>
          withSerials(now, serials, existing.length, billDecimals(held.get())),
        )
      }
    />
  )
}

const styles = StyleSheet.create({
  card: { padding: 10, gap: 8, marginBottom: 10 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  choice: { flex: 1 },
  figures: { flexDirection: 'row', alignItems: 'flex-end', gap: 8 },
  qty: { flex: 5 },
  amount: { flex: 6 },
  field: { paddingHorizontal: 8 },
  besideField: { minHeight: TOUCH_TARGET, justifyContent: 'center' },
})
