import { StyleSheet, View } from 'react-native'

import { currencyInfo, isHome } from '@/core/money/currencies'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { Button } from '@/ui/controls/Button'
import { FormBar } from '@/ui/forms/FormBar'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { TextLink } from '@/ui/forms/TextLink'
import { FittedMoney } from '@/ui/text/FittedMoney'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { formFigures } from './formFigures'
import { useFormValue, useHeldForm } from './heldForm'
import { billDecimals } from './purchaseForm'
import type { Saving } from './useSaving'

type SaveBarProps = { saving: Saving; onReopen: () => void }

/** Stands under the thumb however long the form grows: what the goods come to, and Save. */
export function SaveBar({ saving: { save, busy, error, isOutdated, dropDraft }, onReopen }: SaveBarProps) {
  const reopen = () => {
    dropDraft()
    onReopen()
  }
  return (
    <FormBar>
      <RefusalNote text={error} />
      {isOutdated && <TextLink label="اترك تعديلي وافتحه من جديد" onPress={reopen} />}
      <View style={styles.row}>
        <Totals />
        <Button busy={busy} onPress={save} style={styles.save}>
          حفظ
        </Button>
      </View>
    </FormBar>
  )
}

function Totals() {
  const { c } = useTheme()
  const { homeDecimals } = useHeldForm().get()
  const { total, goodsTotal, extrasTotal, owed, owedForeign } = useFormValue(formFigures)
  const currency = useFormValue((form) => form.currency)
  const decimals = useFormValue(billDecimals)
  const detail = (label: string, figure: string, tone = c.inkSoft) => (
    <Text size={12} tone={tone}>
      {`${label} `}
      <Num size={12} tone={tone}>
        {figure}
      </Num>
    </Text>
  )
  const written = (amount: MoneyAmount) => formatMoney(amount, homeDecimals)

  return (
    <View role="status" aria-label="إجمالي الفاتورة" style={styles.totals}>
      <Text bold size={12} tone={c.inkSoft}>
        التكلفة حتى وصولها
      </Text>
      <FittedMoney value={total} size={21} />
      <View style={styles.figures}>
        {!isHome(currency) &&
          detail('البضاعة', `${currencyInfo(currency).symbol} ${formatMoney(owedForeign, decimals)}`)}
        {(extrasTotal > 0 || !isHome(currency)) && detail('بالدينار', written(goodsTotal))}
        {extrasTotal > 0 && detail('المصاريف', written(extrasTotal))}
        {owed > 0 && detail('الباقي للمورّد', written(owed), c.debt)}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  totals: { flex: 1 },
  figures: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'baseline', columnGap: 10 },
  save: { minWidth: 124, minHeight: 52 },
})
