import { PartySheet } from '@/features/parties/fields/PartySheet'
import { SupplierExtraFields } from '@/features/parties/fields/SupplierExtraFields'
import type { NewPartyProps } from '@/features/parties/fields/usePartyFields'
import { useNewSupplier } from './useNewSupplier'

/** The sheet in which a supplier gets his record, and with it his account. */
export function AddSupplier(props: NewPartyProps) {
  const form = useNewSupplier(props)
  return (
    <PartySheet
      of="suppliers"
      title="مورّد جديد"
      form={form}
      name={{ label: 'الاسم', placeholder: 'اسم المورّد' }}
      phoneHint="اختياري."
      onClose={props.onClose}
    >
      <SupplierExtraFields form={form} />
    </PartySheet>
  )
}
