/*
 * Draws the top of the expense list from the state that its caller holds. Without a filter it
 * shows the spending of today and of this month, which the tiles read from the store themselves;
 * under a filter or a search, one total of the listed rows takes their place. Typing in the search
 * and tapping a filter chip both go through changeFilters, so the list and the total follow
 * together. Figures that have not loaded travel down as undefined, not as zero.
 */
import { router } from 'expo-router'
import type { ReactNode } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import { spendSplit } from '@/core/reports/spending'
import { type IsoDay, startOfMonth } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { useCurrentDay } from '@/store/views/currentDay'
import { useMoneyText } from '@/store/views/moneyText'
import { useExpensesBetween, useGivenBack, usePaidToStaff, usePaidWithPurchases } from '@/store/views/takings'
import { SearchField } from '@/ui/forms/SearchField'
import { FlatIcon, type FlatIconName } from '@/ui/icons/FlatIcon'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Card } from '@/ui/page/Card'
import { TourAnchor } from '@/ui/page/tourSlots'
import { FittedMoney } from '@/ui/text/FittedMoney'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import type { ExpenseListState } from './useExpenseList'

/** What was spent, the ways to the other pages, and the search. */
export function ExpensesHead({ list }: { list: ExpenseListState }) {
  // The search depends on all the expenses, not on the listed ones. Otherwise a search that finds
  // nothing would remove its own field, and the user could not clear it.
  return (
    <>
      {list.isFiltering ? <FilteredTile list={list} /> : <PeriodTiles />}
      <View style={styles.wrapping}>
        <Door
          icon="refresh-circle"
          label="المصروفات الدورية"
          onPress={() => router.push('/expenses/schedules')}
        />
        <Door icon="folder" label="أنواع المصروفات" onPress={() => router.push('/expenses/categories')} />
        <ChosenFilters list={list} />
      </View>
      {list.expenses && list.expenses.length > 0 && (
        <SearchField
          placeholder="ابحث في المصروفات"
          value={list.filters.text}
          onChangeText={(text) => list.changeFilters({ text })}
        />
      )}
    </>
  )
}

function PeriodTiles() {
  // Both periods end today: on the 14th, the second tile covers the 1st to the 14th, and an
  // expense dated later in the month is left out.
  const today = useCurrentDay()
  return (
    <TourAnchor id="expenses.tiles" style={styles.wrapping}>
      <PeriodTile label="مصروفات اليوم" from={today} to={today} />
      <PeriodTile label="مصروفات هذا الشهر" from={startOfMonth(today)} to={today} />
    </TourAnchor>
  )
}

/** The costs, and below them the money that went out as well and is no cost. */
function PeriodTile({ label, from, to }: { label: string; from: IsoDay; to: IsoDay }) {
  const { c } = useTheme()
  const written = useMoneyText()
  const expenses = useExpensesBetween(from, to)
  const withPurchases = usePaidWithPurchases(from, to)
  const toStaff = usePaidToStaff(from, to)
  const givenBack = useGivenBack(from, to)
  const split = expenses && spendSplit(expenses)
  // Goods and suppliers can be paid through an expense or together with a purchase. The two are
  // added so that each kind shows one figure: 300 by expenses and 200 with purchases read as 500.
  const goods = (split?.goods ?? 0) + withPurchases.goods
  const suppliers = (split?.suppliers ?? 0) + withPurchases.suppliers
  // A kind with nothing paid becomes false and is filtered out, so no zero amounts are listed.
  const besides = [
    goods > 0 && `بضاعة ${written(goods)}`,
    suppliers > 0 && `لمورّدين ${written(suppliers)}`,
    toStaff > 0 && `رواتب وسلف ${written(toStaff)}`,
  ].filter(Boolean)
  // Money given back to customers gets its own phrase, outside the list of what was also paid.
  // With goods as the only other payment, the hint is that single phrase.
  const hints = [
    besides.length > 0 && `ودُفع أيضًا: ${besides.join('، ')}`,
    givenBack > 0 && `رُدّ لزبائن ${written(givenBack)}`,
  ].filter(Boolean)
  // The hint waits for the expenses. Before that, the sums above would hold only the purchase part
  // and read too low.
  return <Tile label={label} value={split?.cost} hint={split && hints.join('، ')} tone={c.debt} />
}

/**
 * Takes the total of the split where the period tiles take its cost, because the figure has to
 * match the rows in view, whatever their kind.
 */
function FilteredTile({ list: { listed } }: { list: ExpenseListState }) {
  return (
    <View style={styles.wrapping}>
      <Tile label="مجموع ما يظهر" value={listed && spendSplit(listed).total} />
    </View>
  )
}

type TileProps = { label: string; value: MoneyAmount | undefined; hint?: ReactNode; tone?: string }

/** One figure. Two share a line. */
function Tile({ label, value, hint, tone }: TileProps) {
  // The tone colours only an amount other than zero; zero and a figure still loading stay in plain
  // ink. An empty hint draws no line.
  const { c } = useTheme()
  return (
    <Card role="group" aria-label={label} style={styles.tile}>
      <Muted size={12}>{label}</Muted>
      <FittedMoney value={value} size={20} tone={value ? tone : c.ink} />
      {hint ? (
        <Muted size={11} numberOfLines={3}>
          {hint}
        </Muted>
      ) : null}
    </Card>
  )
}

/** What another page has narrowed the list to. A tap shows all again. */
function ChosenFilters({
  list: { filters, changeFilters, categories, suppliers },
}: {
  list: ExpenseListState
}) {
  const { categoryId, supplierId } = filters
  // A filter whose record is not found still gets a chip, since the filter still holds and a tap
  // has to clear it. With no filter the fallback is worked out too, but no chip is drawn.
  const category = categories.get(categoryId)?.name ?? 'نوع محذوف'
  const supplier = suppliers.get(supplierId)?.name ?? 'مورّد محذوف'
  return (
    <>
      {categoryId !== '' && (
        <Door icon="close" label={category} role="button" onPress={() => changeFilters({ categoryId: '' })} />
      )}
      {supplierId !== '' && (
        <Door icon="close" label={supplier} role="button" onPress={() => changeFilters({ supplierId: '' })} />
      )}
    </>
  )
}

/**
 * The close icon comes from another icon set than the rest. It also changes the spoken label,
 * which then says that a tap shows all.
 */
type DoorProps = {
  icon: FlatIconName | 'close'
  label: string
  onPress: () => void
  /** It leads to another page, unless it is a button of this one. */
  role?: 'link' | 'button'
}

/** A small chip that leads on. */
function Door({ icon, label, onPress, role = 'link' }: DoorProps) {
  const { c } = useTheme()
  return (
    <Pressable
      role={role}
      aria-label={icon === 'close' ? `${label}، اعرض الكل` : label}
      onPress={onPress}
      style={({ pressed }) => [
        styles.door,
        { borderColor: c.ruleSoft, backgroundColor: pressed ? c.cardAlt : c.card },
      ]}
    >
      {icon === 'close' ? (
        <LineIcon name="close" size={14} color={c.accentFg} />
      ) : (
        <FlatIcon name={icon} size={18} color={c.accentFg} />
      )}
      <Text bold size={13} numberOfLines={1} style={styles.shrinks}>
        {label}
      </Text>
    </Pressable>
  )
}

/**
 * A basis of 45% leaves room for the gap: in a row 360 wide, two tiles take 324 plus 8 and grow to
 * fill it, and a lone tile grows to the whole line.
 */
const styles = StyleSheet.create({
  wrapping: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  tile: { flexGrow: 1, flexBasis: '45%', gap: 2, paddingHorizontal: 14, paddingVertical: 12 },
  shrinks: { flexShrink: 1 },
  door: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: TOUCH_TARGET,
    maxWidth: '100%',
    paddingHorizontal: 14,
    borderWidth: StyleSheet.hairlineWidth,
    borderRadius: TOUCH_TARGET / 2,
  },
})
