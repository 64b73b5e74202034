import { SwitchLine } from '@/ui/forms/SwitchLine'
import type { CashDrawer } from './useCashDrawer'

type CashDrawerFieldProps = { drawer: CashDrawer; comesIn?: boolean }

/** Asks whether the cash moves through a drawer that somebody else has open. Most often there is none. */
export function CashDrawerField({ drawer, comesIn }: CashDrawerFieldProps) {
  const { offered, drawerOf, choose } = drawer
  return offered.map(({ openedBy, openedByName = 'بائع آخر' }) => (
    <SwitchLine
      key={openedBy}
      label={`${comesIn ? 'إلى' : 'من'} درج ${openedByName}`}
      hint="يُحسب في ورديته."
      checked={openedBy === drawerOf}
      onChange={(isChosen) => choose(isChosen ? openedBy : '')}
    />
  ))
}
