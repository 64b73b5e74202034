/** Where the money of a month went or came from, how the months compare, and what it all comes to. */
import { useMemo, useState } from 'react'
import { StyleSheet } from 'react-native'

import type { PfCategoryKind } from '@/core/personal/categories'
import { pfCurrency } from '@/core/personal/currencies'
import { monthLabel, monthShort, pfFigure } from '@/core/personal/moneyText'
import { compareMonths, groupTotals, monthsBack, monthTotals, type PfGrouping } from '@/core/personal/months'
import type { PfRateBook } from '@/core/personal/rates'
import { type IsoMonth, monthOf } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { WorthCard } from '@/features/personal/home/WorthCard'
import { MissingRates } from '@/features/personal/pieces/MissingRates'
import { SpacePage } from '@/features/personal/pieces/SpacePage'
import { totalsOf } from '@/features/personal/records/recordFilters'
import { useCurrentDay } from '@/store/views/currentDay'
import { type PersonalBooks, usePersonalBooks, useRateBook } from '@/store/views/personal'
import { BarChart } from '@/ui/charts/BarChart'
import { Segmented } from '@/ui/controls/Segmented'
import { Card } from '@/ui/page/Card'
import { SectionTitle } from '@/ui/page/SectionTitle'
import { StatePage } from '@/ui/page/StatePage'
import { Panel, PanelEmpty } from '@/ui/panels/Panel'
import { Picker } from '@/ui/pickers/Picker'
import { ChangeRow } from './ChangeRow'
import { ShareRow } from './ShareRow'

const TITLE = 'التقارير'

/**
 * `Reports` mounts once both the books and the rates are there, so its hooks and sums never meet
 * an undefined value.
 */
export function ReportsScreen() {
  const books = usePersonalBooks()
  const rates = useRateBook()
  return books && rates ? <Reports books={books} rates={rates} /> : <StatePage title={TITLE} />
}

const KINDS = [
  { value: 'expense', label: 'مصروف' },
  { value: 'income', label: 'دخل' },
] as const

const GROUPINGS = [
  { value: 'category', label: 'التصنيف' },
  { value: 'account', label: 'الحساب' },
  { value: 'tag', label: 'الوسم' },
] as const

/**
 * Keyed by the kind, so that the heading of the shares, the text of an empty month and the title
 * of the chart change together.
 */
const WORDS = {
  expense: { shares: 'أين ذهب المال', nothing: 'لا مصروف في هذا الشهر', months: 'مصروفك شهرًا بشهر' },
  income: { shares: 'من أين جاء المال', nothing: 'لا دخل في هذا الشهر', months: 'دخلك شهرًا بشهر' },
} as const

type ReportsProps = { books: PersonalBooks; rates: PfRateBook }

function Reports({ books, rates }: ReportsProps) {
  const today = useCurrentDay()
  // The initialiser runs at mount alone: when the day passes into a new month, the chosen month
  // stays as it was.
  const [month, setMonth] = useState<IsoMonth>(() => monthOf(today))
  const [kind, setKind] = useState<PfCategoryKind>('expense')
  const [grouping, setGrouping] = useState<PfGrouping>('category')
  const { pfTxns } = books
  // The current month is put in by hand, so it can be chosen before anything is recorded in it.
  // The set drops repeats, and ISO months sort as text in order of time: with today in 2024-05 and
  // records in 2024-03, 2024-03 and 2024-04, the choices are 05, 04, 03.
  const months = useMemo(
    () =>
      [...new Set([monthOf(today), ...pfTxns.map(({ on }) => monthOf(on))])]
        .sort()
        .reverse()
        .map((value) => ({ value, label: monthLabel(value) })),
    [pfTxns, today],
  )
  // No kind is passed to the totals, so the notice covers the whole month and doesn't change when
  // the user switches between spending and income.
  const missing = useMemo(
    () =>
      totalsOf(
        pfTxns.filter(({ on }) => monthOf(on) === month),
        rates,
      ).missing,
    [pfTxns, month, rates],
  )
  const shares = groupTotals(pfTxns, rates, month, grouping, kind)
  // Summed from the same rows that are listed, so the portions refer to what the panel shows:
  // totals of 300 and 100 make a whole of 400, and the rows read 75% and 25%.
  const whole = sumOf(shares, ({ total }) => total)
  const words = WORDS[kind]
  // An empty list hands the panel no count instead of a zero. The comparison is left out for
  // income because `compareMonths` takes no kind, and its rows colour a rise as something bad.
  return (
    <SpacePage title={TITLE} subtitle={`ب${pfCurrency(rates.home).the}`}>
      <Picker title="الشهر" flow={false} value={month} options={months} onChange={setMonth} />
      <Segmented options={KINDS} value={kind} onChange={setKind} />
      <Segmented options={GROUPINGS} value={grouping} onChange={setGrouping} />
      <MissingRates codes={missing} what="فلا تدخل حركاتها في هذه الأرقام" />
      <Panel title={words.shares} icon="pie-chart-2" count={shares.length || undefined}>
        {shares.length === 0 && <PanelEmpty title={words.nothing} body="اختر شهرًا آخر، أو سجّل حركة." />}
        {shares.map((share) => (
          <ShareRow
            key={share.key}
            share={share}
            whole={whole}
            books={books}
            home={rates.home}
            question={{ grouping, month, kind }}
          />
        ))}
      </Panel>
      {kind === 'expense' && <Changes books={books} rates={rates} month={month} grouping={grouping} />}
      <Months rates={rates} month={month} kind={kind} />
      <WorthCard />
    </SpacePage>
  )
}

type ChangesProps = ReportsProps & { month: IsoMonth; grouping: PfGrouping }

/**
 * With nothing to compare, the panel disappears instead of showing an empty state, since the
 * shares above already have a text for that.
 */
function Changes({ books, rates, month, grouping }: ChangesProps) {
  const changes = compareMonths(books.pfTxns, rates, month, grouping)
  // The first of the two months names the one compared with. The default covers an empty list,
  // where the title would otherwise have no month to format.
  const [before = month] = monthsBack(month, 2)
  if (changes.length === 0) return null
  return (
    <Panel title={`مقارنة بشهر ${monthShort(before)}`} icon="chart-2">
      {changes.map((change) => (
        <ChangeRow key={change.key} change={change} grouping={grouping} books={books} home={rates.home} />
      ))}
    </Panel>
  )
}

/**
 * A year of bars, counted back from the chosen month and not from today.
 */
const MONTHS_SHOWN = 12

function Months({ rates, month, kind }: { rates: PfRateBook; month: IsoMonth; kind: PfCategoryKind }) {
  // The records come from the rate book, which is why this part needs no books of its own.
  // `monthTotals` gives the figures of a month by kind, and the chart picks the one being looked
  // at.
  const bars = monthsBack(month, MONTHS_SHOWN).map((each) => ({
    label: monthShort(each),
    detail: monthLabel(each),
    value: monthTotals(rates.txns, rates, each)[kind],
  }))
  return (
    <Card style={styles.chart}>
      <SectionTitle>{WORDS[kind].months}</SectionTitle>
      <BarChart bars={bars} format={(value) => pfFigure(value, rates.home)} />
    </Card>
  )
}

const styles = StyleSheet.create({ chart: { borderRadius: 20 } })
