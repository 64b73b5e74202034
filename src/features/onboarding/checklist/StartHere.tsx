import { WalkthroughStartRow } from '@/features/onboarding/walkthroughs/WalkthroughStartRow'
import { TourAnchor } from '@/ui/page/tourSlots'
import { Panel } from '@/ui/panels/Panel'
import { StepRow } from './StepRow'
import { useChecklist } from './useChecklist'

/** What a new business does first. It counts down as the books fill, and goes when all is done or the user hides it. */
export function StartHere({ tourId = 'home.checklist' }: { tourId?: string }) {
  const checklist = useChecklist()
  if (!checklist) return null
  const { steps, hide } = checklist
  const left = steps.filter(({ done }) => !done).length
  return (
    <TourAnchor id={tourId}>
      <Panel
        title="ابدأ هنا"
        icon="checklist-minimalistic"
        hint={`بقي ${left} من ${steps.length}`}
        action={{ label: 'إخفاء', kind: 'here', accessibilityLabel: 'إخفاء قائمة ابدأ هنا', onPress: hide }}
      >
        <WalkthroughStartRow />
        {steps.map((step, place) => (
          <StepRow key={step.id} step={step} number={place + 1} />
        ))}
      </Panel>
    </TourAnchor>
  )
}
