/*
 * Edits the agreed deposit and, for whoever may receive it, whether it was received now and how.
 * The field shows the typed text, while the parsed amount in input decides if the switch appears.
 */
import { TenderFields } from '@/features/parties/TenderFields'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'
import { Group } from '@/ui/settings/Group'
import { Toggle } from '@/ui/settings/rows'
import type { LeaseEditing } from './useLeaseForm'

export function DepositFields({ texts, change, input, mayReceive, tender }: LeaseEditing) {
  // Clearing the amount hides the switch, but nothing here resets hasDeposit.
  const { deposit, hasDeposit } = texts
  return (
    <>
      <Field label="مبلغ التأمين" hint="اختياري. يُحفظ أمانة للمستأجر، ولا يُحسب دخلًا.">
        <NumericInput placeholder="0" value={deposit} onChangeText={(text) => change({ deposit: text })} />
      </Field>
      {mayReceive && Boolean(input.deposit) && (
        <>
          <Group>
            <Toggle
              label="استلمت التأمين الآن"
              value={hasDeposit}
              onChange={(isReceived) => change({ hasDeposit: isReceived })}
            />
          </Group>
          {hasDeposit && <TenderFields label="طريقة الاستلام" tender={tender} />}
        </>
      )}
    </>
  )
}
