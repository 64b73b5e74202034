/** A customer's details, and behind them the corrections of his account for whoever may make them. */
import { useState } from 'react'

import { CorrectionSheet } from '@/features/parties/CorrectionSheet'
import { CustomerExtraFields } from '@/features/parties/fields/CustomerExtraFields'
import { PartySheet } from '@/features/parties/fields/PartySheet'
import type { CorrectionKind } from '@/features/parties/useCorrection'
import { useCapabilities } from '@/store/team/capabilities'
import { useWords } from '@/store/views/settings'
import { IconTile } from '@/ui/icons/IconTile'
import { Panel } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'
import type { CustomerLedger } from './CustomerPage'
import { useCustomerForm } from './useCustomerForm'

type EditCustomerProps = { ledger: CustomerLedger; onClose: () => void }

export function EditCustomer({ ledger, onClose }: EditCustomerProps) {
  const { customer, entries } = ledger
  // Decides on the panel of corrections alone. The details can be edited without this right.
  const { adjustAccounts } = useCapabilities()
  const word = useWords().customer
  // Which correction lies over the form, or `undefined` for none. It is separate from the page's
  // own sheet, so the form stays mounted beneath it and keeps what was typed.
  const [correction, setCorrection] = useState<CorrectionKind>()
  const closeCorrection = () => setCorrection(undefined)
  // One form object serves both the sheet with the main fields and the extra fields, so they are
  // saved together. It gets `onClose` to end the sheet.
  const form = useCustomerForm(customer, onClose)
  const opening = entries.find(({ kind }) => kind === 'opening')
  // A negative opening balance is money that the shop owed him. At -25,000 the subtitle turns to
  // his favour and the amount shows as 25,000, since the words already tell the direction.
  const isInFavour = opening !== undefined && opening.amount < 0

  // After a correction is saved, the whole form closes if no detail was typed, and otherwise only
  // the correction does, so that unsaved details are not lost. Leaving a correction without saving
  // goes back to the form in both cases. The entry found above fills the row and is also handed to
  // the sheet as what is on record now.
  return (
    <PartySheet
      of="customers"
      title={`بيانات ال${word}`}
      knownId={customer.id}
      form={form}
      phoneHint="لإرسال الفواتير والتذكير عبر واتساب."
      onClose={onClose}
    >
      <CustomerExtraFields form={form} />
      {adjustAccounts && (
        <Panel title="قيود الحساب">
          <PanelRow
            leading={<IconTile name="flag" />}
            title="رصيد سابق"
            subtitle={`ما كان ${isInFavour ? 'له' : 'عليه'} قبل استخدام التطبيق`}
            trailing={opening && <Amount value={Math.abs(opening.amount)} />}
            onPress={() => setCorrection('opening')}
          />
          <PanelRow
            leading={<IconTile name="pen-new-square" />}
            title="تسوية"
            subtitle="تصحيح يدوي أو إسقاط دين"
            onPress={() => setCorrection('adjust')}
          />
        </Panel>
      )}
      {correction && (
        <CorrectionSheet
          kind={correction}
          account={{ party: 'customer', partyId: customer.id }}
          opening={opening}
          // His details may wait to be saved yet.
          onSaved={form.isTyped ? closeCorrection : onClose}
          onClose={closeCorrection}
        />
      )}
    </PartySheet>
  )
}
