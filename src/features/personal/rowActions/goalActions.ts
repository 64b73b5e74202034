/** What a row can do with its savings goal. */
import { router } from 'expo-router'

import { archivePfGoal, deletePfGoal } from '@/books/personal/goals'
import { GOAL_STATE_LABEL, type PfGoalView } from '@/core/personal/goals'
import { pfMoneyText } from '@/core/personal/moneyText'
import { type PreviewSpec, preview } from '@/ui/rows/RecordPreview'
import { confirmDelete, deleteAction, editAction } from '@/ui/rows/rowActions'
import type { RowAction, RowRecord } from '@/ui/rows/rowRecord'
import { openRecord } from './openRecord'
import { runOrTell } from './runOrTell'

export function goalActions(view: PfGoalView): RowRecord {
  const { id, name, accountId, archived } = view.goal
  const form = { pathname: '/personal/goals/form', params: { id } } as const
  // A goal keeps its money in an account, so saving is a transfer into that account and not an
  // expense. The name of the goal goes along as the note, and the source is left for the form.
  const save: RowAction = {
    key: 'save',
    label: 'ادّخر فيه',
    short: 'ادّخر',
    icon: 'safe-square',
    tone: 'paid',
    onPress: () => openRecord({ kind: 'transfer', to: accountId, note: name }),
  }
  // The mirror of saving: the same account becomes the source of the transfer, and the destination
  // is left open.
  const take: RowAction = {
    key: 'take',
    label: 'أخذت منه',
    short: 'أخذت',
    icon: 'card-send',
    tone: 'neutral',
    onPress: () => openRecord({ kind: 'transfer', account: accountId, note: name }),
  }
  const deletion = deleteAction(
    () =>
      confirmDelete(`حذف «${name}»؟`, 'يُحذف الهدف وحده. حصّالته والمال الذي فيها يبقيان في حساباتك.', () =>
        deletePfGoal(id),
      ),
    'حذف الهدف',
  )
  // An archived goal can be neither filled nor drawn from until it is restored. Of the two, saving
  // alone is also a leading action; taking stays in the menu.
  return {
    title: name,
    href: form,
    ...preview(goalPreview(view)),
    menu: [
      ...(archived ? [] : [save, take]),
      editAction(() => router.push(form), 'تعديل الهدف'),
      {
        key: 'archive',
        label: archived ? 'أعده من الأرشيف' : 'أرشفة الهدف',
        icon: 'archive',
        tone: 'neutral',
        // Written at once, with the opposite of the state in the row; a failure is the one thing
        // the user is told.
        onPress: () => runOrTell(() => archivePfGoal(id, !archived)),
      },
      deletion,
    ],
    leading: archived ? [] : [save],
    trailing: [deletion],
  }
}

const STATE_TONE = { behind: 'warn', reached: 'paid', onTrack: 'muted', open: 'muted' } as const

/**
 * The saved amount is dropped when it is undefined, not when it is zero: a goal with 0 saved still
 * shows that line. What is left is dropped once the goal is reached, where it would say nothing.
 */
function goalPreview({ goal, state, saved, left }: PfGoalView): PreviewSpec {
  const money = (amount: number) => pfMoneyText(amount, goal.currency)
  return {
    icon: 'target',
    tone: state === 'behind' ? 'warn' : 'paid',
    kicker: 'هدف ادخار',
    title: goal.name,
    facts: [
      ...(saved === undefined ? [] : [{ label: 'ادّخرت', value: money(saved) }]),
      { label: 'الهدف', value: money(goal.target) },
      ...(state === 'reached' ? [] : [{ label: 'بقي', value: money(left) }]),
    ],
    date: goal.dueOn,
    status: { text: GOAL_STATE_LABEL[state], tone: STATE_TONE[state] },
  }
}
