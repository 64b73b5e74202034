import { useState } from 'react'

import { saveSupplier } from '@/books/parties/suppliers'
import type { SupplierRecord } from '@/core/parties/parties'
import { editedOnly, supplierExtras, supplierExtrasInput } from '@/core/parties/partyForms'
import { usePartyExtras } from '@/features/parties/fields/usePartyExtras'
import { useHasModule } from '@/store/views/settings'
import { useSubmit } from '@/ui/forms/useSubmit'

const ownFields = ({ name, phone = '', subcontractor = false, trade = '' }: SupplierRecord) => ({
  name,
  phone,
  subcontractor,
  trade,
})

/**
 * The details of a supplier as they are changed. Only what was changed here is written: another device may have
 * changed the rest since the form was opened.
 */
export function useSupplierForm(supplier: SupplierRecord, onSaved: () => void) {
  const [opened] = useState(() => ownFields(supplier))
  const [fields, setFields] = useState(opened)
  const extraFields = usePartyExtras(() => supplierExtras(supplier))
  const hasSubcontractors = useHasModule('subcontractors')
  const { isBusy, error, submit } = useSubmit()
  const { name, phone, subcontractor } = fields
  // A trade goes with the work that he takes on.
  const trade = subcontractor ? fields.trade : ''

  const texts = { name, phone, trade }
  const input = {
    ...editedOnly(
      { ...supplierExtrasInput(extraFields.extras), ...texts },
      { ...extraFields.extras, ...texts },
      { ...extraFields.opened, name: opened.name, phone: opened.phone, trade: opened.trade },
    ),
    ...(subcontractor !== opened.subcontractor && { subcontractor }),
  }

  const save = () =>
    submit(async () => {
      if (!extraFields.passes()) return
      await saveSupplier({ id: supplier.id, name: supplier.name, ...input })
      onSaved()
    })

  return {
    ...extraFields,
    fields,
    change: (changed: Partial<typeof fields>) => setFields((before) => ({ ...before, ...changed })),
    offersSubcontracting: hasSubcontractors || opened.subcontractor,
    isChanged: name.trim() !== '' && Object.keys(input).length > 0,
    isBusy,
    error,
    save,
  }
}
