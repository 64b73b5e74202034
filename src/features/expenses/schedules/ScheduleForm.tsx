/*
 * Draws the form that makes a recurring expense or changes an existing one. All of its values,
 * errors and actions come from useScheduleForm; the sections below receive that state whole and
 * write back by passing change the fields that differ. Saving goes through state.save, whose
 * refusal appears above the buttons, and a past start is answered in a sheet beside the card.
 * Cancelling and the handle given to the owner share one leave function, so typed text is asked
 * about in both cases.
 */
import { type Ref, useImperativeHandle } from 'react'
import { StyleSheet, View } from 'react-native'

import { autoProblem, type ExpenseSchedule } from '@/core/expenses/expenseSchedule'
import type { RecordId } from '@/core/records/record'
import { dayParts } from '@/core/values/days'
import { toDecimalString } from '@/core/values/money'
import { CategoryPicker } from '@/features/expenses/categories/CategoryPicker'
import { SupplierField } from '@/features/expenses/editor/SupplierField'
import { LinesEditor } from '@/features/expenses/lines/LinesEditor'
import { draftsTotal, reopenDrafts } from '@/features/expenses/lines/lineDrafts'
import { PastStartSheet } from '@/features/expenses/sheets/pauseSheets'
import { TenderFields } from '@/features/parties/TenderFields'
import { useSettings } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { FlowScope } from '@/ui/flow/FlowScope'
import { Field } from '@/ui/forms/Field'
import { Hint } from '@/ui/forms/Hint'
import { Input, NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { SwitchLine } from '@/ui/forms/SwitchLine'
import { TextLink } from '@/ui/forms/TextLink'
import { Card } from '@/ui/page/Card'
import { askToDiscard } from '@/ui/page/useLeaveQuestion'
import { DayField } from '@/ui/pickers/DayField'
import { Text } from '@/ui/text/Text'
import { RepeatFields } from './RepeatFields'
import { unitOf } from './repeat'
import { hasOwnAmounts } from './scheduleForm'
import { useScheduleForm } from './useScheduleForm'

/** `leave` asks before it drops what was typed, and goes on once that is agreed. */
export type ScheduleFormHandle = { readonly leave: (goOn: () => void) => void }

type ScheduleFormProps = {
  /** The one to be changed. Without it a new one is made. */
  schedule?: ExpenseSchedule
  /**
   * Called only after leave has let go, so the owner can unmount the form at once.
   */
  onCancel: () => void
  /**
   * The owner decides what follows a save. The list page closes the form, shows the message and
   * opens the schedule with this id.
   */
  onDone: (id: RecordId, message: string) => void
  ref?: Ref<ScheduleFormHandle>
}

/**
 * Taken from the hook itself, so the sections follow whatever it returns without a second list of
 * fields to keep in step.
 */
type FormState = ReturnType<typeof useScheduleForm>

export function ScheduleForm({ schedule, onCancel, onDone, ref }: ScheduleFormProps) {
  const state = useScheduleForm(schedule, onDone)
  const { form, change, isBusy, isWritten } = state
  // With nothing written goOn runs at once. Otherwise it is handed to askToDiscard, so a caller
  // must put all that follows into goOn and not after the call.
  const leave = (goOn: () => void) => (isWritten ? askToDiscard(goOn) : goOn())
  // Has no dependency list on purpose of freshness: the handle is rebuilt on each render and
  // carries the current isWritten. An empty list would keep the first render's leave, which could
  // drop typed text without asking.
  useImperativeHandle(ref, () => ({ leave }))

  // Once the amount has its own changes, a hint replaces the cost fields, and costOf keeps the
  // stored cost to match. The category counts as guessed only while it is undefined:
  // scheduleFormOf puts the empty text for a stored schedule without one, so opening it does not
  // mark a guess. The automatic problem is worked out from the form as it now stands, so changing
  // the payment method or the varying switch updates it at once.
  return (
    <FlowScope>
      <Card style={styles.form}>
        <Text role="heading" aria-level={2} bold size={16}>
          {schedule ? `تعديل ${schedule.name}` : 'مصروف دوري جديد'}
        </Text>
        <Field label="الاسم">
          <Input
            autoFocus={!schedule}
            placeholder="مثال: إيجار المحل"
            maxLength={120}
            value={form.name}
            onChangeText={(name) => change({ name })}
          />
        </Field>
        {hasOwnAmounts(schedule) ? (
          <Hint>تغيّر مبلغه من قبل. غيّره مرة أخرى من «غيّر المبلغ» في صفحته.</Hint>
        ) : (
          <CostFields state={state} />
        )}
        <SwitchLine
          label="المبلغ يتغيّر كل مرة"
          hint="تكتبه عند كل دفعة."
          checked={form.varies}
          onChange={(varies) => change({ varies })}
        />
        <CategoryPicker
          value={state.category}
          guessed={form.category === undefined}
          onChange={(category) => change({ category })}
        />
        <DayFields state={state} />
        <PaidBy state={state} />
        <RepeatFields
          always
          repeat={form.repeat}
          onChange={(repeat) => change({ repeat })}
          autoProblem={autoProblem(form)}
        />
        <RefusalNote text={state.error} />
        {state.restart && (
          <Button variant="secondary" busy={isBusy} onPress={state.restart}>
            أنهِ القديم وابدأ الجديد
          </Button>
        )}
        <View style={styles.pair}>
          <Button busy={isBusy} onPress={state.save} style={styles.half}>
            حفظ
          </Button>
          <Button variant="secondary" disabled={isBusy} onPress={() => leave(onCancel)}>
            إلغاء
          </Button>
        </View>
      </Card>
      <PastStartSheet past={state.past} onClose={state.dropPast} onAnswer={state.answerPast} />
    </FlowScope>
  )
}

/**
 * Shows either one amount or a list of lines, as hasLines says. Both values stay in the form, and
 * each link carries the cost over to the other side in the same change that flips hasLines.
 */
function CostFields({ state: { form, change } }: { state: FormState }) {
  const { decimals, currencySymbol } = useSettings()
  // The amount is asked for even when it varies, and then serves as the usual one. Going over to
  // lines gives reopenDrafts both the earlier drafts and the current amount.
  if (!form.hasLines) {
    return (
      <>
        <Field label={`المبلغ (${currencySymbol})`} hint={form.varies && 'المبلغ المعتاد، ليُعرف ما ينتظرك.'}>
          <NumericInput placeholder="0" value={form.amount} onChangeText={(amount) => change({ amount })} />
        </Field>
        <TextLink
          label="فصّله في بنود"
          onPress={() => change({ hasLines: true, drafts: reopenDrafts(form.drafts, form.amount, decimals) })}
        />
      </>
    )
  }
  // Needed only for the way back to a single amount. A total of zero or less leaves that field
  // empty, so its placeholder shows instead of a written zero.
  const total = draftsTotal(form.drafts, decimals)
  return (
    <>
      <Field label="البنود">
        <LinesEditor
          drafts={form.drafts}
          onChange={(drafts) => change({ drafts })}
          decimals={decimals}
          symbol={currencySymbol}
        />
      </Field>
      <TextLink
        label="مبلغ واحد بلا بنود"
        onPress={() => change({ hasLines: false, amount: total > 0 ? toDecimalString(total, decimals) : '' })}
      />
    </>
  )
}

function DayFields({ state: { form, change } }: { state: FormState }) {
  // Asks unitOf rather than reading repeat.every, because choosing a rhythm changes the rhythm
  // alone and can leave an older unit behind in every.
  const isWeekly = unitOf(form.repeat) === 'week'
  // The placeholder is the day that applies when the field is left empty: a first run on
  // 2025-02-10 shows 10. For a weekly rhythm the field goes away but its text stays, and
  // scheduleInputOf then ignores it.
  return (
    <View style={styles.pair}>
      <View style={styles.half}>
        <DayField
          future
          label="أول موعد"
          value={form.startsOn}
          onChange={(startsOn) => change({ startsOn })}
        />
      </View>
      {!isWeekly && (
        <View style={styles.half}>
          <Field label="يوم الشهر">
            <NumericInput
              placeholder={String(dayParts(form.startsOn).day)}
              value={form.day}
              onChangeText={(day) => change({ day })}
            />
          </Field>
        </View>
      )}
    </View>
  )
}

/**
 * The tender arrives ready from the hook with its own way of changing, while the supplier goes
 * through change like the other fields. No supplier is the empty text, which is saved as
 * undefined.
 */
function PaidBy({ state: { form, change, tender } }: { state: FormState }) {
  return (
    <>
      <TenderFields label="طريقة الدفع" flow={false} tender={tender} />
      <SupplierField
        label="يُدفع إلى"
        hint="اختياري. خارج حسابه، فلا يتغيّر ما عليك له."
        flow={false}
        value={form.paidToSupplierId}
        onChange={(paidToSupplierId) => change({ paidToSupplierId })}
      />
    </>
  )
}

const styles = StyleSheet.create({
  form: { gap: 14 },
  pair: { flexDirection: 'row', gap: 10 },
  half: { flex: 1 },
})
