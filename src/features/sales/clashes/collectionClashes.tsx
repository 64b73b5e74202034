/** The warnings of a debt that was collected twice, as when two phones took its money while offline. */
import { memo } from 'react'
import { type StyleProp, View, type ViewStyle } from 'react-native'

import { markNotDuplicate } from '@/books/sales/marks'
import { collectedTwice } from '@/core/sales/collectedTwice'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { type Payment, sumPayments } from '@/core/sales/payment'
import { useCapabilities } from '@/store/team/capabilities'
import { useSalesCollectedTwice } from '@/store/views/invoices'
import { useMoneyText } from '@/store/views/moneyText'
import { useViewAs } from '@/store/writes/viewAs'
import { TextLink } from '@/ui/forms/TextLink'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { alertRefusal } from '@/ui/notices/refusals'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { CLASH_TEXT_SIZE, clashStyles, DocumentLink, Figure, Triangle } from './clashParts'

const MOST_SALES = 5

/** Over the whole books. */
export const CollectionClashList = memo(function CollectionClashList({
  style,
}: {
  style?: StyleProp<ViewStyle>
}) {
  const { c } = useTheme()
  const sales = useSalesCollectedTwice()
  if (sales.length === 0) return null
  return (
    <View style={[clashStyles.box, { backgroundColor: c.warnSoft }, style]}>
      {sales.slice(0, MOST_SALES).map((sale) => (
        <DocumentLink key={sale.id} to={sale} icon={<Triangle />} ending=".">
          {'سُدّدت أكثر من مرة: الفاتورة '}
          <Figure>#{sale.number}</Figure>{' '}
        </DocumentLink>
      ))}
    </View>
  )
})

type NoticeProps = { invoice: InvoiceRecord; payments: readonly Payment[] }

/** About one sale, on its page, where its payments can be deleted. */
export function CollectionClashNotice({ invoice, payments }: NoticeProps) {
  const { c } = useTheme()
  const { sell } = useCapabilities()
  const isViewing = useViewAs() !== null
  const written = useMoneyText()
  const { isBusy, run } = useOneAtATime()
  const clashing = collectedTwice(invoice, payments)
  if (clashing.length === 0) return null

  const confirm = () =>
    run(() =>
      markNotDuplicate(
        invoice.id,
        clashing.map(({ id }) => id),
      ).catch(alertRefusal),
    )
  return (
    <View style={[clashStyles.box, { backgroundColor: c.warnSoft }]}>
      <View style={clashStyles.line}>
        <Triangle />
        <Text size={CLASH_TEXT_SIZE} tone={c.warn} grow>
          {`سُدّدت هذه الفاتورة أكثر من مرة، بزيادة ${written(sumPayments(clashing) - invoice.total)}. إن سُجّل المبلغ مرتين فاحذف إحدى الدفعات.`}
        </Text>
      </View>
      {sell && !isViewing && <TextLink label="دفعها الزبون فعلًا" disabled={isBusy} onPress={confirm} />}
    </View>
  )
}
