/** The cards of the page of issued documents: one for a document, one for the number of a deleted one. */
import { memo } from 'react'
import { StyleSheet, View } from 'react-native'
import { VOID_KINDS } from '@/core/activity/feed'
import type { DocumentRow } from '@/core/parties/documentRows'
import { nativeTarget } from '@/core/records/nativeTarget'
import type { VoidRecord } from '@/core/sales/documentNumbers'
import type { DueInvoice } from '@/core/sales/dues'
import { formatDayShort, isoDay } from '@/core/values/days'
import { useInvoicesById } from '@/store/views/invoices'
import { RecordRow } from '@/ui/rows/RecordRow'
import type { RowRecord } from '@/ui/rows/rowRecord'
import { useMoneyFigure } from '@/ui/text/MoneyColumn'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { type Palette, radius } from '@/ui/theme/tokens'
import { paperRecord } from './paperRecord'

type DocumentCardProps = {
  row: DocumentRow
  decimals: number
  /**
   * Pass the same function from render to render where possible: the card is memoized, and a new
   * one would redraw every card.
   */
  recordOfInvoice: (invoice: DueInvoice) => RowRecord
}

/**
 * Being a `Record` over every kind, it stops compiling when a kind is added without an ink. The
 * values are names of palette colours, which the card looks up in the current theme.
 */
const KIND_INK: Record<DocumentRow['kind'], keyof Palette> = {
  sale: 'ink',
  quote: 'muted',
  return: 'warn',
  receipt: 'paid',
  payout: 'debt',
  closing: 'accentFg',
}

export const DocumentCard = memo(function DocumentCard({
  row,
  decimals,
  recordOfInvoice,
}: DocumentCardProps) {
  const { key, kind, label, number, subtitle, date, amount, href } = row
  const { c } = useTheme()
  const write = useMoneyFigure(decimals)
  // Tells whether the document's link leads to a page of the app. Without such a route the row
  // gets no record.
  const route = nativeTarget(href)
  // The hook must run on every render, so a row that does not lead to an invoice asks for an empty
  // list instead of skipping the call.
  const invoice = useInvoicesById(route?.pathname === '/invoice/[id]' ? [route.params.id] : [])?.[0]
  // A found invoice gets the record made by `recordOfInvoice`. Any other row with a route, even an
  // invoice route whose invoice was not found, falls back to `paperRecord`, which only opens it.
  // With neither, the value is turned into `undefined` below.
  const record = invoice ? recordOfInvoice(invoice) : route && paperRecord(row, route)

  return (
    <View style={styles.place}>
      <View style={[styles.card, { backgroundColor: c.card }]}>
        <RecordRow
          id={key}
          record={record ?? undefined}
          accessibilityLabel={`${label} ${number}`}
          style={styles.row}
          pressedStyle={{ backgroundColor: c.cardAlt }}
        >
          <View style={styles.words}>
            <Text bold size={14} numberOfLines={1} tone={c[KIND_INK[kind]]}>
              {`${label} `}
              <Num size={14}>#{number}</Num>
            </Text>
            <View style={styles.line}>
              {subtitle ? (
                <>
                  <Muted size={12} numberOfLines={1} style={styles.shrinks}>
                    {subtitle}
                  </Muted>
                  <Muted size={12}>·</Muted>
                </>
              ) : null}
              <Num size={12} tone={c.muted}>
                {formatDayShort(date)}
              </Num>
            </View>
          </View>
          <Num bold>{write(amount)}</Num>
        </RecordRow>
      </View>
    </View>
  )
})

/**
 * Shows what is left of a deleted document: its number, party, day of deletion and total, in
 * softer inks than a living one.
 */
export function VoidedNumberCard({ voided, decimals }: { voided: VoidRecord; decimals: number }) {
  const { number, kind, party, deletedAt, total } = voided
  // An unknown kind gives an empty list, so `word` is undefined and the number stands without a
  // word before it.
  const [word] = VOID_KINDS.get(kind) ?? []
  const { c } = useTheme()
  const write = useMoneyFigure(decimals)
  // A plain `View` and not a `RecordRow`, as there is nothing to open. It therefore takes
  // `styles.row` itself, to keep the height and padding of the document cards. `deletedAt` is
  // parsed as a timestamp and reduced to a day before it is formatted.
  return (
    <View style={styles.place}>
      <View style={[styles.card, styles.row, { backgroundColor: c.card }]}>
        <View style={styles.words}>
          <Text size={14} numberOfLines={1} tone={c.inkSoft}>
            {word ? `${word} ` : ''}
            <Num size={14} tone={c.inkSoft}>
              #{number}
            </Num>
            {party ? ` · ${party}` : ''}
          </Text>
          <Muted size={12}>
            {'حُذف '}
            <Num size={12} tone={c.muted}>
              {formatDayShort(isoDay(Date.parse(deletedAt)))}
            </Num>
          </Muted>
        </View>
        <Num tone={c.muted}>{write(total)}</Num>
      </View>
    </View>
  )
}

/**
 * The hidden overflow clips the pressed background to the rounded corners. `shrinks` lets a long
 * subtitle give way, so the date beside it stays in sight.
 */
const styles = StyleSheet.create({
  place: { paddingBottom: 8 },
  card: { borderRadius: radius, overflow: 'hidden' },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 64,
    paddingHorizontal: 14,
    paddingVertical: 8,
  },
  words: { flex: 1 },
  line: { flexDirection: 'row', alignItems: 'baseline', gap: 5 },
  shrinks: { flexShrink: 1 },
})
