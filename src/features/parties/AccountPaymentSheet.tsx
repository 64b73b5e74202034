/*
 * Loads the customer's ledger and leads from the payment form to the receipt within one sheet. The
 * form reports its result through `onDone`, and storing that result swaps the form for the receipt
 * card.
 */
import { useState } from 'react'

import type { Cheque } from '@/core/money/cheques'
import type { RecordId } from '@/core/records/record'
import { useCustomerLedger } from '@/store/views/parties'
import { EmptyState } from '@/ui/page/EmptyState'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { EditSheet } from '@/ui/sheets/EditSheet'
import { AccountPaymentForm } from './AccountPaymentForm'
import { MoneyDoneCard } from './MoneyDoneCard'
import type { AccountReceipt } from './useAccountPayment'

type AccountPaymentSheetProps = { customerId: RecordId; cheque?: Cheque; onClose: () => void }

/** A payment on a customer's account, and then its receipt, over the page that asked for it. */
export function AccountPaymentSheet({ customerId, cheque, onClose }: AccountPaymentSheetProps) {
  // Undefined while it loads and null when there is no such customer, so the two are told apart
  // strictly below.
  const ledger = useCustomerLedger(customerId)
  const [done, setDone] = useState<AccountReceipt>()
  // A customer in credit has a negative `owed`: -40 reaches the form as 0, and the whole payment
  // is then described as credit.
  return (
    <EditSheet title={ledger ? `تسجيل دفعة · ${ledger.customer.name}` : 'تسجيل دفعة'} onClose={onClose}>
      {ledger === undefined && <LoadingCard />}
      {ledger === null && (
        <EmptyState icon="zoom" title="هذا الحساب غير موجود" body="ربما حُذف من جهاز آخر." />
      )}
      {ledger && !done && (
        <AccountPaymentForm
          customerId={customerId}
          owed={Math.max(0, ledger.owed)}
          cheque={cheque}
          onDone={setDone}
        />
      )}
      {done && <MoneyDoneCard {...done} onClose={onClose} />}
    </EditSheet>
  )
}
