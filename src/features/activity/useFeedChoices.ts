import { useState } from 'react'

import { ACTIVITY_WINDOW_DAYS } from '@/core/activity/feed'
import { NO_FILTER } from './wording'

export type FeedChoices = ReturnType<typeof useFeedChoices>

/** How the user has narrowed the feed. The screen holds it, so that it outlasts a look at the audit log. */
export function useFeedChoices() {
  const [filter, setFilter] = useState(NO_FILTER)
  const [days, setDays] = useState(ACTIVITY_WINDOW_DAYS)
  const [isCardOpen, setCardOpen] = useState(false)
  return {
    filter,
    days,
    isCardOpen,
    setFilter,
    widen: () => setDays(days + ACTIVITY_WINDOW_DAYS),
    toggleCard: () => setCardOpen(!isCardOpen),
  }
}
