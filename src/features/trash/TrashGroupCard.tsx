/*
 * Draws one deletion as a card, with its summary, the actions the user is allowed and, for several
 * documents, a list that unfolds. Each item is checked against the user's rights first, and what
 * passes is the only thing that buttons, swipes and the long-press menu act on. When nothing
 * passes, a reason takes the place of the actions. The unfolded lines get the same handlers, so a
 * single document takes the same path as the group.
 */
import { useRecyclingState } from '@shopify/flash-list'
import { StyleSheet, View } from 'react-native'

import { trashDays } from '@/books/frame/writeTrash'
import { SKIP_TEXT } from '@/core/trash/preflight'
import { trashRightProblem } from '@/core/trash/restoreChecks'
import type { BinGroup } from '@/core/trash/trashItem'
import { counted, NOUNS } from '@/core/values/counted'
import { isoDay } from '@/core/values/days'
import { useActingUid, useCapabilities } from '@/store/team/capabilities'
import { useCurrentDay } from '@/store/views/currentDay'
import { Button } from '@/ui/controls/Button'
import { Chip } from '@/ui/controls/Chip'
import { TextLink } from '@/ui/forms/TextLink'
import { Card } from '@/ui/page/Card'
import { RowPress } from '@/ui/rows/RecordRow'
import { deleteAction } from '@/ui/rows/rowActions'
import type { RowAction, RowRecord } from '@/ui/rows/rowRecord'
import { SwipeableRow } from '@/ui/rows/SwipeableRow'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { RIGHT_TO_LEFT_MARK } from '@/ui/theme/direction'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TrashAmount, type TrashControls, TrashDay, TrashItemLine } from './TrashItemLine'
import { countdownOf, restoreLabel } from './trashWords'

/** What one deletion put into the trash. It offers to bring back or to purge only what the user may. */
export function TrashGroupCard({ group, ...controls }: TrashControls & { group: BinGroup }) {
  const { groupId, label, items } = group
  const { disabled, onRestore, onPurge } = controls
  const can = useCapabilities()
  // The list reuses card components for other groups while scrolling. This state resets when
  // groupId changes; with plain useState an unfolded card would pass its open state on to the next
  // group.
  const [isOpen, setOpen] = useRecyclingState(false, [groupId])
  const uid = useActingUid()
  // Runs parallel to `items`: the problem at a place belongs to the item at that place, and null
  // means the user may act on it. Filtering or sorting one without the other would mix up the
  // rights.
  const problems = items.map((item) => trashRightProblem(item, can, uid))
  const offered = items.filter((_, place) => problems[place] === null)
  // One permitted document is enough to show the actions; they then cover that one and leave the
  // others in the trash.
  const isHis = offered.length > 0
  const holdsSeveral = items.length > 1
  const unfoldLabel = isHis ? 'عرض المستندات واستعادة واحد منها' : 'عرض المستندات'

  // Shared by the button, the swipe and the menu, so all three do the same. The label gets both
  // lists because it must tell a partial restore: with one of two documents allowed, it speaks of
  // one document.
  const restore: RowAction = {
    key: 'restore',
    label: restoreLabel(offered, items),
    short: 'استعادة',
    icon: 'undo-left-round',
    onPress: () => onRestore(offered),
  }
  const purge = deleteAction(() => onPurge(offered), 'حذف نهائي')
  // An empty record takes away the menu and both swipe directions at once. This applies while
  // actions are disabled too, when the buttons below stay visible but can't be pressed.
  const record: RowRecord =
    disabled || !isHis ? {} : { title: label, menu: [restore, purge], leading: [restore], trailing: [purge] }

  // Where nothing is offered, the first problem that says more than a missing permission is shown;
  // the general sentence appears only if no item has such a reason. The full stop is added in the
  // markup, so the texts themselves must come without one.
  return (
    <Card style={styles.card}>
      {/* All of it slides, but only its head takes the long press: the rest holds buttons of its own. */}
      <SwipeableRow id={groupId} leading={record.leading} trailing={record.trailing}>
        <RowPress record={record} style={styles.head}>
          <Summary group={group} />
          {!isHis && (
            <Muted size={12}>
              {problems.find((problem) => problem !== SKIP_TEXT.no_permission) ??
                `ليست لديك صلاحية ${holdsSeveral ? 'استعادتها' : 'استعادته'}`}
              .
            </Muted>
          )}
        </RowPress>
        {isHis && (
          <View style={styles.buttons}>
            <Button disabled={disabled} onPress={restore.onPress} style={styles.rest}>
              {restore.label}
            </Button>
            <Button variant="danger" disabled={disabled} onPress={purge.onPress} style={styles.rest}>
              {purge.label}
            </Button>
          </View>
        )}
        {holdsSeveral && (
          <View style={styles.toggle}>
            <TextLink label={isOpen ? 'إخفاء المستندات' : unfoldLabel} onPress={() => setOpen(!isOpen)} />
          </View>
        )}
        {holdsSeveral &&
          isOpen &&
          items.map((item) => (
            <TrashItemLine key={item.id} item={item} isOffered={offered.includes(item)} {...controls} />
          ))}
      </SwipeableRow>
    </Card>
  )
}

/**
 * The head of the card: what was deleted, when, by whom and why, and how long it remains. Missing
 * names and reasons are left out.
 */
function Summary({ group }: { group: BinGroup }) {
  const { label, source, deletedAt, byName, reason, items } = group
  const { c } = useTheme()
  // Worked out from the current day, which comes from a hook, so the text can move on while the
  // card stays on screen.
  const countdown = countdownOf(group, trashDays(), useCurrentDay())
  // An amount is shown only for a group of exactly one. With three items `others` holds two, so
  // the amount gives way to the number of documents further down.
  const [only, ...others] = items
  return (
    <>
      <View style={styles.title}>
        <Text bold numberOfLines={2} grow>
          {label}
        </Text>
        {/* Two bills of one supplier may have the same label. */}
        {only && others.length === 0 && <TrashAmount of={only} />}
        {source === 'admin' && <Chip tone="accent">فريق سابرل</Chip>}
      </View>
      <Muted size={12}>
        <TrashDay day={isoDay(Date.parse(deletedAt))} />
        {byName ? ` · ${byName}${RIGHT_TO_LEFT_MARK}` : null}
        {items.length > 1 && ` · ${counted(items.length, NOUNS.document)}`}
      </Muted>
      <Text size={12} tone={countdown.isUrgent ? c.debt : c.muted}>
        {countdown.text}
      </Text>
      {reason ? <Muted size={12}>{`السبب: ${reason}`}</Muted> : null}
    </>
  )
}

const styles = StyleSheet.create({
  card: { padding: 0, overflow: 'hidden' },
  head: { paddingHorizontal: 14, paddingVertical: 12 },
  title: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  buttons: { flexDirection: 'row', gap: 8, paddingHorizontal: 14, paddingBottom: 14 },
  rest: { flex: 1 },
  toggle: { paddingHorizontal: 14, paddingBottom: 8 },
})
