/*
 * Shows the sheet on which a recurring invoice is set up or edited. One call of `useScheduleForm`
 * holds all the form's state; the pickers and fields read from it and hand back partial changes,
 * and `ScheduleLines` gets the same object for the goods. The footer tells what saving would lead
 * to, from values the hook works out anew on each render. Only the tax field keeps state of its
 * own, about whether it is unfolded.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { CustomerRecord } from '@/core/parties/parties'
import type { RecurringInvoice } from '@/core/sales/recurring'
import { isWeekly, MAX_DAY_OF_MONTH, monthOptions, RHYTHMS } from '@/core/sales/rhythm'
import { TAX_LABEL, TaxField } from '@/features/sales/editor/TaxField'
import { useMoneyText } from '@/store/views/moneyText'
import { useWords } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { OfferButton } from '@/ui/controls/OfferButton'
import { Field } from '@/ui/forms/Field'
import { Input } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { Picker } from '@/ui/pickers/Picker'
import { EditSheet } from '@/ui/sheets/EditSheet'
import { Text } from '@/ui/text/Text'
import { ScheduleLines } from './ScheduleLines'
import { useScheduleForm } from './useScheduleForm'

type ScheduleSheetProps = { customer: CustomerRecord; existing?: RecurringInvoice; onClose: () => void }

const RHYTHM_OPTIONS = RHYTHMS.map(({ key, label }) => ({ value: key, label }))
/**
 * The pickers here work with strings, while the form holds month and day as numbers. Values are
 * turned into text on the way in and back with `Number` on the way out.
 */
const MONTHS = monthOptions().map(({ value, label }) => ({ value: String(value), label }))
/**
 * Counts from 1 to `MAX_DAY_OF_MONTH` inclusive: index 0 gives day 1. The list stops there so that
 * the chosen day exists in every month, February included.
 */
const DAYS = Array.from({ length: MAX_DAY_OF_MONTH }, (_, at) => ({
  value: String(at + 1),
  label: String(at + 1),
}))

/** Sets up an invoice that writes itself again and again. */
export function ScheduleSheet({ customer, existing, onClose }: ScheduleSheetProps) {
  const { item } = useWords()
  const written = useMoneyText()
  // Call this once per sheet. A second call would hold another form, and the lines would no longer
  // belong to the total and the save button.
  const editing = useScheduleForm(customer, existing, onClose)
  const { form, change, firstRun } = editing
  // The rhythm decides which pickers appear. A weekly one has no day of the month to ask for, a
  // month is asked for only when yearly, and the first run only where there are days to choose
  // from. Hidden values stay in the form, so switching the rhythm back finds them again.
  return (
    <EditSheet
      title="فوترة دورية"
      subtitle={customer.name}
      busy={editing.isBusy}
      isTyped={editing.isTyped}
      onClose={onClose}
      footer={
        <>
          {editing.total !== undefined && (
            <Text size={14} align="center">{`في كل فاتورة نحو ${written(editing.total)}`}</Text>
          )}
          {editing.billsToday && (
            <Text bold size={14} align="center">
              عند الحفظ تُكتب فاتورة اليوم
            </Text>
          )}
          <RefusalNote text={editing.error} />
          <Button busy={editing.isBusy} onPress={editing.save}>
            {existing ? 'حفظ التعديل' : 'جدولة'}
          </Button>
        </>
      }
    >
      <Picker
        label="التكرار"
        flow={false}
        value={form.rhythm}
        options={RHYTHM_OPTIONS}
        onChange={(rhythm) => change({ rhythm })}
      />
      {!isWeekly(form.rhythm) && (
        <Picker
          label="يوم الفاتورة"
          hint={`حتى ${MAX_DAY_OF_MONTH}، ليقع في كل شهر`}
          flow={false}
          value={String(form.day)}
          options={DAYS}
          onChange={(day) => change({ day: Number(day) })}
        />
      )}
      {form.rhythm === 'y1' && (
        <Picker
          label="الشهر"
          flow={false}
          value={String(form.month)}
          options={MONTHS}
          onChange={(month) => change({ month: Number(month) })}
        />
      )}
      {firstRun.choices.length > 0 && (
        <Picker
          label="أول فاتورة"
          flow={false}
          value={firstRun.chosen}
          options={firstRun.choices.map(({ iso, label }) => ({ value: iso, label }))}
          onChange={(day) => change({ firstRun: day })}
        />
      )}
      <ScheduleLines editing={editing} />
      <ScheduleTax text={form.taxText} onChange={(taxText) => change({ taxText })} />
      <Field label="ملاحظة على الفاتورة">
        <Input
          placeholder={item === 'صنف' ? 'مثل: إيجار شهر' : 'مثل: أتعاب شهر'}
          value={form.note}
          onChangeText={(note) => change({ note })}
        />
      </Field>
    </EditSheet>
  )
}

type ScheduleTaxProps = { text: string; onChange: (text: string) => void }

/**
 * Offers the tax as a button until it is wanted or already has a text, then shows the field for as
 * long as the sheet is mounted.
 */
function ScheduleTax({ text, onChange }: ScheduleTaxProps) {
  const [isWanted, setWanted] = useState(false)
  // Goes from false to true and not back. If the field followed `text` directly, clearing a rate
  // to type another would fold it away under the user's fingers. The guard below also keeps
  // setting state during render from looping.
  const [wasFilled, setFilled] = useState(text !== '')
  // What was typed before may come back a moment after the form has opened.
  if (text !== '' && !wasFilled) setFilled(true)
  // Focus is taken only after the button was pressed; a rate that was filled in beforehand must
  // not open the keyboard.
  if (isWanted || wasFilled) return <TaxField autoFocus={isWanted} text={text} onChange={onChange} />
  return (
    <View style={styles.row}>
      <OfferButton onPress={() => setWanted(true)}>{TAX_LABEL}</OfferButton>
    </View>
  )
}

const styles = StyleSheet.create({ row: { flexDirection: 'row' } })
