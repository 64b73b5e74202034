/*
 * Draws the form for registering a cheque, received or issued, and warns when the same cheque
 * seems to be in the books already. The values live in `useChequeForm`; each field sends a partial
 * change to it and is drawn again from `form`. The `cheque` that the hook returns feeds the
 * duplicate check, while saving and closing go through its `save` and `close`.
 */
import { type Ref, useImperativeHandle } from 'react'
import { StyleSheet, View } from 'react-native'

import { CHEQUE_STATUS_LABEL, type ChequeKind } from '@/core/money/cheques'
import { TakenAlreadyHint } from '@/features/parties/OpenCheques'
import { ProjectPicker } from '@/features/projects/ProjectPicker'
import { useCapabilities } from '@/store/team/capabilities'
import { useRegisteredBefore } from '@/store/views/duplicates'
import { useMoneyText } from '@/store/views/moneyText'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { Segmented } from '@/ui/controls/Segmented'
import { FlowScope } from '@/ui/flow/FlowScope'
import { Field } from '@/ui/forms/Field'
import { Hint } from '@/ui/forms/Hint'
import { Input, NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { Card } from '@/ui/page/Card'
import { DayField } from '@/ui/pickers/DayField'
import { Picker } from '@/ui/pickers/Picker'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { CHEQUE_PARTY } from './chequeParties'
import { type BegunCheque, useChequeForm } from './useChequeForm'

/**
 * `as const` keeps the values as literals, so they match `ChequeKind` and not just any string.
 */
const KINDS = [
  { value: 'received', label: 'مقبوض (لنا)' },
  { value: 'issued', label: 'مدفوع (علينا)' },
] as const

/** Asks before it drops what was typed. */
export type ChequeFormHandle = { readonly close: () => void }

/**
 * `ref` gives the parent the form's own `close`, for when the wish to leave comes from outside the
 * form. `begun` is handed to the hook as the cheque to begin with.
 */
type ChequeFormProps = {
  ref: Ref<ChequeFormHandle>
  begun?: BegunCheque
  onSaved: () => void
  onClose: () => void
}

/**
 * Without `manageExpenses` the choice of kind is hidden, and the kind stays what the form began
 * with.
 */
export function ChequeForm({ ref, begun, onSaved, onClose }: ChequeFormProps) {
  const { manageExpenses } = useCapabilities()
  const symbol = useSetting('currencySymbol')
  const { form, change, cheque, parties, hasParty, isBusy, error, save, close } = useChequeForm(
    onSaved,
    onClose,
    begun,
  )
  // There is no dependency list, so the handle is renewed after each render and the parent calls
  // the `close` that knows the latest input. With an empty list it would keep the one from the
  // first render.
  useImperativeHandle(ref, () => ({ close }))
  // The label of the party picker and its "unregistered" option depend on the kind, so they are
  // looked up again on each render.
  const side = CHEQUE_PARTY[form.kind]

  // A party belongs to one kind, so switching drops it in the same change; otherwise the id could
  // point into the wrong list. Pressing the kind already chosen changes nothing and keeps the
  // party.
  const chooseKind = (kind: ChequeKind) => {
    if (kind !== form.kind) change({ kind, partyId: '' })
  }

  // An empty `partyId` is the "unregistered" option, and without a party the holder's name is
  // asked for in a field of its own. Only the due date is marked `future`. Cancel is disabled
  // while a save is running, so the form isn't closed from here in the middle of a write.
  return (
    <FlowScope>
      <Card style={styles.form}>
        {manageExpenses && <Segmented options={KINDS} value={form.kind} onChange={chooseKind} />}
        <Field label={`قيمة الصك (${symbol})`}>
          <NumericInput
            autoFocus
            placeholder="0"
            value={form.amount}
            onChangeText={(amount) => change({ amount })}
          />
        </Field>
        <Field label="رقم الصك">
          <Input
            keyboardType="number-pad"
            value={form.number}
            onChangeText={(number) => change({ number })}
          />
        </Field>
        <Field label="المصرف">
          <Input placeholder="مصرف الجمهورية" value={form.bank} onChangeText={(bank) => change({ bank })} />
        </Field>
        <View style={styles.pair}>
          <View style={styles.half}>
            <DayField label="تاريخ الصك" value={form.date} onChange={(date) => change({ date })} />
          </View>
          <View style={styles.half}>
            <DayField
              future
              label="تاريخ الاستحقاق"
              value={form.dueDate}
              onChange={(dueDate) => change({ dueDate })}
            />
          </View>
        </View>
        <Picker
          label={side.label}
          hint={hasParty ? undefined : 'من الدفتر، أو اكتب الاسم أدناه.'}
          value={form.partyId}
          options={[{ value: '', label: side.unregistered }, ...parties]}
          onChange={(partyId) => change({ partyId })}
        />
        {!hasParty && (
          <Field label="اسم صاحب الصك">
            <Input value={form.holder} onChangeText={(holder) => change({ holder })} />
          </Field>
        )}
        <ProjectPicker value={form.projectId} onChange={(projectId) => change({ projectId })} />
        <Field label="ملاحظة" hint="اختيارية">
          <Input
            placeholder="قسط أول، دفعة على الطلبية…"
            value={form.memo}
            onChangeText={(memo) => change({ memo })}
          />
        </Field>
        <WrittenAlready cheque={cheque} />
        <RefusalNote text={error} />
        <View style={styles.pair}>
          <Button busy={isBusy} onPress={save} style={styles.half}>
            تسجيل الصك
          </Button>
          <Button variant="secondary" disabled={isBusy} onPress={close}>
            إلغاء
          </Button>
        </View>
      </Card>
    </FlowScope>
  )
}

/** What is typed may be in the books already, here or as a payment. */
function WrittenAlready({ cheque }: Pick<ReturnType<typeof useChequeForm>, 'cheque'>) {
  // Both hints advise only: neither one disables the save button.
  const { c } = useTheme()
  const written = useMoneyText()
  const { id, kind, number, partyId } = cheque
  // The lookup goes by kind, number and party, not by amount, so a cheque entered again with
  // another sum can still be found. The id goes along with them.
  const before = useRegisteredBefore({ id, kind, number, partyId })
  // One hint at a time: a cheque found in the register goes before the hint about a payment, which
  // is tried only when none is found.
  if (!before) return <TakenAlreadyHint cheque={cheque} />
  return (
    <Hint tone={c.warn}>
      {`قد يكون هذا الصك مسجّلًا من قبل: صك ${before.partyName} ${before.number} من ${before.bank} بـ ${written(before.amount)}، ${CHEQUE_STATUS_LABEL[before.status]}.`}
    </Hint>
  )
}

/**
 * `half` shares a row equally when both children have it, as the two dates do. On the save button
 * alone it takes the width that the cancel button leaves.
 */
const styles = StyleSheet.create({
  form: { gap: 14 },
  pair: { flexDirection: 'row', gap: 10 },
  half: { flex: 1 },
})
