/*
 * Lays out one sales document as a selectable list row: a round mark, then the details, then the
 * amounts. The row decides nothing about its actions; they arrive ready in `record` and go on to
 * RecordRow together with the selection. Whether a remainder shows and which state words appear
 * are both settled by the functions in `standing`, which the preview card uses too. Details reads
 * the books and the tag setting through hooks of its own instead of taking them as props from the
 * row.
 */
import { memo } from 'react'
import { StyleSheet, View } from 'react-native'
import type { DueInvoice } from '@/core/sales/dues'
import { customerLabel, type DocumentType, docTypeLabel } from '@/core/sales/invoice'
import { invoiceTags } from '@/core/sales/saleTags'
import { waivedBackWith } from '@/core/trash/companions'
import { formatDayShort } from '@/core/values/days'
import { TagPill } from '@/features/sales/tags/TagPill'
import { useData } from '@/store/state/snapshot'
import { useSetting } from '@/store/views/settings'
import { Chip } from '@/ui/controls/Chip'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { LineIcon } from '@/ui/icons/LineIcon'
import { RecordRow } from '@/ui/rows/RecordRow'
import type { RowRecord } from '@/ui/rows/rowRecord'
import { SelectMark } from '@/ui/rows/SelectMark'
import type { SelectionState } from '@/ui/rows/useSelection'
import { Money } from '@/ui/text/Money'
import { useMoneyFigure } from '@/ui/text/MoneyColumn'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { toneColors } from '@/ui/theme/tones'
import { isOwing, STATE_WORDS, standingOf } from './standing'

type InvoiceRowProps = {
  invoice: DueInvoice
  /**
   * Applies to both figures: Money takes it for the total, and `useMoneyFigure` for the remainder.
   */
  decimals: number
  symbol: string
  /** The list shows the day already. */
  hideDate?: boolean
  /** A hairline above it. */
  divided?: boolean
  /**
   * Left out in a list without selection: the row then counts as not selected and keeps its type
   * mark.
   */
  selection?: SelectionState
  /** From `useInvoiceActions`. */
  record: RowRecord
}

/** One sales document in a list: whose it is, its number, how it stands, its tags and its amount. */
export const InvoiceRow = memo(function InvoiceRow(props: InvoiceRowProps) {
  const { invoice, decimals, symbol, hideDate, divided, selection, record } = props
  const { id, type, number, total, due } = invoice
  const { c } = useTheme()
  // `selection?.has` gives undefined when there is no selection, and Boolean makes that false for
  // the background and the tick.
  const isSelected = Boolean(selection?.has(id))
  const write = useMoneyFigure(decimals)

  // While a selection is active the tick replaces the type mark in the same 34-point box, so the
  // text beside it does not shift. The remainder stands under the total only for a sale that is
  // still owing: a total of 300 with 120 due shows both, a settled sale shows 300 alone. A return
  // with money still to go back shows just its total, in the warning colour.
  return (
    <RecordRow
      id={id}
      record={record}
      selection={selection}
      selectId={id}
      accessibilityLabel={`${customerLabel(invoice)}، ${docTypeLabel(invoice)} رقم ${number}`}
      style={[
        styles.row,
        { backgroundColor: isSelected ? c.accentSoft : c.card },
        divided && { borderTopWidth: StyleSheet.hairlineWidth, borderColor: c.ruleSoft },
      ]}
      pressedStyle={{ backgroundColor: c.cardAlt }}
    >
      {selection?.active ? (
        <View style={styles.mark}>
          <SelectMark on={isSelected} size={26} />
        </View>
      ) : (
        <TypeMark type={type} />
      )}
      <Details invoice={invoice} hideDate={hideDate} />
      <View style={styles.amounts}>
        <Money value={total} decimals={decimals} symbol={symbol} tone={type === 'return' ? c.warn : c.ink} />
        {type === 'sale' && isOwing(invoice) && (
          <Num size={12} tone={c.debt}>
            {write(due)}
          </Num>
        )}
      </View>
    </RecordRow>
  )
})

/** Which way the money runs: in for a sale, out for a return, nowhere for a quote. */
const TypeMark = memo(function TypeMark({ type }: { type: DocumentType }) {
  const { c } = useTheme()
  // Quotes leave here, because the choices below treat whatever is not a return as a sale.
  if (type === 'quote') {
    return (
      <View style={[styles.mark, { backgroundColor: c.paperAlt }]}>
        <FlatIcon name="document-text" size={16} color={c.muted} />
      </View>
    )
  }
  // The colour tells the direction and not the payment state: an unpaid sale gets the `paid`
  // colours as well.
  const { bg, fg } = toneColors(c, type === 'return' ? 'debt' : 'paid')
  return (
    <View style={[styles.mark, { backgroundColor: bg }]}>
      <LineIcon name={type === 'return' ? 'outward' : 'inward'} size={16} stroke={2.8} color={fg} />
    </View>
  )
})

function Details({ invoice, hideDate }: Pick<InvoiceRowProps, 'invoice' | 'hideDate'>) {
  const { id, type, number, date } = invoice
  const { c } = useTheme()
  // When nothing is found, `ended?.amount` is undefined and `standingOf` falls back to
  // `invoice.adjusted`. For a return with 80 paid and 20 remaining, an amount of 20 reads as
  // refunded, while an amount of 5 reads as still owed.
  const ended = useData((books) => waivedBackWith(books, id))
  const tags = invoiceTags(invoice, { saleTags: useSetting('saleTags') })
  // The tone is also used as a key into the theme colours below, so a new tone in STATE_WORDS
  // needs a colour of that name.
  const state = STATE_WORDS[standingOf(invoice, ended?.amount)]
  const figures = { size: 12, tone: c.muted }

  // The day and its separator go together, or hiding the day would leave two dots side by side.
  // The tag line is left out when empty, so its top margin adds no height.
  return (
    <View style={styles.details}>
      <View style={styles.nameLine}>
        <Text bold numberOfLines={1} style={styles.name}>
          {customerLabel(invoice)}
        </Text>
        {(type === 'quote' || type === 'return') && (
          <Chip tone={type === 'return' ? 'warn' : 'accent'}>{docTypeLabel(invoice)}</Chip>
        )}
      </View>
      <Muted size={12}>
        <Num {...figures}>#{number}</Num>
        {' · '}
        {!hideDate && <Num {...figures}>{formatDayShort(date)}</Num>}
        {!hideDate && ' · '}
        <Text size={12} tone={c[state.tone]}>
          {state.text}
        </Text>
      </Muted>
      {tags.length > 0 && (
        <View style={styles.tags}>
          {tags.map((tag) => (
            <TagPill key={tag.id} tag={tag} small />
          ))}
        </View>
      )}
    </View>
  )
}

/**
 * `details` takes the width that the mark and the amounts leave, and `name` may shrink inside it,
 * so a long customer name is cut to its one line. The radius of 17 is half of 34, which makes the
 * mark a circle.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 68,
    paddingHorizontal: 14,
    paddingVertical: 9,
  },
  mark: { width: 34, height: 34, borderRadius: 17, alignItems: 'center', justifyContent: 'center' },
  details: { flex: 1 },
  nameLine: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 6 },
  name: { flexShrink: 1 },
  tags: { flexDirection: 'row', flexWrap: 'wrap', gap: 4, marginTop: 3 },
  // What remains ends where the total does, and not under its currency.
  amounts: { alignItems: 'flex-start', gap: 2 },
})
