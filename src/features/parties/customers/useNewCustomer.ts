import { router } from 'expo-router'
import { useState } from 'react'

import { addCustomer } from '@/books/parties/customers'
import { customerExtrasInput } from '@/core/parties/partyForms'
import { cleanText, newId } from '@/core/records/record'
import { parseMoney } from '@/core/values/money'
import { useCustomerExtras } from '@/features/parties/fields/useCustomerExtras'
import { useCapabilities } from '@/store/team/capabilities'
import { useSetting } from '@/store/views/settings'
import { useSubmit } from '@/ui/forms/useSubmit'

/** A new customer as he is typed, and his saving, which leads to his page. */
export function useNewCustomer(onSaved: () => void) {
  const decimals = useSetting('decimals')
  const { adjustAccounts } = useCapabilities()
  const [id] = useState(newId)
  const [name, setName] = useState('')
  const [phone, setPhone] = useState('')
  const [opening, setOpening] = useState('')
  const { extras, changeExtra, maySetTerms, filled, hasProblem, passes } = useCustomerExtras()
  const { isBusy, error, submit } = useSubmit()

  const save = () =>
    submit(async () => {
      if (!passes()) return
      const savedId = await addCustomer({
        ...customerExtrasInput(extras, decimals, { terms: maySetTerms }),
        id,
        name,
        phone: cleanText(phone),
        opening: adjustAccounts ? parseMoney(opening, decimals) : 0,
      })
      if (!savedId) return
      onSaved()
      router.push({ pathname: '/customer/[id]', params: { id: savedId } })
    })

  return {
    name,
    setName,
    phone,
    setPhone,
    extras,
    changeExtra,
    maySetTerms,
    filled: filled + (opening.trim() ? 1 : 0),
    hasProblem,
    opening: adjustAccounts ? { value: opening, onChange: setOpening } : undefined,
    isBusy,
    error,
    save,
  }
}
