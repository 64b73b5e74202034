/*
 * Shows the tenant as a field that opens the customer picker, with a phone field beneath it while
 * the tenant has a name but no id. Both write through `change` into the typed texts of the lease
 * form, so nothing about the tenant is kept here but whether the picker is open.
 */
import { useState } from 'react'

import { PhoneField } from '@/features/parties/fields/partyInputs'
import { CustomerPicker } from '@/features/sales/editor/CustomerPicker'
import { useSettings } from '@/store/views/settings'
import { ChoiceField } from '@/ui/pickers/ChoiceField'
import type { LeaseEditing } from './useLeaseForm'

export function TenantField({ texts, change, isBilled }: LeaseEditing) {
  const { decimals, currencySymbol } = useSettings()
  const [isChoosing, setChoosing] = useState(false)
  const { tenant, phone } = texts
  return (
    <>
      <ChoiceField
        label="المستأجر"
        value={tenant.name}
        placeholder="اختر المستأجر"
        readOnly={isBilled}
        reachable
        onOpen={() => setChoosing(true)}
      />
      {tenant.name !== '' && !tenant.id && (
        <PhoneField
          label="رقم هاتفه"
          hint="اختياري. يُفتح له حساب زبون عند الحفظ."
          placeholder="09"
          value={phone}
          onChange={(text) => change({ phone: text })}
        />
      )}
      {isChoosing && (
        <CustomerPicker
          initialQuery={tenant.name}
          decimals={decimals}
          symbol={currencySymbol}
          onPick={({ customer, name }) => {
            // The tenant is replaced whole, so a pick without a customer also drops the id of an
            // earlier one and the phone field appears. A pick with a customer hides that field,
            // while a phone already typed stays in the texts.
            change({ tenant: { id: customer?.id, name } })
            setChoosing(false)
          }}
          onClose={() => setChoosing(false)}
        />
      )}
    </>
  )
}
