/** Moves the tenant's deposit: received, returned, spent on late rent, or kept for damages. */
import { useState } from 'react'

import {
  applyDepositToRent,
  ensureDepositRail,
  keepDepositForDamage,
  receiveDeposit,
  returnDeposit,
} from '@/books/rentals/deposits'
import { DEPOSIT_MOVE_LABEL, type DepositMoveKind } from '@/core/rentals/leaseDeposits'
import { isoDay } from '@/core/values/days'
import { type MoneyAmount, parseFilled, toDecimalString } from '@/core/values/money'
import { TenderFields } from '@/features/parties/TenderFields'
import { USUAL_TENDER, useTender } from '@/features/parties/useTender'
import { useCapabilities } from '@/store/team/capabilities'
import { useMoneyText } from '@/store/views/moneyText'
import type { LeaseView } from '@/store/views/rentals'
import { useSetting } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { refusalText } from '@/ui/notices/refusals'
import { DayField } from '@/ui/pickers/DayField'
import { FormSheet } from '@/ui/sheets/FormSheet'
import { Muted } from '@/ui/text/Muted'

type DepositSheetProps = { kind: DepositMoveKind; view: LeaseView; onClose: () => void }

/**
 * One sheet serves the four kinds of move. `kind` decides the amount suggested, the fields shown,
 * the explanation and which booking function is called on saving.
 */
export function DepositSheet({ kind, view, onClose }: DepositSheetProps) {
  const { lease, owed, deposit } = view
  const decimals = useSetting('decimals')
  const { manageSettings } = useCapabilities()
  // Worked out once on opening, so the suggestion does not shift under the user if the lease's
  // figures change meanwhile. The same figure later goes into `parseFilled` beside the text it
  // filled.
  const [expected] = useState(() => expectedAmount(kind, view))
  // The key holds both kind and lease, so typing for one kind of move is kept apart from that for
  // another. Nothing expected leaves the amount empty rather than "0".
  const {
    fields,
    type,
    isTyped,
    id: moveId,
  } = useTypedFields(
    () => ({
      amount: expected > 0 ? toDecimalString(expected, decimals) : '',
      date: isoDay(),
      note: '',
      ...USUAL_TENDER,
    }),
    `lease deposit ${kind} ${lease.id}`,
  )
  // Spending on rent and keeping for damage count as "in" here too, because a hook has to run on
  // each render. Their tender is neither shown nor passed on.
  const direction = kind === 'out' ? 'out' : 'in'
  const tender = useTender(direction, fields, type, { without: 'card', asksDrawer: true })
  const saving = useSubmit((failure) => refusalText(failure, 'تعذّر التسجيل. حاول مجددًا.'))
  const amount = parseFilled(fields.amount, decimals, expected)
  const label = DEPOSIT_MOVE_LABEL[kind]
  // Just these two pass money between the tenant and the business, so they ask how it was paid and
  // offer a free note.
  const isTransfer = kind === 'in' || kind === 'out'

  const save = () =>
    saving.submit(async () => {
      // Awaited before the move is booked. If it or the booking throws, `onClose` is not reached
      // and the sheet stays open with what was typed.
      if (manageSettings) await ensureDepositRail()
      const { date, note } = fields
      const { method, bankAccountId, drawerOf } = tender
      // The id comes with the typed fields and is not made at the moment of saving.
      const move = { moveId, amount, date }
      const transfer = { ...move, method, bankAccountId, drawerOf, note }
      // Each kind passes what its form asks for: transfers carry the tender and note, damage
      // carries the note as its reason, and rent carries neither. For rent an amount of zero is
      // sent as undefined, which is why `incomplete` lets that kind through without an amount.
      if (kind === 'in') await receiveDeposit(lease.id, transfer)
      else if (kind === 'out') await returnDeposit(lease.id, transfer)
      else if (kind === 'rent') await applyDepositToRent(lease.id, { ...move, amount: amount || undefined })
      else await keepDepositForDamage(lease.id, { ...move, note })
      onClose()
    })

  return (
    <FormSheet
      title={label}
      action={label}
      saving={saving}
      incomplete={kind !== 'rent' && amount <= 0}
      isTyped={isTyped}
      onSave={save}
      onClose={onClose}
    >
      <Muted>{useExplanation(kind, deposit.held, owed)}</Muted>
      <Field label="المبلغ">
        <NumericInput
          autoFocus={expected <= 0}
          placeholder="0"
          value={fields.amount}
          onChangeText={(text) => type({ amount: text })}
        />
      </Field>
      {isTransfer && (
        <TenderFields label={kind === 'in' ? 'طريقة الاستلام' : 'طريقة الإرجاع'} tender={tender} />
      )}
      {kind === 'kept' && (
        <Field label="سبب الخصم">
          <Input placeholder="مثل «إصلاح باب»" value={fields.note} onChangeText={(note) => type({ note })} />
        </Field>
      )}
      <DayField label="التاريخ" value={fields.date} onChange={(date) => type({ date })} />
      {isTransfer && (
        <Field label="ملاحظة" hint="اختيارية">
          <Input
            placeholder="مثال: صك رقم 1234"
            value={fields.note}
            onChangeText={(note) => type({ note })}
          />
        </Field>
      )}
    </FormSheet>
  )
}

/** What of the agreed deposit is still to come, or what there is to return or to pay with. */
function expectedAmount(kind: DepositMoveKind, { lease, owed, deposit }: LeaseView): MoneyAmount {
  // Money given back counts as still to come. With 300_000 agreed, 300_000 received and 100_000
  // returned, 100_000 is expected again. More received than agreed would come out negative and is
  // held at 0.
  const { received, returned, held } = deposit
  if (kind === 'in') return Math.max(0, (lease.deposit ?? 0) - received + returned)
  if (kind === 'out') return held
  // Limited by both sides: 300_000 held against 120_000 owed suggests 120_000. For damage nothing
  // can be suggested, so 0 leaves the field empty and focused.
  return kind === 'rent' ? Math.min(held, owed) : 0
}

function useExplanation(kind: DepositMoveKind, held: MoneyAmount, owed: MoneyAmount): string {
  // Called ahead of the early returns so that the order of hooks is the same for each kind, even
  // where no amount is written.
  const written = useMoneyText()
  if (kind === 'in') return 'مال المستأجر يُحفظ أمانة، ولا يُحسب دخلًا.'
  if (kind === 'out') return `التأمين المحفوظ ${written(held)}.`
  return kind === 'rent'
    ? `يُسدَّد به الإيجار المستحق، الأقدم أولًا. المستحق ${written(owed)}.`
    : 'تُسجَّل فاتورة بالمبلغ على المستأجر مدفوعة من التأمين، وتُحسب دخلًا.'
}
