/*
 * Closes the form: shows its totals, gathers the notes that matter before saving, and starts the
 * save. Pressing save first goes through the nameless question, which gets both the save itself
 * and a way to open the customer sheet. The stored day and the decimals come from `opening`,
 * current values from the held form. The notes follow that form and draw nothing when they have
 * nothing to say. Where the sale is a claim, its figures replace the total and the rest.
 */
import { useState } from 'react'
import { closingIndex } from '@/core/parties/reckoning'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { isBlankLine } from '@/features/catalogue/picker/picks'
import { useClosings } from '@/store/views/lists'
import { useMoneyText } from '@/store/views/moneyText'
import { useWords } from '@/store/views/settings'
import { useTillPricing } from '@/store/views/tillPricing'
import { DocumentBar, DocumentSum, SumDetail } from '@/ui/forms/DocumentBar'
import { Hint } from '@/ui/forms/Hint'
import { QuietLink } from '@/ui/forms/QuietLink'
import { Caution } from '@/ui/notices/Caution'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { isUnpriced } from './editLine'
import { addedDebtOf, formFigures } from './formFigures'
import { useFormValue } from './heldForm'
import type { InvoiceForm } from './invoiceForm'
import { PartyPicker } from './PartyFields'
import { useClaim } from './useClaim'
import { useFormPricing, useOfferedPrices } from './useFormPricing'
import { useNamelessQuestion } from './useNamelessQuestion'
import { useSaving } from './useSaving'

export type SaveBarProps = { opening: InvoiceForm; onReopen: () => void }

export function SaveBar({ opening, onReopen }: SaveBarProps) {
  const saving = useSaving(opening)
  const date = useFormValue((form) => form.date)
  const [isChoosing, setChoosing] = useState(false)
  const askAndSave = useNamelessQuestion(saving.save, () => setChoosing(true))
  return (
    <DocumentBar
      saving={saving}
      date={date}
      storedOn={opening.saved?.invoice.date}
      sum={<Totals decimals={opening.decimals} />}
      wayOn={
        <>
          <OfferedPrices />
          <UnpricedNote />
          <DebtWarning />
        </>
      }
      onSave={askAndSave}
      onReopen={onReopen}
    >
      <GatheredNote form={opening} />
      <ReturnsFollowing decimals={opening.decimals} />
      {isChoosing && <PartyPicker flow={false} onClose={() => setChoosing(false)} />}
    </DocumentBar>
  )
}

/** It may still be saved with another day or another note. */
function GatheredNote({ form }: { form: InvoiceForm }) {
  const { c } = useTheme()
  const words = useWords()
  // The lookup uses the id of the opening form, so what is being typed does not change the answer.
  if (!closingIndex(useClosings()).has(form.id)) return null
  return (
    <Hint tone={c.warn}>
      {`هذا المستند داخل فاتورة نهائية. لتغيير ال${words.customer} أو الأصناف أو الإجمالي احذف الفاتورة النهائية أولًا.`}
    </Hint>
  )
}

/** Its customer gets for them what they cost him by now. */
function ReturnsFollowing({ decimals }: { decimals: number }) {
  const { returns } = useFormValue(formFigures)
  // He is typing it anew.
  const isBlank = useFormValue(({ lines }) => lines.some(({ name, price }) => name && !price))
  // The sums are compared as formatted text, so a difference too small to show at these decimals
  // raises no note. With 90 after and 100 before, the note gives 90 in place of 100.
  const [now, then] = [
    sumOf(returns, ({ after }) => after.total),
    sumOf(returns, ({ before }) => before.total),
  ].map((total) => formatMoney(total, decimals))
  if (isBlank || now === then) return null
  return <Hint>{`ما رجع من هذه الفاتورة يُحسب ${now} بدل ${then}.`}</Hint>
}

/** It comes and goes as prices are typed. Beside the customer it would push the lines from under the thumb. */
function OfferedPrices() {
  const { customer, label = 'سعر البيع' } = useFormPricing()
  const apply = useOfferedPrices()
  if (!apply) return null
  return (
    <QuietLink
      lead="بقيت الأسعار كما كانت."
      label={customer ? 'طبّق أسعاره' : `طبّق ${label}`}
      onPress={apply}
    />
  )
}

/** The goods would leave for nothing, and the total would not show it. A total of 0 is refused anyway. */
function UnpricedNote() {
  // Finds the first filled line without a price, but only once other lines bring the total above
  // 0: one line at 50 beside an unpriced one raises the note, a lone unpriced line does not.
  const unpriced = useFormValue((form) =>
    formFigures(form).total > 0
      ? form.lines.find((line) => !isBlankLine(line) && isUnpriced(line))
      : undefined,
  )
  return unpriced ? <Caution>{`«${unpriced.name.trim()}» بلا سعر، ويُحسب بـ 0.`}</Caution> : null
}

/** Neither warning stops the sale, so it stands where he saves: among the fields it would lie below the screen. */
function DebtWarning() {
  const { c } = useTheme()
  const words = useWords()
  const party = useFormValue((form) => form.party)
  const { creditNoteFor } = useTillPricing()
  const written = useMoneyText()
  // Money held back under a claim is left out of the new debt: with 1000 added and 100 retained,
  // the credit check is asked about 900. Without a claim nothing is subtracted.
  const heldBack = useClaim().figures?.retention ?? 0
  const warning = useFormValue((form) => {
    if (formFigures(form).owed <= 0) return undefined
    // With something owed and no party name, the credit check is skipped and the text asks for a
    // customer instead.
    return party.name
      ? creditNoteFor(party.id, addedDebtOf(form) - heldBack, written)
      : `اختر ال${words.customer} ليُسجَّل الباقي على حسابه.`
  })
  return warning ? <Hint tone={c.warn}>{warning}</Hint> : null
}

function Totals({ decimals }: { decimals: number }) {
  const { c } = useTheme()
  const { total, owed, fromCredit, discountAmount, taxAmount } = useFormValue(formFigures)
  const claim = useClaim().figures
  // An amount of 0 or less gets no row, so a fully paid sale without discount, tax or used credit
  // shows the total alone.
  const detail = (label: string, amount: MoneyAmount, tone?: string) =>
    amount > 0 && <SumDetail label={label} figure={formatMoney(amount, decimals)} tone={tone} />

  // The fallback is `??` and not `||`, so a claim with 0 due now drops that row instead of falling
  // back to the form's own rest.
  return (
    <DocumentSum label="إجمالي المستند" caption="الإجمالي" total={claim?.total ?? total}>
      {detail('خصم', discountAmount)}
      {detail('ضريبة', taxAmount)}
      {detail('من رصيده', fromCredit, c.paid)}
      {detail('الباقي', claim?.dueNow ?? owed, c.debt)}
    </DocumentSum>
  )
}
