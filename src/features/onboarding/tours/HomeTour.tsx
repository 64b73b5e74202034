/** Greets a new business on its home: the day's figures, the quick actions, and the button that creates. */
import { useWindowDimensions } from 'react-native'
import { initialWindowMetrics, useSafeAreaInsets } from 'react-native-safe-area-context'

import { boxOf } from '@/ui/flow/measure'
import { fabFrame, useDockRoom } from '@/ui/page/dock'
import { tourAnchorOf } from '@/ui/page/tourSlots'
import { usePageWidth } from '@/ui/page/usePageWidth'
import { CoachMarks } from './CoachMarks'
import type { CoachMarkStep, Target } from './coachMark'
import { markHomeTourSeen, useHomeTourDue } from './tourState'
import { useTour } from './useTour'

const placeOf = (anchor: string) => boxOf(tourAnchorOf(anchor))

/** For the page to stand where it was scrolled to. */
const SCROLL_MS = 60

type HomeTourProps = {
  /** Where the anchor "home.top" stands while the home is not scrolled. */
  top: number
  scrollTo: (y: number) => void
}

export function HomeTour({ top, scrollTo }: HomeTourProps) {
  const { width, height } = useWindowDimensions()
  const besidePage = (width - usePageWidth()) / 2
  const insets = useSafeAreaInsets()
  const foot = height - useDockRoom()

  /** The first steps of a new business may have pushed it below the dock. */
  async function blockOf(anchor: string, r: number): Promise<Target | undefined> {
    const [head, block] = await Promise.all([placeOf('home.top'), placeOf(anchor)])
    if (!head || !block) return undefined
    scrollTo(Math.max(0, block.y - head.y + top + block.h - foot))
    await new Promise((resolve) => setTimeout(resolve, SCROLL_MS))
    const box = await placeOf(anchor)
    return box && { ...box, r }
  }

  const createButton = fabFrame(height, initialWindowMetrics?.insets ?? insets)
  const steps: readonly CoachMarkStep[] = [
    {
      key: 'hero',
      title: 'يومك في سطر',
      body: 'ما بعته اليوم، وما حصّلته، وما لك عند الزبائن. اضغط أي رقم لترى ما وراءه.',
      target: () => blockOf('home.hero', 22),
    },
    {
      key: 'actions',
      title: 'من هنا تبدأ',
      body: 'فاتورة جديدة، مصروف، أصنافك وتقاريرك، كلها على بعد ضغطة.',
      target: () => blockOf('home.actions', 18),
    },
    {
      key: 'fab',
      title: 'زر «+» لكل شيء',
      body: 'فاتورة، قبض دفعة، مصروف، زبون جديد. من أي شاشة.',
      target: async () => ({ ...createButton, x: createButton.x + besidePage }),
    },
  ]

  const tour = useTour({
    due: useHomeTourDue(),
    build: async () => steps,
    onSeen: () => {
      markHomeTourSeen()
      scrollTo(0)
    },
  })
  // Not those that it began with: they know the window as it was then.
  return tour.steps ? <CoachMarks steps={steps} onDone={tour.finish} /> : null
}
