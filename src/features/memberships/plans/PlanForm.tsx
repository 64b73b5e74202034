/*
 * Edits a membership plan, or makes a new one when no plan is passed. The starting values become
 * text for the inputs, are held as typed fields, and turn back into numbers only on saving. The
 * decimals setting serves the price in both directions, so that it is read back the way it was
 * written. The form closes itself once the save has gone through.
 */
import { saveMemberPlan } from '@/books/memberships/plans'
import {
  MAX_PLAN_MONTHS,
  type MemberPlan,
  monthsWords,
  PLAN_KIND_LABEL,
} from '@/core/memberships/memberships'
import { parseFilled, toDecimalString } from '@/core/values/money'
import { TextField } from '@/features/parties/fields/partyInputs'
import { useSetting } from '@/store/views/settings'
import { Segmented } from '@/ui/controls/Segmented'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'
import { PanelForm } from '@/ui/forms/PanelForm'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { Panel } from '@/ui/panels/Panel'
import { Picker } from '@/ui/pickers/Picker'

const KINDS = [
  { value: 'period', label: PLAN_KIND_LABEL.period },
  { value: 'visits', label: PLAN_KIND_LABEL.visits },
] as const

const STATES = [
  { value: true, label: 'متاحة للبيع' },
  { value: false, label: 'موقوفة' },
] as const

/**
 * The values are strings because the typed fields keep months as text: index 0 gives '1', and the
 * last entry is MAX_PLAN_MONTHS itself.
 */
const LENGTHS = Array.from({ length: MAX_PLAN_MONTHS }, (_, at) => ({
  value: String(at + 1),
  label: monthsWords(at + 1),
}))

/**
 * Stands in for a plan that has no visits, so switching the kind to visits shows a number at once.
 */
const USUAL_VISITS = 12

export function PlanForm({ plan, onClose }: { plan?: MemberPlan; onClose: () => void }) {
  const decimals = useSetting('decimals')
  // A new plan starts as a one-month period with an empty price. Only an explicit false counts as
  // stopped, so a plan without the flag opens as available.
  const { fields, type, isTyped, id } = useTypedFields(
    () => ({
      name: plan?.name ?? '',
      kind: plan?.kind ?? 'period',
      months: String(plan?.months ?? 1),
      visits: String(plan?.visits ?? USUAL_VISITS),
      price: plan ? toDecimalString(plan.price, decimals) : '',
      active: plan?.active !== false,
    }),
    `member plan ${plan?.id}`,
  )
  const { isBusy, error, submit } = useSubmit()
  const isVisits = fields.kind === 'visits'

  const save = () =>
    submit(async () => {
      // An existing plan keeps its id and a new one takes the id that came with the fields. Visits
      // are sent only for the visits kind, whatever was typed before switching. A blank count
      // becomes NaN, because Number('') would turn it into 0. A blank price does count as 0.
      const { name, kind, months, visits, price, active } = fields
      await saveMemberPlan({
        id: plan?.id ?? id,
        name,
        kind,
        months: Number(months),
        visits: isVisits ? Number(visits || Number.NaN) : undefined,
        price: parseFilled(price || '0', decimals, plan?.price),
        active,
      })
      // Reached only after the save has resolved; a failed one leaves the form open with what was
      // typed.
      onClose()
    })

  return (
    <Panel title={plan ? 'تعديل الخطة' : 'خطة جديدة'} icon="ticket">
      <PanelForm
        action="حفظ"
        busy={isBusy}
        error={error}
        hasUnsavedWork={isTyped}
        onSave={save}
        onCancel={onClose}
      >
        <TextField
          autoFocus
          label="اسم الخطة"
          placeholder="مثال: شهري، 3 أشهر، 12 زيارة"
          value={fields.name}
          onChange={(name) => type({ name })}
        />
        <Field label="نوع الخطة">
          <Segmented options={KINDS} value={fields.kind} onChange={(kind) => type({ kind })} />
        </Field>
        <Picker
          label={isVisits ? 'صالحة لمدة' : 'المدة'}
          value={fields.months}
          options={LENGTHS}
          onChange={(months) => type({ months })}
        />
        {isVisits && (
          <Field label="عدد الزيارات">
            <NumericInput value={fields.visits} onChangeText={(visits) => type({ visits })} />
          </Field>
        )}
        <Field label="السعر">
          <NumericInput placeholder="0" value={fields.price} onChangeText={(price) => type({ price })} />
        </Field>
        {plan && (
          <Field label="الحالة">
            <Segmented options={STATES} value={fields.active} onChange={(active) => type({ active })} />
          </Field>
        )}
      </PanelForm>
    </Panel>
  )
}
