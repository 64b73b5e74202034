/** The statements of the business for a chosen period. Each is worked out only while it is shown. */
import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { formatDayShort } from '@/core/values/days'
import { toDecimalString } from '@/core/values/money'
import { PERIODS_WITH_LAST_MONTH, type Period, windowOf } from '@/core/values/periods'
import { daysCovered } from '@/features/accounting/daysCovered'
import { daysInName, exportTable } from '@/features/accounting/export/exportTable'
import { type StatementKey, statementTable } from '@/features/accounting/export/statementTables'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { useCurrentDay } from '@/store/views/currentDay'
import { useSetting } from '@/store/views/settings'
import { useJournal } from '@/store/views/statements'
import { useUncollected } from '@/store/views/takings'
import { Button } from '@/ui/controls/Button'
import { IconButton } from '@/ui/controls/IconButton'
import { Segmented } from '@/ui/controls/Segmented'
import { LineIcon } from '@/ui/icons/LineIcon'
import { ColumnScroll } from '@/ui/page/ColumnScroll'
import { Gated } from '@/ui/page/Gated'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { TourAnchor } from '@/ui/page/tourSlots'
import { PeriodPicker } from '@/ui/pickers/PeriodPicker'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { Flow } from './Flow'
import { Income } from './Income'
import { JournalList } from './JournalList'
import { Position } from './Position'
import { Trial } from './Trial'

const PAGE = 'الحسابات'

const LOCKED = {
  icon: 'lock',
  title: 'الحسابات لمن يقرأ الأرقام',
  body: 'حسابك يسجّل البيع، ولا يرى الأرباح والمصروفات ودفاتر المحل.',
} as const

const TABS: readonly { readonly value: StatementKey; readonly label: string }[] = [
  { value: 'income', label: 'الدخل' },
  { value: 'trial', label: 'المراجعة' },
  { value: 'position', label: 'المركز' },
  { value: 'cash', label: 'النقد' },
  { value: 'journal', label: 'اليومية' },
]

/**
 * Names the page, the export button and the exported file alike.
 */
const TITLES: Record<StatementKey, string> = {
  income: 'قائمة الدخل',
  trial: 'ميزان المراجعة',
  position: 'المركز المالي',
  cash: 'حركة النقد',
  journal: 'دفتر اليومية',
}

/** The journal may be long, and brings its own scrolling list. */
const STATEMENTS = { income: Income, trial: Trial, position: Position, cash: Flow, journal: null }

/**
 * Both capabilities are named for the gate. Statements is a separate component so that the journal
 * is read only where Gated renders its children.
 */
export function Accounting() {
  return (
    <Gated can={['seeReports', 'seeCost']} title={PAGE} locked={LOCKED}>
      <Statements />
    </Gated>
  )
}

/**
 * Holds the chosen tab and period, and hands the same window to whichever statement is shown.
 * Since the period lives here and not in the statements, it survives a change of tab, even through
 * the position, which hides the picker.
 */
function Statements() {
  const { c } = useTheme()
  const today = useCurrentDay()
  const decimals = useSetting('decimals')
  const journal = useJournal()
  const [shown, setShown] = useState<StatementKey>('income')
  const [period, setPeriod] = useState<Period>({ kind: 'month' })
  // If the period yields no window, everything up to today is covered. The window always comes
  // from today's date as the store gives it, so it moves on when the day changes.
  const window = windowOf(period, today) ?? { to: today }
  // Has to stay below the hooks above, since React needs the same hooks in the same order on each
  // render, with or without a journal.
  if (!journal) return <StatePage title={PAGE} />

  const { from, to } = window
  const title = TITLES[shown]
  // Null for the journal alone, which is what the page below tests to choose between JournalList
  // and a scrolling column.
  const Shown = STATEMENTS[shown]
  // The position counts everything up to a day, so it has no use for the first day of the window.
  // The picker, the subtitle and the file name all depend on this.
  const isPosition = shown === 'position'

  // Runs on a press and builds the table from the books of that moment. The uncollected takings
  // are fetched with read here, as a hook can't be called inside a handler. Amounts are written as
  // plain decimal strings with the shop's decimals.
  const share = () => {
    const books = { journal, uncollected: useUncollected.read(from, to) }
    const table = statementTable(shown, books, window, (amount) => toDecimalString(amount, decimals))
    // With the window ending on 2024-05-15, the position is named المركز المالي-حتى-2024-05-15.
    // The other statements take the name of their days from daysInName.
    return exportTable(`${title}-${isPosition ? `حتى-${to}` : daysInName(window)}`, table)
  }
  const exportButton = (
    <TourAnchor id="accounting.export">
      <IconButton label={`تصدير ${title}`} onPress={share}>
        <LineIcon name="share" size={20} color={c.inkSoft} />
      </IconButton>
    </TourAnchor>
  )
  // False for the position, which React draws as nothing, so the same value can be placed in both
  // layouts without a further test.
  const picker = !isPosition && (
    <TourAnchor id="accounting.period">
      <PeriodPicker value={period} onChange={setPeriod} kinds={PERIODS_WITH_LAST_MONTH} />
    </TourAnchor>
  )
  // Shared by both layouts: the journal takes it as a prop, and the others place it under the
  // statement. Only the journal offers a new adjusting entry, and only the trial balance leads to
  // the chart of accounts.
  const foot = (
    <>
      {shown === 'journal' && (
        <Button variant="secondary" onPress={() => router.push('/adjust')}>
          قيد تسوية
        </Button>
      )}
      {shown === 'trial' && (
        <Button variant="secondary" onPress={() => router.push('/ledger')}>
          دليل الحسابات
        </Button>
      )}
      <Muted size={12} align="center">
        كل الأرقام محسوبة من مستنداتك مباشرة، بلا قيد يدوي، فلا يمكن أن تختلف الدفاتر عن الأوراق التي أصدرتها.
      </Muted>
    </>
  )

  // The header and the tabs stay in place while the part below changes. The journal gets the
  // picker through its list's head, so that it scrolls with the entries. The other statements
  // share one ColumnScroll, whose key is the tab, so each change mounts it anew and does not keep
  // the scroll position of the last statement.
  return (
    <Screen>
      <PageHeader
        title={title}
        subtitle={isPosition ? `حتى ${formatDayShort(to)}` : daysCovered(window)}
        back
        action={exportButton}
      />
      <TourAnchor id="accounting.tabs">
        <Segmented options={TABS} value={shown} onChange={setShown} />
      </TourAnchor>
      {Shown === null ? (
        <JournalList
          journal={journal}
          window={window}
          head={<View style={styles.listHead}>{picker}</View>}
          foot={foot}
        />
      ) : (
        <ColumnScroll key={shown} underHeader onlyText={isPosition}>
          <View style={styles.page}>
            {picker}
            <Shown window={window} />
            {foot}
          </View>
        </ColumnScroll>
      )}
      <ModuleTour id="accounting" />
    </Screen>
  )
}

const styles = StyleSheet.create({
  page: { gap: 14 },
  listHead: { paddingHorizontal: 16, paddingBottom: 12 },
})
