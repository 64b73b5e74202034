import { clearReceivedCheque } from '@/books/expenses/clearCheque'
import { payCustomerAccount } from '@/books/sales/collect'
import { type Cheque, clearingDay } from '@/core/money/cheques'
import { reachesBank, visibleMethods } from '@/core/money/paymentMethods'
import type { MoneyRecordRef } from '@/core/parties/vouchers'
import type { RecordId } from '@/core/records/record'
import { isoDay } from '@/core/values/days'
import { formatMoneyWithSymbol, type MoneyAmount, parseFilled } from '@/core/values/money'
import { usePeriodLock, useSettings } from '@/store/views/settings'
import { useTypedField } from '@/ui/forms/typedText'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { refusalText } from '@/ui/notices/refusals'
import { USUAL_TENDER, useTender } from './useTender'

export type AccountReceipt = { readonly record: MoneyRecordRef; readonly extra?: string }

export type AccountPaymentTerms = {
  readonly customerId: RecordId
  /** Never below zero. */
  readonly owed: MoneyAmount
  /** A pending cheque that this payment clears. */
  readonly cheque?: Cheque
  readonly onDone: (receipt: AccountReceipt) => void
}

/** Money that a customer pays on his account as a whole, as it is typed or as his cheque says, and its recording. */
export function useAccountPayment({ customerId, owed, cheque, onDone }: AccountPaymentTerms) {
  const { decimals, currencySymbol, paymentMethods, booksClosedThrough } = useSettings()
  // With its id, a second press collects nothing more.
  const {
    fields,
    type,
    isTyped,
    id: groupId,
  } = useTypedFields(() => ({ amount: '', ...USUAL_TENDER }), `account payment ${customerId} ${cheque?.id}`)
  // The field itself counts only what was typed since it was drawn, not what came back into it.
  useTypedField(() => isTyped)
  const throughBank = visibleMethods(paymentMethods).filter(({ id }) => reachesBank(id))
  const clearedBy = throughBank.find(({ id }) => id === 'cheque') ?? throughBank[0]
  const tender = useTender('in', fields, type, { usual: cheque && clearedBy?.id, asksDrawer: true })
  const { isBusy, error, submit } = useSubmit(
    (failure) => refusalText(failure, 'تعذّر تسجيل الدفعة. حاول مجددًا.'),
    usePeriodLock(cheque ? clearingDay(cheque, booksClosedThrough) : isoDay()),
  )
  const amount = cheque?.amount ?? parseFilled(fields.amount, decimals, owed)

  const record = () => {
    const { method, bankAccountId, drawerOf } = tender
    const way = { bankAccountId, drawerOf }
    if (cheque) return clearReceivedCheque(cheque, { partyId: customerId, amount, method, ...way })
    return payCustomerAccount(customerId, amount, method, isoDay(), { ...way, groupId })
  }

  const confirm = () =>
    submit(async () => {
      const { groupId: collected, creditEntry } = await record()
      if (!collected) return
      const surplus = `منها ${formatMoneyWithSymbol(amount - owed, decimals, currencySymbol)} رصيدًا للزبون.`
      onDone({
        record: { kind: 'group', groupId: collected },
        extra: creditEntry && amount > owed ? surplus : undefined,
      })
    })

  return {
    typed: fields.amount,
    setTyped: (text: string) => type({ amount: text }),
    amount,
    tender,
    isBusy,
    error,
    confirm,
  }
}
