/*
 * Takes down goods that leave the store for a project or come back from it. The hook useIssueForm
 * holds the lines, the date, the note and the saving, and this draws them and hands changes back
 * by line key. The direction picks only the wording here. Each line finds its product among the
 * hook's goods, and from it the units that can be chosen.
 */
import { StyleSheet, View } from 'react-native'

import { packChoice } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { useCapabilities } from '@/store/team/capabilities'
import { useMoneyText } from '@/store/views/moneyText'
import { useHasModule } from '@/store/views/settings'
import { IconButton } from '@/ui/controls/IconButton'
import { Field } from '@/ui/forms/Field'
import { Hint } from '@/ui/forms/Hint'
import { Input, NumericInput } from '@/ui/forms/Input'
import { PanelForm } from '@/ui/forms/PanelForm'
import { TextLink } from '@/ui/forms/TextLink'
import { UnitPicker } from '@/ui/forms/UnitPicker'
import { LineIcon } from '@/ui/icons/LineIcon'
import { DayField } from '@/ui/pickers/DayField'
import type { PickerOption } from '@/ui/pickers/OptionSheet'
import { Picker } from '@/ui/pickers/Picker'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { type IssueFormProps, type TypedLine, useIssueForm } from './useIssueForm'

/**
 * Keyed by direction, and both entries have the same three members, so the form can read them
 * without asking which way the goods go.
 */
const words = {
  out: {
    lead: (name: string) => `يخرج من المخزن ويُحسب على «${name}» بمتوسط تكلفته، ولا يُكتب على العميل فاتورة.`,
    cost: (amount: string) => `يُحسب على المشروع ${amount}`,
    action: 'اصرف للموقع',
  },
  back: {
    lead: () => 'ما زاد في الموقع يرجع للمخزن بالتكلفة التي خرج بها، وينقص من مواد المشروع.',
    cost: (amount: string) => `ينقص من مواد المشروع ${amount}`,
    action: 'أرجع للمخزن',
  },
} as const

export function IssueForm(props: IssueFormProps) {
  const { project, direction, onDone } = props
  // The cost is shown only to those who may see it, and only above zero, so an empty form has no
  // line about it.
  const { seeCost } = useCapabilities()
  const written = useMoneyText()
  // Lines are keyed by their own key and not by their place, so removing one from the middle
  // leaves the inputs of the others with their own text. The last remaining line gets no onRemove,
  // which keeps at least one on the form.
  const form = useIssueForm(props)
  const { lead, cost, action } = words[direction]
  // Built once here and shared by all the lines, as each picker offers the same goods.
  const options = form.goods.map(({ productId, name, detail }) => ({ value: productId, label: name, detail }))
  return (
    <PanelForm
      action={action}
      busy={form.isBusy}
      error={form.error}
      hasUnsavedWork={form.isTyped}
      onSave={form.save}
      onCancel={onDone}
    >
      <Hint>{lead(project.name)}</Hint>
      {form.lines.map((line, place) => (
        <IssueLine
          key={line.key}
          line={line}
          isFirst={place === 0}
          options={options}
          product={form.goods.find(({ productId }) => productId === line.productId)?.product}
          onChange={(change) => form.changeLine(line.key, change)}
          onRemove={form.lines.length > 1 ? () => form.removeLine(line.key) : undefined}
        />
      ))}
      <TextLink label="صنف آخر" onPress={form.addLine} />
      <DayField label="التاريخ" value={form.date} onChange={(date) => form.type({ date })} />
      <Field label="ملاحظة" hint="اختياري، مثل اسم السائق أو رقم الإذن.">
        <Input value={form.note} onChangeText={(note) => form.type({ note })} />
      </Field>
      {seeCost && form.cost > 0 && (
        <Text bold size={14}>
          {cost(written(form.cost))}
        </Text>
      )}
    </PanelForm>
  )
}

type IssueLineProps = {
  line: TypedLine
  /** It carries the label of the products for all. */
  isFirst: boolean
  options: readonly PickerOption[]
  /**
   * Undefined until a product is chosen, or when the chosen id is not among the goods. The line
   * then shows its quantity without a unit.
   */
  product: Product | undefined
  /**
   * Takes only what changed. Choosing another product also clears the pack, because a pack belongs
   * to the product it was picked for: a ton of 20 bags means nothing for sand.
   */
  onChange: (change: Partial<TypedLine>) => void
  onRemove: (() => void) | undefined
}

function IssueLine({ line, isFirst, options, product, onChange, onRemove }: IssueLineProps) {
  const { c } = useTheme()
  const hasPacks = useHasModule('packs')
  // With the module off, the product's packs are withheld, yet the line's own pack is still passed
  // in. The unit picker shows only if something is offered.
  const { offered, chosen } = packChoice(hasPacks ? product?.packs : undefined, line.pack)
  // A chosen pack goes before the product's own unit: cement counted in bags reads as bags, and as
  // tons once the ton is picked. With neither, the label has no brackets.
  const unit = (chosen ?? product)?.unit
  return (
    <View style={styles.line}>
      <View style={styles.row}>
        <View style={styles.grows}>
          <Picker
            label={isFirst ? 'الصنف' : undefined}
            title="الصنف"
            placeholder="اختر الصنف"
            value={line.productId}
            options={options}
            onChange={(productId) => onChange({ productId, pack: undefined })}
          />
        </View>
        {onRemove && (
          <View style={styles.remove}>
            <IconButton label="احذف السطر" onPress={onRemove}>
              <LineIcon name="close" size={16} color={c.inkSoft} />
            </IconButton>
          </View>
        )}
      </View>
      <View style={styles.row}>
        <View style={styles.grows}>
          <Field label={unit ? `الكمية (${unit})` : 'الكمية'}>
            <NumericInput
              aria-label="الكمية"
              placeholder="0"
              value={line.qty}
              onChangeText={(qty) => onChange({ qty })}
            />
          </Field>
        </View>
        {offered.length > 0 && (
          <View style={styles.grows}>
            <UnitPicker
              label="الوحدة"
              base={product?.unit}
              packs={offered}
              value={chosen}
              onChange={(pack) => onChange({ pack })}
            />
          </View>
        )}
      </View>
    </View>
  )
}

/**
 * Rows align at the bottom because only the first line's picker has a label above it, and the
 * inputs and the remove button should still stand level.
 */
const styles = StyleSheet.create({
  line: { gap: 8 },
  row: { flexDirection: 'row', alignItems: 'flex-end', gap: 8 },
  grows: { flex: 1 },
  // As tall as the field beside it, which may have its label above.
  remove: { height: TOUCH_TARGET, justifyContent: 'center' },
})
