/*
 * Extends a lease from the day after its last one. The new end and the monthly rent start from
 * suggestions worked out from the lease, and what the user leaves or changes goes to `renewLease`
 * under the same lease id. The sheet closes once that has succeeded.
 */
import { renewLease } from '@/books/rentals/leases'
import { type Lease, leaseLastDay } from '@/core/rentals/leases'
import { leaseTermEnd, rentOn } from '@/core/rentals/rentPeriods'
import { addDays, formatDay } from '@/core/values/days'
import { parseFilled, toDecimalString } from '@/core/values/money'
import { useSettings } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { refusalText } from '@/ui/notices/refusals'
import { DayField } from '@/ui/pickers/DayField'
import { FormSheet } from '@/ui/sheets/FormSheet'
import { Muted } from '@/ui/text/Muted'

/** Another year at the rent that applies by then, unless something else was agreed. */
export function RenewSheet({ lease, onClose }: { lease: Lease; onClose: () => void }) {
  const { decimals, dateFormat } = useSettings()
  const lastDay = leaseLastDay(lease)
  // A lease whose last day is 31 December 2025 goes on from 1 January 2026, and twelve months from
  // there end on 31 December 2026. Counting from the last day itself would overlap by a day.
  const firstDay = addDays(lastDay, 1)
  // Asked for the first new day and not for today, so the suggestion is the rent that applies when
  // the renewal begins.
  const rentThen = rentOn(lease, firstDay)
  const { fields, type, isTyped } = useTypedFields(
    () => ({ toEnd: leaseTermEnd(firstDay, 12), rent: toDecimalString(rentThen, decimals) }),
    // Once it is renewed, what was typed is done with.
    `lease renewal ${lease.id} ${lastDay}`,
  )
  const saving = useSubmit((failure) => refusalText(failure, 'تعذّر تجديد العقد. حاول مجددًا.'))

  const save = () =>
    saving.submit(async () => {
      // A rent of zero is sent as undefined, as if none had been given.
      const rent = parseFilled(fields.rent, decimals, rentThen) || undefined
      await renewLease(lease.id, { toEnd: fields.toEnd, rent })
      onClose()
    })

  return (
    <FormSheet
      title="تجديد العقد"
      action="تجديد العقد"
      saving={saving}
      isTyped={isTyped}
      onSave={save}
      onClose={onClose}
    >
      <Muted>
        {`يستمر العقد نفسه بعد ${formatDay(lastDay, dateFormat)}، وتصدر فواتيره بالإيجار الجديد.`}
      </Muted>
      <DayField label="النهاية الجديدة" future value={fields.toEnd} onChange={(toEnd) => type({ toEnd })} />
      <Field label="الإيجار الشهري الجديد">
        <NumericInput placeholder="0" value={fields.rent} onChangeText={(rent) => type({ rent })} />
      </Field>
    </FormSheet>
  )
}
