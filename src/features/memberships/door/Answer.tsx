/*
 * Turns the text of the door's search into a member's card, a list to choose from, a line saying
 * that nobody was found, or nothing for blank text. A card holder or an earlier pick can settle on
 * one member; the list appears only when matches remain and none is settled.
 */
import { StyleSheet, View } from 'react-native'

import { memberMeant } from '@/core/memberships/door'
import { useCell } from '@/store/base/cell'
import { useCardHolder, useMember, useMemberSearch } from '@/store/views/memberships'
import { useRestedText } from '@/ui/forms/useRestedText'
import { Muted } from '@/ui/text/Muted'
import { AtTheDoor } from './AtTheDoor'
import type { Door } from './door'
import { Found } from './Found'

/** What the search comes to: one member, several, or nobody. */
export function Answer({ door }: { door: Door }) {
  const { text, picked, isTyping } = useCell(door.search)
  const rested = useRestedText(text)
  // Only typing waits for the text to rest. A submitted text, a scan or a cleared field is
  // answered at once.
  const asked = isTyping && text !== '' ? rested : text
  const cardHolder = useCardHolder(asked)
  // Whose card it is needs no search.
  const found = useMemberSearch(cardHolder ? '' : asked)
  const member = useMember(memberMeant(found, { picked, cardHolder }))
  if (!asked.trim()) return null
  return (
    <View role="status" style={styles.answer}>
      {member ? (
        <AtTheDoor member={member} onLetIn={door.letIn} />
      ) : found.length > 0 ? (
        <Found matches={found} onPick={door.pick} />
      ) : (
        <Muted>لا يوجد مشترك بهذا الاسم أو الرقم.</Muted>
      )}
    </View>
  )
}

const styles = StyleSheet.create({ answer: { paddingHorizontal: 16, paddingBottom: 14 } })
