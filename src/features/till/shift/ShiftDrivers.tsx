/*
 * Shows one row for each driver of the shift, with what he has settled and what he still carries.
 * The rows are built from the settlements passed in, without any state or sums of their own.
 */
import type { DriverSettlement } from '@/core/food/handover'
import { counted, NOUNS } from '@/core/values/counted'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { Avatar } from '@/ui/panels/Avatar'
import { Panel } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'

type ShiftDriversProps = { drivers: readonly DriverSettlement[]; decimals: number }

/** Who handed over money in this shift, and who still carries some. */
export function ShiftDrivers({ drivers, decimals }: ShiftDriversProps) {
  // Words a number of orders and their total in the same way for both halves of the subtitle.
  const orders = (count: number, total: MoneyAmount) =>
    `${counted(count, NOUNS.order)} بقيمة ${formatMoney(total, decimals)}`
  // A half with no orders is an empty list that flattening removes, so the separator appears only
  // between two halves that both have something to say.
  return (
    <Panel title="السائقون في هذه الوردية">
      {drivers.map(({ driverId, driverName, settled, settledTotal, holding, holdingTotal }) => (
        <PanelRow
          key={driverId}
          leading={<Avatar name={driverName || 'السائق'} />}
          title={driverName || 'السائق'}
          subtitleLines={2}
          subtitle={[
            settled > 0 ? `حاسب على ${orders(settled, settledTotal)}` : [],
            holding > 0 ? `معه الآن ${orders(holding, holdingTotal)}` : [],
          ]
            .flat()
            .join(' · ')}
        />
      ))}
    </Panel>
  )
}
