/*
 * Lets somebody count and close a drawer that another person opened. The counting itself comes
 * from the shared hook, and the sheet puts the cautions in front of it.
 */
import type { Shift } from '@/core/money/shift'
import { useIsRep } from '@/store/views/wholesale'
import { Caution } from '@/ui/notices/Caution'
import { EditSheet } from '@/ui/sheets/EditSheet'
import { useDrawerCount } from './useDrawerCount'

/** For the drawer of a cashier who has left, or forgot to close it. */
export function OthersDrawerSheet({ shift, onClose }: { shift: Shift; onClose: () => void }) {
  // Form, button and busy state come from one call, so they all belong to the same count of this
  // shift.
  const { form, action, isBusy } = useDrawerCount(shift)
  const isRep = useIsRep(shift.openedBy)
  // An empty name falls back as well, not just a missing one.
  const name = shift.openedByName || 'بائع آخر'
  return (
    <EditSheet title={`درج ${name}`} footer={action} busy={isBusy} onClose={onClose}>
      <Caution>
        {`إن كان هاتف ${name} بلا إنترنت فانتظر حتى يتصل: ربما أقفل درجه بنفسه، أو باع منه ما لم يصل بعد.`}
      </Caution>
      {isRep && (
        <Caution>{`${name} مندوب أيضًا. استلم منه أولًا ما معه من نقد الطريق، وإلا ظهر هنا عجزًا.`}</Caution>
      )}
      {form}
    </EditSheet>
  )
}
