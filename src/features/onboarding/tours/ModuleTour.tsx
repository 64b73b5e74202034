/*
 * Measures the anchors of one tour and hands those that can be lit to CoachMarks. While mounted,
 * it registers the tour under the page's navigation key, which is how the help button finds it. A
 * request or a replay makes it due, then useTour waits for the lock and calls build. Finishing
 * calls done, which marks the tour seen.
 */
import { NavigationRouteContext } from 'expo-router/react-navigation'
import { use, useEffect } from 'react'
import { Dimensions } from 'react-native'

import { useWords } from '@/store/views/settings'
import { boxOf } from '@/ui/flow/measure'
import { tourAnchorOf } from '@/ui/page/tourSlots'
import { CoachMarks } from './CoachMarks'
import { anchorTarget, type CoachMarkStep, type Target } from './coachMark'
import { tourStepIn } from './texts/coreTours'
import type { TourStep } from './texts/tour'
import { dropTourRequest, registerScreenTour, useTourDue } from './tourState'
import { type TourId, tourSteps } from './tours'
import { useTour } from './useTour'

async function targetOf({ anchor }: TourStep): Promise<Target | undefined> {
  return anchorTarget(await boxOf(tourAnchorOf(anchor)), Dimensions.get('window').height)
}

/** The tour of the screen on which it stands. It draws nothing until the tour runs. */
export function ModuleTour({ id }: { id: TourId }) {
  const screenKey = use(NavigationRouteContext)?.key
  const words = useWords()
  const { due, done } = useTourDue(id)
  useEffect(() => (screenKey ? registerScreenTour(screenKey, id) : undefined), [screenKey, id])

  async function build() {
    const steps = tourSteps(id, 'native')
    const window = Dimensions.get('window')
    const targets = await Promise.all(steps.map(targetOf))
    const shown = steps.flatMap((step, place): CoachMarkStep[] => {
      const measured = targets[place]
      if (!measured) return []
      const { title, body } = tourStepIn(step, words)
      // The measured box holds only while Dimensions returns the same object; after a change of
      // window the step is measured anew.
      const isStill = () => Dimensions.get('window') === window
      return [{ key: step.anchor, title, body, target: async () => (isStill() ? measured : targetOf(step)) }]
    })
    // Nothing was in view: the request is dropped without marking the tour seen, or it would stay
    // due.
    if (shown.length === 0) dropTourRequest(id)
    return shown
  }

  const { steps, finish } = useTour({ due, build, onSeen: done })
  return steps ? <CoachMarks steps={steps} onDone={finish} /> : null
}
