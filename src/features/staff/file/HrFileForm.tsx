/*
 * Draws the form for an employee's HR file: contract, probation, nationality, attendance details
 * and notes. The values, the saving and the refusals are held by `useHrFileForm`; each field here
 * reads its value from `form` and sends back a change naming only its own key. Fields come and go
 * with the values, such as the contract's end, which is asked for only when the kind is `fixed`.
 * Texts that are not set are held as the empty text, and the day fields turn it into `undefined`,
 * meaning no day.
 */
import { StyleSheet, View } from 'react-native'

import type { RecordId } from '@/core/records/record'
import { LIMITS } from '@/core/sales/formChoices'
import { CONTRACT_KIND_LABEL, type HrFile, NATIONALITY_LABEL } from '@/core/staff/hrFile'
import { LongField } from '@/features/parties/fields/partyInputs'
import { useSchedules } from '@/store/views/staff'
import { Button } from '@/ui/controls/Button'
import { FlowScope } from '@/ui/flow/FlowScope'
import { Field } from '@/ui/forms/Field'
import { figureFieldStyle, Input } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { TextLink } from '@/ui/forms/TextLink'
import { Card } from '@/ui/page/Card'
import { DayField } from '@/ui/pickers/DayField'
import { Picker } from '@/ui/pickers/Picker'
import { Text } from '@/ui/text/Text'
import { useHrFileForm } from './useHrFileForm'

/**
 * Makes picker options out of a table of labels: the key becomes the value, in the table's own
 * order. A kind added to the table thus appears in the picker with no change here.
 */
const optionsOf = (labels: Readonly<Record<string, string>>) =>
  Object.entries(labels).map(([value, label]) => ({ value, label }))

/**
 * The empty value comes first and lets the user leave the contract unstated, or take back an
 * earlier choice. It has to be added by hand, being no key of the label table.
 */
const CONTRACTS = [{ value: '', label: 'غير مذكور' }, ...optionsOf(CONTRACT_KIND_LABEL)]

const NATIONALITIES = [{ value: '', label: 'غير مذكورة' }, ...optionsOf(NATIONALITY_LABEL)]

/**
 * `file` is null for an employee who has no file yet.
 */
type HrFileFormProps = { employeeId: RecordId; file: HrFile | null; onDone: () => void }

export function HrFileForm({ employeeId, file, onDone }: HrFileFormProps) {
  // Hiding the contract's end does not itself change `form.contractEnd`; this component only stops
  // drawing the field. The probation day is different: its link sets the empty text, which also
  // makes the link disappear.
  const { form, change, hasAttendance, isBusy, error, save, close } = useHrFileForm(employeeId, file, onDone)
  return (
    <FlowScope>
      <Card style={styles.form}>
        <View style={styles.head}>
          <Text role="heading" aria-level={2} bold size={16} grow>
            ملف الموظف
          </Text>
          <TextLink label="إلغاء" disabled={isBusy} onPress={close} />
        </View>
        <Picker
          label="العقد"
          value={form.contractKind}
          options={CONTRACTS}
          onChange={(contractKind) => change({ contractKind })}
        />
        {form.contractKind === 'fixed' && (
          <DayField
            future
            label="ينتهي العقد في"
            value={form.contractEnd || undefined}
            onChange={(contractEnd) => change({ contractEnd })}
          />
        )}
        <DayField
          future
          flow={false}
          label="نهاية فترة التجربة"
          placeholder="لا تجربة"
          value={form.probationEnd || undefined}
          onChange={(probationEnd) => change({ probationEnd })}
        />
        {form.probationEnd !== '' && (
          <TextLink label="بلا فترة تجربة" onPress={() => change({ probationEnd: '' })} />
        )}
        <Picker
          label="الجنسية"
          hint="الضمان الاجتماعي ومكافأة نهاية الخدمة يتبعانها."
          value={form.nationality}
          options={NATIONALITIES}
          onChange={(nationality) => change({ nationality })}
        />
        {hasAttendance && (
          <AttendanceFields
            pins={form.pins}
            scheduleId={form.scheduleId}
            onPins={(pins) => change({ pins })}
            onSchedule={(scheduleId) => change({ scheduleId })}
          />
        )}
        <LongField
          label="ملاحظات"
          hint="اختيارية"
          maxLength={LIMITS.note}
          value={form.notes}
          onChange={(notes) => change({ notes })}
        />
        <RefusalNote text={error} />
        <Button busy={isBusy} onPress={save}>
          حفظ الملف
        </Button>
      </Card>
    </FlowScope>
  )
}

type AttendanceFieldsProps = {
  /**
   * The device numbers as one text, just as typed, with commas between several: "12, 40" stays a
   * single text here.
   */
  pins: string
  /** The empty text for the business's default. */
  scheduleId: RecordId
  onPins: (pins: string) => void
  onSchedule: (scheduleId: RecordId) => void
}

/**
 * Kept as its own component so that the schedules are read only when the form has attendance
 * fields to show.
 */
function AttendanceFields({ pins, scheduleId, onPins, onSchedule }: AttendanceFieldsProps) {
  // Until the schedules are there, the list is empty and the picker offers the default alone. The
  // default's value is the empty text, so an employee with no schedule of his own matches it at
  // once.
  const schedules = useSchedules() ?? []
  return (
    <>
      <Field label="رقمه في جهاز البصمة" hint="الرقم الذي يظهر له في الجهاز. أكثر من رقم؟ افصل بينها بفاصلة.">
        <Input
          autoCapitalize="none"
          autoCorrect={false}
          keyboardType="numbers-and-punctuation"
          placeholder="12"
          value={pins}
          onChangeText={onPins}
          style={figureFieldStyle}
        />
      </Field>
      <Picker
        label="جدول الدوام"
        value={scheduleId}
        options={[
          { value: '', label: 'الجدول الافتراضي' },
          ...schedules.map(({ id, name }) => ({ value: id, label: name })),
        ]}
        onChange={onSchedule}
      />
    </>
  )
}

const styles = StyleSheet.create({
  form: { gap: 14 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 12 },
})
