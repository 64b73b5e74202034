import { upsertCustomer } from '@/books/parties/customers'
import type { CustomerRecord } from '@/core/parties/parties'
import { customerExtrasInput, editedOnly } from '@/core/parties/partyForms'
import { useCustomerFields } from '@/features/parties/fields/useCustomerFields'
import { useSetting } from '@/store/views/settings'
import { useSubmit } from '@/ui/forms/useSubmit'

/**
 * The details of a known customer as they are changed. Only what was changed here is written: another device
 * may have changed the rest since the form was opened.
 */
export function useCustomerForm(customer: CustomerRecord, onSaved: () => void) {
  const decimals = useSetting('decimals')
  const own = { name: customer.name, phone: customer.phone ?? '' }
  const form = useCustomerFields(`customer ${customer.id}`, own, customer)
  const { fields, opened, maySetTerms, passes } = form
  const { name, phone, ...extras } = fields
  const { isBusy, error, submit } = useSubmit()

  const input = editedOnly(
    { ...customerExtrasInput(extras, decimals, { terms: maySetTerms }), name, phone },
    fields,
    opened,
  )

  const save = () =>
    submit(async () => {
      if (!passes()) return
      await upsertCustomer({ id: customer.id, name: customer.name, ...input })
      onSaved()
    })

  return {
    ...form,
    isReady: name.trim() !== '' && Object.keys(input).length > 0,
    ...{ isBusy, error, save },
  }
}
