import type { Shift } from '@/core/money/shift'
import { useCapabilities } from '@/store/team/capabilities'
import { useMoneyText } from '@/store/views/moneyText'
import { useStandIns } from '@/store/views/staff'
import { SwitchLine } from '@/ui/forms/SwitchLine'
import { Card } from '@/ui/page/Card'

type StandInsProps = {
  shift: Shift
  differs: boolean
  chosen: readonly string[]
  onChange: (chosen: readonly string[]) => void
}

/** Asks who else has sold out of a drawer, or paid out of it. */
export function StandIns({ shift, differs, chosen, onChange }: StandInsProps) {
  const moneyText = useMoneyText()
  const { adjustAccounts } = useCapabilities()
  // Whoever had no shift counts his cash nowhere else, and may have kept it: he is named also where all seems to agree.
  const asked = useStandIns(shift, adjustAccounts).filter(
    ({ uid, hadShift }) => differs || !hadShift || chosen.includes(uid),
  )
  if (asked.length === 0) return null
  return (
    <Card>
      {asked.map(({ uid, name, takings, paidOut }) => {
        const moved = [takings && `قبض ${moneyText(takings)}`, paidOut && `دفع ${moneyText(paidOut)}`]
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
