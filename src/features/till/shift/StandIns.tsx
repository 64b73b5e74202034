import type { Shift } from '@/core/money/shift'
import { NO_ROWS } from '@/core/records/lists'
import { mayHavePaid, mayHaveShared } from '@/core/till/standIns'
import type { MoneyAmount } from '@/core/values/money'
import { useCapabilities } from '@/store/team/capabilities'
import { useMoneyText } from '@/store/views/moneyText'
import { useStandIns } from '@/store/views/staff'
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

/** Asks who else has sold out of a drawer, or paid out of it. A cashier is only told who has paid. */
export function StandIns({ shift, found, chosen, onChange }: StandInsProps) {
  const moneyText = useMoneyText()
  const { adjustAccounts, manageExpenses } = useCapabilities()
  const named = [...chosen, ...(shift.sharedWith ?? NO_ROWS)]
  const others = useStandIns(shift)
  const asked = others.filter(
    (standIn) => named.includes(standIn.uid) || mayHaveShared(standIn, found, adjustAccounts),
  )
  const payer = others.find((standIn) => !asked.includes(standIn) && mayHavePaid(standIn, found))
  if (asked.length === 0 && !payer) return null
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
      {payer && (
        <Muted>
          {`دفع ${payer.name} نقدًا أثناء الوردية. إن خرج من هذا الدرج، فالمدير يصحّح العجز بعد الإقفال.`}
        </Muted>
      )}
    </Card>
  )
}
