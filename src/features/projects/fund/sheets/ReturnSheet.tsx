/*
 * Records money given back to the client out of his fund. The most that can be returned is worked
 * out from the fund and the client's credit together, and the typed amount is checked against both
 * on each render. A problem blocks the form before saving, and a successful save closes the sheet.
 */
import { returnFundRemainder } from '@/books/projects/fund/spending'
import { type FundFigures, fundReturnProblem, returnableFund } from '@/core/projects/fund/fundFigures'
import type { Project } from '@/core/projects/project'
import { TenderFields } from '@/features/parties/TenderFields'
import { useMoneyText } from '@/store/views/moneyText'
import { useCreditOf } from '@/store/views/parties'
import { useSetting } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { DayField } from '@/ui/pickers/DayField'
import { FormSheet } from '@/ui/sheets/FormSheet'
import { Muted } from '@/ui/text/Muted'
import { useFundMoney } from './useFundMoney'

type ReturnSheetProps = { project: Project; fund: FundFigures; onClose: () => void }

/** Gives the client back what is left of his money. */
export function ReturnSheet({ project, fund, onClose }: ReturnSheetProps) {
  const written = useMoneyText()
  const decimals = useSetting('decimals')
  const credit = useCreditOf(project.customerId)
  // The same figure is written in the text above the field and handed to the form hook, which the
  // batch and spending sheets call without it.
  const returnable = returnableFund(fund, credit)
  const form = useFundMoney('return', project, returnable)
  const { id: groupId, money, fields, type, isBusy, error, submit } = form
  // An empty field shows no problem, as nothing has been typed to object to. The form is still
  // incomplete, because the amount is not above zero.
  const problem = fields.amount.trim() ? fundReturnProblem(money.amount, fund, credit, decimals) : null

  // Closes only after the return is recorded, so a failure leaves the sheet and its fields in
  // place.
  const save = () =>
    submit(async () => {
      await returnFundRemainder({ ...money, groupId })
      onClose()
    })

  // A problem with the amount goes before an error from an earlier save. Both are held back while
  // busy: the check runs against the current fund and credit, and a return of all that is left
  // would be measured against figures it may already have lowered.
  return (
    <FormSheet
      title="إرجاع المتبقي للعميل"
      action="سجّل الإرجاع"
      saving={{ isBusy, error: isBusy ? undefined : (problem ?? error) }}
      incomplete={money.amount <= 0 || problem !== null}
      isTyped={form.isTyped}
      onSave={save}
      onClose={onClose}
    >
      <Muted>
        {`يُعاد للعميل من ماله، ويُخصم من العهدة ومن رصيده. أكثر ما يمكن إرجاعه ${written(returnable)}.`}
      </Muted>
      <Field label="المبلغ">
        <NumericInput placeholder="0" value={fields.amount} onChangeText={(amount) => type({ amount })} />
      </Field>
      <TenderFields label="طريقة الإرجاع" tender={form.tender} />
      <DayField label="التاريخ" value={fields.date} onChange={(date) => type({ date })} />
      <Field label="ملاحظة" hint="اختيارية">
        <Input
          placeholder="مثال: تسليم المشروع"
          value={fields.note}
          onChangeText={(note) => type({ note })}
        />
      </Field>
    </FormSheet>
  )
}
