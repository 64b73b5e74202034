/*
 * Switches one screen between two histories: the feed of changes and the audit trail. Capabilities
 * and display settings are read here and handed down as props, so the two views need not look them
 * up. Both the segmented control and the audit view hang on `seeActivity`; without it the feed is
 * what renders.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { useCapabilities } from '@/store/team/capabilities'
import { useSetting } from '@/store/views/settings'
import { Segmented } from '@/ui/controls/Segmented'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { AuditLog } from './AuditLog'
import { Feed } from './Feed'
import { useFeedChoices } from './useFeedChoices'

const VIEWS = [
  { value: 'all', label: 'الكل' },
  { value: 'audit', label: 'الموثّق' },
] as const

/** Who added, changed and deleted what: as the books tell it, or as the audit trail has recorded it. */
export function Activity() {
  const { c } = useTheme()
  const { seeActivity, seeCost } = useCapabilities()
  const dateFormat = useSetting('dateFormat')
  // Rebuilt on each render, but spread into AuditLog, so its parts travel on as single props and
  // the memo of the audit rows compares those instead of this object.
  const currency = { decimals: useSetting('decimals'), symbol: useSetting('currencySymbol') }
  const [view, setView] = useState<'all' | 'audit'>('all')
  const choices = useFeedChoices()
  // Derived from both values on each render. If `seeActivity` turns false while 'audit' is chosen,
  // the feed takes over at once, although `view` keeps its value.
  const showsAudit = seeActivity && view === 'audit'
  return (
    <Screen>
      <PageHeader back title="سجل النشاط" subtitle="من أضاف وعدّل وحذف، وماذا ومتى" />
      {seeActivity && (
        <View style={styles.views}>
          <Segmented options={VIEWS} value={view} onChange={setView} />
          {showsAudit && (
            <View style={styles.promise}>
              <FlatIcon name="shield-check" size={18} color={c.paid} />
              <Muted size={12} grow>
                لا يمكن لأحد تعديل هذا السجل أو حذفه، ولا صاحب النشاط.
              </Muted>
            </View>
          )}
        </View>
      )}
      {showsAudit ? (
        <AuditLog {...currency} seeCost={seeCost} dateFormat={dateFormat} />
      ) : (
        <Feed choices={choices} dateFormat={dateFormat} />
      )}
    </Screen>
  )
}

const styles = StyleSheet.create({
  views: { gap: 10, paddingHorizontal: 16, paddingBottom: 12 },
  promise: { flexDirection: 'row', alignItems: 'center', gap: 6 },
})
