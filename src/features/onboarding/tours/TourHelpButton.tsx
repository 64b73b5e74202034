import { NavigationRouteContext } from 'expo-router/react-navigation'
import { use } from 'react'

import { IconButton } from '@/ui/controls/IconButton'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { requestTour, useScreenTour } from './tourState'

/** Takes the user round the page in whose header it stands. Nothing on a page without a tour. */
export function TourHelpButton() {
  const { c } = useTheme()
  const id = useScreenTour(use(NavigationRouteContext)?.key)
  if (!id) return null
  return (
    <IconButton label="جولة في هذه الشاشة" onPress={() => requestTour(id)}>
      <FlatIcon name="question-circle" size={19} color={c.muted} />
    </IconButton>
  )
}
