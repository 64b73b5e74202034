import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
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
import { useFormValue } from './heldForm'
import type { InvoiceForm } from './invoiceForm'
import { PartyPicker } from './PartyFields'
import { useClaim } from './useClaim'
import { useNamelessQuestion } from './useNamelessQuestion'
import { useSaving } from './useSaving'

export type SaveBarProps = { opening: InvoiceForm; onReopen: () => void }

/** Stands under the thumb however long the form grows: what it comes to, and Save. */
export function SaveBar({ opening, onReopen }: SaveBarProps) {
  const { save, busy, error, isOutdated, dropDraft } = useSaving(opening)
  const reopen = () => {
    dropDraft()
    onReopen()
  }
  const [isChoosing, setChoosing] = useState(false)
  const askAndSave = useNamelessQuestion(save, () => setChoosing(true))
  return (
    <FormBar>
      <RefusalNote text={error} />
      {isOutdated && <TextLink label="اترك تعديلي وافتحه من جديد" onPress={reopen} />}
      <View style={styles.row}>
        <Totals decimals={opening.decimals} />
        <Button busy={busy} onPress={askAndSave} style={styles.save}>
          حفظ
        </Button>
      </View>
      {isChoosing && <PartyPicker flow={false} onClose={() => setChoosing(false)} />}
    </FormBar>
  )
}

function Totals({ decimals }: { decimals: number }) {
  const { c } = useTheme()
  const { total, owed, fromCredit, discountAmount, taxAmount } = useFormValue(formFigures)
  const claim = useClaim().figures
  const detail = (label: string, amount: MoneyAmount, tone: string) =>
    amount > 0 && (
      <Text size={12} tone={tone}>
        {`${label} `}
        <Num size={12} tone={tone}>
          {formatMoney(amount, decimals)}
        </Num>
      </Text>
    )

  return (
    <View role="status" aria-label="إجمالي المستند" style={styles.totals}>
      <Text bold size={12} tone={c.inkSoft}>
        الإجمالي
      </Text>
      <FittedMoney value={claim?.total ?? total} size={21} />
      <View style={styles.figures}>
        {detail('خصم', discountAmount, c.inkSoft)}
        {detail('ضريبة', taxAmount, c.inkSoft)}
        {detail('من رصيده', fromCredit, c.paid)}
        {detail('الباقي', claim?.dueNow ?? owed, c.debt)}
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
