/** A customer's details, and behind them the corrections of his account for whoever may make them. */
import { useState } from 'react'

import { LIMITS } from '@/core/sales/formChoices'
import { CorrectionSheet } from '@/features/parties/CorrectionSheet'
import { AlikeParty } from '@/features/parties/fields/AlikeParty'
import { CUSTOMER_EXTRAS_SUMMARY, CustomerExtraFields } from '@/features/parties/fields/CustomerExtraFields'
import { MoreFields } from '@/features/parties/fields/MoreFields'
import { PhoneField, TextField } from '@/features/parties/fields/partyInputs'
import type { CorrectionKind } from '@/features/parties/useCorrection'
import { useCapabilities } from '@/store/team/capabilities'
import { useWords } from '@/store/views/settings'
import { IconTile } from '@/ui/icons/IconTile'
import { Panel } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { FormSheet } from '@/ui/sheets/FormSheet'
import { Amount } from '@/ui/text/Amount'
import type { CustomerLedger } from './CustomerPage'
import { useCustomerForm } from './useCustomerForm'

type EditCustomerProps = { ledger: CustomerLedger; onClose: () => void }

export function EditCustomer({ ledger, onClose }: EditCustomerProps) {
  const { customer, entries } = ledger
  const { adjustAccounts } = useCapabilities()
  const word = useWords().customer
  const [correction, setCorrection] = useState<CorrectionKind>()
  const closeCorrection = () => setCorrection(undefined)
  const form = useCustomerForm(customer, onClose)
  const { fields, change } = form
  const opening = entries.find(({ kind }) => kind === 'opening')
  const isInFavour = opening !== undefined && opening.amount < 0

  return (
    <FormSheet
      title={`بيانات ال${word}`}
      action="حفظ البيانات"
      saving={form}
      incomplete={!form.isChanged}
      isTyped={form.isTyped}
      note={<AlikeParty of="customers" id={customer.id} typed={form.typed} />}
      onSave={form.save}
      onClose={onClose}
    >
      <TextField
        label="الاسم"
        maxLength={LIMITS.name}
        value={fields.name}
        onChange={(name) => change({ name })}
      />
      <PhoneField
        label="رقم الهاتف"
        hint="لإرسال الفواتير والتذكير عبر واتساب."
        value={fields.phone}
        onChange={(phone) => change({ phone })}
      />
      <MoreFields
        filled={form.filled}
        startsOpen={form.wasFilled}
        invalid={form.hasProblem}
        summary={CUSTOMER_EXTRAS_SUMMARY}
      >
        <CustomerExtraFields
          form={fields}
          onChange={form.changeExtra}
          maySetTerms={form.maySetTerms}
          showsProblems={form.hasProblem}
        />
      </MoreFields>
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
    </FormSheet>
  )
}
