/*
 * Lets the user choose an expense category from a sheet, or type the name of a new one. The field
 * holds a `CategoryRef`, which may point to a stored category, a suggested one or a name just
 * typed, and the parent owns that value. The search text lives inside the sheet's list; each
 * choice there goes up through `pick`, which reports it and closes the sheet.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import {
  type CategoryRef,
  categoryChoices,
  categoryRefName,
  onlyChoice,
  typedCategory,
} from '@/core/expenses/categoryRef'
import { NO_ROWS } from '@/core/records/lists'
import { useExpenseCategories } from '@/store/views/lists'
import { Field } from '@/ui/forms/Field'
import { SearchField } from '@/ui/forms/SearchField'
import { LineIcon, type LineIconName } from '@/ui/icons/LineIcon'
import { ChoiceBox } from '@/ui/pickers/ChoiceBox'
import { OptionRow, OptionScroll } from '@/ui/pickers/OptionSheet'
import { useChoiceSheet } from '@/ui/pickers/useChoiceSheet'
import { CardSheet } from '@/ui/sheets/CardSheet'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

type CategoryPickerProps = {
  value: CategoryRef
  /**
   * Called once for each choice, and also when the user clears the field.
   */
  onChange: (ref: CategoryRef) => void
  /** The app proposed it. */
  guessed?: boolean
  /** No name can be typed that is not there yet. */
  fixedOnly?: boolean
}

const LABEL = 'نوع المصروف'

/**
 * Hidden categories are loaded too, so an expense that already points to one still shows its name.
 * Kept outside the component, so every render passes the same object.
 */
const EVERY_CATEGORY = { includeArchived: true }

/** The category field of an expense. It writes nothing: a new category is made when the form is saved. */
export function CategoryPicker(props: CategoryPickerProps) {
  const { value, onChange, guessed, fixedOnly } = props
  const { c } = useTheme()
  // Until the categories are there, an empty list stands in, and the field can be drawn at once.
  const categories = useExpenseCategories(EVERY_CATEGORY) ?? NO_ROWS
  const { isOpen, box, finish, dismiss } = useChoiceSheet()
  const shown = categoryRefName(value, categories) || 'اختر نوعًا'

  // Every way of choosing ends here: a tapped row, a typed name, the clearing row and the
  // keyboard's done key. Closing the sheet without a choice goes through `dismiss` and leaves the
  // value as it was.
  const pick = (ref: CategoryRef) => {
    onChange(ref)
    finish()
  }

  // `Choices` is mounted only while the sheet is open, so its search text starts blank at each
  // opening. The mark of a proposal needs a value as well as `guessed`, so a cleared field does
  // not carry it.
  return (
    <>
      <Field label={LABEL}>
        <ChoiceBox {...box} aria-label={`${LABEL}: ${shown}`} reachable={!value}>
          <Text tone={value ? c.ink : c.muted} numberOfLines={1} grow>
            {shown}
          </Text>
          {guessed && value ? <Muted size={11}>مقترح</Muted> : null}
          <LineIcon name="down" color={c.muted} />
        </ChoiceBox>
      </Field>
      <CardSheet hasOwnList visible={isOpen} label={LABEL} onClose={dismiss}>
        <Text role="heading" aria-level={2} bold size={16} style={styles.title}>
          {LABEL}
        </Text>
        {isOpen && <Choices value={value} categories={categories} fixedOnly={fixedOnly} onPick={pick} />}
      </CardSheet>
    </>
  )
}

type ChoicesProps = Pick<CategoryPickerProps, 'value' | 'fixedOnly'> & {
  categories: Parameters<typeof categoryChoices>[1]
  onPick: (ref: CategoryRef) => void
}

function Choices({ value, categories, fixedOnly, onPick }: ChoicesProps) {
  const { c } = useTheme()
  const [text, setText] = useState('')
  const choices = categoryChoices(text, categories, fixedOnly)
  const { own, suggested, typed } = choices
  // The row that clears the field does not count: it can stand above the notice that nothing was
  // found.
  const isEmpty = own.length === 0 && suggested.length === 0 && !typed

  // The done key picks only where `onlyChoice` gives a single answer; otherwise nothing happens
  // and the sheet stays open for more typing.
  const submit = () => {
    const only = onlyChoice(choices)
    if (only) onPick(only)
  }
  // Draws all four kinds of row: own, suggested, typed and clearing. The ref serves as key and as
  // value, and the clearing row is never marked as chosen.
  const row = (ref: CategoryRef, label: string, isFirst: boolean, icon?: LineIconName) => (
    <OptionRow
      key={ref}
      option={{
        value: ref,
        label,
        leading: icon && <LineIcon name={icon} size={16} color={c.inkSoft} />,
      }}
      isFirst={isFirst}
      isChosen={ref !== '' && ref === value}
      onPress={() => onPick(ref)}
    />
  )

  // `isFirst` starts afresh under the heading, so the first suggestion is drawn like the first row
  // of a list. A typed name becomes a ref through `typedCategory`, and nothing is stored here.
  return (
    <>
      <View style={styles.search}>
        <SearchField
          placeholder={fixedOnly ? 'ابحث عن نوع' : 'ابحث أو أضف نوعًا'}
          returnKeyType="done"
          submitBehavior="submit"
          value={text}
          onChangeText={setText}
          onSubmitEditing={submit}
        />
      </View>
      <OptionScroll>
        {own.map(({ id, name }, at) => row(id, name, at === 0))}
        {suggested.length > 0 && (
          <Muted role="heading" aria-level={3} bold size={12} style={styles.heading}>
            مقترحة
          </Muted>
        )}
        {suggested.map(({ id, name }, at) => row(id, name, at === 0))}
        {typed && row(typedCategory(typed), `أضف «${typed}»`, false, 'plus')}
        {value !== '' && row('', 'بدون نوع', false, 'close')}
        {isEmpty && (
          <Muted role="status" size={14} align="center" style={styles.nothing}>
            لا توجد نتائج
          </Muted>
        )}
      </OptionScroll>
    </>
  )
}

const styles = StyleSheet.create({
  title: { marginBottom: 8 },
  search: { marginBottom: 8 },
  heading: { paddingHorizontal: 16, paddingTop: 12, paddingBottom: 4 },
  nothing: { paddingVertical: 24 },
})
