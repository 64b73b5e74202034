import { StyleSheet, View } from 'react-native'

import { dayHeading, isoDay } from '@/core/values/days'
import { showAlert } from '@/platform/device/alerts'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { TextLink } from './TextLink'

type DraftCardProps = {
  /** When it was written last. */
  at: number
  /** What it is and what it comes to, as far as that is known. */
  parts: readonly (string | false | undefined)[]
  onResume: () => void
  onDrop: () => void
}

/** Offers what was written before and never saved. */
export function DraftCard({ at, parts, onResume, onDrop }: DraftCardProps) {
  const askToDrop = () =>
    showAlert({
      title: 'حذف ما كتبته؟',
      message: 'لم يُحفظ في الدفتر، ولا يمكن استعادته.',
      buttons: [
        { text: 'رجوع', style: 'cancel' },
        { text: 'احذفه', style: 'destructive', onPress: onDrop },
      ],
    })
  return (
    <Card role="group" aria-label="بقي دون حفظ" style={styles.card}>
      <Text bold>بقي دون حفظ</Text>
      <Muted>{[...parts, dayHeading(isoDay(at))].filter(Boolean).join(' · ')}</Muted>
      <View style={styles.links}>
        <TextLink label="أكمل الكتابة" onPress={onResume} />
        <TextLink label="احذفه" tone="soft" onPress={askToDrop} />
      </View>
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 4 },
  links: { flexDirection: 'row', gap: 24, marginTop: 6 },
})
