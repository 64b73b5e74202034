import { router } from 'expo-router'

import { addCustomer } from '@/books/parties/customers'
import { customerExtrasInput } from '@/core/parties/partyForms'
import { cleanText } from '@/core/records/record'
import { parseMoney } from '@/core/values/money'
import { useCustomerFields } from '@/features/parties/fields/useCustomerFields'
import { useCapabilities } from '@/store/team/capabilities'
import { useSetting } from '@/store/views/settings'
import { useSubmit } from '@/ui/forms/useSubmit'

/** A new customer as he is typed, and his saving, which leads to his page. */
export function useNewCustomer(onSaved: () => void) {
  const decimals = useSetting('decimals')
  const { adjustAccounts } = useCapabilities()
  const form = useCustomerFields('new customer', { name: '', phone: '', opening: '' })
  const { id, fields, change, maySetTerms, filled, passes } = form
  const { name, phone, opening, ...extras } = fields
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
    ...form,
    filled: filled + (opening.trim() ? 1 : 0),
    opening: adjustAccounts
      ? { value: opening, onChange: (text: string) => change({ opening: text }) }
      : undefined,
    ...{ isBusy, error, save },
  }
}
