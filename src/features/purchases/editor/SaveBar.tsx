/*
 * Draws the bar below the purchase form: its sums, the Save button and the notes to be read before
 * saving. Saving itself belongs to the Saving object that is passed in; everything else is read
 * from the held form and from the stored books. Each note is a component of its own that returns
 * null when it has nothing to say, so the bar can list them all without conditions, save for the
 * way to the trash.
 */
import { router } from 'expo-router'

import { inCurrency, isHome } from '@/core/money/currencies'
import { dayAndMonth } from '@/core/values/days'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { EnteredBefore } from '@/features/purchases/EnteredBefore'
import { storedRow } from '@/store/state/snapshot'
import { useCapabilities } from '@/store/team/capabilities'
import { useBillsByAmount, usePurchaseDuplicates } from '@/store/views/duplicates'
import { DocumentBar, DocumentSum, SumDetail } from '@/ui/forms/DocumentBar'
import { Hint } from '@/ui/forms/Hint'
import { TextLink } from '@/ui/forms/TextLink'
import { Caution } from '@/ui/notices/Caution'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { formFigures } from './formFigures'
import { useFormValue, useHeldForm } from './heldForm'
import { useStillOwed } from './useCoveredSince'
import { useReturnsAlong, useReturnsFollowing } from './useReturnsFollowing'
import type { Saving } from './useSaving'

type SaveBarProps = { saving: Saving; onReopen: () => void }

export function SaveBar({ saving, onReopen }: SaveBarProps) {
  const date = useFormValue((form) => form.date)
  // Undefined for a bill that was not saved yet.
  const storedOn = useFormValue(({ saved }) => saved?.date)
  return (
    <DocumentBar
      saving={saving}
      date={date}
      storedOn={storedOn}
      sum={<Totals />}
      wayOn={
        <>
          {saving.isMergedSince && <WayToTrash />}
          <EnteredAlready />
          <BilledByAmount />
        </>
      }
      onSave={saving.save}
      onReopen={onReopen}
    >
      <ReturnsFollowing />
      <SentAlong />
    </DocumentBar>
  )
}

/** There the merge can be taken back. What he typed stays on the form meanwhile. */
function WayToTrash() {
  // The link is left out for those without this capability.
  const { closeAccounts } = useCapabilities()
  if (!closeAccounts) return null
  return <TextLink label="افتح سلة المحذوفات" onPress={() => router.push('/trash')} />
}

/** Saved again, the bill would be owed twice and its goods counted twice. Below Save, nobody reads it in time. */
function EnteredAlready() {
  const { goodsTotal: goods } = useFormValue(formFigures)
  // The whole form is selected, so the search for duplicates follows each change of supplier, day
  // or reference.
  const { id, saved, supplier, date, supplierRef: ref } = useFormValue((form) => form)
  // Only the first match is named. The bill's own id goes along with the query.
  const [bill] = usePurchaseDuplicates({ id, supplierId: supplier?.id, goods, date, ref })
  // A stored bill gets no such warning. The search above still runs for it, because a hook can't
  // be skipped.
  return <EnteredBefore bill={saved ? undefined : bill} typedRef={ref} />
}

/** Such a bill and this one would both be owed. */
function BilledByAmount() {
  const { manageExpenses } = useCapabilities()
  const { homeDecimals } = useHeldForm().get()
  const { goodsTotal: goods } = useFormValue(formFigures)
  const { saved, supplier, date } = useFormValue((form) => form)
  const [bill] = useBillsByAmount({ supplierId: supplier?.id, goods, date })
  // Only a new bill is warned, and only of the first bill found with this supplier, sum and day.
  if (saved || !bill) return null
  return (
    <>
      <Caution>
        {`على حساب المورّد فاتورة بمبلغ ${formatMoney(bill.amount, homeDecimals)} بتاريخ ${dayAndMonth(bill.date)}. إن كانت لهذه البضاعة فاحذفها من حسابه، حتى لا تُحسب عليك مرتين.`}
      </Caution>
      {manageExpenses && (
        <TextLink
          label="افتح حسابه"
          onPress={() => router.push({ pathname: '/supplier/[id]', params: { id: bill.partyId } })}
        />
      )}
    </>
  )
}

/** The supplier gives back what he had billed, so his returns follow the bill. */
function ReturnsFollowing() {
  // These are the returns as the form would have them. Nothing is written here; the note only
  // compares them with what is stored.
  const { homeDecimals } = useHeldForm().get()
  const returns = useReturnsFollowing()
  // He is typing it anew.
  const isBlank = useFormValue(
    ({ currency, rate, lines }) =>
      (!isHome(currency) && !rate) || lines.some(({ name, cost }) => name && !cost),
  )
  // The same returns as they are stored now, where one that is not found counts as 0. If a return
  // is stored at 30 and comes to 36 at the prices on the form, the note says 36 in place of 30.
  const before = sumOf(returns, ({ id }) => storedRow('purchaseReturns', id)?.total ?? 0)
  const after = sumOf(returns, ({ total }) => total)
  // While a foreign bill has no rate, or a named line no cost, the new sum rests on a price that
  // is still being typed, so nothing is said.
  if (isBlank || before === after) return null
  // The order matters: the new sum comes first, to match the names on the left.
  const [now, then] = [after, before].map((total) => formatMoney(total, homeDecimals))
  return <Hint>{`ما أرجعته للمورّد بأسعار هذه الفاتورة يُحسب ${now} بدل ${then}.`}</Hint>
}

function SentAlong() {
  const supplier = useFormValue((form) => form.supplier)
  // The hook may stand in the condition because nothing returns before it.
  if (useReturnsAlong().length === 0) return null
  return <Hint>{`ما أرجعته من هذه الفاتورة ينتقل معها إلى حساب ${supplier?.name}.`}</Hint>
}

function Totals() {
  const { c } = useTheme()
  const { homeDecimals } = useHeldForm().get()
  const { total, goodsTotal, extrasTotal, owedForeign } = useFormValue(formFigures)
  const currency = useFormValue((form) => form.currency)
  // The sign decides the last line of the sum. 40 is shown as still owed to the supplier, -40 as a
  // surplus of 40 under the label that says where it goes, and 0 shows neither.
  const { stillOwed, surplusGoes } = useStillOwed()
  // A home bill without extras needs no line for its goods beside the total. With extras, goods
  // and extras are shown apart. A foreign bill shows its goods twice, first in its own currency
  // and then in home money.
  const isForeign = !isHome(currency)
  const written = (amount: MoneyAmount) => formatMoney(amount, homeDecimals)

  return (
    <DocumentSum label="إجمالي الفاتورة" caption="التكلفة حتى وصولها" total={total}>
      {isForeign && <SumDetail label="البضاعة" figure={inCurrency(owedForeign, currency)} />}
      {(extrasTotal > 0 || isForeign) && (
        <SumDetail label={isForeign ? 'بالدينار' : 'البضاعة'} figure={written(goodsTotal)} />
      )}
      {extrasTotal > 0 && <SumDetail label="المصاريف" figure={written(extrasTotal)} />}
      {stillOwed > 0 && <SumDetail label="الباقي للمورّد" figure={written(stillOwed)} tone={c.debt} />}
      {stillOwed < 0 && <SumDetail label={surplusGoes} figure={written(-stillOwed)} tone={c.warn} />}
    </DocumentSum>
  )
}
