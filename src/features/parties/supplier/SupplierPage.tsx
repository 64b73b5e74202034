/** One supplier: what he is owed, what can be written on his account, every movement, and who he is. */

import { useState } from 'react'
import { owedByCurrency } from '@/core/parties/foreignPayables'
import type { RecordId } from '@/core/records/record'
import { PartyAvatar } from '@/features/attachments/photos/PartyAvatar'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { CorrectionSheet } from '@/features/parties/CorrectionSheet'
import { IssuedChequeSheet } from '@/features/parties/IssuedChequeSheet'
import { type PartyFace, PartyHead } from '@/features/parties/PartyHead'
import { type SheetRights, useAccountSheet } from '@/features/parties/useAccountSheet'
import { useChequeToClear } from '@/features/parties/useChequeToClear'
import type { useSupplierLedger } from '@/store/views/parties'
import { useViewAs } from '@/store/writes/viewAs'
import { Screen } from '@/ui/page/Screen'
import { BillSheet } from './BillSheet'
import { EditSupplier } from './EditSupplier'
import { ExchangeDifferenceSheet } from './ExchangeDifferenceSheet'
import { PaySupplierSheet } from './PaySupplierSheet'
import { SupplierAccount } from './SupplierAccount'
import { SupplierDetails } from './SupplierDetails'

/**
 * Taken from what the hook returns, so the two cannot drift apart. A missing supplier is excluded:
 * whoever renders the page must have dealt with that case already.
 */
export type SupplierLedger = NonNullable<ReturnType<typeof useSupplierLedger>>

export type SupplierOpening = {
  /** "1": with the form of a payment to him open. */
  readonly pay?: string
  /** "1": with the form of his details open. */
  readonly edit?: string
  /** An issued cheque that a payment to him clears. */
  readonly cheque?: RecordId
  /** "details": turned to these. */
  readonly face?: string
}

export type SupplierSheet = 'pay' | 'bill' | 'refund' | 'adjust' | 'opening' | 'fx' | 'cheque' | 'edit'

/**
 * Sheets that need a right before they open. The others have no entry here and so are not tied to
 * one by this table.
 */
const RIGHTS: SheetRights<SupplierSheet> = { pay: 'managePayments', refund: 'managePayments' }

/**
 * Holds two choices, the face turned up and the sheet that is open, and hands the ledger down to
 * whichever parts these select. The children ask for a sheet through setSheet and give it up
 * through close.
 */
export function SupplierPage({ ledger, opening }: { ledger: SupplierLedger; opening: SupplierOpening }) {
  const { supplier } = ledger
  const isViewing = useViewAs() !== null
  const cheque = useChequeToClear(opening.cheque, 'issued')
  // Read once, when the page mounts; afterwards only the head turns it. A value other than
  // "details" gives the account.
  const [face, setFace] = useState<PartyFace>(opening.face === 'details' ? 'details' : 'account')
  const [sheet, setSheet] = useAccountSheet<SupplierSheet>(RIGHTS, () => {
    // Stands first so that viewing as someone else opens no form, whatever the opening asks for.
    // After that a cheque found goes before a plain payment, and a payment before editing.
    if (isViewing) return undefined
    if (cheque) return 'cheque'
    if (opening.pay === '1') return 'pay'
    return opening.edit === '1' ? 'edit' : undefined
  })
  const close = () => setSheet(undefined)
  // Undefined while viewing, which is how the head and the details both learn that nothing can be
  // edited.
  const edit = isViewing ? undefined : () => setSheet('edit')

  // One value names the open sheet, so two can never show together. The refund, the adjustment and
  // the opening balance share a form that differs by kind; it is given only the currencies with a
  // negative balance, since an advance is what he can give back.
  return (
    <Screen>
      <PartyHead
        name={supplier.name}
        avatar={<PartyAvatar kind="supplier" party={supplier} editable={!isViewing} />}
        phone={supplier.phone}
        editLabel="تعديل بيانات المورّد"
        onEdit={edit}
        face={face}
        onTurn={setFace}
      />
      {face === 'account' ? (
        <SupplierAccount ledger={ledger} onOpen={setSheet} />
      ) : (
        <SupplierDetails supplier={supplier} onEdit={edit} />
      )}
      {sheet === 'cheque' && cheque && (
        <IssuedChequeSheet cheque={cheque} supplierId={supplier.id} onClose={close} />
      )}
      {sheet === 'pay' && <PaySupplierSheet ledger={ledger} onClose={close} />}
      {sheet === 'bill' && <BillSheet ledger={ledger} onClose={close} />}
      {(sheet === 'refund' || sheet === 'adjust' || sheet === 'opening') && (
        <CorrectionSheet
          kind={sheet}
          account={{ party: 'supplier', partyId: supplier.id }}
          opening={ledger.entries.find(({ kind }) => kind === 'opening')}
          paidAhead={owedByCurrency(ledger).filter(({ owed }) => owed < 0)}
          onSaved={close}
          onClose={close}
        />
      )}
      {sheet === 'fx' && <ExchangeDifferenceSheet ledger={ledger} onClose={close} />}
      {sheet === 'edit' && <EditSupplier supplier={supplier} onClose={close} />}
      <ModuleTour id="supplier" />
    </Screen>
  )
}
