/*
 * Builds the settings page that exports a backup of the ledger and, for users who may wipe it,
 * offers to restore one. The page holds a single useBackup state: the export card reads its
 * progress, success and error, and the same object is spread into Restore. A refusal from choosing
 * or restoring a file therefore shows in the export card too. The counts and the date of the last
 * copy come from the store through WhatThereIs.
 */
import { StyleSheet } from 'react-native'

import { counted, NOUNS } from '@/core/values/counted'
import { formatDay, isoDay } from '@/core/values/days'
import { SettingsPage } from '@/features/settings/SettingsPage'
import { HAS_SERVER } from '@/platform/settings'
import { useCapabilities } from '@/store/team/capabilities'
import { useLedgerCounts, useUnbackedChanges } from '@/store/views/lists'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Caution } from '@/ui/notices/Caution'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { countsText } from './counts'
import { Restore } from './Restore'
import { useBackup } from './useBackup'

/**
 * Shown where HAS_SERVER is set; the other text is for a ledger that lives on this device alone.
 */
const IN_ACCOUNT =
  'دفترك محفوظ في حسابك ويُزامَن بين أجهزتك. النسخة الاحتياطية ملف يُحفظ على جهازك خارج الحساب، ويمكن الاستعادة منه في أي وقت.'
const ONLY_HERE =
  'دفترك محفوظ على هذا الجهاز وحده، فإن ضاع الجهاز ضاع معه. النسخة الاحتياطية ملف تحتفظ به في مكان آخر، ويمكن الاستعادة منه في أي وقت.'

/** A copy of the books in their owner's hands, and the way back from one. */
export function Backup() {
  const { c } = useTheme()
  // A restore replaces the whole ledger, so it is offered under the same capability as wiping it.
  const { wipeLedger } = useCapabilities()
  const changes = useUnbackedChanges()
  // Call this once for the page: with a second instance, the export button would stay enabled
  // while a restore runs.
  const backup = useBackup()
  return (
    <SettingsPage title="النسخة الاحتياطية">
      <Card style={styles.card}>
        <Muted>{HAS_SERVER ? IN_ACCOUNT : ONLY_HERE}</Muted>
        <WhatThereIs />
        <Button
          busy={backup.running === 'export'}
          disabled={backup.running !== undefined}
          icon={<LineIcon name="download" color={c.accentInk} />}
          onPress={backup.take}
        >
          تصدير نسخة
        </Button>
        {backup.hasExported && (
          <Text role="status" size={13} tone={c.paid}>
            جُهّزت النسخة. أرسلها إلى واتساب أو احفظها في ملفاتك من قائمة المشاركة.
          </Text>
        )}
        <RefusalNote text={backup.error} />
      </Card>
      {changes > 0 && <Caution>{`${counted(changes, NOUNS.change)} منذ آخر نسخة.`}</Caution>}
      {wipeLedger && <Restore {...backup} />}
    </SettingsPage>
  )
}

function WhatThereIs() {
  // May still be missing, in which case the line of counts is left out and the date below stands
  // alone.
  const counts = useLedgerCounts()
  const lastBackupAt = useSetting('lastBackupAt')
  const dateFormat = useSetting('dateFormat')
  return (
    <>
      {counts && <Text bold>{`${countsText(counts)} · ${counted(counts.products, NOUNS.product)}`}</Text>}
      <Muted>
        {lastBackupAt
          ? `آخر نسخة: ${formatDay(isoDay(Date.parse(lastBackupAt)), dateFormat)}`
          : 'لم تُصدَّر أي نسخة بعد'}
      </Muted>
    </>
  )
}

const styles = StyleSheet.create({ card: { gap: 10, marginBottom: 12 } })
