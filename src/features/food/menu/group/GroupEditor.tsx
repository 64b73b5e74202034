/** One question that the cashier asks with a dish, and its answers. */
import { useMemo } from 'react'
import { StyleSheet } from 'react-native'

import type { ModifierGroup } from '@/core/catalogue/menu'
import type { Product } from '@/core/catalogue/product'
import { byName } from '@/core/records/names'
import { showAlert } from '@/platform/device/alerts'
import { useViewAs } from '@/store/writes/viewAs'
import { Button } from '@/ui/controls/Button'
import { Segmented } from '@/ui/controls/Segmented'
import { Field } from '@/ui/forms/Field'
import { FormBar } from '@/ui/forms/FormBar'
import { Input } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { LineIcon } from '@/ui/icons/LineIcon'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { Card } from '@/ui/page/Card'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { SectionTitle } from '@/ui/page/SectionTitle'
import { Picker } from '@/ui/pickers/Picker'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { GroupForm } from './groupForm'
import { OptionCard } from './OptionCard'
import { useGroupForm } from './useGroupForm'

/**
 * Without a group the editor makes a new one: the header shows a general title and there is no
 * delete button.
 */
type GroupEditorProps = { group: ModifierGroup | undefined; catalog: readonly Product[] }

const LONGEST_NAME = 40

const REQUIRED = [
  { value: false, label: 'اختياري' },
  { value: true, label: 'مطلوب' },
] as const

/**
 * The values are text because the form holds max as text. '0' is the choice without a limit, not a
 * limit of zero.
 */
const LIMITS = [
  { value: '1', label: 'واحد فقط' },
  ...['2', '3', '4', '5'].map((most) => ({ value: most, label: most })),
  { value: '0', label: 'بلا حد' },
]

/**
 * Draws the form and leaves its state to useGroupForm: the fields, the list of options, the
 * problem text and the busy flag all come from there, and each control calls back into it. While
 * the app is viewed as a member, save is disabled and delete is hidden. Delete is also disabled
 * during a write, so it can't start on top of a save.
 */
export function GroupEditor({ group, catalog }: GroupEditorProps) {
  const { c } = useTheme()
  const mayChange = useViewAs() === null
  const editing = useGroupForm(group, catalog)
  const { form, isBusy, change } = editing
  // Each typed letter renders the editor again. The memo keeps the sorting to changes of the
  // catalogue, and all option cards share the one list.
  const products = useMemo(
    () => byName(catalog).map(({ id, name }) => ({ value: id, label: name })),
    [catalog],
  )
  return (
    <Screen>
      <PageHeader back title={group?.name ?? 'مجموعة جديدة'} subtitle="اختيارات يسألها الكاشير مع الطبق" />
      <FormScroll
        contentContainerStyle={styles.form}
        footer={
          <FormBar>
            <RefusalNote text={editing.problem} />
            <Button busy={isBusy} disabled={!mayChange} onPress={editing.save}>
              احفظ المجموعة
            </Button>
          </FormBar>
        }
      >
        <Question form={form} change={change} />
        <SectionTitle>الاختيارات</SectionTitle>
        {form.options.map((option, place) => (
          <OptionCard
            key={option.id}
            option={option}
            place={place + 1}
            products={products}
            catalog={catalog}
            onChange={(edit) => editing.changeOption(option.id, edit)}
            onRemove={() => editing.removeOption(option.id)}
          />
        ))}
        <Button variant="secondary" icon={<LineIcon name="plus" color={c.ink} />} onPress={editing.addOption}>
          أضف اختيارًا
        </Button>
        {group && mayChange && (
          <Button variant="danger" disabled={isBusy} onPress={() => askToDelete(group, editing.remove)}>
            احذف المجموعة
          </Button>
        )}
      </FormScroll>
    </Screen>
  )
}

/**
 * Each control passes on just the field it changes, and the editor's change merges it into the
 * form.
 */
function Question({ form, change }: { form: GroupForm; change: (fields: Partial<GroupForm>) => void }) {
  const { name, isRequired, max } = form
  // A group may hold a maximum that is not offered here, such as '7'. It is then added at the end,
  // giving seven choices in place of six, so that the picker can show the current value; a maximum
  // of '3' leaves the list as it is.
  const limits = LIMITS.some(({ value }) => value === max) ? LIMITS : [...LIMITS, { value: max, label: max }]
  return (
    <Card style={styles.fields}>
      <Field label="اسم المجموعة">
        <Input
          placeholder="مثلًا: الصوص، الإضافات، المشروب"
          maxLength={LONGEST_NAME}
          value={name}
          onChangeText={(text) => change({ name: text })}
        />
      </Field>
      <Field
        label="مطلوب أم اختياري"
        hint={isRequired ? 'لا يمكن للكاشير إضافة الطبق قبل الاختيار منها.' : 'يمكن للكاشير تجاوزها.'}
      >
        <Segmented
          options={REQUIRED}
          value={isRequired}
          onChange={(required) => change({ isRequired: required })}
        />
      </Field>
      <Picker
        label="الحد الأقصى للاختيار"
        value={max}
        options={limits}
        onChange={(most) => change({ max: most })}
      />
    </Card>
  )
}

/**
 * Only opens the question; remove runs if the destructive button is pressed. The name is that of
 * the stored group, so a new name still being typed does not appear. The delete button has to stay
 * last, as the page's test answers with the last one.
 */
function askToDelete({ name }: ModifierGroup, remove: () => void): void {
  showAlert({
    title: `حذف «${name}»؟`,
    message: 'تُحذف من كل الأصناف المربوطة بها، ولا تتغيّر الفواتير السابقة.',
    buttons: [
      { text: 'تراجع', style: 'cancel' },
      { text: 'احذفها', style: 'destructive', onPress: remove },
    ],
  })
}

const styles = StyleSheet.create({
  form: { gap: 12, paddingHorizontal: 16, paddingBottom: 24 },
  fields: { gap: 14 },
})
