/*
 * Draws one movement of a party's account: what it was, the amount moved, the balance after it,
 * and a round marker on a thin line that joins the rows. The row and the documents folded beneath
 * it both go through `Opens`, which settles tap, selection and row actions. Amount and marker each
 * ask `movement` about the same debit and credit, so their colours and direction agree. Whether
 * the documents are unfolded is kept by the parent, which passes the flag in and gets the toggle
 * back.
 */
import { router } from 'expo-router'
import type { PropsWithChildren } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import { type BalanceReading, movement } from '@/core/money/balanceReadings'
import { exchangeText } from '@/core/money/currencies'
import { type PartyStatementRow, paidWords, type StatementLine } from '@/core/parties/accountStatement'
import { nativeTarget } from '@/core/records/nativeTarget'
import { invoiceTags } from '@/core/sales/saleTags'
import { hrefFor } from '@/core/team/routeGates'
import { NOUNS } from '@/core/values/counted'
import { formatDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { TagPill } from '@/features/sales/tags/TagPill'
import { useRecord } from '@/store/state/snapshot'
import { useCapabilities } from '@/store/team/capabilities'
import { useSetting } from '@/store/views/settings'
import { LineIcon } from '@/ui/icons/LineIcon'
import { RecordRow } from '@/ui/rows/RecordRow'
import type { RowRecord } from '@/ui/rows/rowRecord'
import { SelectMark } from '@/ui/rows/SelectMark'
import type { SelectionState } from '@/ui/rows/useSelection'
import { Count } from '@/ui/text/Count'
import { useMoneyFigure } from '@/ui/text/MoneyColumn'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { toneColors } from '@/ui/theme/tones'

type LedgerLineProps = {
  line: PartyStatementRow
  record: RowRecord | undefined
  selection: SelectionState | undefined
  decimals: number
  balance: BalanceReading
  /** As its column asks. */
  writeBalance: (amount: MoneyAmount) => string
  /**
   * This and `isLast` tell where the joining line has to stop; a sole row has both set.
   */
  isFirst: boolean
  isLast: boolean
  isUnfolded: boolean
  onToggle: () => void
}

/**
 * Marker, joining line and folded block are all placed by these measures, so they stay aligned
 * when one of them changes.
 */
const MARKER = 26
const SIDE = 14
const ABOVE = 12

export function LedgerLine({
  line,
  record,
  selection,
  decimals,
  balance,
  writeBalance,
  isFirst,
  isLast,
  isUnfolded,
  onToggle,
}: LedgerLineProps) {
  const { c } = useTheme()
  const paid = paidWords(line, decimals)
  const exchange = line.foreign && exchangeText(line.foreign)
  // The joining line runs from marker to marker. A first row starts it at 12, level with the
  // marker's top, and lets it run to the bottom; a last row draws it from 0 with a height of 12,
  // just down to the marker; a sole row gets height 0 and shows none. The same style is used again
  // beside the folded documents, unless the row is the last.
  const timeline = [styles.timeline, { backgroundColor: c.rule }]
  // The count below is chosen by a ternary and not by `&&`, since a count of 0 would then be
  // printed as text.
  return (
    <View>
      <Opens line={line} record={record} selection={selection}>
        {/* Inside the row: one that swipes is opaque, and would hide it. */}
        <View
          style={[
            timeline,
            { top: isFirst ? ABOVE : 0 },
            isLast ? { height: isFirst ? 0 : ABOVE } : { bottom: 0 },
          ]}
        />
        <View style={styles.words}>
          <Label line={line} rows={2} />
          {line.note && (
            <Text size={12.5} tone={c.inkSoft} numberOfLines={2}>
              {line.note}
            </Text>
          )}
          {line.invoiceId && <Tags invoiceId={line.invoiceId} />}
          {exchange && (
            <Num size={12} tone={c.muted}>
              {exchange}
            </Num>
          )}
          <Muted size={12}>
            <Day line={line} />
            {paid && ` · ${paid}`}
            {line.count ? ' · يضم ' : null}
            {line.count ? <Count n={line.count} of={NOUNS.document} size={12} /> : null}
          </Muted>
        </View>
        <View style={styles.figures}>
          <Moved line={line} decimals={decimals} />
          <Balance balance={balance} write={writeBalance} />
        </View>
        <Marker line={line} />
      </Opens>
      {line.children && (
        <View>
          {!isLast && <View style={[timeline, styles.through]} />}
          <Folded lines={line.children} decimals={decimals} isOpen={isUnfolded} onToggle={onToggle} />
        </View>
      )}
    </View>
  )
}

type Of = { line: StatementLine }

type OpensProps = PropsWithChildren<Of & { record?: RowRecord; selection?: SelectionState }>

/** A tap does nothing on a line without a page that he may open. Only a sales document can be selected. */
function Opens({ line, record, selection, children }: OpensProps) {
  // Folded documents pass neither `record` nor `selection`, so they offer no actions and no mark,
  // just the tap.
  const { c } = useTheme()
  const { invoiceId } = line
  // A line without an invoice id stays unselected, whatever the selection holds.
  const isSelected = Boolean(invoiceId && selection?.has(invoiceId))
  // Depends on the member's capabilities, so the same line may open for one member and not for
  // another. Without a route `onPress` is left undefined instead of being a handler that does
  // nothing.
  const route = nativeTarget(hrefFor(line.href, useCapabilities()))
  return (
    <RecordRow
      id={line.key}
      record={record}
      selection={selection}
      selectId={invoiceId}
      background={c.card}
      onPress={route ? () => router.push(route) : undefined}
      style={[styles.line, isSelected && { backgroundColor: c.accentSoft }]}
      pressedStyle={styles.pressed}
    >
      {selection?.active && invoiceId && <SelectMark on={isSelected} />}
      {children}
    </RecordRow>
  )
}

function Label({ line: { label, ref }, rows }: Of & { rows: number }) {
  const { c } = useTheme()
  return (
    <Text size={14} numberOfLines={rows}>
      {label}
      {ref ? '  ' : null}
      {ref ? (
        <Num size={13} tone={c.inkSoft}>
          #{ref}
        </Num>
      ) : null}
    </Text>
  )
}

function Day({ line }: Of) {
  const { c } = useTheme()
  return (
    <Num size={12} tone={c.muted}>
      {formatDay(line.date)}
    </Num>
  )
}

/**
 * Looks the invoice up by itself, because hooks cannot run conditionally: it is mounted just for
 * lines that have an invoice id.
 */
function Tags({ invoiceId }: { invoiceId: string }) {
  const invoice = useRecord('invoices', invoiceId)
  const saleTags = useSetting('saleTags')
  // An invoice that is not found in the store is treated like one without tags.
  const tags = invoice ? invoiceTags(invoice, { saleTags }) : []
  // An empty strip would still take up its vertical margins.
  if (tags.length === 0) return null
  return (
    <View style={styles.tags}>
      {tags.map((tag) => (
        <TagPill key={tag.id} tag={tag} small />
      ))}
    </View>
  )
}

/**
 * Writes with a formatter of its own and not with `writeBalance`, whose widths are worked out from
 * the balances.
 */
function Moved({ line, decimals }: Of & { decimals: number }) {
  const { c } = useTheme()
  const write = useMoneyFigure(decimals)
  const { amount, rising } = movement(line.debit, line.credit)
  // Nothing moved, so no figure is written; `Marker` draws a plain disc for the same case.
  if (amount === 0) return null
  return (
    <Num bold tone={rising ? c.debt : c.paid}>
      {write(amount)}
    </Num>
  )
}

function Balance({ balance, write }: { balance: BalanceReading; write: LedgerLineProps['writeBalance'] }) {
  const { c } = useTheme()
  const { amount, word, settled } = balance
  // A settled account shows its word alone, without a figure.
  if (settled) return <Muted size={12}>{word}</Muted>
  // The text may come padded at the front to the width of its column. For three blanks and a 7,
  // `figure` is "7" and `slice(0, -1)` gives the three blanks; for an unpadded "1,250", `slice(0,
  // -5)` gives an empty text and no blanks are drawn.
  const written = write(amount)
  const figure = written.trimStart()
  const blanks = written.slice(0, -figure.length)
  // Shared by figure and blanks: at another size the blanks would no longer be as wide as the
  // column expects.
  const look = { size: 12, tone: c.muted }
  return (
    <Muted size={12}>
      <Num {...look}>{figure}</Num>
      {word && ` ${word}`}
      {/* They fill the column up from outside, or they would part the figure from its word. */}
      {blanks && <Num {...look}>{blanks}</Num>}
    </Muted>
  )
}

/**
 * Comes after the joining line within the row, so it is painted over it.
 */
function Marker({ line }: Of) {
  const { c } = useTheme()
  const { amount, rising } = movement(line.debit, line.credit)
  // The disc keeps its size without an icon, so the figures beside it do not shift.
  if (amount === 0) return <View style={[styles.marker, { backgroundColor: c.paperAlt }]} />
  const { bg, fg } = toneColors(c, rising ? 'debt' : 'paid')
  return (
    <View style={[styles.marker, { backgroundColor: bg }]}>
      <LineIcon name={rising ? 'outward' : 'inward'} size={14} stroke={2.6} color={fg} />
    </View>
  )
}

type FoldedProps = {
  lines: readonly StatementLine[]
  decimals: number
  isOpen: boolean
  onToggle: () => void
}

/** What a final invoice gathers. */
function Folded({ lines, decimals, isOpen, onToggle }: FoldedProps) {
  const { c } = useTheme()
  // The documents are mounted only while open. They show label, day and amount but no balance,
  // since a running balance belongs to the ledger's own lines.
  return (
    <View style={styles.folded}>
      <Pressable role="button" aria-expanded={isOpen} onPress={onToggle} style={styles.toggle}>
        <LineIcon name={isOpen ? 'up' : 'down'} size={14} color={c.accentFg} />
        <Text bold size={12.5} tone={c.accentFg}>
          {isOpen ? 'إخفاء المستندات' : 'اعرض المستندات'}
        </Text>
      </Pressable>
      {isOpen && (
        <View style={[styles.subLines, { backgroundColor: c.paper }]}>
          {lines.map((line) => (
            <Opens key={line.key} line={line}>
              <View style={styles.words}>
                <Label line={line} rows={1} />
                <Day line={line} />
              </View>
              <Moved line={line} decimals={decimals} />
            </Opens>
          ))}
        </View>
      )}
    </View>
  )
}

/**
 * The joining line sits at 14 + 26 / 2 = 27 from the end, the middle of the marker. The folded
 * block keeps 14 + 26 + 10 = 50 free there, where the 10 is the gap of `line`, so it does not
 * cover the joining line. `start` and `end` follow the reading direction.
 */
const styles = StyleSheet.create({
  timeline: { position: 'absolute', end: SIDE + MARKER / 2, width: 1 },
  through: { top: 0, bottom: 0 },
  line: {
    flexDirection: 'row',
    alignItems: 'flex-start',
    gap: 10,
    paddingHorizontal: SIDE,
    paddingVertical: ABOVE,
  },
  pressed: { opacity: 0.6 },
  words: { flex: 1 },
  tags: { flexDirection: 'row', flexWrap: 'wrap', gap: 4, marginVertical: 2 },
  figures: { alignItems: 'flex-end', gap: 2 },
  marker: {
    width: MARKER,
    height: MARKER,
    borderRadius: MARKER / 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
  folded: { marginStart: SIDE, marginEnd: SIDE + MARKER + 10 },
  toggle: { flexDirection: 'row', alignItems: 'center', gap: 6, minHeight: TOUCH_TARGET },
  subLines: { borderRadius: 12, marginBottom: ABOVE },
})
