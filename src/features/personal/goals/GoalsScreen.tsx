/** What the owner saves for, and how far he is. */
import { router } from 'expo-router'
import { useState } from 'react'
import { SpacePage } from '@/features/personal/pieces/SpacePage'
import { useGoalViews } from '@/store/views/personal'
import { IconButton } from '@/ui/controls/IconButton'
import { TextLink } from '@/ui/forms/TextLink'
import { LineIcon } from '@/ui/icons/LineIcon'
import { EmptyState } from '@/ui/page/EmptyState'
import { StatePage } from '@/ui/page/StatePage'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { GoalCard } from './GoalCard'

/**
 * Shared by the plus button and the empty state. The route carries no id, which the goal form
 * takes as a new goal.
 */
const newGoal = () => router.push('/personal/goals/form')

export function GoalsScreen() {
  const { c } = useTheme()
  const views = useGoalViews()
  // Lives only as long as the screen is mounted, so archived goals start out hidden at each fresh
  // visit.
  const [showsArchived, setShowsArchived] = useState(false)
  // Not loaded is kept apart from empty: without this step the invitation to begin a first goal
  // would flash up for someone who already has some.
  if (!views) return <StatePage title="أهداف الادخار" />
  // Both lists keep the order of the views. With archived goals alone, `live` is empty, so the
  // empty state shows together with the link to the archived ones.
  const live = views.filter(({ goal }) => !goal.archived)
  const archived = views.filter(({ goal }) => goal.archived)
  const plus = (
    <IconButton label="هدف ادخار جديد" onPress={newGoal}>
      <LineIcon name="plus" size={20} color={c.accentFg} />
    </IconButton>
  )
  return (
    <SpacePage title="أهدافك" action={plus}>
      {live.length === 0 && (
        <EmptyState
          icon="money-bag"
          title="على ماذا تدّخر؟"
          body="سيارة، عمرة، زواج، حاسوب جديد: حدّد المبلغ والموعد، ونقول لك كم تضع كل شهر."
          action="هدف جديد"
          onAction={newGoal}
        />
      )}
      {live.map((view) => (
        <GoalCard key={view.goal.id} view={view} />
      ))}
      {archived.length > 0 && (
        <TextLink
          label={showsArchived ? 'أخفِ المؤرشفة' : `أهداف مؤرشفة (${archived.length})`}
          onPress={() => setShowsArchived(!showsArchived)}
        />
      )}
      {showsArchived && archived.map((view) => <GoalCard key={view.goal.id} view={view} />)}
    </SpacePage>
  )
}
