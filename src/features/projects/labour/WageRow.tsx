import type { WorkerTotals } from '@/core/projects/site/labour'
import { counted, NOUNS } from '@/core/values/counted'
import { formatMoney } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { Chip } from '@/ui/controls/Chip'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'
import { useTheme } from '@/ui/theme/ThemeProvider'

type WageRowProps = {
  worker: WorkerTotals
  /** Tells only of the days that he is owed, and not of all that he worked. */
  onlyOwed?: boolean
  /** What the button says that pays him. */
  action: string
  isBusy: boolean
  disabled?: boolean
  /** Absent for whoever may not pay. */
  onPay?: () => void
}

export function WageRow({ worker, onlyOwed, action, isBusy, disabled, onPay }: WageRowProps) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  const { workerName, days, total, unpaid, unpaidDays } = worker
  const detail = onlyOwed
    ? counted(unpaidDays.length, NOUNS.day)
    : `${counted(days, NOUNS.day)} · ${formatMoney(total, decimals)}`
  return (
    <PanelRow
      title={workerName}
      subtitle={detail}
      trailing={
        unpaid > 0 ? (
          <>
            <Amount value={unpaid} tone={c.debt} />
            {onPay && (
              <Button variant="soft" busy={isBusy} disabled={disabled} onPress={onPay}>
                {action}
              </Button>
            )}
          </>
        ) : (
          <Chip tone="paid">مدفوع</Chip>
        )
      }
    />
  )
}
