import { firstNames } from '@/core/catalogue/deleteImpact'
import { dayHeading, type IsoDay } from '@/core/values/days'
import { useCurrentDay } from '@/store/views/currentDay'
import { SwitchLine } from '@/ui/forms/SwitchLine'

type FoundGoodsSwitchProps = {
  /** On which the shelves of these goods were counted. */
  days: readonly IsoDay[]
  /** Of the goods in question, where their bill brings others as well. */
  names?: readonly string[]
  isFound: boolean
  onChange: (isFound: boolean) => void
}

const MOST_NAMES = 6

/** Asks whether goods were on the shelf when it was counted: their bill then adds none to it. */
export function FoundGoodsSwitch({ days, names = [], isFound, onChange }: FoundGoodsSwitchProps) {
  const today = useCurrentDay()
  const day = [...new Set(days)].map((counted) => dayHeading(counted, today)).join('، ')
  const hint = isFound
    ? `كانت على الرف حين عددته (${day})، فلا تُضاف مرة ثانية`
    : `لم تكن بين ما عددته على الرف (${day})، فتُضاف إليه`
  const which = names.length > 0 ? `: ${firstNames(names, MOST_NAMES)}` : ''
  return <SwitchLine label="عددتها من قبل" hint={`${hint}${which}.`} checked={isFound} onChange={onChange} />
}
