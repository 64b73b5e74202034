/** The shift of whoever stands at the drawer: opened with a float, closed with a blind count. */
import { useActingRole, useCapabilities } from '@/store/team/capabilities'
import { useShifts } from '@/store/views/staff'
import { StatePage } from '@/ui/page/StatePage'
import { ClosingPage } from './ClosingPage'
import { OpeningPage } from './OpeningPage'

const FIGURES_ONLY = {
  icon: 'lock',
  title: 'الوردية لمن يقف على الصندوق',
  body: 'حسابك للاطلاع على الأرقام فقط. يفتح الوردية ويقفلها من يستلم النقد.',
} as const

export function ShiftScreen() {
  const { roleKnown } = useActingRole()
  const { sell, manageSettings } = useCapabilities()
  const shifts = useShifts()
  // The refusal needs roleKnown, because capabilities alone can't tell a refused user from one
  // whose role is still loading; that case gets the page without the lock text.
  if (roleKnown && !sell && !manageSettings) return <StatePage title="الوردية" empty={FIGURES_ONLY} />
  if (!roleKnown || !shifts) return <StatePage title="الوردية" />

  const { open, recent } = shifts
  // The key remounts the page when another shift becomes the open one, so no state held inside it
  // passes from one shift to the next.
  return open ? <ClosingPage key={open.id} shift={open} recent={recent} /> : <OpeningPage recent={recent} />
}
