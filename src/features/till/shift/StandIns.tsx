import { useMoneyText } from '@/store/views/moneyText'
import type { useStandIns } from '@/store/views/staff'
import { SwitchLine } from '@/ui/forms/SwitchLine'
import { Card } from '@/ui/page/Card'

type StandInsProps = {
  standIns: ReturnType<typeof useStandIns>
  chosen: readonly string[]
  onChange: (chosen: readonly string[]) => void
}

/** Asks whose takings lie in the drawer as well, where they would explain what is over. */
export function StandIns({ standIns, chosen, onChange }: StandInsProps) {
  const moneyText = useMoneyText()
  if (standIns.length === 0) return null
  return (
    <Card>
      {standIns.map(({ uid, name, cash }) => (
        <SwitchLine
          key={uid}
          label={`ما قبضه ${name} في هذا الدرج`}
          hint={`${moneyText(cash)} نقدًا منذ فتح الوردية.`}
          checked={chosen.includes(uid)}
          onChange={(isIn) => onChange(isIn ? [...chosen, uid] : chosen.filter((each) => each !== uid))}
        />
      ))}
    </Card>
  )
}
