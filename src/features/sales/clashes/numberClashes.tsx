/** The warnings of a document number that occurs twice, as when two phones gave it out while offline. */
import { Fragment, memo } from 'react'
import { type StyleProp, View, type ViewStyle } from 'react-native'

import type { InvoiceRecord } from '@/core/sales/invoice'
import { compareText } from '@/core/values/arabicText'
import { counted, NOUNS } from '@/core/values/counted'
import { useNumberClashes, useNumberTwins } from '@/store/views/numberClashes'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { CLASH_TEXT_SIZE, clashStyles, DocumentLink, Figure, Triangle } from './clashParts'
import { RenumberButton } from './RenumberButton'

const MOST_CLASHES = 5
/** An import can give one number to thousands of documents. The next ones come up as these are renumbered. */
const MOST_NAMED = 10
const MOST_TWINS = 3

/** Over the whole books. The first document of each number keeps it; the later ones are named. */
export const NumberClashList = memo(function NumberClashList({ style }: { style?: StyleProp<ViewStyle> }) {
  const { c } = useTheme()
  const clashes = useNumberClashes()
  if (clashes.length === 0) return null

  return (
    <View style={[clashStyles.box, { backgroundColor: c.warnSoft }, style]}>
      <View style={clashStyles.line}>
        <Triangle />
        <Text bold size={CLASH_TEXT_SIZE} tone={c.warn} grow>
          رقم الفاتورة يجب ألا يتكرر، وفي الدفتر أرقام مكررة:
        </Text>
      </View>
      {clashes.slice(0, MOST_CLASHES).flatMap(({ number, invoices }) => {
        const areSales = invoices.every(({ type }) => type === 'sale')
        const bearers = counted(invoices.length, areSales ? NOUNS.invoice : NOUNS.document)
        return invoices.slice(1, 1 + MOST_NAMED).map((later) => (
          <Fragment key={later.id}>
            <DocumentLink to={later}>
              <Figure>#{number}</Figure>
              {` على ${bearers}، الأحدث `}
            </DocumentLink>
            <RenumberButton invoice={later} />
          </Fragment>
        ))
      })}
    </View>
  )
})

/** About one document, on its page. */
export function InvoiceNumberClashNotice({ invoice }: { invoice: InvoiceRecord }) {
  const { c } = useTheme()
  const twins = useNumberTwins(invoice.id, invoice.number)
  if (twins.length === 0) return null

  const isNewest = twins.every(({ createdAt }) => compareText(createdAt, invoice.createdAt) <= 0)
  return (
    <View style={[clashStyles.box, { backgroundColor: c.warnSoft }]}>
      {twins.slice(0, MOST_TWINS).map((twin) => (
        <DocumentLink key={twin.id} to={twin} icon={<Triangle />} ending=".">
          {'الرقم '}
          <Figure>#{invoice.number}</Figure>
          {' مكرر: تحمله أيضًا فاتورة '}
        </DocumentLink>
      ))}
      <Text size={CLASH_TEXT_SIZE} tone={c.warn}>
        {isNewest
          ? 'هذه هي الأحدث، فالأولى أن تأخذ هي رقمًا جديدًا.'
          : 'هذه هي الأقدم، فالأولى أن تأخذ الأخرى رقمًا جديدًا.'}
      </Text>
      <RenumberButton invoice={invoice} />
    </View>
  )
}
