/*
 * Draws what stands above the list of records: the title with the count, the totals, the search,
 * the folded filters, the kinds and the categories. All parts work on the same list object: they
 * read filters from it and answer input with changeFilters, naming just the filter that changed.
 * The rows in listed and the totals arrive ready-made, so nothing is filtered here. The only state
 * kept here is whether the folded filters are shown. Until the data is there, placeholders, zeros
 * and empty lists stand in for it.
 */
import { type ReactNode, useMemo, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import { accountIcon } from '@/core/personal/icons'
import { monthLabel, monthShort, pfFigure } from '@/core/personal/moneyText'
import { NO_ROWS } from '@/core/records/lists'
import { counted, formatCount, NOUNS } from '@/core/values/counted'
import { monthOf } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { CategoryChips } from '@/features/personal/pieces/CategoryChips'
import { MissingRates } from '@/features/personal/pieces/MissingRates'
import { FittedPfMoney } from '@/features/personal/pieces/PfMoney'
import { PfTile } from '@/features/personal/pieces/PfTile'
import { usePersonalCurrencies, useTags } from '@/store/views/personal'
import { Segmented } from '@/ui/controls/Segmented'
import { SearchField } from '@/ui/forms/SearchField'
import { FlatIcon, type FlatIconName } from '@/ui/icons/FlatIcon'
import { Card } from '@/ui/page/Card'
import { PageHeader } from '@/ui/page/PageHeader'
import { Picker } from '@/ui/pickers/Picker'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { categoriesByUse } from './categoryUse'
import { foldedCount, KIND_FILTERS, type KindFilter } from './recordFilters'
import type { RecordsListState } from './useRecordsList'

type ListProps = { list: RecordsListState }

/** All that stands above the newest day, and scrolls away with the list. */
export function RecordsHead({ list, tab }: ListProps & { tab: boolean }) {
  const { listed, filters, changeFilters, totals } = list
  // Filters set in the folded part stay in force when it is closed; the count on the button is
  // what tells of them then.
  const folded = foldedCount(filters)
  // The count decides only the first state. Later changes to the filters neither open nor close
  // the part; the button does.
  const [showsMore, setShowsMore] = useState(folded > 0)
  return (
    <>
      <PageHeader title="الحركات" subtitle={listed ? counted(listed.length, NOUNS.entry) : '…'} back={!tab} />
      <View style={styles.blocks}>
        <Summary list={list} />
        <MissingRates codes={totals?.missing ?? NO_ROWS} what="فلا تدخل حركاتها في هذه الأرقام" />
        <SearchField
          placeholder="ابحث في حركاتك"
          value={filters.search}
          onChangeText={(search) => changeFilters({ search })}
          end={
            <FilterButton
              key="filters"
              count={folded}
              isOpen={showsMore}
              onPress={() => setShowsMore(!showsMore)}
            />
          }
        />
        {showsMore && <FoldedFilters list={list} />}
      </View>
      <Segmented options={KIND_FILTERS} value={filters.kind} onChange={(kind) => changeFilters({ kind })} />
      <Categories list={list} />
    </>
  )
}

/** What the two sides of a list are called. Only earning and spending leave something over. */
const SIDES: { readonly [Kind in KindFilter]?: { readonly income?: string; readonly expense: string } } = {
  debt: { income: 'وصلك', expense: 'أعطيت' },
  transfer: { expense: 'حوّلت' },
}

/**
 * Shows the totals under labels that fit the kind. An unfiltered list names its month in the
 * labels; a filtered one doesn't, as it may span others, and shows the number of records instead.
 */
function Summary({ list: { listed, totals, filters, isFiltered, month } }: ListProps) {
  const { c } = useTheme()
  const { home } = usePersonalCurrencies()
  // Totals that aren't there yet count as 0, so the card keeps its shape while loading.
  const { income = 0, expense = 0 } = totals ?? {}
  const of = isFiltered ? '' : ` ${monthShort(month)}`
  // Set only for debts and transfers. For the other kinds it is undefined, which selects the
  // income and expense labels and also lets the remainder be shown.
  const moved = SIDES[filters.kind]
  // Transfers have no income label, so their first figure is left out and the expense side stands
  // alone.
  const sides = moved ?? { income: `دخل${of}`, expense: `مصروف${of}` }
  // The sign moves into the label: an income of 300 and an expense of 500 give -200, shown as 200
  // under the words for overspending. Exactly 0 counts as left over.
  const left = income - expense
  return (
    <Card style={styles.summary}>
      <View style={styles.pair}>
        {sides.income && (
          <SummaryFigure
            icon="round-arrow-left-down"
            label={sides.income}
            value={income}
            home={home}
            tone={c.paid}
          />
        )}
        <SummaryFigure icon="round-arrow-right-up" label={sides.expense} value={expense} home={home} />
      </View>
      <View style={[styles.stats, { borderColor: c.ruleSoft }]}>
        {!moved && (
          <SmallStat label={left < 0 ? 'زاد المصروف' : 'بقي'}>{pfFigure(Math.abs(left), home)}</SmallStat>
        )}
        {isFiltered && <SmallStat label="الحركات">{formatCount(listed?.length ?? 0)}</SmallStat>}
      </View>
    </Card>
  )
}

type SummaryFigureProps = {
  icon: FlatIconName
  label: string
  value: MoneyAmount
  home: string
  /**
   * Left out for a neutral figure: the icon then falls back to the muted colour, and the amount is
   * given no tone.
   */
  tone?: string
}

function SummaryFigure({ icon, label, value, home, tone }: SummaryFigureProps) {
  const { c } = useTheme()
  return (
    <View style={styles.figure}>
      <View style={styles.label}>
        <FlatIcon name={icon} size={16} color={tone ?? c.muted} />
        <Muted size={12} numberOfLines={1}>
          {label}
        </Muted>
      </View>
      <FittedPfMoney value={value} currency={home} size={22} tone={tone} />
    </View>
  )
}

function SmallStat({ label, children }: { label: string; children: ReactNode }) {
  return (
    <View style={styles.label}>
      <Muted size={12}>{label}</Muted>
      <Num bold size={13}>
        {children}
      </Num>
    </View>
  )
}

/**
 * Shows and hides the folded filters without changing them. It is highlighted while the part is
 * open or a filter in it is set, and the number is in the spoken label as well as in the badge.
 */
function FilterButton({ count, isOpen, onPress }: { count: number; isOpen: boolean; onPress: () => void }) {
  const { c } = useTheme()
  return (
    <Pressable
      role="button"
      aria-label={count > 0 ? `التصفية، ${count}` : 'التصفية'}
      aria-expanded={isOpen}
      onPress={onPress}
      style={({ pressed }) => [styles.target, pressed && styles.pressed]}
    >
      <FlatIcon name="tuning-2" size={20} color={count > 0 || isOpen ? c.accentFg : c.muted} />
      {count > 0 && (
        <View style={[styles.badge, { backgroundColor: c.accent }]}>
          <Text bold size={10} tone={c.accentInk} style={styles.badgeText}>
            {count}
          </Text>
        </View>
      )}
    </Pressable>
  )
}

/**
 * For month, account and tag the empty value stands for all, and picking that first option lifts
 * the filter.
 */
function FoldedFilters({ list: { books, filters, changeFilters } }: ListProps) {
  const accounts = books?.pfAccounts ?? NO_ROWS
  // NO_ROWS is one shared value, so while the books are missing txns stays the same reference and
  // the months below aren't worked out again on each render.
  const txns = books?.pfTxns ?? NO_ROWS
  // Each month appears once, however many records it has. They are sorted as text and then
  // reversed, which gives the newest first only as long as monthOf returns text that sorts in the
  // order of time.
  const months = useMemo(() => [...new Set(txns.map(({ on }) => monthOf(on)))].sort().reverse(), [txns])
  const tags = useTags() ?? NO_ROWS
  // The chosen month is added in case no record falls in it, so that the picker can still show it;
  // the Set drops it when it is there already. For the same reason the tag picker stays while a
  // tag is chosen, even with no tags left, or the filter couldn't be lifted there.
  return (
    <>
      <Picker
        label="الشهر"
        flow={false}
        value={filters.month}
        options={[
          { value: '', label: 'كل الأشهر' },
          ...[...new Set([...months, ...(filters.month ? [filters.month] : [])])].map((value) => ({
            value,
            label: monthLabel(value),
          })),
        ]}
        onChange={(month) => changeFilters({ month })}
      />
      <Picker
        label="الحساب"
        flow={false}
        value={filters.account}
        options={[
          { value: '', label: 'كل الحسابات' },
          ...accounts.map((account) => ({
            value: account.id,
            label: account.name,
            leading: <PfTile icon={accountIcon(account)} size={32} />,
          })),
        ]}
        onChange={(account) => changeFilters({ account })}
      />
      {(tags.length > 0 || filters.tag) && (
        <Picker
          label="الوسم"
          flow={false}
          value={filters.tag}
          options={[
            { value: '', label: 'كل الوسوم' },
            ...tags.map(({ tag, count }) => ({
              value: tag,
              label: tag,
              detail: counted(count, NOUNS.entry),
            })),
          ]}
          onChange={(tag) => changeFilters({ tag })}
        />
      )}
    </>
  )
}

/** Transfers and debts have none. */
function Categories({ list: { books, filters, changeFilters } }: ListProps) {
  const { kind, category } = filters
  // The two kinds whose labels in SIDES replace income and expense are also those without
  // categories.
  const hasCategories = kind !== 'transfer' && kind !== 'debt'
  // Without a single record in the books there is nothing to narrow down, so the row is left out
  // entirely.
  if (!books || !hasCategories || books.pfTxns.length === 0) return null
  const { pfCategories, pfTxns } = books
  // Any filter other than income, including one that isn't limited to a kind, gets the expense
  // categories. Choosing an empty id clears the filter, since it is stored as undefined rather
  // than as empty text.
  return (
    <View style={styles.chips}>
      <CategoryChips
        categories={categoriesByUse(pfCategories, pfTxns, kind === 'income' ? 'income' : 'expense', category)}
        chosen={category ?? ''}
        onChoose={(id) => changeFilters({ category: id || undefined })}
        inset={INSET}
      />
    </View>
  )
}

/**
 * The blocks, the chips' padding and the inset given to CategoryChips all use this, which keeps
 * their edges in line.
 */
const INSET = 16

/**
 * The badge's radius of 8 is half its height of 16, so one digit sits in a circle, and minWidth
 * lets it widen for more. Its text has a line height of 16 to fill that height. The badge is
 * placed by end rather than right, so it follows the writing direction.
 */
const styles = StyleSheet.create({
  blocks: { gap: 12, paddingHorizontal: INSET },
  summary: { gap: 10, borderRadius: 20 },
  pair: { flexDirection: 'row', gap: 14 },
  figure: { flex: 1, gap: 2 },
  label: { flexDirection: 'row', alignItems: 'center', gap: 5 },
  stats: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    columnGap: 18,
    paddingTop: 8,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  target: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.6 },
  badge: {
    position: 'absolute',
    top: 4,
    end: 4,
    minWidth: 16,
    height: 16,
    borderRadius: 8,
    alignItems: 'center',
  },
  badgeText: { lineHeight: 16 },
  chips: { paddingHorizontal: INSET, paddingBottom: 12 },
})
