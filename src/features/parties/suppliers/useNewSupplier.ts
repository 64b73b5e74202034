import { useState } from 'react'

import { addSupplier } from '@/books/parties/suppliers'
import { supplierExtras, supplierExtrasInput } from '@/core/parties/partyForms'
import { newId } from '@/core/records/record'
import { parseMoney } from '@/core/values/money'
import { usePartyExtras } from '@/features/parties/fields/usePartyExtras'
import { useSetting } from '@/store/views/settings'
import { useSubmit } from '@/ui/forms/useSubmit'

/** A new supplier as he is typed, and his saving. */
export function useNewSupplier(onSaved: () => void) {
  const decimals = useSetting('decimals')
  const [id] = useState(newId)
  const [name, setName] = useState('')
  const [phone, setPhone] = useState('')
  const [opening, setOpening] = useState('')
  const { extras, changeExtra, filled, hasProblem, passes } = usePartyExtras(() => supplierExtras(undefined))
  const { isBusy, error, submit } = useSubmit()

  const save = () =>
    submit(async () => {
      if (!passes()) return
      const typed = { ...supplierExtrasInput(extras), name, phone, opening: parseMoney(opening, decimals) }
      if (await addSupplier({ id, ...typed })) onSaved()
    })

  return {
    name,
    setName,
    phone,
    setPhone,
    extras,
    changeExtra,
    filled: filled + (opening.trim() ? 1 : 0),
    hasProblem,
    opening: { value: opening, onChange: setOpening },
    isBusy,
    error,
    save,
  }
}
