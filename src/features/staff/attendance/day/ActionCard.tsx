/*
 * Holds the form for one change to an employee's day, from its opening values to saving. Which
 * fields appear depends on the kind of action, while the text, the refusal and the button are
 * common to them. Fields keeps nothing itself: each entry goes up through change into one form,
 * isComplete judges that form, and carryOut receives it with the action and the day. The card
 * closes only after saving has succeeded.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { AttendanceDay } from '@/core/staff/attendance/deriveDay'
import { MARK_LABEL } from '@/core/staff/attendance/words'
import type { DayMark } from '@/core/staff/punches'
import { clockOf } from '@/core/staff/tripoliClock'
import { formatDay } from '@/core/values/days'
import { TimeField } from '@/features/staff/attendance/time/TimeField'
import type { TimeSheetOpener } from '@/features/staff/attendance/time/useTimeSheet'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { Hint } from '@/ui/forms/Hint'
import { Input, NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { TextLink } from '@/ui/forms/TextLink'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { Card } from '@/ui/page/Card'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'
import { Picker } from '@/ui/pickers/Picker'
import { Text } from '@/ui/text/Text'
import {
  ACTION_WORDS,
  type ActionForm,
  carryOut,
  type DayAction,
  isComplete,
  needsReason,
  openArrival,
  openingForm,
  pendingOvertime,
} from './dayAction'

/**
 * Typed over DayMark, so a new mark does not compile until it is explained here.
 */
const MARK_DETAIL: Readonly<Record<DayMark, string>> = {
  excused: 'غاب بإذن: لا يُحسب غيابًا ولا تأخيرًا',
  mission: 'في مهمة خارج مكان العمل: يُحسب حاضرًا',
  absent: 'غائب مهما قالت البصمات',
  present: 'حاضر، بلا تأخير ولا خروج مبكر',
}

/**
 * The options come in the order in which MARK_DETAIL is written. The cast is needed because
 * Object.keys gives plain strings.
 */
const MARKS = (Object.keys(MARK_DETAIL) as DayMark[]).map((value) => ({
  value,
  label: MARK_LABEL[value],
  detail: MARK_DETAIL[value],
}))

/**
 * The caller owns the action and takes the card away in onClose, which serves both cancelling and
 * a finished save.
 */
type ActionCardProps = {
  action: DayAction
  day: AttendanceDay
  /**
   * Opens the sheet that picks a time. It is handed down to each time field, so the fields of a
   * range share one opener.
   */
  openTime: TimeSheetOpener
  onClose: () => void
}

/** The form of one change to an employee's day. It begins afresh for each, and then keeps what is typed. */
export function ActionCard({ action, day, openTime, onClose }: ActionCardProps) {
  const { kind } = action
  // The function runs on mount only. Another action or day passed to the same card would leave the
  // old values standing, so a new action needs a newly mounted card, for instance by its key.
  const [form, setForm] = useState(() => openingForm(day, kind))
  const { isBusy, error, submit } = useSubmit((failure) => refusalText(failure, 'تعذّر الحفظ، حاول مجددًا.'))
  // Merges into the latest form and not the one last drawn, so two changes made before the next
  // render are both kept.
  const change = (fields: Partial<ActionForm>) => setForm((before) => ({ ...before, ...fields }))
  // Only typed words count as something to lose: a picked time or mark does not raise the
  // question, nor does a text of mere spaces.
  useLeaveQuestion(form.text.trim() !== '')
  const words = ACTION_WORDS[kind]
  const isReady = isComplete(kind, form)
  const save = () => {
    // The button is disabled in this case, but the keyboard's submit key calls save as well and
    // has to be stopped here.
    if (!isReady) return
    submit(async () => {
      // If this throws, onClose is not reached: the card stays open with what was typed, and the
      // reason appears above the button.
      await carryOut(action, form, day)
      onClose()
    })
  }

  // One text field serves two ends. Where the kind needs a reason it is labelled as one, and
  // elsewhere as an optional note; both are kept in form.text.
  return (
    <Card style={styles.card}>
      <View style={styles.head}>
        <Text role="heading" aria-level={2} bold size={16} grow>
          {words.title}
        </Text>
        <TextLink label="إلغاء" tone="soft" disabled={isBusy} onPress={onClose} />
      </View>
      <Fields action={action} day={day} form={form} change={change} openTime={openTime} />
      <Field
        label={needsReason(kind) ? 'السبب' : 'ملاحظة'}
        hint={needsReason(kind) ? 'يبقى في السجل مع اسمك.' : 'اختيارية'}
      >
        <Input
          placeholder={words.placeholder}
          maxLength={500}
          value={form.text}
          onChangeText={(text) => change({ text })}
          onSubmitEditing={save}
        />
      </Field>
      <RefusalNote text={error} />
      <Button
        variant={kind === 'void' ? 'danger' : 'primary'}
        busy={isBusy}
        disabled={!isReady}
        onPress={save}
      >
        {words.save}
      </Button>
    </Card>
  )
}

/**
 * Without onClose, as the fields can change the form but not end it.
 */
type FieldsProps = Omit<ActionCardProps, 'onClose'> & {
  form: ActionForm
  change: (fields: Partial<ActionForm>) => void
}

/** What each kind of change asks for beside the reason. */
function Fields({ action, day, form, change, openTime }: FieldsProps) {
  const changeTime = (time: string) => change({ time })
  // Shared by the kinds that ask for a time. In a range it is the arrival, and the leaving has
  // form.to for itself.
  const time = { value: form.time, open: openTime, onChange: changeTime }
  const thisDay = `يوم ${formatDay(day.day)}`
  // A new kind of action needs a case of its own, or the card would show nothing but the text
  // field for it.
  switch (action.kind) {
    case 'punch':
      return <TimeField {...time} label="وقت البصمة" hint={thisDay} />
    case 'missing': {
      // The hint names the arrival that the leaving belongs to, because an earlier hour is taken
      // for the next morning: after an arrival at 22:00, 06:00 is the day after. Without an open
      // arrival it names the day instead.
      const arrival = openArrival(day)
      const hint = arrival && `دخل ${clockOf(arrival.at)}. وقت قبله يعني صباح اليوم التالي.`
      return <TimeField {...time} label="وقت الخروج" hint={hint ?? thisDay} />
    }
    // Two fields side by side, each with a short label and a longer title, as the labels "from"
    // and "to" alone do not say which time is meant.
    case 'range':
      return (
        <>
          <View style={styles.pair}>
            <View style={styles.half}>
              <TimeField {...time} label="من" title="وقت الحضور" />
            </View>
            <View style={styles.half}>
              <TimeField
                label="إلى"
                title="وقت الانصراف"
                value={form.to}
                open={openTime}
                onChange={(to) => change({ to })}
              />
            </View>
          </View>
          <Hint>تُسجّل بصمتان بيد المدير. وقت انصراف قبل الحضور يعني صباح اليوم التالي.</Hint>
        </>
      )
    // Nothing to fill in here beside the text. The time shown comes from the action itself, which
    // carries the punch to be voided.
    case 'void':
      return (
        <Hint>{`تبقى بصمة ${clockOf(action.at)} في السجل كما سجّلها الجهاز، ولا تُحسب في هذا اليوم.`}</Hint>
      )
    case 'mark':
      return (
        <Picker
          label="حالة اليوم"
          placeholder="اختر الحالة"
          value={form.mark}
          options={MARKS}
          onChange={(mark) => change({ mark })}
        />
      )
    // The two numbers differ in meaning: the hint tells the overtime worked that day, the
    // placeholder what is still pending. The placeholder is not a value, so an untouched field
    // stays empty, which stands for approving the whole.
    case 'overtime':
      return (
        <Field
          label="دقائق الإضافي الموافق عليها"
          hint={`عمل ${day.overtimeMin} دقيقة إضافية. اتركه فارغًا للموافقة عليها كلها.`}
        >
          <NumericInput
            placeholder={String(pendingOvertime(day))}
            value={form.minutes}
            onChangeText={(minutes) => change({ minutes })}
          />
        </Field>
      )
  }
}

/**
 * Each half grows equally, so the two times of a range stay the same width whatever they hold.
 */
const styles = StyleSheet.create({
  card: { gap: 14 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  pair: { flexDirection: 'row', gap: 10 },
  half: { flex: 1 },
})
