/*
 * The card at the top of a ticket: a line of chips, the device, its fault and the promised day.
 * What it shows turns on two things: whether the ticket is still open, and the figures, which may
 * be undefined. Without figures the card still names the device and its status, but shows neither
 * age nor lateness.
 */
import { StyleSheet, View } from 'react-native'

import { agoWords } from '@/core/repairs/words'
import { isOpen, type TicketFigures, type WorkOrder } from '@/core/repairs/workOrders'
import { counted, NOUNS } from '@/core/values/counted'
import { formatDay } from '@/core/values/days'
import { StatusChip } from '@/features/repairs/StatusChip'
import { useSetting } from '@/store/views/settings'
import { Chip } from '@/ui/controls/Chip'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

type TicketHeadProps = { ticket: WorkOrder; figures: TicketFigures | undefined }

/** Which device it is, what ails it, and how far it has come. */
export function TicketHead({ ticket, figures }: TicketHeadProps) {
  const { c } = useTheme()
  const format = useSetting('dateFormat')
  const { device, fault, promisedOn } = ticket
  // Once the ticket is closed, the promised day and the unrepaired chip go away, and the age is
  // worded as time kept instead of time since intake.
  const open = isOpen(ticket)
  // The 0 only satisfies the type, since the age is drawn only when figures exist. A closed ticket
  // counts at least one day: 0 days reads as 1, and 3 stays 3.
  const days = figures?.days ?? 0
  return (
    <Card style={[styles.card, figures?.late && { borderWidth: 1, borderColor: c.debt }]}>
      <View style={styles.line}>
        <StatusChip ticket={ticket} />
        {/* Later on, its status says so. */}
        {ticket.unrepaired && open && ticket.status !== 'ready' && <Chip tone="warn">لم يتم الإصلاح</Chip>}
        {figures?.late && <Chip tone="debt">متأخر</Chip>}
        {figures && (
          <Muted size={12.5}>
            {open ? `استُلم ${agoWords(days)}` : `بقي عندك ${counted(Math.max(1, days), NOUNS.day)}`}
          </Muted>
        )}
      </View>
      <Text role="heading" aria-level={2} bold size={19}>
        {device}
      </Text>
      <Text tone={c.inkSoft}>{fault}</Text>
      {open && promisedOn && (
        <Text bold size={13} tone={figures?.late ? c.debt : c.inkSoft}>
          {`موعد التسليم ${formatDay(promisedOn, format)}`}
        </Text>
      )}
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 6 },
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
})
