/*
 * Draws a log of WhatsApp messages that the caller has loaded. It shows an error with a retry, a
 * loading note, the text for an empty log, or one row for each message. Names come from the
 * customers in the store, and a row that has a target opens the matching page.
 */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import {
  type WaMessage,
  type WaTarget,
  waMessageLabel,
  waMessageTarget,
  waStatus,
} from '@/core/messaging/waMessage'
import { byId } from '@/core/records/lists'
import { clockOf, formatDay, isoDay } from '@/core/values/days'
import { voucherHref } from '@/features/sales/voucher/voucherAddress'
import { type StoreSnapshot, useData } from '@/store/state/snapshot'
import { useSetting } from '@/store/views/settings'
import { Chip } from '@/ui/controls/Chip'
import { TextLink } from '@/ui/forms/TextLink'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

type WaMessageListProps = {
  /** Absent while they load. */
  messages: readonly WaMessage[] | undefined
  /**
   * Matters only while `messages` is absent: rows already there stay in view during a reload.
   */
  loading: boolean
  error?: string
  onRetry: () => void
  showCustomer?: boolean
  /** What an empty list says. */
  empty?: string
}

/**
 * Kept outside the component so that the selector is the same function on each render.
 */
const customersOf = ({ customers }: StoreSnapshot) => customers

/** What was sent to customers, as rows of a panel or a group. */
export function WaMessageList(props: WaMessageListProps) {
  const { messages, loading, error, onRetry, showCustomer = true, empty = 'لم تُرسل رسائل بعد.' } = props
  const { c } = useTheme()
  const customers = byId(useData(customersOf))
  const dateFormat = useSetting('dateFormat')

  // Comes before the other cases, so an error also hides messages that were loaded earlier.
  if (error) {
    return (
      <View style={styles.note}>
        <Text tone={c.debt}>{error}</Text>
        <TextLink label="أعد المحاولة" onPress={onRetry} />
      </View>
    )
  }
  if (!messages) return <View style={styles.note}>{loading && <Muted>جارٍ التحميل…</Muted>}</View>
  if (messages.length === 0) return <Muted style={styles.note}>{empty}</Muted>

  return messages.map((message) => {
    const { text, tone } = waStatus(message)
    // Without a target the row gets no press handler.
    const target = waMessageTarget(message)
    // False when names are not wanted, and undefined when the customer is not in the store. The
    // filter below drops either, so the title has no stray separator.
    const customer = showCustomer && customers.get(message.customerId ?? '')?.name
    const title = [customer, waMessageLabel(message), message.manual && 'بالزر'].filter(Boolean).join(' · ')
    return (
      <PanelRow
        key={message.id}
        recordId={message.id}
        title={title}
        subtitle={`${formatDay(isoDay(Date.parse(message.at)), dateFormat)} ${clockOf(message.at)}`}
        trailing={<Chip tone={tone}>{text}</Chip>}
        onPress={target && (() => open(target))}
      />
    )
  })
}

/**
 * A receipt opens as the voucher of a payment. Of the other kinds an invoice has its own page, and
 * what remains goes to the statement.
 */
function open({ kind, id }: WaTarget): void {
  if (kind === 'receipt') router.push(voucherHref({ kind: 'payment', paymentId: id }))
  else router.push({ pathname: kind === 'invoice' ? '/invoice/[id]' : '/statement/[id]', params: { id } })
}

const styles = StyleSheet.create({
  note: { alignItems: 'flex-start', paddingHorizontal: 14, paddingVertical: 12 },
})
