import { StyleSheet, View } from 'react-native'

import {
  LINE_KIND_LABEL,
  type TicketFigures,
  type WorkOrder,
  type WorkOrderLine,
} from '@/core/repairs/workOrders'
import { lineTotal } from '@/core/values/money'
import { formatNumber } from '@/core/values/numbers'
import { useSetting } from '@/store/views/settings'
import { SumLine } from '@/ui/panels/figures'
import { MoneyColumn } from '@/ui/text/MoneyColumn'
import { useTheme } from '@/ui/theme/ThemeProvider'

type TicketSumProps = {
  ticket: WorkOrder
  figures: Pick<TicketFigures, 'planned' | 'deposit' | 'due'>
  /** Once it is delivered, its invoice tells what is still owed. */
  isDelivered?: boolean
}

const labelOf = ({ kind, name, qty }: WorkOrderLine) =>
  `${LINE_KIND_LABEL[kind]}: ${name}${qty === 1 ? '' : ` × ${formatNumber(qty)}`}`

/** What a repair comes to: its parts and labour, or else its estimate, and what is left of that after the deposit. */
export function TicketSum({ ticket: { lines = [] }, figures, isDelivered = false }: TicketSumProps) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  const { planned, deposit, due } = figures
  const amounts = lines.map(({ unitPrice, qty }) => lineTotal(unitPrice, qty, decimals))
  const ruled = [styles.ruled, { borderColor: c.rule }]
  return (
    <MoneyColumn amounts={[...amounts, planned, -deposit, due]}>
      {lines.map((line, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two lines may be alike in everything
        <SumLine key={at} label={labelOf(line)} amount={amounts[at] ?? 0} />
      ))}
      <View style={lines.length > 0 && ruled}>
        <SumLine isResult label={lines.length > 0 ? 'الإجمالي' : 'التكلفة التقديرية'} amount={planned} />
      </View>
      {deposit > 0 && <SumLine label="العربون المدفوع" amount={-deposit} tone={c.paid} />}
      {!isDelivered && (
        <View style={ruled}>
          <SumLine isResult label="المستحق عند التسليم" amount={due} />
        </View>
      )}
    </MoneyColumn>
  )
}

const styles = StyleSheet.create({ ruled: { borderTopWidth: StyleSheet.hairlineWidth, paddingTop: 10 } })
