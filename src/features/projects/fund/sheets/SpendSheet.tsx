/*
 * Records spending on the project and shows beforehand what it does to the client's fund. The
 * typed amount and category feed Effect in the footer, which tells whether the fund pays, whether
 * a warning applies, or what would be left. Saving stores the expense and then swaps the form for
 * RecordedMoney, where the receipt is attached.
 */
import { spendFromFund } from '@/books/projects/fund/spending'
import { expenseCostKind } from '@/core/projects/costKinds'
import { type FundFigures, fundSpendWarning, leftAfterSpend } from '@/core/projects/fund/fundFigures'
import { drawsOnFund } from '@/core/projects/fund/fundTerms'
import type { Project } from '@/core/projects/project'
import { docRef } from '@/core/records/attachment'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { MoneyAmount } from '@/core/values/money'
import { TenderFields } from '@/features/parties/TenderFields'
import { WorkItemSelect } from '@/features/projects/fund/rounds/WorkItemSelect'
import { useExpenseCategories } from '@/store/views/lists'
import { useMoneyText } from '@/store/views/moneyText'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { DayField } from '@/ui/pickers/DayField'
import { Picker } from '@/ui/pickers/Picker'
import { EditSheet } from '@/ui/sheets/EditSheet'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { RecordedMoney } from './RecordedMoney'
import { useFundMoney } from './useFundMoney'

type SpendSheetProps = { project: Project; fund: FundFigures; onClose: () => void }

const TITLE = 'صرف من العهدة'
const NO_CATEGORY = { value: '', label: 'بدون بند' }

/** Spends the client's money on his project. */
export function SpendSheet({ project, fund, onClose }: SpendSheetProps) {
  // Until the categories are there the picker works with an empty list and offers just the choice
  // of none.
  const categories = useExpenseCategories() ?? NO_ROWS
  const form = useFundMoney('spending', project)
  const { id, money, fields, type, isBusy, error, submit } = form
  // The category says what kind of cost it is, while the work item ties it to work named in a
  // batch. The two are chosen separately.
  const { categoryId, workItemId } = fields

  const save = () =>
    submit(async () => {
      // The expense is stored under the form's id, and the done state uses that id again to attach
      // the receipt to this very expense.
      await spendFromFund({ ...money, id, categoryId, workItemId })
      form.setDone(true)
    })

  // setDone is reached only when the spending was stored, so the receipt is never asked for an
  // expense that failed to save.
  if (form.isDone) {
    return (
      <RecordedMoney
        title={TITLE}
        done="سُجّل المصروف"
        amount={money.amount}
        advice="أرفق صورة الإيصال أو الفاتورة لتبقى مع المصروف."
        recordRef={docRef('expense', id)}
        onClose={onClose}
      />
    )
  }
  // Only an amount of zero or less, or a save under way, stops the button. The warning in Effect
  // informs but does not block, so spending more than the fund holds can still be submitted.
  return (
    <EditSheet
      title={TITLE}
      busy={isBusy}
      isTyped={form.isTyped}
      onClose={onClose}
      footer={
        <>
          <Effect fund={fund} amount={money.amount} categoryId={categoryId} />
          <RefusalNote text={error} />
          <Button busy={isBusy} disabled={money.amount <= 0} onPress={save}>
            سجّل المصروف
          </Button>
        </>
      }
    >
      <Muted>يُسجَّل مصروفًا على المشروع ويُخصم من العهدة، ويظهر للعميل في الكشف القادم.</Muted>
      <Field label="المبلغ">
        <NumericInput
          autoFocus
          placeholder="0"
          value={fields.amount}
          onChangeText={(amount) => type({ amount })}
        />
      </Field>
      <Picker
        label="البند"
        value={categoryId}
        options={[NO_CATEGORY, ...categories.map(({ id: value, name }) => ({ value, label: name }))]}
        onChange={(chosen) => type({ categoryId: chosen })}
      />
      <Field label="البيان" hint="على ماذا صُرف، ولمن">
        <Input
          placeholder="مثال: 50 كيس إسمنت من مصنع البرج"
          value={fields.note}
          onChangeText={(note) => type({ note })}
        />
      </Field>
      <WorkItemSelect fund={fund} value={workItemId} onChange={(chosen) => type({ workItemId: chosen })} />
      <TenderFields label="طريقة الدفع" tender={form.tender} />
      <DayField label="التاريخ" value={fields.date} onChange={(date) => type({ date })} />
    </EditSheet>
  )
}

type EffectProps = { fund: FundFigures; amount: MoneyAmount; categoryId: RecordId }

/** What the spending does to the client's money. */
function Effect({ fund, amount, categoryId }: EffectProps) {
  const { c } = useTheme()
  const written = useMoneyText()
  const decimals = useSetting('decimals')
  // The kind is derived from the chosen category, so the message changes as soon as another one is
  // picked.
  const kind = expenseCostKind({ categoryId }, useExpenseCategories())
  // Before an amount is typed there is no effect to describe.
  if (amount <= 0) return null
  // This comes before the warning and the remainder, because a cost that the fund's terms do not
  // charge to it leaves the fund as it was. Without a kind the spending is treated as drawn from
  // the fund.
  if (kind && !drawsOnFund(kind, fund.terms)) {
    return <Muted>على الشركة من أتعابها: لا يُخصم من العهدة ولا يظهر في كشف العميل.</Muted>
  }
  // A warning takes the place of the remainder, so the footer shows one message at a time.
  const warning = fundSpendWarning(fund, amount, decimals)
  if (warning) {
    return (
      <Text bold size={13} tone={c.warn}>
        {warning}
      </Text>
    )
  }
  return <Muted>{`الباقي من العهدة بعده ${written(leftAfterSpend(fund, amount, decimals))}`}</Muted>
}
