/*
 * Draws one of today's visits: the name leads to the member, and users who may sell get a link
 * that takes the visit back. A visit marked as outside says so in the debt colour.
 */
import { StyleSheet, View } from 'react-native'

import { undoCheckIn } from '@/books/memberships/checkIns'
import type { MemberCheckIn } from '@/core/memberships/memberships'
import { openMember } from '@/features/memberships/memberPages'
import { useCapabilities } from '@/store/team/capabilities'
import { TextLink } from '@/ui/forms/TextLink'
import { alertRefusal } from '@/ui/notices/refusals'
import { PanelRow } from '@/ui/panels/PanelRow'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** Somebody who came today, and the way to take his visit back. */
export function VisitRow({ visit: { id, customerId, customerName, outside } }: { visit: MemberCheckIn }) {
  const { c } = useTheme()
  const { sell } = useCapabilities()
  // Only a failure is handled here. The row keeps no state of its own and goes when the visit
  // leaves the list it is drawn from.
  const undo = () =>
    undoCheckIn(id).catch((error) => alertRefusal(error, 'تعذّر الحذف', 'تعذّر الحذف. حاول مجددًا.'))
  // The undo link stands beside the PanelRow and not within it, so a press on it doesn't open the
  // member.
  return (
    <View style={styles.row}>
      <View style={styles.person}>
        <PanelRow
          title={customerName}
          subtitle={outside && 'دون اشتراك سارٍ'}
          subtitleColor={c.debt}
          onPress={() => openMember(customerId)}
        />
      </View>
      {sell && (
        <View style={[styles.undo, { borderColor: c.ruleSoft }]}>
          <TextLink label="تراجع" accessibilityLabel={`تراجع عن حضور ${customerName}`} onPress={undo} />
        </View>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'stretch' },
  person: { flex: 1 },
  undo: { justifyContent: 'center', paddingHorizontal: 14, borderTopWidth: StyleSheet.hairlineWidth },
})
