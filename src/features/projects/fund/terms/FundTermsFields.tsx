/*
 * Lets the terms of a client's fund be edited as a draft that the parent owns. Each control reads
 * its value from the draft and reports a change by handing up a whole new one, so nothing typed is
 * stored here. The way of earning decides which fee fields are shown, while the low-fund alert and
 * the two cost bearers are asked in any case. Parsing and checking the texts is left to whoever
 * holds the draft.
 */
import {
  COST_BEARER_OPTIONS,
  type CostBearer,
  DEFAULT_LOW_PCT,
  EARN_OPTIONS,
  earnsFixedFee,
  earnsPercent,
  FEE_WHEN_OPTIONS,
} from '@/core/projects/fund/fundTerms'
import { PercentInput } from '@/features/projects/PercentInput'
import { Segmented } from '@/ui/controls/Segmented'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'
import { Picker } from '@/ui/pickers/Picker'
import type { FundTermsDraft } from './fundTermsDraft'

type FundTermsFieldsProps = {
  draft: FundTermsDraft
  /** Is handed the whole draft. */
  onChange: (draft: FundTermsDraft) => void
  /** A statement has been billed by them. */
  bearersLocked?: boolean
}

/** How the contractor earns on a client's fund, and who bears which cost. */
export function FundTermsFields({ draft, onChange, bearersLocked = false }: FundTermsFieldsProps) {
  // Builds on the draft of the current render. Fields that change together must go into one call,
  // as a second call from the same render would start from the old draft and undo the first.
  // Switching `earn` touches nothing else, so the text of a field that gets hidden is still there
  // when it comes back.
  const change = (fields: Partial<FundTermsDraft>) => onChange({ ...draft, ...fields })
  return (
    <>
      <Picker
        label="طريقة الأتعاب"
        hint={EARN_OPTIONS.find(({ value }) => value === draft.earn)?.hint}
        value={draft.earn}
        options={EARN_OPTIONS.map(({ value, label, hint }) => ({ value, label, detail: hint }))}
        onChange={(earn) => change({ earn })}
      />
      {earnsPercent(draft.earn) && (
        <Field label="النسبة على المصروفات %" hint="تُحسب على كل ما يُصرف على المشروع">
          <PercentInput placeholder="10" value={draft.feePct} onChange={(feePct) => change({ feePct })} />
        </Field>
      )}
      {earnsFixedFee(draft.earn) && (
        <>
          <Field label="الأتعاب الثابتة" hint="للعمل كله">
            <NumericInput placeholder="0" value={draft.fee} onChangeText={(fee) => change({ fee })} />
          </Field>
          <Field label="متى تُفوتر الأتعاب الثابتة">
            <Segmented
              options={FEE_WHEN_OPTIONS}
              value={draft.feeWhen}
              onChange={(feeWhen) => change({ feeWhen })}
            />
          </Field>
        </>
      )}
      <Field
        label="نبّهني إذا بقي من العهدة أقل من %"
        hint={`من آخر عهدة. اتركه فارغًا ليكون ${DEFAULT_LOW_PCT}%.`}
      >
        <PercentInput
          placeholder={String(DEFAULT_LOW_PCT)}
          value={draft.lowPct}
          onChange={(lowPct) => change({ lowPct })}
        />
      </Field>
      <CostBearerField
        label="أجور العمالة على"
        value={draft.labourOn}
        isLocked={bearersLocked}
        onChange={(labourOn) => change({ labourOn })}
      />
      <CostBearerField
        label="مصروفات المواد على"
        value={draft.materialsOn}
        isLocked={bearersLocked}
        onChange={(materialsOn) => change({ materialsOn })}
      />
    </>
  )
}

type CostBearerFieldProps = {
  label: string
  value: CostBearer
  isLocked: boolean
  onChange: (bearer: CostBearer) => void
}

/**
 * Shared by labour and materials, so both are locked and explained alike. While locked, the picker
 * still shows its value, but the hint gives the reason for the lock in place of the meaning of the
 * choice.
 */
function CostBearerField({ label, value, isLocked, onChange }: CostBearerFieldProps) {
  // Looked up just for its hint; a value that is not among the options leaves the field without
  // one.
  const chosen = COST_BEARER_OPTIONS.find((option) => option.value === value)
  return (
    <Picker
      label={label}
      hint={isLocked ? 'لا تتغير بعد أول كشف عهدة.' : chosen?.hint}
      readOnly={isLocked}
      value={value}
      options={COST_BEARER_OPTIONS.map((option) => ({ ...option, detail: option.hint }))}
      onChange={onChange}
    />
  )
}
