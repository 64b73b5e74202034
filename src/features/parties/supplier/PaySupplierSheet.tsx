import { currencyInfo, RATE_SOURCES } from '@/core/money/currencies'
import { formatMoneyWithSymbol, type MoneyAmount } from '@/core/values/money'
import { AmountFields } from '@/features/parties/AmountFields'
import { MoneyDoneCard } from '@/features/parties/MoneyDoneCard'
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
  const { money, owed } = form
  const written = useAmountIn(money.isForeign ? money.currency : undefined)
  const title = `دفعة إلى ${ledger.supplier.name}`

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
        hint={whereItGoes(form, written)}
        amount={money}
        mayBeForeign
        usualForeign={form.usualForeign}
      >
        {owed > 0 && (
          <Button variant="secondary" onPress={() => money.fill(owed)}>
            {`المستحق كاملًا، ${written(owed)}`}
          </Button>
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
      <Field label="ملاحظة" hint="اختيارية">
        <Input placeholder="دفعة على الطلبية…" value={form.note} onChangeText={form.setNote} />
      </Field>
    </FormSheet>
  )
}

function whereItGoes(
  { paid, owed, paysDinarsToo }: ReturnType<typeof useSupplierPayment>,
  written: (amount: MoneyAmount) => string,
): string | undefined {
  if (owed <= 0)
    return paysDinarsToo
      ? 'لا مستحق له بهذه العملة، فيُسدَّد بالمبلغ ما له بالدينار أولًا.'
      : 'لا مستحق له بهذه العملة، فيبقى المبلغ لك عنده.'
  if (paid <= owed) return undefined
  const rest = written(paid - owed)
  return paysDinarsToo
    ? `يُسدَّد ${written(owed)}، ثم بالباقي ${rest} ما له بالدينار.`
    : `يُسدَّد ${written(owed)} ويبقى الباقي ${rest} لك عنده.`
}

/** In the home currency without one. */
function useAmountIn(currency: string | undefined): (amount: MoneyAmount) => string {
  const atHome = useMoneyText()
  if (!currency) return atHome
  const { decimals, symbol } = currencyInfo(currency)
  return (amount) => formatMoneyWithSymbol(amount, decimals, symbol)
}
