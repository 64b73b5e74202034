/*
 * Works out how much of a customer's credit can be handed back, takes an amount and a way of
 * paying, and records the refund. The credit is split by creditParts into one part for each
 * source, and a single part is refunded at a time. The chosen part sets the proposal, the upper
 * limit and the project that the refund is written to. Once the refund is recorded, its group id
 * is kept in state and the form gives way to the voucher card.
 */
import { useState } from 'react'

import { refundCustomerCredit } from '@/books/parties/credit'
import type { MoneyRecordRef } from '@/core/parties/vouchers'
import { creditParts } from '@/core/projects/fund/creditParts'
import { byId, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { isoDay } from '@/core/values/days'
import { type MoneyAmount, parseMoney, toDecimalString } from '@/core/values/money'
import { MoneyDoneCard } from '@/features/parties/MoneyDoneCard'
import { TenderFields } from '@/features/parties/TenderFields'
import { USUAL_TENDER, useTender } from '@/features/parties/useTender'
import { useCustomerFunds, useTiedCredit } from '@/store/views/funds'
import { useMoneyText } from '@/store/views/moneyText'
import { useProjects } from '@/store/views/projects'
import { usePeriodLock, useSetting } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { refusalText } from '@/ui/notices/refusals'
import { Picker } from '@/ui/pickers/Picker'
import { EditSheet } from '@/ui/sheets/EditSheet'
import { FormSheet } from '@/ui/sheets/FormSheet'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** Stands for credit that is no fund's. */
const NO_FUND = ''

type RefundCreditSheetProps = {
  customerId: RecordId
  /**
   * The whole credit over all its parts, as an amount above zero. Open sales are not deducted
   * here; they show only in owed.
   */
  credit: MoneyAmount
  /** What he owes on balance. Below zero, he is owed. */
  owed: MoneyAmount
  onClose: () => void
}

/** Pays back a customer's credit, whole or in part, and then shows the voucher of it. */
export function RefundCreditSheet({ customerId, credit, owed, onClose }: RefundCreditSheetProps) {
  const { c } = useTheme()
  const written = useMoneyText()
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  const [done, setDone] = useState<MoneyRecordRef>()
  // The id that comes with the typed fields becomes the group id of the refund. The key names the
  // customer, and is withdrawn once the refund is done.
  const {
    fields,
    type,
    isTyped,
    id: groupId,
  } = useTypedFields(
    () => ({ amount: '', projectId: undefined as RecordId | undefined, ...USUAL_TENDER }),
    done ? undefined : `credit refund ${customerId}`,
  )
  const tender = useTender('out', fields, type, { asksDrawer: true })
  // The lock is asked about today because the refund is dated today as well.
  const saving = useSubmit(
    (failure) => refusalText(failure, 'تعذّر ردّ الرصيد. حاول مجددًا.'),
    usePeriodLock(isoDay()),
  )
  const tied = useTiedCredit(customerId)
  const funds = useCustomerFunds(customerId)
  const projects = byId(useProjects())
  // While the tied credit is undefined there are no parts, so the amount is 0, the form counts as
  // incomplete and no hint is shown.
  const parts = tied === undefined ? NO_ROWS : creditParts(credit, tied, funds)
  // Money of a project's fund leaves that fund, which would otherwise still count it as in hand.
  const part = parts.find(({ projectId = NO_FUND }) => projectId === fields.projectId) ?? parts[0]
  // Before a choice is made, fields.projectId is undefined and matches no part, because the search
  // reads a missing id as NO_FUND; the first part is then used. A typed amount is cut down to the
  // whole part, not to its free share: with 30_000 in the part and 18_000 free, blank gives
  // 18_000, and typing 40 gives 30_000.
  const { projectId, amount: most, free } = part ?? { amount: 0, free: 0 }
  // More than what is free is given back only when he types it: the client then owes his project the difference.
  const amount = fields.amount.trim() ? Math.min(parseMoney(fields.amount, decimals), most) : free
  // Counted from the whole credit, not from the chosen part: refunding 30_000 of 50_000 spread
  // over two funds leaves 20_000.
  const left = credit - amount
  // Adding the credit back to the balance shows what stands apart from it. -400_000 + 500_000 is
  // 100_000 of open sales; -510_000 + 500_000 is -10_000, a discount. The amount typed doesn't
  // change it.
  const unpaid = owed + credit
  // A discount beyond what he owed isn't paid out, and lowers what he owes next.
  const discount = Math.max(0, -unpaid)
  // On his page, the discount stands in the same sum.
  const his =
    discount > 0 && most === credit
      ? `له عندك ${written(credit + discount)}، منها خصم ${written(discount)} لا يُعاد نقدًا. اتركه فارغًا لإعادة الباقي كاملًا.`
      : `له عندك ${written(most)}. اتركه فارغًا لإعادة الرصيد كاملًا.`
  // The warning about money that isn't free comes before the other hints. The discount is named
  // only where one part holds the entire credit, as its sum would not fit a single part.
  const hint =
    free < most
      ? `رصيده ${written(most)}، والمتاح منه ${written(free)}. الباقي دفعة مقدمة لم تُسترد أو مصروف من عهدته، وما تعيده منه يصير عليه.`
      : his

  const confirm = () =>
    saving.submit(async () => {
      const { method, bankAccountId } = tender
      // Takes projectId from the part in use rather than from the fields, so the refund leaves the
      // right fund even when there was one part and no picker to choose from.
      const refund = await refundCustomerCredit(customerId, amount, method, isoDay(), bankAccountId, {
        groupId,
        projectId,
        drawerOf: tender.drawerOf,
      })
      // Without a returned refund the form stays open instead of showing a voucher.
      if (refund) setDone({ kind: 'group', groupId: refund.groupId })
    })

  // Stands after all hooks, so that their order stays the same when the form is replaced by the
  // voucher.
  if (done) {
    return (
      <EditSheet title="إعادة الرصيد نقدًا" onClose={onClose}>
        <MoneyDoneCard record={done} onClose={onClose} />
      </EditSheet>
    )
  }
  return (
    <FormSheet
      title="إعادة الرصيد نقدًا"
      action="تأكيد الإعادة"
      saving={saving}
      incomplete={amount <= 0}
      isTyped={isTyped}
      onSave={confirm}
      onClose={onClose}
    >
      {parts.length > 1 && (
        <Picker
          label="من أي رصيد"
          flow={false}
          value={projectId ?? NO_FUND}
          options={parts.map((each) => ({
            value: each.projectId ?? NO_FUND,
            label: each.projectId ? `عهدة ${projects.get(each.projectId)?.name}` : 'رصيده خارج العهد',
            detail: written(each.amount),
          }))}
          onChange={(chosen) => type({ projectId: chosen })}
        />
      )}
      <Field label={`المبلغ المُعاد (${symbol})`} hint={tied === undefined ? undefined : hint}>
        <NumericInput
          autoFocus
          placeholder={toDecimalString(free, decimals)}
          value={fields.amount}
          onChangeText={(text) => type({ amount: text })}
        />
      </Field>
      <TenderFields label="طريقة الإعادة" tender={tender} />
      <Text size={14}>
        يخرج من الصندوق{' '}
        <Text bold size={14} tone={c.debt}>
          {written(amount)}
        </Text>
        ، ويصبح رصيده{' '}
        <Text bold size={14}>
          {written(left)}
        </Text>
        {left === 0 && discount === 0 ? '. لا يبقى له شيء عندك.' : '.'}
        {discount > 0 && ` ويبقى له خصم قدره ${written(discount)} من أي دين عليه بعدها.`}
        {unpaid > 0 && ` ويبقى عليه ${written(unpaid)} من فواتيره.`}
      </Text>
    </FormSheet>
  )
}
