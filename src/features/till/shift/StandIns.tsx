/*
 * Shows, beside a counted drawer, which colleagues may explain its difference, and lets the user
 * mark those who shared it. The parent owns the list of chosen uids: a switch sends up a new list,
 * and the parent comes back with a new difference that takes their cash in. Colleagues fall into
 * those asked about with a switch and at most one who is only mentioned. A separate warning covers
 * cash that was also counted in another shift.
 */
import type { Shift } from '@/core/money/shift'
import { NO_ROWS } from '@/core/records/lists'
import { mayHaveLowered, mayHaveShared } from '@/core/till/standIns'
import type { MoneyAmount } from '@/core/values/money'
import { useCapabilities } from '@/store/team/capabilities'
import { useMoneyText } from '@/store/views/moneyText'
import { useCountedTwice, useStandIns } from '@/store/views/staff'
import { SwitchLine } from '@/ui/forms/SwitchLine'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'

type StandInsProps = {
  shift: Shift
  /** What is over in it, or below zero missing, with the cash of those chosen. */
  found: MoneyAmount
  chosen: readonly string[]
  onChange: (chosen: readonly string[]) => void
}

const MANAGER_CORRECTS = 'فالمدير يصحّح العجز بعد الإقفال.'

/**
 * The first shift is the one being closed, the second the other one in which the same cash was
 * counted. Each name has its own fallback, so the sentence still reads when openedByName is
 * missing.
 */
function countedTwiceText(
  { openedByName: his = 'البائع' }: Shift,
  { openedByName: name = 'بائع آخر' }: Shift,
  mayCorrect: boolean,
) {
  const road = mayCorrect ? `فألغِ نقد ${his} في تصحيح وردية ${name}` : 'فالمدير يصحّح ذلك بعد الإقفال'
  return `عُدّ نقد ${his} في درج ${name} أيضًا. إن كانا درجين، ${road}.`
}

/** Asks who else has sold out of a drawer, paid out of it, or counted it. A cashier is only told who may have lowered it. */
export function StandIns({ shift, found, chosen, onChange }: StandInsProps) {
  const moneyText = useMoneyText()
  const { adjustAccounts, manageExpenses } = useCapabilities()
  // Whoever is already chosen or stored on the shift stays listed whatever the difference now is.
  // Choosing someone changes `found`, so without this the row could vanish on being switched on,
  // and could not be switched off again.
  const named = [...chosen, ...(shift.sharedWith ?? NO_ROWS)]
  const others = useStandIns(shift)
  const asked = others.filter(
    (standIn) => named.includes(standIn.uid) || mayHaveShared(standIn, found, adjustAccounts),
  )
  // Only the first colleague who fits is mentioned, and never one who already has a switch above.
  const told = others.find((standIn) => !asked.includes(standIn) && mayHaveLowered(standIn, found))
  const twice = useCountedTwice(shift, found)
  if (asked.length === 0 && !told && !twice) return null
  return (
    <Card>
      {asked.map(({ uid, name, takings, paidOut, variance }) => {
        // A zero amount leaves a falsy entry, which the filter below drops before joining. The
        // sign of the variance goes into the word: -200 reads as a shortage of 200. The sum paid
        // out is spelled out only for those who manage expenses.
        const moved = [
          takings && `قبض ${moneyText(takings)}`,
          paidOut && `دفع ${manageExpenses ? moneyText(paidOut) : 'نقدًا'}`,
          variance && `وجد عند العدّ ${variance < 0 ? 'عجزًا' : 'زيادة'} بـ ${moneyText(Math.abs(variance))}`,
        ]
        return (
          <SwitchLine
            key={uid}
            label={takings || paidOut ? `نقد ${name} كان في هذا الدرج` : `عدّ ${name} هذا الدرج أيضًا`}
            hint={`${moved.filter(Boolean).join(' و')}، وسُجّل ذلك أثناء الوردية.`}
            checked={chosen.includes(uid)}
            onChange={(isIn) => onChange(isIn ? [...chosen, uid] : chosen.filter((each) => each !== uid))}
          />
        )
      })}
      {told && (
        <Muted>
          {told.paidOut > told.takings
            ? `دفع ${told.name} نقدًا أثناء الوردية. إن خرج من هذا الدرج، ${MANAGER_CORRECTS}`
            : `عدّ ${told.name} درجًا أثناء الوردية. إن كان هذا الدرج، ${MANAGER_CORRECTS}`}
        </Muted>
      )}
      {twice && <Muted>{countedTwiceText(shift, twice, adjustAccounts)}</Muted>}
    </Card>
  )
}
