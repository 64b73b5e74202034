/*
 * Two read-only panels of a repair ticket's page, both drawn straight from the work order they are
 * given. The intake panel turns fields of the ticket into labelled facts, with the date written in
 * the format chosen in the settings. The log panel draws one row per entry of the ticket's log.
 * Neither keeps state of its own or writes anything back.
 */
import { StyleSheet, View } from 'react-native'

import { linesOf } from '@/core/parties/facts'
import { knownStatus, STATUS_LABEL, type WorkOrder } from '@/core/repairs/workOrders'
import { clockOf, formatDay, isoDay } from '@/core/values/days'
import { FactsCard } from '@/features/parties/facts/FactsCard'
import { useSetting } from '@/store/views/settings'
import { Panel } from '@/ui/panels/Panel'
import { Day } from '@/ui/text/Day'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** What was written down when the device came in. */
export function IntakeFacts({ ticket }: { ticket: WorkOrder }) {
  const format = useSetting('dateFormat')
  const { customerPhone: phone } = ticket
  // One phone number feeds two facts, once to call and once for WhatsApp, so each needs its own
  // key. Accessories are joined into one text, and a ticket without that list passes undefined
  // instead of failing on the join.
  const facts = linesOf([
    ['phone', 'هاتف الزبون', 'phone', phone],
    ['whatsapp', 'واتساب', 'whatsapp', phone],
    ['serial', 'IMEI أو الرقم التسلسلي', 'figure', ticket.serial],
    ['serial2', 'IMEI 2', 'figure', ticket.serial2],
    ['accessories', 'استُلم معه', 'text', ticket.accessories?.join('، ')],
    ['condition', 'حالته', 'text', ticket.condition],
    ['date', 'يوم الاستلام', 'figure', formatDay(ticket.date, format)],
    ['note', 'ملاحظة للورشة', 'long', ticket.note],
  ])
  return <FactsCard title="بيانات الاستلام" icon="clipboard-list" facts={facts} />
}

/**
 * Rows keep the order of the log. A status can come back later, so the key joins it with its time.
 * The stored status goes through knownStatus before its label is looked up.
 */
export function StatusLog({ ticket: { log } }: { ticket: WorkOrder }) {
  const { c } = useTheme()
  return (
    <Panel title="سجل الحالة" icon="history">
      {log.map(({ status, at, byName }) => (
        <View key={`${status} ${at}`} style={[styles.row, { borderColor: c.ruleSoft }]}>
          <View style={styles.time}>
            <Day of={isoDay(Date.parse(at))} size={12.5} tone={c.inkSoft} />
            <Num size={12} tone={c.muted}>
              {clockOf(at)}
            </Num>
          </View>
          <View style={styles.words}>
            <Text bold size={14}>
              {STATUS_LABEL[knownStatus(status)]}
            </Text>
            {byName ? <Muted size={12}>{byName}</Muted> : null}
          </View>
        </View>
      ))}
    </Panel>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 50,
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  time: { width: 84 },
  words: { flex: 1 },
})
