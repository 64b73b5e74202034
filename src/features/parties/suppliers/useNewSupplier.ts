import { router } from 'expo-router'

import { addSupplier } from '@/books/parties/suppliers'
import { SUPPLIER_EXTRAS, supplierExtras, supplierExtrasInput } from '@/core/parties/partyForms'
import { parseMoney } from '@/core/values/money'
import { usePartyFields } from '@/features/parties/fields/usePartyFields'
import { useSetting } from '@/store/views/settings'
import { useSubmit } from '@/ui/forms/useSubmit'

const blank = () => ({ name: '', phone: '', opening: '', ...supplierExtras(undefined) })

/** A new supplier as he is typed, and his saving. */
export function useNewSupplier(onSaved: () => void) {
  const decimals = useSetting('decimals')
  const form = usePartyFields('new supplier', blank, SUPPLIER_EXTRAS)
  const { id, fields, change, filled, passes } = form
  const { name, phone, opening, ...extras } = fields
  const { isBusy, error, submit } = useSubmit()

  const save = () =>
    submit(async () => {
      if (!passes()) return
      const typed = { ...supplierExtrasInput(extras), name, phone, opening: parseMoney(opening, decimals) }
      const savedId = await addSupplier({ id, ...typed })
      if (!savedId) return
      onSaved()
      // He was there already, and his account may say something else than was typed.
      if (savedId !== id) router.push({ pathname: '/supplier/[id]', params: { id: savedId } })
    })

  return {
    ...form,
    filled: filled + (opening.trim() ? 1 : 0),
    opening: { value: opening, onChange: (text: string) => change({ opening: text }) },
    ...{ isBusy, error, save },
  }
}
