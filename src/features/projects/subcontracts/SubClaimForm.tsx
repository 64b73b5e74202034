/*
 * Takes down a subcontractor's claim and shows, while it is typed, what the claim comes to. The
 * typed texts are parsed into one work object on each render; claimOn turns that into the figures
 * on screen, and the same object goes to saveSubClaim. The recovery field is both input and
 * result: it shows the computed recovery until the user types his own.
 */
import { StyleSheet, View } from 'react-native'

import { saveSubClaim } from '@/books/projects/subcontracts/subClaims'
import { parsePercent, percentText } from '@/core/projects/percents'
import { claimOn, type Subcontract, subcontractRecoveryPct } from '@/core/projects/subcontracts/subcontracts'
import { isoDay } from '@/core/values/days'
import { formatMoney, type MoneyAmount, parseMoney, toDecimalString } from '@/core/values/money'
import { PercentInput } from '@/features/projects/PercentInput'
import { useSetting } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { Hint } from '@/ui/forms/Hint'
import { Input, NumericInput } from '@/ui/forms/Input'
import { PanelForm } from '@/ui/forms/PanelForm'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { LabelledAmount } from '@/ui/panels/figures'
import { DayField } from '@/ui/pickers/DayField'
import { useTheme } from '@/ui/theme/ThemeProvider'

/**
 * The part of the advance that is still to be taken back comes from the caller as advanceLeft. It
 * bounds the recovery in claimOn and is shown in the hint of that field.
 */
type SubClaimFormProps = { contract: Subcontract; advanceLeft: MoneyAmount; onDone: () => void }

/** What a subcontractor claims for his work, and what of it is held back, taken back and due. */
export function SubClaimForm({ contract, advanceLeft, onDone }: SubClaimFormProps) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  // Retention opens with the contract's percentage and can be changed for this claim alone. The
  // contract's id is in the key, so claims typed under two contracts are told apart.
  const { fields, type, isTyped, id } = useTypedFields(
    () => ({
      gross: '',
      retention: percentText(contract.retentionPct),
      /** Follows the work until it is typed. */
      recovery: undefined as string | undefined,
      ref: '',
      date: isoDay(),
    }),
    `subcontract claim ${contract.id}`,
  )
  const { isBusy, error, submit } = useSubmit()

  // Renamed because claimOn also returns a recovery: this one is the typed text, that one the
  // amount that will count.
  const { recovery: typedRecovery, ref, date } = fields
  // An undefined recovery means that none was typed and claimOn works it out. A cleared field is
  // the empty text, not undefined, so it counts as typed and the computed amount doesn't jump back
  // in.
  const work = {
    gross: parseMoney(fields.gross, decimals),
    retentionPct: parsePercent(fields.retention, contract.retentionPct),
    recovery: typedRecovery === undefined ? undefined : parseMoney(typedRecovery, decimals),
  }
  // Worked out anew on each render, so the figures follow every key press and there is no copy in
  // state that could fall behind.
  const { retention, bill, recovery, dueNow, capped } = claimOn(contract, work, advanceLeft, decimals)
  // A recovery that was typed keeps its field on screen even if the contract's percentage is now
  // 0; otherwise an amount would count that the user could neither see nor change.
  const recovers = subcontractRecoveryPct(contract) > 0 || typedRecovery !== undefined

  const save = () =>
    submit(async () => {
      // The inputs are sent, not the figures from claimOn, so what is held back and due is not
      // taken from this screen.
      await saveSubClaim(contract, { id, ...work, ref, date })
      onDone()
    })

  // The recovery field shows the typed text if there is any, then the computed amount if above 0,
  // else nothing. When claimOn reports that it capped the recovery, the warning under the figures
  // explains why the amount differs from the typed one.
  return (
    <PanelForm
      action="سجّل المستخلص"
      busy={isBusy}
      error={error}
      hasUnsavedWork={isTyped}
      onSave={save}
      onCancel={onDone}
    >
      <Field label="قيمة الأعمال في المستخلص">
        <NumericInput
          autoFocus
          placeholder="0"
          value={fields.gross}
          onChangeText={(gross) => type({ gross })}
        />
      </Field>
      <Field label="النسبة المحجوزة %">
        <PercentInput value={fields.retention} onChange={(retention) => type({ retention })} />
      </Field>
      {recovers && (
        <Field label="يُسترد من دفعته المقدمة" hint={`باقي من دفعته ${formatMoney(advanceLeft, decimals)}`}>
          <NumericInput
            placeholder="0"
            value={typedRecovery ?? (recovery > 0 ? toDecimalString(recovery, decimals) : '')}
            onChangeText={(recovery) => type({ recovery })}
          />
        </Field>
      )}
      <Field label="رقم مستخلصه" hint="كما كتبه المقاول">
        <Input placeholder="1" value={ref} onChangeText={(ref) => type({ ref })} />
      </Field>
      <DayField label="التاريخ" value={date} onChange={(date) => type({ date })} />
      <View style={[styles.figures, { backgroundColor: c.paperAlt }]}>
        <LabelledAmount label="محجوز لديك" amount={retention} size={16} />
        <LabelledAmount label="فاتورة عليك" amount={bill} size={16} />
        <LabelledAmount label="المستحق له الآن" amount={dueNow} size={16} />
      </View>
      {capped && <Hint tone={c.warn}>الاسترداد أقل مما كُتب: الباقي من دفعته المقدمة أقل.</Hint>}
      <Hint>
        تُكتب عليك فاتورة منه بقيمة الأعمال بعد خصم المبلغ المحجوز، ضمن مصروفات المقاولين الفرعيين. استرداد
        الدفعة المقدمة لا يحرّك مالًا، فهي محسوبة في حسابه من يوم دفعتها.
      </Hint>
    </PanelForm>
  )
}

const styles = StyleSheet.create({
  figures: { flexDirection: 'row', paddingVertical: 12, borderRadius: 10 },
})
