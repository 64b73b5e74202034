/** The warnings of a document number that occurs twice, as when two phones gave it out while offline. */
import { router } from 'expo-router'
import { Fragment, memo, type ReactNode } from 'react'
import { Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'

import type { InvoiceRecord } from '@/core/sales/invoice'
import { compareText } from '@/core/values/arabicText'
import { dayParts } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { invoiceHref } from '@/features/sales/rows/invoiceCommands'
import { useNumberClashes, useNumberTwins } from '@/store/views/numberClashes'
import { useSetting } from '@/store/views/settings'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { RIGHT_TO_LEFT_MARK } from '@/ui/theme/direction'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { radius, TOUCH_TARGET } from '@/ui/theme/tokens'
import { RenumberButton } from './RenumberButton'

const MOST_CLASHES = 5
/** An import can give one number to thousands of documents. The next ones come up as these are renumbered. */
const MOST_NAMED = 10
const MOST_TWINS = 3
const TEXT_SIZE = 13

/** Over the whole books. The first document of each number keeps it; the later ones are named. */
export const NumberClashList = memo(function NumberClashList({ style }: { style?: StyleProp<ViewStyle> }) {
  const { c } = useTheme()
  const clashes = useNumberClashes()
  if (clashes.length === 0) return null

  return (
    <View style={[styles.box, { backgroundColor: c.warnSoft }, style]}>
      <View style={styles.line}>
        <Triangle />
        <Text bold size={TEXT_SIZE} tone={c.warn} grow>
          رقم الفاتورة يجب ألا يتكرر، وفي الدفتر أرقام مكررة:
        </Text>
      </View>
      {clashes.slice(0, MOST_CLASHES).flatMap(({ number, invoices }) => {
        const bearers = invoices.length === 2 ? 'فاتورتين' : `${invoices.length} فواتير`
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
    <View style={[styles.box, { backgroundColor: c.warnSoft }]}>
      {twins.slice(0, MOST_TWINS).map((twin) => (
        <DocumentLink key={twin.id} to={twin} icon={<Triangle />} ending=".">
          {'الرقم '}
          <Figure>#{invoice.number}</Figure>
          {' مكرر: تحمله أيضًا فاتورة '}
        </DocumentLink>
      ))}
      <Text size={TEXT_SIZE} tone={c.warn}>
        {isNewest
          ? 'هذه هي الأحدث، فالأولى أن تأخذ هي رقمًا جديدًا.'
          : 'هذه هي الأقدم، فالأولى أن تأخذ الأخرى رقمًا جديدًا.'}
      </Text>
      <RenumberButton invoice={invoice} />
    </View>
  )
}

type DocumentLinkProps = { to: InvoiceRecord; icon?: ReactNode; ending?: string; children: ReactNode }

/** A sentence that begins with `children`, ends by naming a document, and opens it. */
function DocumentLink({ to, icon, ending, children }: DocumentLinkProps) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  const { day, month } = dayParts(to.date)
  return (
    <Pressable role="link" onPress={() => router.push(invoiceHref(to.id))} style={styles.line}>
      {icon}
      <Text size={TEXT_SIZE} tone={c.warn} grow>
        {children}
        <Text bold size={TEXT_SIZE} tone={c.warn} style={styles.underlined}>
          {to.customerName || 'بدون اسم'}
        </Text>
        {`${RIGHT_TO_LEFT_MARK} (`}
        <Figure>{`${day}/${month}`}</Figure>
        {'، '}
        <Figure>{formatMoney(to.total, decimals)}</Figure>){ending}
      </Text>
    </Pressable>
  )
}

function Figure({ children }: { children: ReactNode }) {
  return (
    <Num size={TEXT_SIZE} tone={useTheme().c.warn}>
      {children}
    </Num>
  )
}

function Triangle() {
  return <FlatIcon name="danger-triangle" size={18} color={useTheme().c.warn} />
}

const styles = StyleSheet.create({
  box: { paddingHorizontal: 14, paddingVertical: 6, borderRadius: radius },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: TOUCH_TARGET },
  underlined: { textDecorationLine: 'underline' },
})
