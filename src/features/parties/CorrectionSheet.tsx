/*
 * Draws one sheet with two bodies: the balance from before the books began, or a correction with
 * an amount, a direction and a note. The typed values, the chosen way and the save live in
 * `useCorrection`; the component derives wording from them and decides which fields show. The
 * chosen way steers the correction body: one that moves money brings in the tender fields, a
 * refund changes label, hint and currency choice, and a customer's reduction may bring the note on
 * what exceeds his debt.
 */
import { StyleSheet } from 'react-native'

import { isHome } from '@/core/money/currencies'
import { OPENING_SIDES, openingSide } from '@/core/parties/openingSide'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { MoneyAmount } from '@/core/values/money'
import { TenderFields } from '@/features/parties/TenderFields'
import { useCapabilities } from '@/store/team/capabilities'
import { useCustomerLedger } from '@/store/views/parties'
import { Segmented } from '@/ui/controls/Segmented'
import { Field } from '@/ui/forms/Field'
import { Input } from '@/ui/forms/Input'
import { FormSheet } from '@/ui/sheets/FormSheet'
import { Muted } from '@/ui/text/Muted'
import { AmountFields } from './AmountFields'
import {
  type AccountRef,
  type CorrectionKind,
  type PaidAhead,
  takesMoney,
  useCorrection,
} from './useCorrection'

type CorrectionSheetProps = {
  kind: CorrectionKind
  account: AccountRef
  /** What was owed before the books began, as it is recorded now. */
  opening?: PartyEntry
  /** What the supplier may give back, in each currency. */
  paidAhead?: readonly PaidAhead[]
  onSaved: () => void
  onClose: () => void
}

/**
 * The values are what `form.way` is compared with below and what `takesMoney` is asked about, so a
 * label can be reworded freely but a value cannot.
 */
const WAYS = {
  customer: [
    { value: 'add', label: 'يزيد عليه' },
    { value: 'sub', label: 'خصم / إسقاط' },
    { value: 'held', label: 'أمانة عنده' },
  ],
  supplier: [
    { value: 'add', label: 'يزيد ما علينا له' },
    { value: 'sub', label: 'ينقص ما علينا له' },
    { value: 'refund', label: 'ردّ لنا مبلغًا' },
  ],
} as const

const ADJUST_HINT = {
  customer: 'تصحيح يدوي، خلاف على سعر، أو إسقاط دين.',
  supplier: 'تصحيح يدوي، خلاف على سعر، أو خصم منه.',
}

/** Writes straight onto an account: what was owed before the books, or a correction of what is owed. */
export function CorrectionSheet(props: CorrectionSheetProps) {
  const { kind, account, opening, paidAhead = NO_ROWS, onSaved, onClose } = props
  const { party } = account
  // Only the first currency paid ahead goes to the form, and it is undefined when the list is
  // empty.
  const form = useCorrection(kind, account, opening, onSaved, paidAhead[0])
  const isRefund = form.way === 'refund'
  // The first entry that is not in the home currency, wherever it stands in the list. It alone
  // opens the foreign choice for a refund, and its currency becomes the usual one there.
  const foreignAhead = paidAhead.find(({ currency }) => !isHome(currency))
  // Money given back is read against what was paid ahead: with something there it lowers what the
  // supplier holds of ours, with nothing there it raises what we owe him.
  const refundHint = paidAhead.length > 0 ? 'ينقص ما لنا عنده.' : 'يزيد ما علينا له.'
  const { managePayments } = useCapabilities()
  // Whoever may not manage payments loses the ways that take money and keeps those that only
  // change the account.
  const ways = WAYS[party].filter(({ value }) => managePayments || !takesMoney(value))
  const { money } = form
  // Presents the one typed text as a sign and a figure, so the segmented control and the amount
  // field both write back to `money.typed` and cannot drift apart. Only the opening body uses it.
  const side = openingSide(party, money.typed, money.setTyped)
  return (
    <FormSheet
      title={kind === 'opening' ? 'الرصيد السابق' : 'تسوية الحساب'}
      action="حفظ"
      saving={form}
      incomplete={!form.isReady}
      isTyped={form.isTyped}
      closeWord="رجوع"
      onSave={form.save}
      onClose={onClose}
    >
      {kind === 'opening' ? (
        <AmountFields
          label={`ما كان ${side.word}`}
          hint={`ما كان ${side.word} قبل استخدام التطبيق. اتركه فارغًا لحذفه.`}
          amount={{ ...money, typed: side.figure, setTyped: side.type }}
          signed
          mayBeForeign={party === 'supplier'}
        >
          <Segmented options={OPENING_SIDES[party]} value={side.sign} onChange={side.choose} />
        </AmountFields>
      ) : (
        <>
          <AmountFields
            label={isRefund ? 'المبلغ المستلَم' : 'مبلغ التسوية'}
            hint={isRefund ? refundHint : ADJUST_HINT[party]}
            amount={money}
            mayBeForeign={isRefund && foreignAhead !== undefined}
            usualForeign={foreignAhead?.currency}
          />
          <Segmented options={ways} value={form.way} onChange={form.setWay} />
          {form.movesMoney && (
            <>
              {!isRefund && (
                <Muted style={styles.note}>مبلغ استلمته منه، ينقص من حسابه ويُخصم من فواتيره القادمة.</Muted>
              )}
              <TenderFields label="كيف وصلت" bankLabel="أي حساب" tender={form.tender} />
            </>
          )}
          {/* While it is saved, the correction itself lowers the debt. */}
          {party === 'customer' && form.way === 'sub' && !form.isBusy && (
            <BeyondDebtNote customerId={account.partyId} amount={money.amount} />
          )}
          <Field label="ملاحظة" hint="اختيارية">
            <Input placeholder="سبب القيد" value={form.note} onChangeText={form.setNote} />
          </Field>
        </>
      )}
    </FormSheet>
  )
}

/** What is taken off a paid account can neither be given back nor spent. */
function BeyondDebtNote({ customerId, amount }: { customerId: RecordId; amount: MoneyAmount }) {
  // A ledger that is not there counts as nothing owed. The floor of 0 matters for an account in
  // credit: with -5,000 owed and nothing typed, 0 <= 0 keeps the note away, while 0 <= -5,000
  // would show it. With 30,000 owed, 30,000 passes quietly and anything above it brings the note.
  const owed = useCustomerLedger(customerId)?.owed ?? 0
  if (amount <= Math.max(0, owed)) return null
  return (
    <Muted style={styles.note}>
      هذا أكثر مما عليه، وما يزيد لا يُعاد نقدًا. إن كان قد دفع، فخفّض سعر فاتورته ليعود إليه الفرق.
    </Muted>
  )
}

/**
 * The negative margin draws a note closer to the control it explains.
 */
const styles = StyleSheet.create({ note: { marginTop: -4 } })
