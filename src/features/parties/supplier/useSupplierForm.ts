import { saveSupplier } from '@/books/parties/suppliers'
import type { SupplierRecord } from '@/core/parties/parties'
import { editedOnly, SUPPLIER_EXTRAS, supplierExtras, supplierExtrasInput } from '@/core/parties/partyForms'
import { usePartyFields } from '@/features/parties/fields/usePartyFields'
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
  const open = () => ({ ...ownFields(supplier), ...supplierExtras(supplier) })
  const form = usePartyFields(`supplier ${supplier.id}`, open, SUPPLIER_EXTRAS)
  const { subcontractor, ...texts } = form.fields
  const { subcontractor: wasSubcontractor, ...opened } = form.opened
  const hasSubcontractors = useHasModule('subcontractors')
  const { isBusy, error, submit } = useSubmit()
  const { name, phone, trade: typedTrade, ...extras } = texts
  // A trade goes with the work that he takes on.
  const trade = subcontractor ? typedTrade : ''

  const input = {
    ...editedOnly({ ...supplierExtrasInput(extras), name, phone, trade }, { ...texts, trade }, opened),
    ...(subcontractor !== wasSubcontractor && { subcontractor }),
  }

  const save = () =>
    submit(async () => {
      if (!form.passes()) return
      await saveSupplier({ id: supplier.id, name: supplier.name, ...input })
      onSaved()
    })

  return {
    ...form,
    offersSubcontracting: hasSubcontractors || wasSubcontractor,
    isReady: name.trim() !== '' && Object.keys(input).length > 0,
    ...{ isBusy, error, save },
  }
}
