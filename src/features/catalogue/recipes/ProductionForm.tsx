import { useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { productionPlanOn, saveProduction } from '@/books/stock/production'
import type { Product } from '@/core/catalogue/product'
import type { Rows } from '@/core/records/lists'
import { newId } from '@/core/records/record'
import type { ProductionRunPlan, ProductionTake } from '@/core/stock/production'
import { isoDay } from '@/core/values/days'
import { parseQty } from '@/core/values/typedNumbers'
import { type Quantity, roundQty } from '@/core/values/units'
import { FigureField } from '@/features/catalogue/FigureField'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { Input } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { IconTile } from '@/ui/icons/IconTile'
import { Caution } from '@/ui/notices/Caution'
import { refusalText } from '@/ui/notices/refusals'
import { DayField } from '@/ui/pickers/DayField'
import { Amount, UnitAmount } from '@/ui/text/Amount'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { radius } from '@/ui/theme/tokens'

type ProductionFormProps = {
  /** As it is stored: a run follows the stored recipe. */
  product: Product
  /** With its stock of now. */
  catalog: Rows<Product>
  /** The recipe on screen is another than the stored one. */
  unsaved: boolean
  onClose: () => void
  onDone: (made: Quantity) => void
}

/** Records a run: ingredients leave the stock, and what they make enters it. A shortage warns and stops nothing. */
export function ProductionForm({ product, catalog, unsaved, onClose, onDone }: ProductionFormProps) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  const [id] = useState(newId)
  const [typed, setTyped] = useState('')
  const [date, setDate] = useState(isoDay)
  const [note, setNote] = useState('')
  const { isBusy, error, submit } = useSubmit((failure) =>
    refusalText(failure, 'تعذّر تسجيل الإنتاج. حاول مجددًا.'),
  )
  const qty = parseQty(typed)
  const plan = useMemo(
    () => (qty > 0 ? productionPlanOn(date, product, qty, catalog, decimals) : undefined),
    [date, product, qty, catalog, decimals],
  )

  const save = () =>
    submit(async () => {
      await saveProduction({ id, productId: product.id, qty, date, note })
      onDone(qty)
    })

  return (
    <View style={[styles.box, { borderColor: c.accentFg }]}>
      <View style={styles.line}>
        <IconTile name="box" />
        <View style={styles.grows}>
          <Text bold>{`إنتاج: ${product.name}`}</Text>
          <Muted size={12}>يُخرج المكونات من المخزون ويضيف الكمية المصنوعة إلى المخزون بتكلفة مكوناتها.</Muted>
        </View>
      </View>
      {unsaved && <Caution>احفظ المكونات أولًا: يُسجَّل الإنتاج حسب المكونات المحفوظة.</Caution>}
      <View style={styles.line}>
        <FigureField
          label={`الكمية المصنوعة${product.unit ? ` (${product.unit})` : ''}`}
          autoFocus
          selectTextOnFocus
          value={typed}
          onChange={setTyped}
        />
        <View style={styles.grows}>
          <DayField
            flow={false}
            label="التاريخ"
            accessibilityLabel="تاريخ الإنتاج"
            value={date}
            onChange={setDate}
          />
        </View>
      </View>
      <Field label="ملاحظة">
        <Input placeholder="اختيارية" value={note} onChangeText={setNote} />
      </Field>
      {plan && <Plan plan={plan} />}
      <RefusalNote text={error} />
      <View style={styles.line}>
        <Button busy={isBusy} disabled={qty <= 0 || unsaved} onPress={save} style={styles.grows}>
          سجّل الإنتاج
        </Button>
        <Button variant="secondary" disabled={isBusy} onPress={onClose}>
          إلغاء
        </Button>
      </View>
    </View>
  )
}

function Plan({ plan: { takes, unitCost, total, warnings } }: { plan: ProductionRunPlan }) {
  return (
    <>
      {takes.length > 0 && (
        <View>
          {takes.map((take) => (
            <Take key={take.productId} take={take} />
          ))}
        </View>
      )}
      <View style={styles.costs}>
        <Text size={13}>تكلفة الوحدة</Text>
        <UnitAmount value={unitCost} />
        <Text size={13}>· الإجمالي</Text>
        <Amount value={total} />
      </View>
      {warnings.map((warning) => (
        <Caution key={warning}>{warning}</Caution>
      ))}
    </>
  )
}

function Take({ take: { name, unit, qty, onHand, short } }: { take: ProductionTake }) {
  const { c } = useTheme()
  const look = { size: 13, tone: short ? c.debt : c.muted }
  const figure = { ...look, bold: short }
  return (
    <Text {...look}>
      {`${name} يحتاج `}
      <Text {...figure}>{`${roundQty(qty)}${unit ? ` ${unit}` : ''}`}</Text>
      {'، المتاح '}
      <Text {...figure}>{roundQty(onHand)}</Text>
    </Text>
  )
}

const styles = StyleSheet.create({
  box: { gap: 12, padding: 12, borderWidth: 1, borderRadius: radius },
  line: { flexDirection: 'row', alignItems: 'flex-start', gap: 10 },
  grows: { flex: 1 },
  costs: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'baseline', columnGap: 6 },
})
