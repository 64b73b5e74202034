/** Stands under the thumb however long a document's form grows: what it comes to, and Save. */
import type { PropsWithChildren, ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { usePeriodLock } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { FittedMoney } from '@/ui/text/FittedMoney'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { ClosedDayHint } from './ClosedDayHint'
import { FormBar } from './FormBar'
import { RefusalNote } from './RefusalNote'
import { TextLink } from './TextLink'

type DocumentBarProps = PropsWithChildren<{
  saving: {
    readonly busy: boolean
    readonly error: string | undefined
    /** The document was changed elsewhere since it was opened. */
    readonly isOutdated: boolean
    readonly dropDraft: () => void
  }
  date: IsoDay
  /** Its day in the books. Absent for a new one. */
  storedOn: IsoDay | undefined
  sum: ReactNode
  /** Stands above Save, which keeps its place: leads to the cause of a refusal, or tells what may be missed. */
  wayOn?: ReactNode
  onSave: () => void
  onReopen: () => void
}>

export function DocumentBar(props: DocumentBarProps) {
  const { saving, date, storedOn, sum, wayOn, onSave, onReopen, children } = props
  const { busy, error, isOutdated, dropDraft } = saving
  const locked = usePeriodLock(date, storedOn)
  const reopen = () => {
    dropDraft()
    onReopen()
  }
  return (
    <FormBar>
      <RefusalNote text={error ?? locked} />
      {isOutdated && <TextLink label="اترك تعديلي وافتحه من جديد" onPress={reopen} />}
      {wayOn}
      <View style={styles.row}>
        {sum}
        <Button busy={busy} onPress={onSave} style={styles.save}>
          حفظ
        </Button>
      </View>
      <ClosedDayHint date={date} storedOn={storedOn} />
      {children}
    </FormBar>
  )
}

type DocumentSumProps = PropsWithChildren<{ label: string; caption: string; total: MoneyAmount }>

/** The children are its details. */
export function DocumentSum({ label, caption, total, children }: DocumentSumProps) {
  const { c } = useTheme()
  return (
    <View role="status" aria-label={label} style={styles.sum}>
      <Text bold size={12} tone={c.inkSoft}>
        {caption}
      </Text>
      <FittedMoney value={total} size={21} />
      <View style={styles.details}>{children}</View>
    </View>
  )
}

export function SumDetail({ label, figure, tone }: { label: string; figure: string; tone?: string }) {
  const { c } = useTheme()
  const shown = tone ?? c.inkSoft
  return (
    <Text size={12} tone={shown}>
      {`${label} `}
      <Num size={12} tone={shown}>
        {figure}
      </Num>
    </Text>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  sum: { flex: 1 },
  details: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'baseline', columnGap: 10 },
  save: { minWidth: 124, minHeight: 52 },
})
