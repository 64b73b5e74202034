/*
 * Holds what is typed for a customer not yet saved and turns it into a record on saving. The
 * shared field hook supplies the values, the id and the checks, while useSubmit runs the saving
 * and reports whether it is busy or failed. After a save the form closes first, and then the new
 * id goes either to the caller's onSaved or to the customer's page.
 */
import { router } from 'expo-router'

import { addCustomer } from '@/books/parties/customers'
import { customerExtrasInput } from '@/core/parties/partyForms'
import { cleanText } from '@/core/records/record'
import { parseMoney } from '@/core/values/money'
import { useCustomerFields } from '@/features/parties/fields/useCustomerFields'
import type { NewPartyProps } from '@/features/parties/fields/usePartyFields'
import { useCapabilities } from '@/store/team/capabilities'
import { useSetting } from '@/store/views/settings'
import { useSubmit } from '@/ui/forms/useSubmit'

/** A new customer as he is typed, and his saving. */
export function useNewCustomer({ phone: known = '', onSaved, onClose }: NewPartyProps) {
  const decimals = useSetting('decimals')
  const { adjustAccounts } = useCapabilities()
  const form = useCustomerFields(`new customer ${known}`, { name: '', phone: known, opening: '' })
  const { id, fields, change, maySetTerms, filled, passes } = form
  const { name, phone, opening, ...extras } = fields
  const { isBusy, error, submit } = useSubmit()

  const save = () =>
    submit(async () => {
      if (!passes()) return
      // The opening balance counts as 0 for whoever may not adjust accounts, whatever the field
      // holds.
      const savedId = await addCustomer({
        ...customerExtrasInput(extras, decimals, { terms: maySetTerms }),
        id,
        name,
        phone: cleanText(phone),
        opening: adjustAccounts ? parseMoney(opening, decimals) : 0,
      })
      // Without an id the form stays open with what was typed, and nobody is told of a new
      // customer.
      if (!savedId) return
      onClose()
      if (onSaved) onSaved(savedId)
      else router.push({ pathname: '/customer/[id]', params: { id: savedId } })
    })

  // Keys below the spread replace those of the form. With two extra fields filled and an opening
  // typed, filled becomes 3.
  return {
    ...form,
    isReady: name.trim() !== '',
    filled: filled + (opening.trim() ? 1 : 0),
    opening: adjustAccounts
      ? { value: opening, onChange: (text: string) => change({ opening: text }) }
      : undefined,
    ...{ isBusy, error, save },
  }
}
