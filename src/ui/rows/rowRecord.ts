/** What a row of a list can do with its record. One action serves as menu item, swipe button and spoken action. */
import type { Href } from 'expo-router'
import type { ReactNode } from 'react'

import { NO_ROWS } from '@/core/records/lists'
import type { FlatIconName } from '@/ui/icons/FlatIcon'
import type { Tone } from '@/ui/theme/tones'

export type RowAction = {
  /** Unique within its record. */
  readonly key: string
  readonly label: string
  /** For the swipe button, where the label is too long. */
  readonly short?: string
  readonly icon: FlatIconName
  readonly tone?: Tone
  /** Listed last, and drawn in the debt colour. */
  readonly destructive?: boolean
  /** False where a full swipe must not run it. */
  readonly full?: boolean
  readonly onPress: () => void
}

export type RowRecord = {
  /** The title of its menu. */
  readonly title?: string
  /** Where a tap leads. */
  readonly href?: Href
  /** What a tap does where it leads to no page. */
  readonly onPress?: () => void
  readonly menu?: readonly RowAction[]
  /** The swipe actions of the start and of the end side. */
  readonly leading?: readonly RowAction[]
  readonly trailing?: readonly RowAction[]
  readonly preview?: ReactNode
  readonly previewHeight?: number
}

export type MenuChoice = {
  readonly key: string
  readonly label: string
  /** A second line, for what the label alone does not tell. */
  readonly detail?: string
  readonly icon?: FlatIconName
  readonly danger?: boolean
  readonly onPress: () => void
}

export function menuChoices(actions: readonly RowAction[] = NO_ROWS): MenuChoice[] {
  return actions.map((action) => ({ ...action, danger: action.destructive }))
}

/** What destroys something stands at the end of a menu, away from the thumb's first reach. */
export function dangerLast(choices: readonly MenuChoice[]): MenuChoice[] {
  return [...choices.filter((choice) => !choice.danger), ...choices.filter((choice) => choice.danger)]
}
