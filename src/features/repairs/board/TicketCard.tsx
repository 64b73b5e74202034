/*
 * Draws one ticket as a bordered card that can be pressed: number, customer and status on the
 * first line, then the device, the fault and the time since it came in. It works out nothing about
 * time or permissions. Days and lateness come from the caller, and what the row opens and offers
 * comes ready in the record.
 */
import { StyleSheet, View } from 'react-native'

import { agoWords } from '@/core/repairs/words'
import type { WorkOrder } from '@/core/repairs/workOrders'
import { StatusChip } from '@/features/repairs/StatusChip'
import { Chip } from '@/ui/controls/Chip'
import { RecordRow } from '@/ui/rows/RecordRow'
import type { RowRecord } from '@/ui/rows/rowRecord'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

type TicketCardProps = {
  ticket: WorkOrder
  /** Since the device came in. */
  days: number
  /**
   * Drives both marks of a late ticket, the border in the debt tone and the chip on the last line,
   * so the two cannot disagree.
   */
  late: boolean
  /**
   * Goes to RecordRow unchanged. On the board it is built by useRepairActions for the same ticket.
   */
  record: RowRecord
}

export function TicketCard({ ticket, days, late, record }: TicketCardProps) {
  const { c } = useTheme()
  const { id, number, customerName, device, fault } = ticket
  return (
    <RecordRow
      id={id}
      record={record}
      accessibilityLabel={`تذكرة رقم ${number}، ${customerName}، ${device}`}
      background={c.card}
      containerStyle={styles.rounded}
      style={[
        styles.rounded,
        styles.card,
        { backgroundColor: c.card, borderColor: late ? c.debt : c.ruleSoft },
      ]}
      pressedStyle={{ backgroundColor: c.cardAlt }}
    >
      <View style={styles.line}>
        <View style={[styles.number, { backgroundColor: c.paperAlt }]}>
          <Num bold size={13} tone={c.inkSoft}>
            {number}
          </Num>
        </View>
        <Text bold size={16} numberOfLines={1} grow>
          {customerName}
        </Text>
        <StatusChip ticket={ticket} />
      </View>
      <Text bold size={14} numberOfLines={1}>
        {device}
      </Text>
      <Muted size={13} numberOfLines={2}>
        {fault}
      </Muted>
      <View style={styles.line}>
        <Muted size={12}>{agoWords(days)}</Muted>
        {late && <Chip tone="debt">متأخر</Chip>}
      </View>
    </RecordRow>
  )
}

/**
 * The rounded style goes to the container and to the row inside it, apart from card, so that both
 * keep the same corners.
 */
const styles = StyleSheet.create({
  rounded: { borderRadius: 16 },
  card: { gap: 4, padding: 14, borderWidth: 1 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  number: { borderRadius: 8, paddingHorizontal: 8, paddingVertical: 2 },
})
