/*
 * Shows a tenant's late rent with the amount owed and the days of delay, and offers a reminder and
 * a call. The row speaks of `owed`, while the reminder is written about the first bill alone. The
 * reminder leaves either through the app's own WhatsApp sending or through the action's usual
 * press, depending on what is available. The menu, the leading action and the button beneath the
 * row share that one choice, and the outcome appears as a notice under them.
 */
import { StyleSheet, View } from 'react-native'

import { buildReminderText } from '@/core/messaging/reminderText'
import type { LateRent } from '@/core/rentals/rentFigures'
import { whatsappTarget } from '@/core/sales/partyDetails'
import { counted, NOUNS } from '@/core/values/counted'
import { RecordPhoto } from '@/features/attachments/photos/RecordPhoto'
import { useWaSend } from '@/features/messaging/whatsapp/useWaSend'
import { leaseHref, tenantAction } from '@/features/rentals/rentalPages'
import { useRecord } from '@/store/state/snapshot'
import { useSettings } from '@/store/views/settings'
import { HeaderPill } from '@/ui/controls/HeaderPill'
import { NoticeRow } from '@/ui/notices/NoticeRow'
import { PanelRow } from '@/ui/panels/PanelRow'
import { preview } from '@/ui/rows/RecordPreview'
import { callAction, whatsappAction } from '@/ui/rows/rowActions'
import { Amount } from '@/ui/text/Amount'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { useLeaseTitle } from './useLeaseTitle'

/** A tenant who is late with his rent, and the ways to reach him about it. */
export function LateRow({ rent: { lease, bills, owed, daysLate } }: { rent: LateRent }) {
  const { c } = useTheme()
  const settings = useSettings()
  const title = useLeaseTitle(lease)
  // The contact details come from the customer's record, while the name shown is the one written
  // in the lease. The record may be absent, hence the optional `phone` below.
  const tenant = useRecord('customers', lease.customerId)
  const lateness = `متأخر ${counted(daysLate, NOUNS.day)}`

  const [oldest] = bills
  const { customerName } = lease
  // The bill's own `remaining` is replaced by `uncovered`, so the order of the spread matters. If
  // a bill of 300 has 120 uncovered, the reminder asks for 120. With no bills, both this and the
  // text stay undefined.
  const owing = oldest && { ...oldest.invoice, customerName, remaining: oldest.uncovered }
  const text = owing && buildReminderText(owing, settings)
  // The hook runs even without a bill and is then given no invoice id, since hooks may not be
  // called conditionally.
  const { available, busy, send, notice, clear } = useWaSend(
    'invoice',
    oldest?.invoice.id,
    lease.customerId,
    'يُرسل التذكير الآن إلى المستأجر عبر واتساب.',
  )
  // `whatsappAction` yields a list, so with no action there is also no button below. The press is
  // swapped here, before the list is shared, so that the menu and the button cannot send by
  // different ways.
  const remind = whatsappAction(whatsappTarget(tenant) ?? undefined, text, 'أرسل تذكيرًا').map((action) => ({
    ...action,
    short: 'تذكير',
    onPress: available ? send : action.onPress,
  }))
  const call = callAction(tenant?.phone)
  // The button and the notice are siblings of the row and not its children, because the row is
  // itself pressable. While a sending is under way, the button is disabled and says so.
  return (
    <>
      <PanelRow
        recordId={`late ${lease.id}`}
        record={{
          title: lease.customerName,
          href: leaseHref(lease.id),
          menu: [...remind, ...call, tenantAction(lease)],
          leading: remind,
          trailing: call,
          ...preview({
            icon: 'home-2',
            tone: 'debt',
            kicker: title,
            title: lease.customerName,
            amount: { word: 'عليه الآن', value: owed, tone: 'debt' },
            status: { text: lateness, tone: 'debt' },
          }),
        }}
        leading={<RecordPhoto kind="customer" id={lease.customerId} />}
        title={lease.customerName}
        subtitle={`${title} · ${lateness}`}
        subtitleColor={c.debt}
        subtitleLines={2}
        trailing={<Amount value={owed} tone={c.debt} />}
      />
      {remind.map((action) => (
        <View key={action.key} style={styles.below}>
          <HeaderPill
            icon={action.icon}
            label={busy ? 'جارٍ الإرسال…' : action.label}
            accessibilityLabel={`${action.label}: ${lease.customerName}`}
            disabled={busy}
            onPress={action.onPress}
          />
        </View>
      ))}
      {notice && (
        <View style={styles.notice}>
          <NoticeRow notice={notice} onDismiss={clear} />
        </View>
      )}
    </>
  )
}

/**
 * The negative margin draws the button up towards the row it belongs to, into that row's lower
 * padding.
 */
const styles = StyleSheet.create({
  notice: { paddingHorizontal: 14, paddingBottom: 12 },
  below: { flexDirection: 'row', marginTop: -6, paddingHorizontal: 14, paddingBottom: 6 },
})
