/*
 * Shows what the plan of a chosen file would do and lets the user correct how it is read before
 * apply is pressed. The plan is turned into lines, narrowed by the filter and drawn in a list
 * whose head holds the choices and the counts. Corrections to the kind or the columns go back
 * through state, which is also where the next plan comes from. The filter is the one thing kept
 * here. Once progress is set, the choices and buttons give way to the progress and its stop
 * button.
 */
import { memo, useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { ColumnMapping, ImportKind } from '@/core/imports/kinds'
import { listsCosts } from '@/core/imports/sellingPrices'
import type { PartyKind } from '@/core/parties/partyEntry'
import { counted, countedSubject } from '@/core/values/counted'
import { formatNumber } from '@/core/values/numbers'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { Segmented } from '@/ui/controls/Segmented'
import { FormBar } from '@/ui/forms/FormBar'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { TextLink } from '@/ui/forms/TextLink'
import { Caution } from '@/ui/notices/Caution'
import { RunProgress } from '@/ui/notices/RunProgress'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { PageHeader } from '@/ui/page/PageHeader'
import { Quiet } from '@/ui/panels/Panel'
import { PanelList } from '@/ui/panels/PanelList'
import { PanelRow } from '@/ui/panels/PanelRow'
import { useMoneyFigure } from '@/ui/text/MoneyColumn'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { FileChoices } from './FileChoices'
import { linesOf, type PlannedLine, sizeOf } from './plannedFile'
import { hasProblem, lineOf, previewRow } from './previewRow'
import type { ChosenFile, ImportState } from './useImport'
import { KIND_NOUN, kindObject } from './words'

type Filter = 'all' | 'problems' | 'skipped'

/**
 * Taken from the line itself and not from its position in the list, so a line keeps its key when a
 * filter hides those before it.
 */
const keyOf = (line: PlannedLine) => String(lineOf(line))

/**
 * The two narrower filters are separate tests, one on problems and one on the outcome, and nothing
 * here keeps a line from passing both.
 */
const SHOWN: Readonly<Record<Filter, (line: PlannedLine) => boolean>> = {
  all: () => true,
  problems: hasProblem,
  skipped: ({ outcome }) => outcome === 'skip',
}

/** Another choice may have left nothing for a filter, which is then no longer offered. */
function shownOf(all: readonly PlannedLine[], filter: Filter) {
  // Returns the filter in force along with its lines, so the control and the list agree. If
  // 'skipped' was asked for and no line is skipped any more, the result is the full list under
  // 'all'. Without a plan it is an empty list, also under 'all'.
  const lines = all.filter(SHOWN[filter])
  return lines.length > 0 ? { lines, filter } : { lines: all, filter: 'all' as const }
}

/** What the chosen file would do, line by line, until the user agrees. */
export function ImportPreview({ state, file }: { state: ImportState; file: ChosenFile }) {
  const { kind, plan, error, isReading, progress } = state
  // The wish is kept even when shownOf falls back to 'all', so the filter takes hold again if a
  // later plan has lines for it.
  const [asked, setFilter] = useState<Filter>('all')
  // Besides sparing the work, this keeps the same array from one render to the next while plan and
  // filter stand. PlannedLines compares lines by identity, so a fresh array at each report of
  // progress would draw the list again.
  const { lines, filter } = useMemo(() => shownOf(plan ? linesOf(plan) : [], asked), [plan, asked])
  // Lines can be planned and still leave nothing to write, so the button depends on this size and
  // not on the plan being there. At zero it is disabled and says so. It is also disabled during a
  // reading, when the plan on screen may be about to be replaced.
  const size = plan ? sizeOf(plan) : 0
  // The bar needs progress, a plan or an error to appear. An error can stand without a plan, and
  // then the offer to read the file as a likelier kind is the way forward.
  return (
    <>
      <PageHeader
        title={`استيراد ${kindObject(kind)}`}
        subtitle={file.name}
        back
        action={!progress && <TextLink label="ملف آخر" onPress={state.forget} />}
      />
      <PlannedLines state={state} file={file} lines={lines} filter={filter} onFilter={setFilter} />
      {(progress || plan || error) && (
        <FormBar>
          <RefusalNote text={error} />
          {!progress && file.likelier && (
            <OtherKind kind={file.likelier} isDoubt={!error} onPress={state.changeKind} />
          )}
          {!progress && plan?.kind === 'products' && listsCosts(plan.plan.rows) && (
            <PricesInDoubt mapping={file.mapping} onChange={state.changeMapping} />
          )}
          {progress && (
            <RunProgress title="جارٍ الاستيراد…" label="تقدّم الاستيراد" {...progress} onStop={state.stop} />
          )}
          {plan && !progress && (
            <Button disabled={size === 0 || isReading} onPress={state.apply}>
              {size > 0 ? `استورد ${counted(size, KIND_NOUN[kind])}` : 'لا شيء يُستورد'}
            </Button>
          )}
        </FormBar>
      )}
    </>
  )
}

type OtherKindProps = {
  kind: ImportKind
  /** It can be read as what it was taken for, too. */
  isDoubt: boolean
  /**
   * Called with the kind that is offered, so changeKind can be handed in directly.
   */
  onPress: (kind: ImportKind) => void
}

/** The way on for whoever has chosen his customers where products are read. */
function OtherKind({ kind, isDoubt, onPress }: OtherKindProps) {
  // In doubt the file can also be imported as it is, so a caution explains the offer and its
  // button stays soft beside the main one. After an error the refusal has been told already, and
  // this button becomes the primary one.
  return (
    <>
      {isDoubt && <Caution>{`عناوين هذا الملف عناوين قائمة ${kindObject(kind)}.`}</Caution>}
      <Button variant={isDoubt ? 'soft' : 'primary'} onPress={() => onPress(kind)}>
        {`اقرأه كقائمة ${kindObject(kind)}`}
      </Button>
    </>
  )
}

type PricesInDoubtProps = { mapping: ColumnMapping; onChange: (mapping: ColumnMapping) => void }

/** The way on for whoever has the list of a supplier, whose prices are what the shop pays. */
function PricesInDoubt({ mapping, onChange }: PricesInDoubtProps) {
  const asCosts = () => {
    // A field is fed by one column, and that of the costs was empty.
    const others = [...mapping].filter(([, field]) => field !== 'costPrice')
    // The columns keep their places and just the field changes: 0 to name and 1 to salePrice
    // become 0 to name and 1 to costPrice. No column feeds the selling price afterwards, so the
    // one in the books is left as it was.
    onChange(new Map(others.map(([at, field]) => [at, field === 'salePrice' ? 'costPrice' : field])))
  }
  return (
    <>
      <Caution>هذه الأسعار أقل بكثير مما تبيع به، كأنها أسعار المورّد. إن استوردتها صرت تبيع بها.</Caution>
      <Button variant="soft" onPress={asCosts}>
        هي أسعار الشراء، لا البيع
      </Button>
    </>
  )
}

/**
 * The filter here is the one in force, as shownOf gave it, which can differ from the one last
 * pressed.
 */
type CountsProps = { state: ImportState; filter: Filter; onFilter: (filter: Filter) => void }

/**
 * The lines arrive already filtered, while the counts are read from the whole plan in state.
 */
type PlannedLinesProps = CountsProps & { file: ChosenFile; lines: readonly PlannedLine[] }

/** While a run lasts it tells of its progress several times a second, for which no line is drawn again. */
const PlannedLines = memo(
  function PlannedLines({ state, file, lines, filter, onFilter }: PlannedLinesProps) {
    // The comparison at the end skips a redraw when progress is set both before and after, with
    // the same lines and filter. The start and the end of a run therefore still redraw, which
    // removes the choices and brings them back. Other props that change during a run, the file
    // among them, do not show until it ends.
    const { plan, isReading, progress } = state
    // The loading card waits for there to be no plan, so during another reading the earlier lines
    // stay in view. Without a plan the list also has no text for being empty, as that would claim
    // something about a file not yet understood.
    return (
      <PanelList
        rows={lines}
        keyOf={keyOf}
        question={filter}
        hasFields
        head={
          <View style={styles.head}>
            {!progress && <FileChoices state={state} file={file} />}
            {plan && <Counts state={state} filter={filter} onFilter={onFilter} />}
            {isReading && !plan && <LoadingCard />}
          </View>
        }
        empty={plan ? <Quiet>لا سطر هنا.</Quiet> : null}
      >
        {(line) => <Line line={line} party={plan && 'party' in plan ? plan.party : undefined} />}
      </PanelList>
    )
  },
  (before, after) =>
    before.state.progress !== undefined &&
    after.state.progress !== undefined &&
    before.lines === after.lines &&
    before.filter === after.filter,
)

/** What will happen in figures, and the way to the lines that need a look. */
function Counts({ state: { plan, kind }, filter, onFilter }: CountsProps) {
  if (!plan) return null
  const { added, skipped } = plan.plan
  // Not every kind of plan has these counts. The test for 'updated' narrows the type, and a plan
  // without it counts as zero updates and zero problems, which also removes the problems filter.
  const { updated = 0, problems = 0 } = 'updated' in plan.plan ? plan.plan : {}
  const strangers = 'newCustomers' in plan.plan ? plan.plan.newCustomers : 0
  // The new lines are told even at zero, the other parts just above it. Three new, none updated
  // and one skipped give two parts joined by a dot.
  const words = [
    `${formatNumber(added)} جديد`,
    updated > 0 && `${formatNumber(updated)} تحديث`,
    skipped > 0 && `${formatNumber(skipped)} لن يُستورد`,
    strangers > 0 && `يُضاف معها ${countedSubject(strangers, KIND_NOUN.customers)}`,
  ]
  // A filter is offered when its count is above zero. If 'all' is left alone there is nothing to
  // choose between, and the control is not drawn.
  const filters = [
    { value: 'all' as const, label: 'الكل' },
    ...(problems > 0 ? [{ value: 'problems' as const, label: `فيها خلل ${formatNumber(problems)}` }] : []),
    ...(skipped > 0 ? [{ value: 'skipped' as const, label: `لن تُستورد ${formatNumber(skipped)}` }] : []),
  ]
  return (
    <>
      <Text role="status" bold size={15}>
        {words.filter(Boolean).join(' · ')}
      </Text>
      {kind !== 'invoices' && problems > 0 && (
        <Muted size={12.5}>ما لم يُفهم من خانات الملف يُترك كما هو، ويُستورد باقي سطره.</Muted>
      )}
      {filters.length > 1 && <Segmented options={filters} value={filter} onChange={onFilter} />}
    </>
  )
}

function Line({ line, party }: { line: PlannedLine; party: PartyKind | undefined }) {
  const { c } = useTheme()
  const write = useMoneyFigure(useSetting('decimals'))
  // The party comes from plans that carry one and is undefined for the others. It goes to
  // previewRow, which settles the words and figures, so this component just lays them out.
  const { title, detail, figure, figureNow, isSkipped, issues } = previewRow(line, party)
  // Both figures are compared with undefined, so a zero is still written. When a present value is
  // known it stands muted before the arrow and the new one bold after it, as in 25 and then 16.5.
  return (
    <PanelRow
      title={title}
      titleColor={isSkipped ? c.muted : undefined}
      subtitle={detail}
      subtitleLines={2}
      below={issues?.map(({ level, text }) => (
        <Text key={text} size={12} tone={level === 'problem' ? c.warn : c.muted}>
          {text}
        </Text>
      ))}
      trailing={
        figure !== undefined && (
          <Text>
            {figureNow !== undefined && (
              <>
                <Num tone={c.muted}>{write(figureNow)}</Num>
                {' ← '}
              </>
            )}
            <Num bold tone={isSkipped ? c.muted : undefined}>
              {write(figure)}
            </Num>
          </Text>
        )
      }
    />
  )
}

const styles = StyleSheet.create({ head: { gap: 12, paddingHorizontal: 16, paddingBottom: 12 } })
