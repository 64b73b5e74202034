/** What the warnings of a clash are made of. */
import { router } from 'expo-router'
import type { ReactNode } from 'react'
import { Pressable, StyleSheet } from 'react-native'

import type { InvoiceRecord } from '@/core/sales/invoice'
import { dayAndMonth } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { invoiceHref } from '@/features/sales/rows/invoiceCommands'
import { useSetting } from '@/store/views/settings'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { RIGHT_TO_LEFT_MARK } from '@/ui/theme/direction'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { radius, TOUCH_TARGET } from '@/ui/theme/tokens'

/**
 * Words and figures share one size, so that a number does not stand out from the sentence around
 * it.
 */
export const CLASH_TEXT_SIZE = 13

/**
 * `children` comes before the customer's name, and `ending` after the closing bracket, as with the
 * full stop that some callers pass.
 */
type DocumentLinkProps = { to: InvoiceRecord; icon?: ReactNode; ending?: string; children: ReactNode }

/** A sentence that begins with `children`, ends by naming a document, and opens it. */
export function DocumentLink({ to, icon, ending, children }: DocumentLinkProps) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  // An empty customer name is replaced by a phrase, so there is always something underlined to
  // press. The right-to-left mark after the name keeps the bracket in Arabic order even when the
  // name is in Latin letters.
  return (
    <Pressable role="link" onPress={() => router.push(invoiceHref(to.id))} style={clashStyles.line}>
      {icon}
      <Text size={CLASH_TEXT_SIZE} tone={c.warn} grow>
        {children}
        <Text bold size={CLASH_TEXT_SIZE} tone={c.warn} style={clashStyles.underlined}>
          {to.customerName || 'بدون اسم'}
        </Text>
        {`${RIGHT_TO_LEFT_MARK} (`}
        <Figure>{dayAndMonth(to.date)}</Figure>
        {'، '}
        <Figure>{formatMoney(to.total, decimals)}</Figure>){ending}
      </Text>
    </Pressable>
  )
}

export function Figure({ children }: { children: ReactNode }) {
  // The hook is called inside a prop, which React allows here because it runs on every render of
  // the component.
  return (
    <Num size={CLASH_TEXT_SIZE} tone={useTheme().c.warn}>
      {children}
    </Num>
  )
}

export function Triangle() {
  return <FlatIcon name="danger-triangle" size={18} color={useTheme().c.warn} />
}

/**
 * `line` has the least height of a touch target because a whole line can be a link.
 */
export const clashStyles = StyleSheet.create({
  box: { paddingHorizontal: 14, paddingVertical: 6, borderRadius: radius },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: TOUCH_TARGET },
  underlined: { textDecorationLine: 'underline' },
})
