/*
 * Draws the parts of a purchase form that say what the supplier is paid, by which tender and from
 * which drawer, and for which project the goods were bought. The components share no props. They
 * read the held form through selectors and are drawn again when a selected value changes. A choice
 * goes back as a whole new form, built by helpers such as withPaidInFull and withTender from the
 * form as it stands at that moment, or through the setter of a single field. The sums come from
 * formFigures and its neighbours, so here they are only compared and written out.
 */
import { currencyInfo, inCurrency, isHome } from '@/core/money/currencies'
import { reportAllowed } from '@/core/reports/reportKinds'
import { isoDay } from '@/core/values/days'
import { formatMoney, formatMoneyWithSymbol } from '@/core/values/money'
import { PaymentChangeHint } from '@/features/parties/PaymentChangeHint'
import { TenderFields } from '@/features/parties/TenderFields'
import { type TenderChoice, useTender } from '@/features/parties/useTender'
import { BudgetWarning } from '@/features/projects/budget/BudgetWarning'
import { ProjectPicker } from '@/features/projects/ProjectPicker'
import { CashDrawerField } from '@/features/till/shift/CashDrawerField'
import { useCashDrawer } from '@/features/till/shift/useCashDrawer'
import { useCapabilities } from '@/store/team/capabilities'
import { useMoneyText } from '@/store/views/moneyText'
import { useSupplierBalances } from '@/store/views/parties'
import { useSetting } from '@/store/views/settings'
import { Segmented } from '@/ui/controls/Segmented'
import { Field } from '@/ui/forms/Field'
import { Hint } from '@/ui/forms/Hint'
import { changeForm } from '@/ui/forms/heldForm'
import { NumericInput } from '@/ui/forms/Input'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { currencyChoices } from './ExtraCosts'
import {
  addsPayment,
  allPaid,
  cashOf,
  formFigures,
  paidCorrectionOf,
  paymentChangeOf,
  tenderOf,
  withPaidInFull,
  withTender,
} from './formFigures'
import { useFormField, useFormValue, useHeldForm } from './heldForm'
import { useCoveredSince, useHeldToAccount, useStillOwed } from './useCoveredSince'

/**
 * The values are those of paidInFull itself, so a choice goes to withPaidInFull as it is.
 */
const PAYMENT_TYPES = [
  { value: true, label: 'مدفوعة كاملة' },
  { value: false, label: 'على الحساب' },
]

/** What the supplier was given at once, and by which way. Without a supplier there is nobody to owe it to. */
export function PaymentFields() {
  const held = useHeldForm()
  // Only whether there is a supplier decides what is drawn here, not which one.
  const hasSupplier = useFormValue(({ supplier }) => supplier !== undefined)
  const paidInFull = useFormValue((form) => form.paidInFull)
  const change = useFormValue(paymentChangeOf)
  return (
    <>
      <HeldToAccount />
      {hasSupplier ? (
        <Field label="الدفع للمورّد" hint={<PaidSince />}>
          <Segmented
            options={PAYMENT_TYPES}
            value={paidInFull}
            onChange={(chosen) => held.set(withPaidInFull(held.get(), chosen))}
          />
        </Field>
      ) : (
        <Hint>بدون مورّد تُسجَّل الفاتورة مدفوعة كاملة. اختر المورّد لتبقى على حسابه.</Hint>
      )}
      <PaidAhead />
      {hasSupplier && !paidInFull && <PaidField />}
      <PaymentChangeHint change={change} />
      <PaidCorrection />
      {hasSupplier && <PaidOnItsDay />}
      <MethodFields />
    </>
  )
}

/** Apart from the fields, which need not be drawn at every keystroke. */
function HeldToAccount() {
  useHeldToAccount()
  return null
}

/** Or else he would pay it again here. */
function PaidSince() {
  const { homeDecimals, saved } = useHeldForm().get()
  const { home, foreign } = useCoveredSince()
  // What was covered since is counted in both currencies, and the bill's own currency decides
  // which of the two is shown. Without a saved bill the figure is never used, as the next line
  // returns.
  const paid = isHome(saved?.currency) ? home : foreign
  if (!saved || paid <= 0) return null
  const written = isHome(saved.currency) ? formatMoney(paid, homeDecimals) : inCurrency(paid, saved.currency)
  return <Muted>{`سُدِّد أو أُرجع منها ${written} بعد تسجيلها.`}</Muted>
}

/** Money of the business that the supplier holds. A stored bill has taken its part of it. */
function PaidAhead() {
  const { c } = useTheme()
  // A stored bill gives no id here, so the balance of its supplier is not looked up for it.
  const supplierId = useFormValue(({ saved, supplier }) => (saved ? undefined : supplier?.id))
  const maySee = reportAllowed('supplier_statement', useCapabilities())
  const owed = useSupplierBalances()?.get(supplierId ?? '') ?? 0
  const written = useMoneyText()
  // A balance below zero is what the supplier holds for the business, so it is negated for
  // display: -50 is written as 50. Those who may not see supplier statements learn nothing of it.
  if (!maySee || owed >= 0) return null
  return <Hint tone={c.paid}>{`لك عنده ${written(-owed)}، وما لا تدفعه الآن يُخصم منها.`}</Hint>
}

/**
 * Drawn only for a bill with a supplier that is not paid in full. The amount stays the text that
 * was typed, and paidInHome says in which currency to read it. That choice is offered only on a
 * foreign bill.
 */
function PaidField() {
  const { c } = useTheme()
  const currency = useFormValue((form) => form.currency)
  const [paid, setPaid] = useFormField('paid')
  const [inHome, setInHome] = useFormField('paidInHome')
  const symbol = useSetting('currencySymbol')
  const { homeDecimals, saved } = useHeldForm().get()
  const { stillOwed, surplusGoes } = useStillOwed()
  // Undefined leads to the home currency. A lira bill shows the lira symbol until its payment is
  // typed in home money, and a home bill shows the home symbol either way.
  const { symbol: billSymbol } = currencyInfo(isHome(currency) || inHome ? undefined : currency)
  return (
    <Field
      label={`${saved ? 'المدفوع حتى الآن' : 'المدفوع الآن'} (${billSymbol})`}
      hint={
        stillOwed < 0 && (
          <Hint tone={c.warn}>
            {`أكثر من الفاتورة، و${surplusGoes}: ${formatMoneyWithSymbol(-stillOwed, homeDecimals, symbol)}.`}
          </Hint>
        )
      }
    >
      <NumericInput placeholder="0" value={paid} onChangeText={setPaid} />
      {!isHome(currency) && (
        <Segmented options={currencyChoices(currency)} value={inHome} onChange={setInHome} />
      )}
    </Field>
  )
}

/** It changes what had left a drawer. */
function PaidCorrection() {
  const { c } = useTheme()
  const { homeDecimals, saved } = useHeldForm().get()
  // The difference between what the stored bill counts as paid and what the form now makes of it.
  // It may be negative: with 100 paid before and a correction of -20, the hint says 80 in place of
  // 100.
  const correction = useFormValue(paidCorrectionOf)
  const written = useMoneyText()
  if (!saved || correction === 0) return null
  const before = allPaid(saved)
  const now = formatMoney(before + correction, homeDecimals)
  return <Hint tone={c.warn}>{`ما دُفع من هذه الفاتورة يُحسب ${now} بدل ${written(before)}.`}</Hint>
}

/** What an edit pays its supplier of a bill of another day. */
function PaidOnItsDay() {
  // All three must hold: the bill is not dated today, the edit adds a payment, and the form pays
  // more than the stored bill did. With 20 stored and 50 typed on yesterday's bill the note
  // appears; on today's bill it does not. A new bill counts as 0 paid before.
  const isShown = useFormValue((form) => {
    const { date, saved } = form
    return date !== isoDay() && paymentChangeOf(form) > 0 && formFigures(form).paid > (saved?.paid ?? 0)
  })
  if (!isShown) return null
  return <Muted>تُسجَّل بتاريخ الفاتورة. لدفعة بتاريخ اليوم استعمل «تسجيل دفعة» في حساب المورّد.</Muted>
}

/**
 * Joins the tender of the form with the drawer its cash moves through. Both report a choice
 * through the same change function, so they end in the same place on the form.
 */
function MethodFields() {
  const held = useHeldForm()
  // True even at a sum of zero where the bill is sure to be paid: without a supplier, or paid in
  // full with nothing covering it. The method can thus be chosen before any price is typed.
  const paysBill = useFormValue(
    (form) => formFigures(form).paid > 0 || !form.supplier || (form.paidInFull && !form.covered),
  )
  // Carriage and customs are never owed: they are paid even where the goods are not.
  const paysExtras = useFormValue((form) => formFigures(form).extras !== undefined)
  const isAdded = useFormValue(addsPayment)
  const method = useFormValue((form) => tenderOf(form).method)
  const bankAccountId = useFormValue((form) => tenderOf(form).bankAccountId)
  // Reads the form when the choice is made, not when this was drawn, so that anything typed in
  // between is kept.
  const change = (chosen: TenderChoice) => held.set(withTender(held.get(), chosen))
  const tender = useTender('out', { method, bankAccountId }, change, {
    usual: held.get().saved?.method,
  })
  // Drawn anew where one of these changes.
  useFormValue((form) => tenderOf(form).drawerOf)
  // The result is dropped on purpose: the call is there only to have this drawn again. It asks
  // with tender.method, the method that useTender settled on, as the drawer below does.
  useFormValue((form) => cashOf(form, tender.method).moves)
  useFormValue((form) => cashOf(form, tender.method).saved)
  // Reading through get() does not bring a redraw by itself, so this relies on the three
  // selections above. If the drawer comes to depend on another part of cashOf, that part needs a
  // selection too.
  const drawer = useCashDrawer(cashOf(held.get(), tender.method), change)
  return (
    <>
      {(paysBill || paysExtras) && (
        <TenderFields
          label={isAdded ? 'طريقة دفع المبلغ المضاف' : tenderLabel(paysBill, paysExtras)}
          flow={false}
          tender={tender}
        />
      )}
      <CashDrawerField drawer={drawer} />
    </>
  )
}

function tenderLabel(paysBill: boolean, paysExtras: boolean): string {
  // Asked only where the bill or its extras are paid. Without extras it must be the bill, and with
  // them the bill decides between the two longer labels.
  if (!paysExtras) return 'طريقة الدفع'
  return paysBill ? 'طريقة دفع الفاتورة ومصاريف الوصول' : 'طريقة دفع مصاريف الوصول'
}

const DELIVERIES = [
  { value: 'site', label: 'إلى الموقع' },
  { value: 'store', label: 'إلى المخزن' },
] as const

/** The project for which the goods were bought, and whether they went straight to its site. */
export function ProjectFields() {
  const held = useHeldForm()
  const projectId = useFormValue((form) => form.projectId)
  // Undefined as long as there is no project. The first project chosen starts it at 'site', a
  // change to another project keeps the choice, and clearing the project clears it too.
  const [delivery, setDelivery] = useFormField('delivery')
  // What the bill adds to the project's cost beyond what is already counted there. Stored at 100
  // for this project and now 130, it adds 30. Moved here from another project, or stored as gone
  // to the store, it adds the full 130.
  const addedCost = useFormValue((form) => {
    const { saved } = form
    const isCounted = saved?.projectId === form.projectId && !saved.toStore
    return formFigures(form).total - (isCounted ? saved.total : 0)
  })
  return (
    <>
      <ProjectPicker
        value={projectId}
        onChange={(id) =>
          changeForm(held, { projectId: id, delivery: id ? (delivery ?? 'site') : undefined })
        }
      />
      {projectId !== '' && (
        <Field label="أين ذهبت البضاعة">
          <Segmented options={DELIVERIES} value={delivery} onChange={setDelivery} />
        </Field>
      )}
      {delivery !== 'store' && <BudgetWarning projectId={projectId} kind="materials" amount={addedCost} />}
    </>
  )
}
