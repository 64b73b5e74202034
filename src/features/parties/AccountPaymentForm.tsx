/*
 * Takes a payment in one of two ways: typed by hand, or fixed by a cheque whose amount is only
 * displayed. `useAccountPayment` holds the typed text, the amount, the tender, the refusal and the
 * busy state, and this form draws them and passes input back. The sentence on where the money goes
 * follows the amount in both cases.
 */
import { StyleSheet, View } from 'react-native'

import { formatMoney, type MoneyAmount, toDecimalString } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { BalanceCard } from '@/ui/panels/figures'
import { Muted } from '@/ui/text/Muted'
import { ClearingNote } from './ClearingNote'
import { ChequeHint, TakenAlreadyHint } from './OpenCheques'
import { TenderFields } from './TenderFields'
import { type AccountPaymentTerms, useAccountPayment } from './useAccountPayment'

/** Takes money on a customer's account: his oldest sales are paid first, and the rest becomes his credit. */
export function AccountPaymentForm(terms: AccountPaymentTerms) {
  const { customerId, owed, cheque } = terms
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  const payment = useAccountPayment(terms)
  // Goes through the typed text, as if entered by hand, so the field and the amount cannot drift
  // apart. Half of an odd debt is rounded first: 25,001 gives 12,500.5, which is filled in as
  // 12,501.
  const fill = (amount: MoneyAmount) => payment.setTyped(toDecimalString(amount, decimals))
  const whereTo = whereItGoes(payment.amount, owed, decimals)
  return (
    <View style={styles.form}>
      {cheque ? (
        <BalanceCard label="المبلغ المستلَم" amount={cheque.amount}>
          <Muted align="center">{whereTo}</Muted>
        </BalanceCard>
      ) : (
        <Field label={`المبلغ المستلَم (${symbol})`} hint={whereTo}>
          <NumericInput autoFocus placeholder="0" value={payment.typed} onChangeText={payment.setTyped} />
        </Field>
      )}
      {owed > 0 && !cheque && (
        <View style={styles.amounts}>
          <Button variant="secondary" onPress={() => fill(owed)} style={styles.whole}>
            {`المستحق كاملًا، ${formatMoney(owed, decimals)}`}
          </Button>
          <Button variant="secondary" onPress={() => fill(roundHalfUp(owed / 2))}>
            النصف
          </Button>
        </View>
      )}
      <TenderFields label="طريقة الاستلام" tender={payment.tender} />
      {cheque ? (
        <>
          <ClearingNote cheque={cheque} />
          <TakenAlreadyHint cheque={{ ...cheque, partyId: customerId }} />
        </>
      ) : (
        <ChequeHint
          kind="received"
          partyId={customerId}
          method={payment.tender.method}
          amount={payment.amount}
        />
      )}
      <RefusalNote text={payment.error} />
      <Button busy={payment.isBusy} disabled={payment.amount <= 0} onPress={payment.confirm}>
        {cheque ? 'تأكيد صرف الصك' : 'تأكيد الدفعة'}
      </Button>
    </View>
  )
}

/**
 * Expects `owed` to be zero or more, which the sheet sees to. Zero has to be asked first, or a
 * payment of 100 with nothing owed would read as 0 settled and 100 left over. With 300 owed, 300
 * or less goes to the oldest invoices, while 500 settles 300 and leaves 200 as credit. The last
 * sentence therefore always has a remainder above zero.
 */
function whereItGoes(amount: MoneyAmount, owed: MoneyAmount, decimals: number): string {
  if (owed === 0) return 'لا مستحق عليه الآن، يُقيَّد المبلغ رصيدًا له يُخصم من فواتيره لاحقًا.'
  if (amount <= owed) return 'يُخصم من أقدم الفواتير غير المسددة أولًا.'
  return `يُسدَّد ${formatMoney(owed, decimals)} ويُقيَّد الباقي ${formatMoney(amount - owed, decimals)} رصيدًا للزبون.`
}

/**
 * `whole` takes the width that the button for half leaves, since its label carries the full sum.
 */
const styles = StyleSheet.create({
  form: { gap: 14 },
  amounts: { flexDirection: 'row', gap: 8 },
  whole: { flex: 1 },
})
