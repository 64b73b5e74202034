/*
 * Draws the form for one salary or one advance and, between its fields, what the typed figures
 * lead to. The typed text, the derived figures and the saving all live in `usePayForm`; the
 * components here read its result and send edits back through `change`. A salary shows three parts
 * that an advance does not: the deduction, the sum that leaves the drawer, and a notice of salary
 * already paid in the month of the chosen day. Both saving and cancelling end in `onClose`, which
 * carries the payment choices back to the parent.
 */
import { StyleSheet, View } from 'react-native'

import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { PayrollFigures, PayrollKind } from '@/core/staff/payroll'
import { type IsoDay, monthOf } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { TenderFields } from '@/features/parties/TenderFields'
import { BudgetWarning } from '@/features/projects/budget/BudgetWarning'
import { ProjectPicker } from '@/features/projects/ProjectPicker'
import { useMoneyText } from '@/store/views/moneyText'
import { useSetting } from '@/store/views/settings'
import { usePayroll } from '@/store/views/staff'
import { Button } from '@/ui/controls/Button'
import { FlowScope } from '@/ui/flow/FlowScope'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { TextLink } from '@/ui/forms/TextLink'
import { Caution } from '@/ui/notices/Caution'
import { Card } from '@/ui/page/Card'
import { DayField } from '@/ui/pickers/DayField'
import { Text } from '@/ui/text/Text'
import { type PaidFrom, type Payee, usePayForm } from './usePayForm'

type PayFormProps = {
  kind: PayrollKind
  payee: Payee
  /**
   * Fills the method, account and project when the form opens. What the user picks afterwards
   * lives in the form and reaches the parent only through `onClose`.
   */
  proposed: PaidFrom
  onClose: (paidFrom: PaidFrom) => void
}

// biome-ignore format: a table reads better in rows
const WORDS = {
  salary: { title: 'صرف راتب', amount: 'الراتب', hint: 'الراتب كاملًا قبل أي خصم.', memo: 'راتب شهر…', save: 'صرف الراتب' },
  advance: { title: 'سلفة', amount: 'قيمة السلفة', hint: 'تُقيَّد عليه، وتُخصم من راتبه لاحقًا.', memo: 'سبب السلفة', save: 'تسجيل السلفة' },
}

/**
 * `kind` picks the words and the extra fields here, and the opening amounts in the hook. The
 * parent mounts a new form for each payment, so it does not change under an open one.
 */
export function PayForm({ kind, payee, proposed, onClose }: PayFormProps) {
  const symbol = useSetting('currencySymbol')
  const written = useMoneyText()
  const { outstanding } = payee
  const pay = usePayForm(kind, payee, proposed, onClose)
  // `isReady` and `problem` are separate on purpose: a form with no amount yet has its button
  // disabled but shows no refusal.
  const { form, change, tender, figures, isReady, isBusy, problem, save, close } = pay
  // `WORDS` needs an entry for each payroll kind, since the title, the labels and the button are
  // read from it without a fallback.
  const words = WORDS[kind]
  return (
    <FlowScope>
      <Card style={styles.form}>
        <View style={styles.head}>
          <Text role="heading" aria-level={2} bold size={16} grow>
            {words.title}
          </Text>
          <TextLink label="إلغاء" disabled={isBusy} onPress={close} />
        </View>
        <Field label={`${words.amount} (${symbol})`} hint={words.hint}>
          <NumericInput
            autoFocus
            placeholder="0"
            value={form.amount}
            onChangeText={(amount) => change({ amount })}
          />
        </Field>
        {kind === 'salary' && (
          <Field
            label={`خصم من السلفة (${symbol})`}
            hint={
              outstanding > 0
                ? `عليه ${written(outstanding)}. الحد الأقصى للخصم هذا المبلغ.`
                : 'لا سلفة عليه، فلا خصم.'
            }
          >
            <NumericInput
              placeholder="0"
              // What was filled in can be taken out, though he has paid the advance back meanwhile.
              readOnly={outstanding === 0 && form.deducted === ''}
              value={form.deducted}
              onChangeText={(deducted) => change({ deducted })}
            />
          </Field>
        )}
        {kind === 'salary' && figures.amount > 0 && <PaidOut figures={figures} />}
        <DayField label="التاريخ" value={form.date} onChange={(date) => change({ date })} />
        {kind === 'salary' && <PaidThatMonth employeeId={payee.employeeId} day={form.date} />}
        <TenderFields label="طريقة الدفع" tender={tender} />
        <ProjectPicker value={form.projectId} onChange={(projectId) => change({ projectId })} />
        <BudgetWarning projectId={form.projectId} kind="labour" amount={figures.net} />
        <Field label="ملاحظة" hint="اختيارية">
          <Input placeholder={words.memo} value={form.memo} onChangeText={(memo) => change({ memo })} />
        </Field>
        <RefusalNote text={problem} />
        <Button busy={isBusy} disabled={!isReady} onPress={save}>
          {words.save}
        </Button>
      </Card>
    </FlowScope>
  )
}

/**
 * Tells what is handed over and what is taken off the advance. Half-typed figures can give a net
 * below zero, which is drawn as 0; the form's own check decides whether they may be saved. The
 * deduction is mentioned only when it is above 0, otherwise the sentence ends with a full stop.
 */
function PaidOut({ figures: { net, deducted } }: { figures: PayrollFigures }) {
  const written = useMoneyText()
  const decimals = useSetting('decimals')
  return (
    <Text size={14}>
      {'يخرج من الصندوق '}
      <Text bold size={14}>
        {written(Math.max(0, net))}
      </Text>
      {deducted > 0 ? `، ويُخصم ${formatMoney(deducted, decimals)} من سلفته.` : '.'}
    </Text>
  )
}

/** A salary may be paid in parts, so this stops nothing. */
function PaidThatMonth({ employeeId, day }: { employeeId: RecordId; day: IsoDay }) {
  const written = useMoneyText()
  // Compares with the month of the day chosen in the form, not with today, so the notice follows
  // the date field. With salaries of 2000 and 1000 in March it says 3000 for any day in March and
  // nothing for April. Advances add 0, and the sum takes the salary before deductions. While the
  // payroll rows are not there yet, `NO_ROWS` makes the sum 0 and no notice is drawn.
  const paid = sumOf(usePayroll(employeeId) ?? NO_ROWS, ({ kind, date, amount }) =>
    kind === 'salary' && monthOf(date) === monthOf(day) ? amount : 0,
  )
  // Yields `false` when nothing was paid, which React draws as nothing.
  return paid > 0 && <Caution>{`سبق أن صُرف له راتب ${written(paid)} في الشهر نفسه.`}</Caution>
}

const styles = StyleSheet.create({
  form: { gap: 14 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 12 },
})
