import { firstNames } from '@/core/catalogue/deleteImpact'
import { dayHeading, type IsoDay } from '@/core/values/days'
import { AskedField } from '@/features/catalogue/AskedField'
import { useCurrentDay } from '@/store/views/currentDay'
import { SwitchLine } from '@/ui/forms/SwitchLine'

type FoundGoodsSwitchProps = {
  /** On which the shelves of these goods were counted. */
  days: readonly IsoDay[]
  /** Of the only goods in question. A save that leads here may show little else of their line. */
  name?: string
  /** Of the goods in question, where their bill brings others as well. */
  names?: readonly string[]
  /** Undefined until he has answered. */
  isFound: boolean | undefined
  /** Only he can know, so that nothing is chosen for him. */
  isOpen: boolean
  /** How often the save has waited for his answer. */
  waits?: number
  onChange: (isFound: boolean) => void
}

const MOST_NAMES = 6

/** Asks whether goods were on the shelf when it was counted: their bill then adds none to it. */
export function FoundGoodsSwitch(props: FoundGoodsSwitchProps) {
  const { days, name, names = [], isFound, isOpen, waits = 0, onChange } = props
  const today = useCurrentDay()
  const day = [...new Set(days)].map((counted) => dayHeading(counted, today)).join('، ')
  const which = names.length > 0 ? `: ${firstNames(names, MOST_NAMES)}` : ''
  const there = `كانت على الرف حين عددته (${day})، فلا تُضاف مرة ثانية${which}.`
  const since = `لم تكن بين ما عددته على الرف (${day})، فتُضاف إليه${which}.`
  if (!isOpen) {
    const hint = isFound ? there : since
    return <SwitchLine label="عددتها من قبل" hint={hint} checked={isFound === true} onChange={onChange} />
  }
  return (
    <AskedField
      label={name ? `هل عددت «${name}» من قبل؟` : 'هل عددتها من قبل؟'}
      waits={waits}
      value={isFound === undefined ? undefined : Number(isFound)}
      onChange={(answer) => onChange(answer === 1)}
      options={[
        { value: 1, label: 'نعم، عددتها', hint: there },
        { value: 0, label: 'لا، هذه بضاعة جديدة', hint: since },
      ]}
    />
  )
}
