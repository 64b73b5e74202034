/*
 * Shows the storage used against the quota as a bar, with a warning below when room is short. The
 * answer comes in from outside in three forms: not yet known, offline, or the numbers, and each
 * has its own look.
 */
import { StyleSheet, View } from 'react-native'

import type { DocumentUsage } from '@/books/attachments/documentService'
import { Bytes } from '@/features/attachments/Bytes'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** From here on the room is running out. */
const NEARLY_FULL = 90

/** How much of the room for attachments is taken. */
export function UsageCard({ usage }: { usage: DocumentUsage | 'offline' | undefined }) {
  const { c } = useTheme()
  // Holds the place with a plain block until the answer is there, hidden from screen readers.
  if (!usage) return <View aria-hidden style={[styles.waiting, { backgroundColor: c.paperAlt }]} />
  if (usage === 'offline') {
    return (
      <Card style={styles.offline}>
        <FlatIcon name="cloud-cross" size={22} color={c.muted} />
        <Muted grow>لا تُعرف المساحة المستخدمة دون اتصال. المرفقات تُحفظ على هذا الجهاز وتُرفع لاحقًا.</Muted>
      </Card>
    )
  }

  const { used, quota, diskLow } = usage
  // In percent, capped at 100: 30 of 40 gives 75, and 50 of 40 gives 100 rather than 125. A quota
  // of zero counts as full, which also avoids dividing by it.
  const share = quota > 0 ? Math.min(100, (used / quota) * 100) : 100
  const isNearlyFull = share >= NEARLY_FULL
  // At least 1, so that a sliver of the bar is seen even when nothing is stored. Only the width is
  // raised; the threshold above uses the true share.
  const fill = { width: `${Math.max(1, share)}%` as const, backgroundColor: isNearlyFull ? c.warn : c.accent }
  return (
    <Card style={styles.card}>
      <View style={styles.head}>
        <Text bold size={14} grow>
          المساحة المستخدمة
        </Text>
        <Bytes n={used} size={12} tone={c.inkSoft} />
        <Muted size={12}>من</Muted>
        <Bytes n={quota} size={12} />
      </View>
      <View aria-hidden style={[styles.bar, { backgroundColor: c.paperAlt }]}>
        <View style={[styles.bar, fill]} />
      </View>
      {diskLow ? (
        <Text bold size={12.5} tone={c.warn} style={[styles.warning, { backgroundColor: c.warnSoft }]}>
          الخادم ممتلئ مؤقتًا، فلا تُرفع مرفقات جديدة الآن. ما تضيفه يبقى على هذا الجهاز ويُرفع لاحقًا.
        </Text>
      ) : (
        isNearlyFull && (
          <Text size={12.5} tone={c.warn}>
            قاربت المساحة على النفاد. احذف ما لا تحتاجه، أو تواصل معنا لزيادتها.
          </Text>
        )
      )}
    </Card>
  )
}

/**
 * `bar` serves both the track and the fill inside it, which keeps their height and corners equal.
 */
const styles = StyleSheet.create({
  waiting: { height: 86, borderRadius: 16 },
  offline: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  card: { gap: 10 },
  head: { flexDirection: 'row', alignItems: 'baseline', gap: 5 },
  bar: { height: 6, borderRadius: 3, overflow: 'hidden' },
  warning: { padding: 10, borderRadius: 10 },
})
