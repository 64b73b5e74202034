/*
 * Draws one member at the door on a card coloured by the state of the subscription, with the
 * actions below for users who may sell. An active term offers a plain check-in. Any other case
 * puts the sale or renewal first and keeps a check-in that is marked as outside. Both kinds of
 * check-in go through onLetIn.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { checkInId } from '@/core/memberships/memberships'
import type { SubState } from '@/core/memberships/subscriptionState'
import { openMember, openNewSubscription } from '@/features/memberships/memberPages'
import { SubStateChip, summaryLine } from '@/features/memberships/termParts'
import { useRecord } from '@/store/state/snapshot'
import { useCapabilities } from '@/store/team/capabilities'
import { useCurrentDay } from '@/store/views/currentDay'
import type { Member } from '@/store/views/memberships'
import { Button } from '@/ui/controls/Button'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { Card } from '@/ui/page/Card'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { Palette } from '@/ui/theme/tokens'
import type { Door } from './door'

/**
 * The Record type makes the compiler demand a tint for each state, so a new state can't be
 * forgotten here. A member without a subscription gets `card`, the same as an upcoming term.
 */
const TINTS: Readonly<Record<SubState, keyof Palette>> = {
  active: 'paidSoft',
  frozen: 'warnSoft',
  expired: 'debtSoft',
  used: 'debtSoft',
  upcoming: 'card',
}

type AtTheDoorProps = { member: Member; onLetIn: Door['letIn'] }

/** The member who stands there. Its colour answers from afar. */
export function AtTheDoor({ member: { customer, view }, onLetIn }: AtTheDoorProps) {
  const { c } = useTheme()
  const { sell } = useCapabilities()
  return (
    <Card style={[styles.card, { backgroundColor: c[view ? TINTS[view.state] : 'card'] }]}>
      <Pressable
        role="link"
        onPress={() => openMember(customer.id)}
        style={({ pressed }) => [styles.head, pressed && styles.pressed]}
      >
        <View style={styles.words}>
          <Text bold size={22}>
            {customer.name}
          </Text>
          <Text tone={c.inkSoft}>{view ? summaryLine(view) : 'لا يوجد اشتراك لهذا المشترك.'}</Text>
        </View>
        {view && <SubStateChip view={view} />}
      </Pressable>
      {sell && <Choices member={{ customer, view }} onLetIn={onLetIn} />}
    </Card>
  )
}

/**
 * Kept apart from the card so that the look-up of today's visit and the busy guard exist only for
 * users who may sell.
 */
function Choices({ member: { customer, view }, onLetIn }: AtTheDoorProps) {
  const { id } = customer
  const { isBusy, run } = useOneAtATime()
  // The id is made of the day and the member, so one look-up tells whether he came today, and both
  // check-in buttons close after the first visit.
  const hasCome = Boolean(useRecord('checkIns', checkInId(useCurrentDay(), id)))
  const recorded = 'سُجّل حضوره اليوم'
  if (view?.state === 'active') {
    return (
      <Button busy={isBusy} disabled={hasCome} onPress={() => run(() => onLetIn(id))} style={styles.main}>
        {hasCome ? recorded : 'سجّل الحضور'}
      </Button>
    )
  }
  // The `true` marks the visit as outside, which the list of today's visits then says in the debt
  // colour. Selling isn't tied to the visit and stays open after it.
  return (
    <>
      <Button onPress={() => openNewSubscription(id)} style={styles.main}>
        {view ? 'تجديد الاشتراك' : 'اشتراك جديد'}
      </Button>
      <Button variant="ghost" disabled={isBusy || hasCome} onPress={() => run(() => onLetIn(id, true))}>
        {hasCome ? recorded : 'سجّل الحضور رغم ذلك'}
      </Button>
    </>
  )
}

const styles = StyleSheet.create({
  card: { gap: 10 },
  head: { flexDirection: 'row', alignItems: 'flex-start', gap: 12 },
  pressed: { opacity: 0.6 },
  words: { flex: 1, gap: 2 },
  main: { minHeight: 54 },
})
