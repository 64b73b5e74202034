import { inCurrency, isHome } from '@/core/money/currencies'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { DocumentBar, DocumentSum, SumDetail } from '@/ui/forms/DocumentBar'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { formFigures } from './formFigures'
import { useFormValue, useHeldForm } from './heldForm'
import type { Saving } from './useSaving'

type SaveBarProps = { saving: Saving; onReopen: () => void }

export function SaveBar({ saving, onReopen }: SaveBarProps) {
  return <DocumentBar saving={saving} sum={<Totals />} onSave={saving.save} onReopen={onReopen} />
}

function Totals() {
  const { c } = useTheme()
  const { homeDecimals } = useHeldForm().get()
  const { total, goodsTotal, extrasTotal, owed, owedForeign } = useFormValue(formFigures)
  const currency = useFormValue((form) => form.currency)
  const written = (amount: MoneyAmount) => formatMoney(amount, homeDecimals)

  return (
    <DocumentSum label="إجمالي الفاتورة" caption="التكلفة حتى وصولها" total={total}>
      {!isHome(currency) && <SumDetail label="البضاعة" figure={inCurrency(owedForeign, currency)} />}
      {(extrasTotal > 0 || !isHome(currency)) && <SumDetail label="بالدينار" figure={written(goodsTotal)} />}
      {extrasTotal > 0 && <SumDetail label="المصاريف" figure={written(extrasTotal)} />}
      {owed > 0 && <SumDetail label="الباقي للمورّد" figure={written(owed)} tone={c.debt} />}
      {owed < 0 && <SumDetail label="يبقى لك عنده" figure={written(-owed)} tone={c.warn} />}
    </DocumentSum>
  )
}
