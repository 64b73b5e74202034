/*
 * Opens a sheet for a new customer. One form object from useNewCustomer feeds both the common
 * party fields and the extra customer fields, so they are saved together.
 */
import { CustomerExtraFields } from '@/features/parties/fields/CustomerExtraFields'
import { PartySheet } from '@/features/parties/fields/PartySheet'
import type { NewPartyProps } from '@/features/parties/fields/usePartyFields'
import { useWords } from '@/store/views/settings'
import { useNewCustomer } from './useNewCustomer'

/** The sheet in which a customer gets his record, and with it his account. */
export function AddCustomer(props: NewPartyProps) {
  // The word must come without its article, since the name label puts one directly before it.
  const { customer } = useWords()
  const form = useNewCustomer(props)
  return (
    <PartySheet
      of="customers"
      title={`${customer} جديد`}
      closeWord="إلغاء"
      form={form}
      name={{ label: `اسم ال${customer}`, placeholder: 'مثال: مخبز النور' }}
      phoneHint="اختياري، لإرسال الفواتير والتذكير عبر واتساب."
      onClose={props.onClose}
    >
      <CustomerExtraFields form={form} />
    </PartySheet>
  )
}
