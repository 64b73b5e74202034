import { useState } from 'react'

import { upsertCustomer } from '@/books/parties/customers'
import type { CustomerRecord } from '@/core/parties/parties'
import { customerExtrasInput, editedOnly } from '@/core/parties/partyForms'
import { useCustomerExtras } from '@/features/parties/fields/useCustomerExtras'
import { useSetting } from '@/store/views/settings'
import { useSubmit } from '@/ui/forms/useSubmit'

/**
 * The details of a known customer as they are changed. Only what was changed here is written: another device
 * may have changed the rest since the form was opened.
 */
export function useCustomerForm(customer: CustomerRecord, onSaved: () => void) {
  const decimals = useSetting('decimals')
  const [opened] = useState({ name: customer.name, phone: customer.phone ?? '' })
  const [name, setName] = useState(opened.name)
  const [phone, setPhone] = useState(opened.phone)
  const { opened: openedExtras, passes, ...extraFields } = useCustomerExtras(customer)
  const { extras, maySetTerms } = extraFields
  const { isBusy, error, submit } = useSubmit()

  const input = editedOnly(
    { ...customerExtrasInput(extras, decimals, { terms: maySetTerms }), name, phone },
    { ...extras, name, phone },
    { ...openedExtras, ...opened },
  )

  const save = () =>
    submit(async () => {
      if (!passes()) return
      await upsertCustomer({ id: customer.id, name: customer.name, ...input })
      onSaved()
    })

  return {
    ...extraFields,
    name,
    setName,
    phone,
    setPhone,
    isChanged: name.trim() !== '' && Object.keys(input).length > 0,
    isBusy,
    error,
    save,
  }
}
