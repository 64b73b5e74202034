import type { Shift } from '@/core/money/shift'
import { NO_ROWS } from '@/core/records/lists'
import { mayHaveShared } from '@/core/till/standIns'
import type { MoneyAmount } from '@/core/values/money'
import { useCapabilities } from '@/store/team/capabilities'
import { useMoneyText } from '@/store/views/moneyText'
import { useStandIns } from '@/store/views/staff'
import { SwitchLine } from '@/ui/forms/SwitchLine'
import { Card } from '@/ui/page/Card'

type StandInsProps = {
  shift: Shift
  /** What is over in it, or below zero missing, with the cash of those chosen. */
  found: MoneyAmount
  chosen: readonly string[]
  onChange: (chosen: readonly string[]) => void
}

/** Asks who else has sold out of a drawer, or paid out of it. */
export function StandIns({ shift, found, chosen, onChange }: StandInsProps) {
  const moneyText = useMoneyText()
  const { adjustAccounts, manageExpenses } = useCapabilities()
  const named = [...chosen, ...(shift.sharedWith ?? NO_ROWS)]
  const asked = useStandIns(shift).filter(
    (standIn) => named.includes(standIn.uid) || mayHaveShared(standIn, found, adjustAccounts),
  )
  if (asked.length === 0) return null
  return (
    <Card>
      {asked.map(({ uid, name, takings, paidOut }) => {
        const moved = [
          takings && `قبض ${moneyText(takings)}`,
          paidOut && `دفع ${manageExpenses ? moneyText(paidOut) : 'نقدًا'}`,
        ]
        return (
          <SwitchLine
            key={uid}
            label={`نقد ${name} كان في هذا الدرج`}
            hint={`${moved.filter(Boolean).join(' و')}، وسُجّل ذلك أثناء الوردية.`}
            checked={chosen.includes(uid)}
            onChange={(isIn) => onChange(isIn ? [...chosen, uid] : chosen.filter((each) => each !== uid))}
          />
        )
      })}
    </Card>
  )
}
