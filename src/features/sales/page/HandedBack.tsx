import { paidByLabel } from '@/core/money/paymentMethods'
import type { RefundShare } from '@/core/sales/voidPlan'
import { useMoneyText } from '@/store/views/moneyText'
import { useSettings } from '@/store/views/settings'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** How much the customer gets back, and by which way: the same before a sale is voided and after it. */
export function HandedBack({ refunds }: { refunds: readonly RefundShare[] }) {
  const { c } = useTheme()
  const settings = useSettings()
  const written = useMoneyText()
  return refunds.map((refund) => (
    <Text key={`${refund.method} ${refund.bankAccountId}`} bold size={17} tone={c.warn}>
      {`يُردّ للزبون ${written(refund.amount)} · ${paidByLabel(refund, settings)}`}
    </Text>
  ))
}
