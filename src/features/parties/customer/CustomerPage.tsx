/** One customer: what he owes and since when, what can be done about it, every movement, and who he is. */

import { useState } from 'react'
import type { RecordId } from '@/core/records/record'
import { PartyAvatar } from '@/features/attachments/photos/PartyAvatar'
import { AccountPaymentSheet } from '@/features/parties/AccountPaymentSheet'
import { CorrectionSheet } from '@/features/parties/CorrectionSheet'
import { type PartyFace, PartyHead } from '@/features/parties/PartyHead'
import { type SheetRights, useAccountSheet } from '@/features/parties/useAccountSheet'
import { useChequeToClear } from '@/features/parties/useChequeToClear'
import type { useCustomerLedger } from '@/store/views/parties'
import { useViewAs } from '@/store/writes/viewAs'
import { Screen } from '@/ui/page/Screen'
import { CustomerAccount } from './CustomerAccount'
import { CustomerDetails } from './CustomerDetails'
import { EditCustomer } from './EditCustomer'
import { RefundCreditSheet } from './RefundCreditSheet'

/**
 * A customer who is there. `CustomerScreen` deals with the ledger that is missing or not loaded,
 * so nothing below it has to check.
 */
export type CustomerLedger = NonNullable<ReturnType<typeof useCustomerLedger>>

/**
 * What the page is asked to open with. The flags are strings and count only when they are exactly
 * "1".
 */
export type CustomerOpening = {
  /** "1": with the form for his payment open. */
  readonly pay?: string
  /** "1": with the form of his details open. */
  readonly edit?: string
  /** A received cheque that his payment clears. */
  readonly cheque?: RecordId
}

/**
 * One value names the open sheet, so two of the page's sheets can't be open together.
 */
export type CustomerSheet = 'pay' | 'cheque' | 'refund' | 'edit' | 'adjust' | 'opening'

/**
 * The capability that each sheet needs. 'edit' has none here: `EditCustomer` itself hides its
 * corrections from whoever may not adjust accounts.
 */
const RIGHTS: SheetRights<CustomerSheet> = {
  pay: 'managePayments',
  cheque: 'managePayments',
  refund: 'adjustAccounts',
  adjust: 'adjustAccounts',
  opening: 'adjustAccounts',
}

export function CustomerPage({ ledger, opening }: { ledger: CustomerLedger; opening: CustomerOpening }) {
  const { customer, entries, credit, owed } = ledger
  const isViewing = useViewAs() !== null
  const cheque = useChequeToClear(opening.cheque, 'received')
  // Only the face in view is mounted, so ticks made on the account are lost on turning to the
  // details. The sheets are rendered beside the faces and outlast a turn.
  const [face, setFace] = useState<PartyFace>('account')
  // Chooses the sheet to start with; the first match wins. Someone who is only viewing gets none,
  // then a cheque to clear goes before a payment, and a payment before the details. With both
  // `pay` and `edit` at "1", for example, the payment opens.
  const [sheet, setSheet] = useAccountSheet<CustomerSheet>(RIGHTS, () => {
    if (isViewing) return undefined
    if (cheque) return 'cheque'
    if (opening.pay === '1') return 'pay'
    return opening.edit === '1' ? 'edit' : undefined
  })
  const close = () => setSheet(undefined)
  // Left undefined while viewing, and passed so to the head and the details, which take the same
  // callback.
  const edit = isViewing ? undefined : () => setSheet('edit')

  // Clearing a cheque and an ordinary payment use the same component in two separate places, so
  // going from one to the other mounts it afresh and carries nothing typed across. Both
  // corrections share one sheet, with the sheet's name as its kind, and the opening balance is
  // looked up among the entries of his account.
  return (
    <Screen>
      <PartyHead
        name={customer.name || 'بدون اسم'}
        avatar={<PartyAvatar kind="customer" party={customer} editable={!isViewing} />}
        phone={customer.phone ?? customer.whatsapp}
        editLabel="تعديل البيانات"
        onEdit={edit}
        face={face}
        onTurn={setFace}
      />
      {face === 'account' ? (
        <CustomerAccount ledger={ledger} onOpen={setSheet} />
      ) : (
        <CustomerDetails ledger={ledger} onEdit={edit} />
      )}
      {sheet === 'cheque' && <AccountPaymentSheet customerId={customer.id} cheque={cheque} onClose={close} />}
      {sheet === 'pay' && <AccountPaymentSheet customerId={customer.id} onClose={close} />}
      {sheet === 'refund' && (
        <RefundCreditSheet customerId={customer.id} credit={credit} owed={owed} onClose={close} />
      )}
      {(sheet === 'adjust' || sheet === 'opening') && (
        <CorrectionSheet
          kind={sheet}
          account={{ party: 'customer', partyId: customer.id }}
          opening={entries.find(({ kind }) => kind === 'opening')}
          onSaved={close}
          onClose={close}
        />
      )}
      {sheet === 'edit' && <EditCustomer ledger={ledger} onClose={close} />}
    </Screen>
  )
}
