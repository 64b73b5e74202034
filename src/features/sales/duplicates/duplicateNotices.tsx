/** Warns of sales that may have been entered twice, where the user looks at them. */
import { router } from 'expo-router'
import { useDeferredValue } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import { markNotDuplicate } from '@/books/sales/marks'
import type { RecordId } from '@/core/records/record'
import type { DuplicateMatch, Suspect } from '@/core/sales/duplicates'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { dayAndMonth, dayParts } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { CLASH_TEXT_SIZE, clashStyles, Triangle } from '@/features/sales/clashes/clashParts'
import { invoiceHref } from '@/features/sales/rows/invoiceCommands'
import { useCapabilities } from '@/store/team/capabilities'
import { useCustomerDuplicates, useInvoiceDuplicates } from '@/store/views/duplicates'
import { useSetting } from '@/store/views/settings'
import { TextLink } from '@/ui/forms/TextLink'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { alertRefusal } from '@/ui/notices/refusals'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/**
 * Limits the notices on a customer's page; `MOST_MATCHES` limits the lines within each notice.
 */
const MOST_SALES = 5
const MOST_MATCHES = 3

export function InvoiceDuplicateNotice({ invoice }: { invoice: InvoiceRecord }) {
  // The notice is a separate component, so its hooks run only where there is a match to show.
  const matches = useInvoiceDuplicates(invoice)
  return matches.length > 0 ? <Notice invoice={invoice} matches={matches} /> : null
}

/** Not `undefined`, which React takes for no first value at all. */
const NOBODY_YET: RecordId = ''

/** His account is drawn first: in years of sales the search takes a moment. */
export function CustomerDuplicateNotice({ customerId }: { customerId: RecordId }) {
  // The first render searches for `NOBODY_YET`, and React then renders again with the real id at a
  // lower priority. A change of customer is deferred likewise, so the old notices can stay for a
  // moment.
  return useCustomerDuplicates(useDeferredValue(customerId, NOBODY_YET))
    .slice(0, MOST_SALES)
    .map((suspect) => <Notice key={suspect.invoice.id} {...suspect} />)
}

/**
 * A prior match is known by its row and any other by the second invoice. The React keys and the
 * dismissal both use this id, so they mean the same record.
 */
const idOf = (match: DuplicateMatch) => (match.kind === 'prior' ? match.row.id : match.invoice.id)

function Notice({ invoice, matches }: Suspect) {
  const { c } = useTheme()
  // Those who may not sell still see the warning and can follow its links; only the dismissal is
  // hidden.
  const { sell } = useCapabilities()
  const { isBusy, run } = useOneAtATime()
  // Marks all the matches, not only those drawn: with five matches, three lines are shown and five
  // ids are marked. The refusal is caught within the task, so it ends as an alert.
  const dismiss = () => run(() => markNotDuplicate(invoice.id, matches.map(idOf)).catch(alertRefusal))
  return (
    <View style={[clashStyles.box, styles.notice, { backgroundColor: c.warnSoft }]}>
      {matches.slice(0, MOST_MATCHES).map((match) => (
        <Match key={idOf(match)} invoice={invoice} match={match} />
      ))}
      {sell && <TextLink label="ليست مكررة" disabled={isBusy} onPress={dismiss} />}
    </View>
  )
}

function Match({ invoice: { number }, match }: { invoice: InvoiceRecord; match: DuplicateMatch }) {
  const decimals = useSetting('decimals')
  // A prior match is a sum carried over for a day or a month and not a single invoice, so its line
  // is plain text with nothing to open.
  if (match.kind === 'prior') {
    const { period, date, sales } = match.row
    // A row for a day is named by day and month, and any other by its month alone, since its date
    // stands for the whole period.
    const when = period === 'day' ? `يوم ${dayAndMonth(date)}` : `شهر ${dayParts(date).month}`
    return (
      <View style={clashStyles.line}>
        <Triangle />
        <Text size={CLASH_TEXT_SIZE} grow>
          {`مبيعات ${when} مرحّلة من المنظومة السابقة (${formatMoney(sales, decimals)})، وقد تكون الفاتورة ${number} منها، راجعها.`}
        </Text>
      </View>
    )
  }

  // Only matches with another invoice get this far. `number` belongs to the invoice being looked
  // at, and `other` is the one that it resembles and that a press opens.
  const { invoice: other, why } = match
  // Day and total are always given as the likeness; the words about the same paper number are
  // added only when `why` is "ref".
  const alike = `${dayAndMonth(other.date)}، ${formatMoney(other.total, decimals)}${why === 'ref' ? '، برقم الورقة نفسه' : ''}`
  return (
    <Pressable
      role="link"
      onPress={() => router.push(invoiceHref(other.id))}
      style={({ pressed }) => [clashStyles.line, pressed && styles.pressed]}
    >
      <Triangle />
      <Text size={CLASH_TEXT_SIZE} grow>
        {`قد تكون الفاتورة ${number} مكررة مع `}
        <Text bold size={CLASH_TEXT_SIZE} style={clashStyles.underlined}>
          {`#${other.number}`}
        </Text>
        {` (${alike})، راجعها.`}
      </Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  notice: { gap: 4 },
  pressed: { opacity: 0.6 },
})
