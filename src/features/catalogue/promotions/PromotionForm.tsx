/*
 * Lets the user create, change or delete a promotion on one screen. The texts live in
 * `usePromotionForm`; every field shows its part of them and hands edits back through `change`, so
 * the scope fields and the summary work from the same form. The summary turns those texts into a
 * scope and a percentage with the helpers of `promotionForm`, and shows what the promotion would
 * reach before it is saved. Saving goes through the hook, while deleting goes through
 * `askToDelete`.
 */
import { useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { coveredProducts, MAX_PCT, type Promotion, reducedPrice } from '@/core/catalogue/promotions'
import { NOUNS } from '@/core/values/counted'
import { formatDay, type IsoDay } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { useCategories, useProducts } from '@/store/views/lists'
import { useSetting } from '@/store/views/settings'
import { useStyles } from '@/store/views/styles'
import { Button } from '@/ui/controls/Button'
import { FlowScope } from '@/ui/flow/FlowScope'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { Card } from '@/ui/page/Card'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { DayPicker } from '@/ui/pickers/DayPicker'
import { Picker } from '@/ui/pickers/Picker'
import { Group } from '@/ui/settings/Group'
import { Toggle } from '@/ui/settings/rows'
import { Count } from '@/ui/text/Count'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import {
  type PromotionForm as PromotionTexts,
  promotionInput,
  SCOPE_KINDS,
  scopeOf,
  seasonsToChoose,
} from './promotionForm'
import { askToDelete } from './usePromotionActions'
import { type PromotionEditing, usePromotionForm } from './usePromotionForm'

/**
 * Without a promotion the form opens for a new one, which changes the title and the save button
 * and leaves out the delete button.
 */
type PromotionFormProps = { promotion: Promotion | undefined; onDone: () => void }

export function PromotionForm({ promotion, onDone }: PromotionFormProps) {
  // `onDone` goes to the hook here and to `askToDelete` below, since the form can be finished with
  // in either way.
  const editing = usePromotionForm(promotion, onDone)
  // Each field passes `change` only the part it edits, for example `{ name }`, and leaves the
  // others out.
  const { form, change } = editing
  return (
    <Screen>
      <PageHeader back title={promotion ? 'تعديل التخفيض' : 'تخفيض جديد'} />
      <FormScroll contentContainerStyle={styles.form}>
        <FlowScope>
          <Card style={styles.fields}>
            <Field label="اسم التخفيض">
              <Input
                placeholder="مثال: تخفيضات نهاية الصيف"
                value={form.name}
                onChangeText={(name) => change({ name })}
              />
            </Field>
            <Field label="نسبة التخفيض %">
              <NumericInput
                placeholder="30"
                value={form.pct}
                onChangeText={(text) => change({ pct: text })}
              />
            </Field>
            <View style={styles.days}>
              <DayButton word="من" value={form.from} onChange={(from) => change({ from })} />
              <DayButton word="إلى" value={form.to} onChange={(to) => change({ to })} />
            </View>
          </Card>
          <ScopeFields {...editing} />
        </FlowScope>
        <Card>
          <Summary form={form} />
        </Card>
        <RefusalNote text={editing.error} />
        <Button busy={editing.isBusy} onPress={editing.save}>
          {promotion ? 'احفظ التعديل' : 'أضف التخفيض'}
        </Button>
        {promotion && (
          <Button variant="danger" disabled={editing.isBusy} onPress={() => askToDelete(promotion, onDone)}>
            حذف
          </Button>
        )}
      </FormScroll>
    </Screen>
  )
}

type DayButtonProps = { word: string; value: IsoDay; onChange: (day: IsoDay) => void }

/**
 * Each button keeps its own open state, so the pickers for the first and the last day open
 * independently of each other.
 */
function DayButton({ word, value, onChange }: DayButtonProps) {
  const [isPicking, setPicking] = useState(false)
  const dateFormat = useSetting('dateFormat')
  // Picking a day hands it to the form and closes the picker. Closing the picker without a pick
  // leaves the day as it was.
  const pick = (day: IsoDay) => {
    onChange(day)
    setPicking(false)
  }
  return (
    <>
      <Button variant="secondary" onPress={() => setPicking(true)} style={styles.day}>
        {`${word} ${formatDay(value, dateFormat)}`}
      </Button>
      <DayPicker future visible={isPicking} value={value} onPick={pick} onClose={() => setPicking(false)} />
    </>
  )
}

/**
 * Shows the kind of scope and, below it, only the field that belongs to that kind. Changing the
 * kind sends nothing but `kind`, so a season, category or set of items chosen earlier is still
 * there when the user switches back. `scopeOf` later reads only the part under the shown kind.
 */
function ScopeFields({ form, change }: PromotionEditing) {
  // Decides whether specific items are offered as a kind. A form that already stands on 'items'
  // keeps that option even without garments, or the picker would have no option to match its
  // value.
  const garments = useStyles()
  const categories = useCategories('product') ?? []
  // Where no goods have sizes and colours, there would be none to choose.
  const kinds = SCOPE_KINDS.filter(
    ({ value }) => value !== 'items' || value === form.kind || Boolean(garments?.length),
  )
  // Hands over a new list, since the form's own is read-only. With 'a' and 'b' chosen, switching
  // 'a' off gives just 'b', and switching it on again gives 'b', 'a'.
  const switchStyle = (id: string, on: boolean) =>
    change({ styleIds: on ? [...form.styleIds, id] : form.styleIds.filter((other) => other !== id) })

  return (
    <>
      <Card style={styles.fields}>
        <Picker label="يشمل" value={form.kind} options={kinds} onChange={(kind) => change({ kind })} />
        {form.kind === 'season' && (
          <Picker
            label="الموسم"
            placeholder="اختر الموسم"
            value={form.season}
            options={seasonsToChoose(garments, form.season).map((season) => ({
              value: season,
              label: season,
            }))}
            onChange={(season) => change({ season })}
          />
        )}
        {form.kind === 'category' && (
          <Picker
            label="التصنيف"
            hint={categories.length === 0 ? 'لا توجد تصنيفات بعد. أضف التصنيف حين تعدّل الصنف.' : undefined}
            placeholder="اختر التصنيف"
            value={form.categoryId}
            options={categories.map(({ id, name }) => ({ value: id, label: name }))}
            onChange={(categoryId) => change({ categoryId })}
          />
        )}
      </Card>
      {form.kind === 'items' && (
        <Group>
          {garments?.map(({ id, name }, index) => (
            <Toggle
              key={id}
              label={name}
              divided={index > 0}
              value={form.styleIds.includes(id)}
              onChange={(on) => switchStyle(id, on)}
            />
          ))}
        </Group>
      )}
    </>
  )
}

/** How many products it reaches, and what becomes of the first one's price. */
function Summary({ form }: { form: PromotionTexts }) {
  const { c } = useTheme()
  const catalog = useProducts()
  const garments = useStyles()
  const decimals = useSetting('decimals')
  // The four scope fields are taken out so that the memo can depend on them and not on `form`.
  // Typing a name or a percentage then doesn't work out the covered products again.
  const { kind, season, categoryId, styleIds } = form
  // `scopeOf` is called inside the memo because it builds a new object on each call. As a
  // dependency, that object would differ on every render and the memo would never hold.
  const covered = useMemo(
    () => coveredProducts(scopeOf({ kind, season, categoryId, styleIds }), catalog, garments),
    [kind, season, categoryId, styleIds, catalog, garments],
  )
  // The percentage is typed text, and `promotionInput` parses it, so Arabic digits such as ٣٠
  // count as 30 here too.
  const { pct } = promotionInput(form)
  // Undefined when nothing is covered. The count is then shown without an example.
  const [first] = covered
  // Given to the text and to every count and number inside it, so that the sentence keeps one size
  // and one tone.
  const figures = { size: 13, tone: c.inkSoft }
  // The example needs a covered product and a percentage above 0 and no higher than `MAX_PCT`.
  // While the field is empty or out of that range, only the count is shown. The arrow follows the
  // right-to-left reading, from the present price to the reduced one.
  return (
    <Text {...figures}>
      {'يشمل '}
      <Count n={covered.length} of={NOUNS.product} {...figures} />
      {first && pct > 0 && pct <= MAX_PCT && (
        <>
          {` · مثال: ${first.name} `}
          <Num {...figures}>{formatMoney(first.salePrice, decimals)}</Num>
          {' ← '}
          <Num {...figures}>{formatMoney(reducedPrice(first.salePrice, pct, decimals), decimals)}</Num>
        </>
      )}
    </Text>
  )
}

/**
 * The `flex: 1` on `day` makes the two day buttons share the row equally, whatever the length of
 * their dates.
 */
const styles = StyleSheet.create({
  form: { gap: 12, paddingHorizontal: 16, paddingBottom: 24 },
  fields: { gap: 14 },
  days: { flexDirection: 'row', gap: 10 },
  day: { flex: 1 },
})
