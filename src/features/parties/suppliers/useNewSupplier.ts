/*
 * Holds a new supplier as he is typed and saves him through addSupplier. The fields, their draft
 * and their checks come from usePartyFields. What follows a save depends on the id that comes back
 * and on whether the caller gave an onSaved.
 */
import { router } from 'expo-router'

import { addSupplier } from '@/books/parties/suppliers'
import { SUPPLIER_EXTRAS, supplierExtras, supplierExtrasInput } from '@/core/parties/partyForms'
import { parseMoney } from '@/core/values/money'
import { type NewPartyProps, usePartyFields } from '@/features/parties/fields/usePartyFields'
import { useCapabilities } from '@/store/team/capabilities'
import { useSetting } from '@/store/views/settings'
import { useSubmit } from '@/ui/forms/useSubmit'

/** A new supplier as he is typed, and his saving. */
export function useNewSupplier({ phone: known = '', onSaved, onClose }: NewPartyProps) {
  const decimals = useSetting('decimals')
  // Whoever types his bill may not see his account.
  const { manageExpenses } = useCapabilities()
  const open = () => ({ name: '', phone: known, opening: '', ...supplierExtras(undefined) })
  // The known phone is part of the key, so sheets opened for different numbers keep separate
  // drafts.
  const form = usePartyFields(`new supplier ${known}`, open, SUPPLIER_EXTRAS)
  const { id, fields, change, filled, passes } = form
  const { name, phone, opening, ...extras } = fields
  const { isBusy, error, submit } = useSubmit()

  const save = () =>
    submit(async () => {
      if (!passes()) return
      const typed = { ...supplierExtrasInput(extras), name, phone, opening: parseMoney(opening, decimals) }
      const savedId = await addSupplier({ id, ...typed })
      // Without an id the sheet stays open with what was typed.
      if (!savedId) return
      onClose()
      // A caller with onSaved gets the id even of a supplier who was there already, and the page
      // is then not changed.
      if (onSaved) onSaved(savedId)
      // He was there already, and his account may say something else than was typed.
      else if (savedId !== id) router.push({ pathname: '/supplier/[id]', params: { id: savedId } })
    })

  // The keys after the spread replace those of the form. A typed opening balance adds one to
  // filled, so 2 becomes 3. Without the right to manage expenses, opening is undefined.
  return {
    ...form,
    isReady: name.trim() !== '',
    filled: filled + (opening.trim() ? 1 : 0),
    opening: manageExpenses
      ? { value: opening, onChange: (text: string) => change({ opening: text }) }
      : undefined,
    ...{ isBusy, error, save },
  }
}
