/*
 * Shows one product that was sold without a cost and lets a member who manages the catalogue type
 * that cost. The row tells how much was sold, then picks between the form and a sentence that says
 * why there is none. The form holds only the typed text; everything else is worked out from it on
 * each render, and the amount goes out through two callbacks, one to save it and one to put it on
 * past sales too.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { inParts } from '@/core/catalogue/unitWords'
import { PAST_INVOICE } from '@/core/reports/costBackfill'
import { counted, NOUNS } from '@/core/values/counted'
import { formatDayShort } from '@/core/values/days'
import { type MoneyAmount, parseUnitCost, unitCostText } from '@/core/values/money'
import { formatNumber, isPositive } from '@/core/values/numbers'
import { isTypedZero } from '@/core/values/typedNumbers'
import type { UnitName } from '@/core/values/units'
import { useCapabilities } from '@/store/team/capabilities'
import { useMoneyText } from '@/store/views/moneyText'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'
import { Card } from '@/ui/page/Card'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import type { Uncosted } from './useUncosted'

type CostRowProps = {
  item: Uncosted
  isBusy: boolean
  onSave: (cost: MoneyAmount) => void
  /** `isNew` is a cost that the product does not have yet. */
  onApply: (cost: MoneyAmount, isNew: boolean) => void
}

export function CostRow({ item, ...actions }: CostRowProps) {
  const written = useMoneyText()
  const { manageCatalogue } = useCapabilities()
  const { name, qty, revenue, isInDishes, isBaked, lastSold, product } = item
  // Left empty for baked goods, so the sentence goes without a quantity. When the quantity can't
  // be told in parts, the plain number stands in.
  const ofIt = isBaked ? '' : ` منه ${inParts(qty, product) ?? formatNumber(qty)}`
  const gone = isInDishes ? `دخل${ofIt} في مبيعات` : `بيع${ofIt}`
  return (
    <Card style={styles.card}>
      <View>
        <Text bold numberOfLines={1}>
          {name}
        </Text>
        <Muted size={12.5}>{`${gone} بـ ${written(revenue)}، آخرها ${formatDayShort(lastSold)}`}</Muted>
      </View>
      {!product ? (
        <Muted>حُذف هذا الصنف من الأصناف، فلا تُضاف له تكلفة.</Muted>
      ) : manageCatalogue ? (
        <CostForm item={item} current={product.cost} unit={product.unit} {...actions} />
      ) : (
        <Muted>إضافة التكلفة لمن يدير الأصناف.</Muted>
      )}
    </Card>
  )
}

type CostFormProps = CostRowProps & { current: MoneyAmount; unit: UnitName }

function CostForm({ item, current, unit, isBusy, onSave, onApply }: CostFormProps) {
  const { name, past } = item
  const decimals = useSetting('decimals')
  // The text is set on the first render and later changes of `current` don't rewrite it. A cost of
  // zero starts as an empty field, which leaves the placeholder visible.
  const [text, setText] = useState(current > 0 ? unitCostText(current, decimals) : '')
  const typed = parseUnitCost(text, decimals, current)
  const isChanged = isPositive(typed) && typed !== current
  // Zero is not positive, so `isChanged` misses it. It counts as an answer only while the product
  // has no cost: over a cost of 2,500 a typed zero changes nothing.
  const isFree = current === 0 && isTypedZero(text)
  useLeaveQuestion(isChanged || isFree)
  // With an empty field the cost that the product has is the one applied, and `onApply` then gets
  // `isNew` as false. With 2,500 stored and 3,000 typed, 3,000 is applied as a new one.
  const cost = isPositive(typed) ? typed : current
  const reach = counted(past.documents, PAST_INVOICE)
  return (
    <>
      <Field label={`سعر الشراء لكل ${unit}`}>
        <NumericInput
          placeholder="0"
          aria-label={`سعر شراء ${name} لكل ${unit}`}
          value={text}
          onChangeText={setText}
        />
      </Field>
      {cost > 0 && past.documents > 0 ? (
        <View style={styles.buttons}>
          <Button busy={isBusy} onPress={() => onApply(cost, isChanged)}>
            {isChanged ? `احفظ وطبّق على ${reach}` : `طبّق على ${reach}`}
          </Button>
          {isChanged && (
            <Button variant="ghost" disabled={isBusy} onPress={() => onSave(typed)}>
              احفظ فقط
            </Button>
          )}
        </View>
      ) : (
        <Button
          variant="secondary"
          busy={isBusy}
          disabled={!isChanged && !isFree}
          onPress={() => onSave(typed)}
        >
          حفظ التكلفة
        </Button>
      )}
      {past.documents === 0 && past.locked > 0 && (
        <Muted size={12.5}>
          {`مبيعاته التي بلا تكلفة في فترة مقفلة (${counted(past.locked, NOUNS.invoice)})، فتبقى كما هي.`}
        </Muted>
      )}
    </>
  )
}

const styles = StyleSheet.create({ card: { gap: 12 }, buttons: { gap: 4 } })
