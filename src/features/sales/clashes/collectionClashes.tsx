/** The warnings of a debt that was collected twice, and of goods that came back twice, as by two phones without a line. */
import { memo } from 'react'
import { type StyleProp, View, type ViewStyle } from 'react-native'

import { markNotDuplicate } from '@/books/sales/marks'
import { collectedTwice } from '@/core/sales/collectedTwice'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { type Payment, sumPayments } from '@/core/sales/payment'
import { returnedTwice } from '@/core/sales/returnedTwice'
import { useCapabilities } from '@/store/team/capabilities'
import { useSalesCollectedTwice, useSalesReturnedTwice } from '@/store/views/invoices'
import { useMoneyText } from '@/store/views/moneyText'
import { useViewAs } from '@/store/writes/viewAs'
import { TextLink } from '@/ui/forms/TextLink'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { alertRefusal } from '@/ui/notices/refusals'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { CLASH_TEXT_SIZE, clashStyles, DocumentLink, Figure, Triangle } from './clashParts'

/**
 * Limits each of the two lists separately, so the box holds at most ten lines.
 */
const MOST_SALES = 5

/** Over the whole books. */
export const CollectionClashList = memo(function CollectionClashList({
  style,
}: {
  style?: StyleProp<ViewStyle>
}) {
  const { c } = useTheme()
  const collected = useSalesCollectedTwice()
  const returned = useSalesReturnedTwice()
  // Both lists must be empty before the box is left out; one clash of either sort is enough to
  // draw it.
  if (collected.length + returned.length === 0) return null
  // A sale that is in both lists gets a line in each. Its id may serve as the key twice, since
  // React compares keys only within one array.
  return (
    <View style={[clashStyles.box, { backgroundColor: c.warnSoft }, style]}>
      {collected.slice(0, MOST_SALES).map((sale) => (
        <DocumentLink key={sale.id} to={sale} icon={<Triangle />} ending=".">
          {'سُدّدت أكثر من مرة: الفاتورة '}
          <Figure>#{sale.number}</Figure>{' '}
        </DocumentLink>
      ))}
      {returned.slice(0, MOST_SALES).map((sale) => (
        <DocumentLink key={sale.id} to={sale} icon={<Triangle />} ending=".">
          {'رجع منها أكثر مما بيع: الفاتورة '}
          <Figure>#{sale.number}</Figure>{' '}
        </DocumentLink>
      ))}
    </View>
  )
})

type CollectionProps = { invoice: InvoiceRecord; payments: readonly Payment[] }

/** About one sale, on its page, where its payments can be deleted. */
export function CollectionClashNotice({ invoice, payments }: CollectionProps) {
  const written = useMoneyText()
  // `collectedTwice` picks the payments that clash, and an empty result means there is nothing to
  // warn of. The same list goes to the notice, so a dismissal covers just these payments.
  const clashing = collectedTwice(invoice, payments)
  if (clashing.length === 0) return null
  // What the clashing payments come to beyond the invoice's total. Two clashing payments of 100 on
  // an invoice of 100 give 200 − 100, so the text speaks of an excess of 100.
  const excess = written(sumPayments(clashing) - invoice.total)
  return (
    <Notice
      invoice={invoice}
      clashing={clashing}
      text={`سُدّدت هذه الفاتورة أكثر من مرة، بزيادة ${excess}. إن سُجّل المبلغ مرتين فاحذف إحدى الدفعات.`}
      dismissal="دفعها الزبون فعلًا"
    />
  )
}

type ReturnProps = { invoice: InvoiceRecord; returns: readonly InvoiceRecord[] }

/** The same about its goods. The page leads to its returns, where each can be deleted. */
export function ReturnClashNotice({ invoice, returns }: ReturnProps) {
  // Works as the notice for payments does, but the clashing records are the return documents, and
  // the text names no amount.
  const clashing = returnedTwice(invoice, returns)
  if (clashing.length === 0) return null
  return (
    <Notice
      invoice={invoice}
      clashing={clashing}
      text="رجع من هذه الفاتورة أكثر مما بيع فيها. إن سُجّل الراجع مرتين فافتح أحدهما أدناه واحذفه."
      dismissal="رجعت البضاعة فعلًا"
    />
  )
}

type NoticeProps = {
  invoice: InvoiceRecord
  /**
   * Payments and returns can share one notice because only their `id` is read here.
   */
  clashing: readonly (Payment | InvoiceRecord)[]
  text: string
  /** By which the user says that they are all true. */
  dismissal: string
}

function Notice({ invoice, clashing, text, dismissal }: NoticeProps) {
  const { c } = useTheme()
  const { sell } = useCapabilities()
  // While another's view is being used, the dismissal is hidden even from those who may sell. The
  // warning itself stays for everybody, as only the link depends on these two conditions.
  const isViewing = useViewAs() !== null
  const { isBusy, run } = useOneAtATime()
  // Marks the invoice together with the ids of all its clashing records in one call. A refusal is
  // caught inside the task given to `run`, so it ends as an alert and not as an unhandled
  // rejection.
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
          {text}
        </Text>
      </View>
      {sell && !isViewing && <TextLink label={dismissal} disabled={isBusy} onPress={confirm} />}
    </View>
  )
}
