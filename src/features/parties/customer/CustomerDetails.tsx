/*
 * Shows the other side of a customer's page: his facts, then wholesale, recurring documents,
 * WhatsApp messages and attachments, each section working from the same customer record. Nothing
 * is edited in place here, as the page passes in `onEdit` to open the form.
 */
import { StyleSheet } from 'react-native'
import { customerFacts } from '@/core/parties/facts'
import { docRef } from '@/core/records/attachment'
import { Attachments } from '@/features/attachments/Attachments'
import { WaAutoCard } from '@/features/messaging/whatsapp/WaAutoCard'
import { FactsCard } from '@/features/parties/facts/FactsCard'
import { RecurringSection } from '@/features/parties/recurring/RecurringSection'
import { CustomerWholesale } from '@/features/wholesale/customer/CustomerWholesale'
import { useSetting, useWords } from '@/store/views/settings'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { EmptyState } from '@/ui/page/EmptyState'
import type { CustomerLedger } from './CustomerPage'

type CustomerDetailsProps = { ledger: CustomerLedger; onEdit: (() => void) | undefined }

/** Who he is, and what is written for him again and again. */
export function CustomerDetails({ ledger: { customer, owed }, onEdit }: CustomerDetailsProps) {
  const word = useWords().customer
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  // The facts are worded in the core code, which knows no settings, so the decimals, the symbol
  // and what he owes are handed in.
  const facts = customerFacts(customer, { decimals, symbol, balance: owed })
  // With no facts, an empty state says what could be filled in. Its button has a label only when
  // `onEdit` is given, so someone who may not edit reads the text alone. The card of facts is
  // rendered either way.
  return (
    <FormScroll contentContainerStyle={styles.page}>
      <FactsCard title={`بيانات ال${word}`} facts={facts} onEdit={onEdit} />
      {facts.length === 0 && (
        <EmptyState
          icon="notebook"
          title="لا تفاصيل بعد"
          body="الاسم التجاري والعنوان ومدة السداد وسقف الدين تظهر هنا."
          action={onEdit && 'أضف التفاصيل'}
          onAction={onEdit}
        />
      )}
      <CustomerWholesale customer={customer} />
      <RecurringSection customer={customer} />
      <WaAutoCard customer={customer} />
      <Attachments recordRef={docRef('customer', customer.id)} />
    </FormScroll>
  )
}

const styles = StyleSheet.create({ page: { gap: 14, padding: 16 } })
