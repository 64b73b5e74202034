import { shiftVariance } from '@/core/till/drawer'
import type { DrawerOffered } from '@/core/till/othersDrawers'
import { useMoneyText } from '@/store/views/moneyText'
import { SwitchLine } from '@/ui/forms/SwitchLine'
import type { CashDrawer } from './useCashDrawer'

type CashDrawerFieldProps = { drawer: CashDrawer; comesIn?: boolean }

/** Asks whether the cash moves through somebody else's drawer, or did before that was counted. Most often there is none. */
export function CashDrawerField({ drawer, comesIn }: CashDrawerFieldProps) {
  const moneyText = useMoneyText()
  const { offered, drawerOf, choose } = drawer
  // What came in late explains only what was over, and what was paid only what is missing.
  const mayExplain = ({ difference = 0 }: DrawerOffered) =>
    difference === 0 || difference > 0 === Boolean(comesIn)
  return offered
    .filter(mayExplain)
    .map(({ openedBy, openedByName = 'بائع آخر', difference = 0 }) => (
      <SwitchLine
        key={openedBy}
        label={`${comesIn ? 'إلى' : 'من'} درج ${openedByName}`}
        hint={
          difference === 0
            ? 'يُحسب في ورديته، ولو كان من أمس.'
            : `أُقفل وفيه ${shiftVariance(0, difference).label} ${moneyText(Math.abs(difference))}. اختره إن كان هذا سببه.`
        }
        checked={openedBy === drawerOf}
        onChange={(isChosen) => choose(isChosen ? openedBy : '')}
      />
    ))
}
