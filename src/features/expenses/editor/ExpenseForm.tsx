/*
 * Draws the card in which an expense is entered, edited, or recorded as one run of a schedule,
 * depending on the mode. `useExpenseForm` supplies the form with the money, category, payment and
 * cheques that go with it; the parts below read that state and send partial changes back through
 * `change`, keeping no copy of a typed value. Saving is left to the hook, while cancelling passes
 * through `leave`, which a parent can also call through the ref. The mode, the user's capabilities
 * and what is already filled in decide which fields appear.
 */
import { type Ref, useImperativeHandle, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { EXPENSE_CATEGORY_SUGGESTIONS } from '@/core/expenses/categoryGuess'
import { linesNote } from '@/core/expenses/expenseLines'
import { autoProblem } from '@/core/expenses/expenseSchedule'
import { runTitle } from '@/core/expenses/runWords'
import { exchangeText } from '@/core/money/currencies'
import { expenseCostKind } from '@/core/projects/costKinds'
import { docRef } from '@/core/records/attachment'
import { sellsGoods } from '@/core/reports/costCoverage'
import { leftToRight } from '@/core/values/arabicText'
import { formatMoneyWithSymbol, toDecimalString } from '@/core/values/money'
import { Attachments } from '@/features/attachments/Attachments'
import { CategoryPicker } from '@/features/expenses/categories/CategoryPicker'
import { LinesEditor } from '@/features/expenses/lines/LinesEditor'
import { draftsToLines, reopenDrafts } from '@/features/expenses/lines/lineDrafts'
import { RepeatFields } from '@/features/expenses/schedules/RepeatFields'
import { BankAccountPicker } from '@/features/parties/BankAccountPicker'
import { PaidDebtFields } from '@/features/parties/PaidDebtFields'
import { SubstituteNote } from '@/features/parties/TenderFields'
import { BudgetWarning } from '@/features/projects/budget/BudgetWarning'
import { CashDrawerField } from '@/features/till/shift/CashDrawerField'
import { useCapabilities } from '@/store/team/capabilities'
import { useExpenseCategories } from '@/store/views/lists'
import { useSettings } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { FlowScope } from '@/ui/flow/FlowScope'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { TextLink } from '@/ui/forms/TextLink'
import { Card } from '@/ui/page/Card'
import { askToDiscard } from '@/ui/page/useLeaveQuestion'
import { DayField } from '@/ui/pickers/DayField'
import { Picker } from '@/ui/pickers/Picker'
import { Text } from '@/ui/text/Text'
import { isCost, isFixed } from './expenseForm'
import { GoodsFields } from './GoodsFields'
import { hasMore, MoreFields } from './MoreFields'
import { type ExpenseFormMode, type SavedExpense, useExpenseForm } from './useExpenseForm'

/** `leave` asks before it drops what was typed, and goes on once that is agreed. */
export type ExpenseFormHandle = { readonly leave: (goOn: () => void) => void }

type ExpenseFormProps = {
  /** Key the form by it: another one starts anew. */
  mode: ExpenseFormMode
  onSaved: (saved: SavedExpense) => void
  /**
   * Called at once when nothing was written, otherwise only after the user has agreed to discard
   * it.
   */
  onCancel: () => void
  ref?: Ref<ExpenseFormHandle>
}

/**
 * Taken from the hook's return type, so the parts below follow any change to what the hook gives.
 */
type FormState = ReturnType<typeof useExpenseForm>

export function ExpenseForm({ mode, onSaved, onCancel, ref }: ExpenseFormProps) {
  const state = useExpenseForm(mode, onSaved)
  const { form, change, saved, isWritten, discard, isBusy, error, save } = state
  const { manageExpenses } = useCapabilities()
  // A shop would take its goods for a cost like any other.
  const asksForGoods = sellsGoods(useSettings()) && mode.kind === 'new'
  // Goods count as a filled detail only where their fields sit inside the further details. A
  // stored goods purchase opened for editing therefore unfolds the section, while a new one that
  // asks for goods higher up does not.
  const isMoreFilled = hasMore(form) || (form.stockPurchase && !asksForGoods)
  // After the start this goes only from false to true. Clearing the supplier or the project again
  // leaves the section open, so fields do not vanish while they are being used.
  const [showsMore, setShowsMore] = useState(isMoreFilled)
  // What comes back after a reload must not be saved unseen.
  if (!showsMore && isMoreFilled) setShowsMore(true)
  // Made once and placed in one of two spots: before the category when `asksForGoods` holds,
  // otherwise inside MoreFields. Passing undefined to MoreFields in the first case keeps it from
  // appearing twice.
  const goods = <GoodsFields form={form} amount={state.money.amount} change={change} />
  // The typed values are discarded before `goOn` runs, so whatever the caller does next no longer
  // meets them. If the user declines, neither happens and the form stays as it is.
  const leave = (goOn: () => void) => {
    if (!isWritten) return goOn()
    askToDiscard(() => {
      discard()
      goOn()
    })
  }
  // There is no dependency list on purpose of freshness: the handle is renewed on each render and
  // sees the current `isWritten`. A handle kept from the first render would go on without asking,
  // even after something was typed.
  useImperativeHandle(ref, () => ({ leave }))

  // An empty note shows the text made from the lines only as a placeholder; `form.note` itself
  // stays empty. The category is offered only for a cost, so it disappears as soon as a supplier
  // is chosen or goods are ticked, and it is marked as guessed while `form.category` is undefined.
  return (
    <FlowScope>
      <Card style={styles.form}>
        <Text role="heading" aria-level={2} bold size={16}>
          {titleOf(mode)}
        </Text>
        <RefusalNote text={state.locked} />
        <MoneyFields state={state} />
        <Field label="البيان">
          <Input
            placeholder={linesNote(state.money.lines) || 'مثال: نافطة المولد'}
            maxLength={200}
            value={form.note}
            onChangeText={(note) => change({ note })}
          />
        </Field>
        {asksForGoods && goods}
        {isCost(form) && mode.kind !== 'record' && (
          <CategoryPicker
            value={state.category}
            guessed={form.category === undefined}
            onChange={(category) => change({ category })}
          />
        )}
        <PaidBy state={state} />
        {mode.kind === 'new' && manageExpenses && (
          <RepeatFields
            repeat={form.repeat}
            onChange={(repeat) => change({ repeat })}
            autoProblem={autoProblem(form)}
          />
        )}
        {mode.kind !== 'record' && showsMore && (
          <MoreFields
            form={form}
            change={change}
            isFixed={isFixed(saved)}
            debt={
              <PaidDebtFields
                amount={state.money.amount}
                debts={state.paidDebt.debts}
                typed={state.paidDebt.typed}
                onChange={(pays) => change({ pays })}
              />
            }
            goods={asksForGoods ? undefined : goods}
          />
        )}
        {mode.kind !== 'record' && !showsMore && (
          <TextLink label="تفاصيل إضافية" onPress={() => setShowsMore(true)} />
        )}
        <Attachments variant="inline" recordRef={docRef('expense', form.id)} />
        <ProjectBudget state={state} />
        <RefusalNote text={error} />
        <View style={styles.pair}>
          <Button busy={isBusy} onPress={save} style={styles.half}>
            {saved ? 'حفظ التعديل' : 'تسجيل المصروف'}
          </Button>
          <Button variant="secondary" disabled={isBusy} onPress={() => leave(onCancel)}>
            إلغاء
          </Button>
        </View>
      </Card>
    </FlowScope>
  )
}

/**
 * The check for `record` comes first because only that mode is read for its run and schedule.
 * Whatever is neither a run nor an edit is titled as a new expense.
 */
function titleOf(mode: ExpenseFormMode): string {
  if (mode.kind === 'record') return runTitle(mode.occ, mode.schedule.every)
  return mode.kind === 'edit' ? 'تعديل المصروف' : 'مصروف جديد'
}

/** One amount, or the lines that come to it. */
function MoneyFields({ state: { form, change, saved, money } }: { state: FormState }) {
  const { decimals, currencySymbol } = useSettings()
  const label = `المبلغ (${currencySymbol})`
  // Asked before `hasLines`, so a fixed expense that has lines also shows just its total,
  // read-only. This agrees with `spent`, which can return the stored amount and lines whatever the
  // form says.
  if (isFixed(saved)) {
    // An expense can be fixed without a foreign amount, through `shortfallOf`. When there is no
    // exchange text, the hint is the advice alone.
    const exchange = saved && exchangeText(saved)
    const advice = 'هذا المبلغ لا يُعدَّل. إن كان خطأ فاحذف المصروف وسجّله من جديد.'
    return (
      <Field label={label} hint={exchange ? `${leftToRight(exchange)}. ${advice}` : advice}>
        <NumericInput readOnly value={toDecimalString(money.amount, decimals)} />
      </Field>
    )
  }
  if (!form.hasLines) {
    // Both fields go in one change, so no render has lines switched on with the old drafts. The
    // typed amount stays in the form but no longer counts while `hasLines` is true.
    const openLines = () =>
      change({ hasLines: true, drafts: reopenDrafts(form.drafts, form.amount, decimals) })
    return (
      <>
        <Field label={label}>
          <NumericInput
            autoFocus={!saved}
            placeholder="0"
            value={form.amount}
            onChangeText={(amount) => change({ amount })}
          />
        </Field>
        <TextLink label="فصّله في بنود" onPress={openLines} />
      </>
    )
  }
  // The total of the lines becomes the typed amount: lines of 1,500 and 2,000 units leave the text
  // for 3,500. A total of zero leaves an empty field instead, which a chosen cheque may still
  // fill. The drafts are not cleared, so opening the lines again can start from them.
  const closeLines = () =>
    change({ hasLines: false, amount: money.amount > 0 ? toDecimalString(money.amount, decimals) : '' })
  // The editor takes the focus only for an unsaved expense whose drafts yield no lines yet.
  return (
    <>
      <Field label="البنود">
        <LinesEditor
          autoFocus={!saved && !draftsToLines(form.drafts, decimals)}
          drafts={form.drafts}
          onChange={(drafts) => change({ drafts })}
          decimals={decimals}
          symbol={currencySymbol}
        />
      </Field>
      <TextLink label="مبلغ واحد بلا بنود" onPress={closeLines} />
    </>
  )
}

function PaidBy({ state: { form, change, tender, drawer, cheques } }: { state: FormState }) {
  const { decimals, currencySymbol } = useSettings()
  const chooseCheque = (chequeId: string) => {
    // The option for an unregistered cheque has the empty text as its id. It finds nothing here,
    // so only `chequeId` is changed.
    const cheque = cheques.offered.find(({ id }) => id === chequeId)
    // The cheque fills in the amount only when a single amount is asked for and still empty. A
    // typed 120 stays, and so do lines. Once one cheque has filled the field, it is no longer
    // empty, and choosing another leaves the amount alone.
    const fills = cheque && !form.hasLines && form.amount === ''
    change({ chequeId, ...(fills && { amount: toDecimalString(cheque.amount, decimals) }) })
  }
  return (
    <>
      <View style={styles.pair}>
        <View style={styles.half}>
          <DayField label="التاريخ" value={form.date} onChange={(date) => change({ date })} />
        </View>
        <View style={styles.half}>
          <Picker
            label="طريقة الدفع"
            value={tender.method}
            options={tender.methods.map(({ id, label }) => ({ value: id, label }))}
            onChange={tender.setMethod}
          />
        </View>
      </View>
      <BankAccountPicker
        method={tender.method}
        direction={tender.direction}
        value={tender.chosenBank}
        onChange={tender.setChosenBank}
      />
      <SubstituteNote tender={tender} />
      <CashDrawerField drawer={drawer} />
      {cheques.offered.length > 0 && (
        <Picker
          label="الصك"
          hint="إن كان الصك في سجلّك فاختره ليُقفل مع هذا المصروف."
          value={cheques.chosen?.id ?? ''}
          options={[
            { value: '', label: 'صك غير مسجّل' },
            ...cheques.offered.map(({ id, number, bank, amount }) => ({
              value: id,
              label: `${bank} ${number}`,
              detail: formatMoneyWithSymbol(amount, decimals, currencySymbol),
            })),
          ]}
          onChange={chooseCheque}
        />
      )}
    </>
  )
}

/**
 * Archived categories are included so that an expense filed under one can still be matched to its
 * kind of cost.
 */
const EVERY_CATEGORY = { includeArchived: true }

/**
 * Passes on only what saving would add to the project's costs of this kind, since a stored expense
 * may already be part of them.
 */
function ProjectBudget({ state: { form, saved, money, category } }: { state: FormState }) {
  const stored = useExpenseCategories(EVERY_CATEGORY) ?? []
  // A suggestion becomes a category only when the form is saved. The stored ones go before it.
  const categories = [...EXPENSE_CATEGORY_SUGGESTIONS, ...stored]
  const { projectId, supplierId, stockPurchase } = form
  const kind = expenseCostKind({ categoryId: category, supplierId, stockPurchase }, categories)
  // The stored amount is taken off only if both project and kind are unchanged. A new expense has
  // no `saved`, so the comparison fails and nothing is taken off.
  const isCounted = saved?.projectId === projectId && expenseCostKind(saved, categories) === kind
  // Raising a stored 300 to 450 in the same project passes 150 to the warning. Moving it to
  // another project passes the full 450, and lowering it to 200 passes -100.
  const counted = isCounted ? saved.amount : 0
  return <BudgetWarning projectId={projectId} kind={kind} amount={money.amount - counted} />
}

const styles = StyleSheet.create({
  form: { gap: 14 },
  pair: { flexDirection: 'row', gap: 10 },
  half: { flex: 1 },
})
