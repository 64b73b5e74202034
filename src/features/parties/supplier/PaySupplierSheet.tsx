/*
 * Takes a payment to a supplier in home or foreign money, then shows the finished record in place
 * of the form. Amount, currency, tender and saving live in useSupplierPayment, and the sheet draws
 * what that form says. Buttons fill in what is due in one of the currencies owed. The hint under
 * the amount tells, as it is typed, which debt it settles and what happens to the rest.
 */
import { StyleSheet, View } from 'react-native'

import { currencyInfo, isHome, RATE_SOURCES } from '@/core/money/currencies'
import { formatMoneyWithSymbol, type MoneyAmount } from '@/core/values/money'
import { AmountFields } from '@/features/parties/AmountFields'
import { MoneyDoneCard } from '@/features/parties/MoneyDoneCard'
import { ChequeHint } from '@/features/parties/OpenCheques'
import { TenderFields } from '@/features/parties/TenderFields'
import { ProjectPicker } from '@/features/projects/ProjectPicker'
import { useMoneyText } from '@/store/views/moneyText'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { Input } from '@/ui/forms/Input'
import { Picker } from '@/ui/pickers/Picker'
import { EditSheet } from '@/ui/sheets/EditSheet'
import { FormSheet } from '@/ui/sheets/FormSheet'
import type { SupplierLedger } from './SupplierPage'
import { useSupplierPayment } from './useSupplierPayment'

/** A payment to a supplier, and then its voucher. */
export function PaySupplierSheet({ ledger, onClose }: { ledger: SupplierLedger; onClose: () => void }) {
  const form = useSupplierPayment(ledger)
  const { money, debts } = form
  // Called before the early return below, as it uses a hook itself.
  const writtenIn = useAmountIn()
  const title = `دفعة إلى ${ledger.supplier.name}`

  // Once the form has a finished record, the same sheet title stays and the fields give way to the
  // card for that record.
  if (form.done) {
    return (
      <EditSheet title={title} onClose={onClose}>
        <MoneyDoneCard record={form.done} onClose={onClose} />
      </EditSheet>
    )
  }
  return (
    <FormSheet
      title={title}
      action="تأكيد الدفعة"
      saving={form}
      incomplete={!money.isTyped}
      isTyped={form.isTyped}
      onSave={form.save}
      onClose={onClose}
    >
      <AmountFields
        label="المبلغ المدفوع"
        hint={whereItGoes(form, (amount) => writtenIn(money.currency, amount))}
        amount={money}
        mayBeForeign
        usualForeign={form.usualForeign}
      >
        {debts.length > 0 && (
          <View style={styles.debts}>
            {debts.map(({ currency, owed }) => (
              <Button
                key={currency}
                variant="secondary"
                onPress={() => money.fill(owed, currency)}
                style={styles.debt}
              >
                {`${debts.length > 1 ? 'المستحق' : 'المستحق كاملًا،'} ${writtenIn(currency, owed)}`}
              </Button>
            ))}
          </View>
        )}
      </AmountFields>
      {money.isForeign && (
        <Picker
          label="مصدر السعر"
          value={form.rateSource}
          options={RATE_SOURCES}
          onChange={form.setRateSource}
        />
      )}
      {form.isSubcontractor && <ProjectPicker value={form.projectId} onChange={form.setProject} />}
      <TenderFields label="طريقة الدفع" tender={form.tender} />
      <ChequeHint
        kind="issued"
        partyId={ledger.supplier.id}
        method={form.tender.method}
        amount={money.amount}
      />
      <Field label="ملاحظة" hint="اختيارية">
        <Input placeholder="دفعة على الطلبية…" value={form.note} onChangeText={form.setNote} />
      </Field>
    </FormSheet>
  )
}

/**
 * Says in words where the money goes, comparing what is paid with what is owed in the same
 * currency. The text in paysToo, when there is one, names what else the money settles.
 */
function whereItGoes(
  { paid, owed, paysToo }: ReturnType<typeof useSupplierPayment>,
  written: (amount: MoneyAmount) => string,
): string | undefined {
  // Nothing is due in this currency, so the whole amount goes to his other debts first, or stays
  // with him as an advance.
  if (owed <= 0)
    return paysToo
      ? `لا مستحق له بهذه العملة، فيُسدَّد بالمبلغ ${paysToo} أولًا.`
      : 'لا مستحق له بهذه العملة، فيبقى المبلغ لك عنده.'
  // A payment up to the exact debt needs no explaining, so the field shows no hint.
  if (paid <= owed) return undefined
  // With 100 owed and 150 paid, the hint says that 100 is settled and 50 is left. That 50 goes to
  // paysToo if it is set, and otherwise stays with him to the credit of the business.
  const rest = written(paid - owed)
  return paysToo
    ? `يُسدَّد ${written(owed)}، ثم بالباقي ${rest} ${paysToo}.`
    : `يُسدَّد ${written(owed)} ويبقى الباقي ${rest} لك عنده.`
}

/**
 * Gives back a plain function, so that it can be called inside loops and callbacks where a hook
 * could not.
 */
function useAmountIn(): (currency: string, amount: MoneyAmount) => string {
  const atHome = useMoneyText()
  return (currency, amount) => {
    // Home money follows the user's own settings. Other currencies take their decimals and symbol
    // from the currency table.
    if (isHome(currency)) return atHome(amount)
    const { decimals, symbol } = currencyInfo(currency)
    return formatMoneyWithSymbol(amount, decimals, symbol)
  }
}

/**
 * The buttons wrap and share the width, so several currencies fit on a narrow screen.
 */
const styles = StyleSheet.create({
  debts: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  debt: { flexGrow: 1 },
})
