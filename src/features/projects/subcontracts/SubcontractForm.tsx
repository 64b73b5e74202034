/*
 * Draws the form that adds a contract or edits an existing one. The state, the parsing and the
 * writes are left to useSubcontractForm; this component shows its fields and passes changes back
 * through type. Whether a contract was given decides the shape of the form: adding asks for the
 * subcontractor, editing offers the status and the removal instead.
 */
import { SUBCONTRACT_STATUS } from '@/core/projects/subcontracts/subcontracts'
import { PercentInput } from '@/features/projects/PercentInput'
import { Segmented } from '@/ui/controls/Segmented'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { PanelForm } from '@/ui/forms/PanelForm'
import { TextLink } from '@/ui/forms/TextLink'
import { Picker } from '@/ui/pickers/Picker'
import { type SubcontractFormProps, useSubcontractForm } from './useSubcontractForm'

/**
 * The values are compared with fields.advanceBy to choose the field shown below, so they must
 * match what the hook stores there.
 */
const ADVANCE_WAYS = [
  { value: 'pct', label: 'الدفعة بالنسبة %' },
  { value: 'amount', label: 'الدفعة بالمبلغ' },
] as const

export function SubcontractForm(props: SubcontractFormProps) {
  // Takes the props whole, so the hook and the form look at the same contract when they tell
  // adding from editing.
  const form = useSubcontractForm(props)
  const { fields, type } = form
  // The absence of a contract is the sole sign of adding; a caller that means to edit must pass
  // it.
  const isAdding = !props.contract
  // Shared by both advance fields, because the way the advance is entered doesn't change how it is
  // recovered.
  const advanceHint = 'تُسترد من مستخلصاته بنسبتها من العقد'
  // The name and trade appear when adding for a subcontractor who is not on the list yet; when
  // editing, there is no way here to move the contract to another one. The percentage and the
  // amount of the advance have separate fields, so switching between the two ways doesn't put the
  // text of one into the other: 10 typed as a percentage doesn't turn into an amount of 10. The
  // link that removes the contract is disabled while a write is under way.
  return (
    <PanelForm
      action={isAdding ? 'أضف العقد' : 'احفظ العقد'}
      busy={form.isBusy}
      error={form.error}
      hasUnsavedWork={form.isTyped}
      onSave={form.save}
      onCancel={props.onDone}
    >
      {isAdding && (
        <Picker
          label="المقاول"
          value={form.chosen}
          options={form.options}
          onChange={(supplier) => type({ supplier })}
        />
      )}
      {isAdding && form.isNew && (
        <>
          <Field label="اسم المقاول">
            <Input autoFocus value={fields.name} onChangeText={(name) => type({ name })} />
          </Field>
          <Field label="الحرفة" hint="كهرباء، سباكة، ألمنيوم…">
            <Input value={fields.trade} onChangeText={(trade) => type({ trade })} />
          </Field>
        </>
      )}
      <Field label="نطاق العمل">
        <Input
          placeholder="كهرباء الفيلا كاملة"
          value={fields.scope}
          onChangeText={(scope) => type({ scope })}
        />
      </Field>
      <Field label="قيمة عقده">
        <NumericInput placeholder="0" value={fields.value} onChangeText={(value) => type({ value })} />
      </Field>
      <Field label="النسبة المحجوزة منه %" hint="يُخصم من كل مستخلص له حتى التسليم">
        <PercentInput
          placeholder="10"
          value={fields.retention}
          onChange={(retention) => type({ retention })}
        />
      </Field>
      <Segmented
        options={ADVANCE_WAYS}
        value={fields.advanceBy}
        onChange={(advanceBy) => type({ advanceBy })}
      />
      {fields.advanceBy === 'pct' ? (
        <Field label="دفعة مقدمة له % من عقده" hint={advanceHint}>
          <PercentInput value={fields.advancePct} onChange={(advancePct) => type({ advancePct })} />
        </Field>
      ) : (
        <Field label="دفعة مقدمة له" hint={advanceHint}>
          <NumericInput
            placeholder="0"
            value={fields.advanceAmount}
            onChangeText={(advanceAmount) => type({ advanceAmount })}
          />
        </Field>
      )}
      {!isAdding && (
        <>
          <Segmented
            options={SUBCONTRACT_STATUS}
            value={fields.status}
            onChange={(status) => type({ status })}
          />
          <TextLink label="احذف العقد" tone="debt" disabled={form.isBusy} onPress={form.remove} />
        </>
      )}
    </PanelForm>
  )
}
