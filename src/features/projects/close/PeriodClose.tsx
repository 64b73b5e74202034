/** The contractor's close of a period: what each project brought, what the company cost, and what is left. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { PeriodClose as Close } from '@/core/projects/close/periodClose'
import type { RecordId } from '@/core/records/record'
import type { ReportFigure } from '@/core/reports/reportView'
import { wordsFor } from '@/core/trade/words'
import { formatDay, startOfMonth } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { ExportButtons } from '@/features/reports/card/ExportButtons'
import { inkOf } from '@/features/reports/card/ink'
import {
  type CloseFormat,
  type CloseOptions,
  periodCloseReport,
  periodCloseView,
  shownOf,
} from '@/features/reports/periodCloseView'
import { useRecord } from '@/store/state/snapshot'
import { useCurrentDay } from '@/store/views/currentDay'
import { usePeriodClose } from '@/store/views/projects'
import { useSetting, useSettings, useWords } from '@/store/views/settings'
import { Gated } from '@/ui/page/Gated'
import { ModuleGate } from '@/ui/page/ModuleGate'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { Panel, PanelEmpty, PanelSlice } from '@/ui/panels/Panel'
import { Stat } from '@/ui/panels/Stat'
import { RecordList } from '@/ui/rows/RecordList'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { OneProject, PeriodChoice, ViewChoice } from './CloseChoices'
import { CompanyClose } from './CompanyClose'
import { type ClosePeriod, closeDays } from './closeDays'
import { type CloseItem, closeItems } from './closeItems'
import { CostLine, ProjectClose, RoundBox } from './ProjectClose'

/**
 * One title for both gates and for the page itself, so the heading stays the same whether the
 * report is open or not.
 */
const TITLE = 'تقرير إغلاق الفترة'

const LOCKED = {
  icon: 'lock',
  title: 'التقرير لصاحب العمل',
  body: 'يُفتح لمن له صلاحية التقارير والتكلفة والربح.',
} as const

/**
 * What a link may carry. All three are optional, and `from` and `to` make a custom period only
 * when both are there.
 */
type PeriodCloseProps = Partial<Pick<ClosePeriod, 'from' | 'to'>> & { project?: RecordId }

/**
 * The gates stand outside CloseOf, so its hooks, the close among them, run only once both gates
 * draw their children. Hooks that read costs belong in CloseOf, not here.
 */
export function PeriodClose(link: PeriodCloseProps) {
  const { projects } = useWords()
  const off = { title: `${projects} غير مفعّلة`, body: 'فعّلها من «نوع النشاط» في الإعدادات.' }
  return (
    <ModuleGate module="projects" title={TITLE} off={off}>
      <Gated can={['seeReports', 'seeCost']} title={TITLE} locked={LOCKED}>
        <CloseOf {...link} />
      </Gated>
    </ModuleGate>
  )
}

/**
 * Holds the three choices of the page: the period, whether details are drawn, and the one project
 * asked for. Everything else is worked out from them on each render, so a change of choice reaches
 * the list, the headline and the export together.
 */
function CloseOf({ from, to, project }: PeriodCloseProps) {
  const today = useCurrentDay()
  // Read from the link on the first render only; a later change of the link or of the day doesn't
  // reset the choice. Without a link on 2024-12-18 it starts as this month, with 2024-12-01 and
  // 2024-12-18 held ready for a custom period. `||` lets an empty day in the link fall back as
  // well.
  const [period, setPeriod] = useState<ClosePeriod>(() => ({
    kind: from && to ? 'custom' : 'this_month',
    from: from || startOfMonth(today),
    to: to || today,
  }))
  // A link to one project opens with its details. The choice stands on its own afterwards, so
  // going back to all projects leaves it as it was.
  const [detail, setDetail] = useState(Boolean(project))
  const [asked, setAsked] = useState(project)
  // A link may name a project that is gone. Then all of them are shown.
  const only = useRecord('projects', asked)?.id
  // `label` is split off because it is only for reading: the window that asks for the close holds
  // just the two days. Custom days in the wrong order, or that don't exist, are already put right
  // here.
  const { label, ...window } = closeDays(period, today)
  // Nothing is there until the close is. Then `shown` and `view` are undefined too, the list gets
  // undefined instead of an empty array, and the headline and foot are left out. That keeps "no
  // close yet" apart from "no projects in this period".
  const close = usePeriodClose(window, only)
  const { shown } = close ? shownOf(close, only) : { shown: undefined }
  const format = useCloseFormat()
  // The details aren't asked for: the list below draws them itself.
  const view = close && periodCloseView(close, format, { only })

  return (
    <Screen>
      <PageHeader title={TITLE} subtitle={label} back />
      <RecordList
        rows={shown && closeItems(shown, detail)}
        keyOf={({ key }) => key}
        kindOf={({ kind }) => kind}
        head={
          <View style={styles.head}>
            <PeriodChoice period={period} onChange={setPeriod} />
            <View style={[styles.inset, styles.choices]}>
              <ViewChoice detail={detail} onChange={setDetail} />
              {only && <OneProject id={only} onAll={() => setAsked(undefined)} />}
              {view && <Headline figures={view.headline} />}
            </View>
          </View>
        }
        empty={<NoProjects />}
        foot={
          close &&
          view && (
            <Foot close={close} notes={view.notes} label={label} format={format} options={{ detail, only }} />
          )
        }
      >
        {(item) => (
          <View style={item.isLast && styles.endOfProject}>
            <PanelSlice first={item.kind === 'project'} last={item.isLast}>
              <Item item={item} />
            </PanelSlice>
          </View>
        )}
      </RecordList>
    </Screen>
  )
}

/**
 * The two early returns leave only the project kind for the last line. A new kind in CloseItem
 * needs its own branch before it.
 */
function Item({ item }: { item: CloseItem }) {
  if (item.kind === 'round') return <RoundBox round={item.round} />
  if (item.kind === 'cost') return <CostLine line={item.line} />
  return <ProjectClose project={item.project} isDetailed={item.isDetailed} />
}

/**
 * The tiles are keyed by label, so no two figures of a headline may share one.
 */
function Headline({ figures }: { figures: readonly ReportFigure[] }) {
  const { c } = useTheme()
  const symbol = useSetting('currencySymbol')
  return (
    <View style={styles.tiles}>
      {figures.map(({ label, value, tone }) => (
        <Stat key={label} label={label} value={value} symbol={symbol} tone={inkOf(tone, c)} />
      ))}
    </View>
  )
}

type FootProps = {
  close: Close
  notes: readonly string[]
  label: string
  format: CloseFormat
  options: CloseOptions
}

/**
 * Once a single project is chosen the company's panels are left out, as they speak for all
 * projects. `options` also goes into the exported report, so the file follows the same choice of
 * project and detail as the screen. The report is built when ExportButtons calls `reportOf`, and
 * `asOf` is the time of that call, not of the render.
 */
function Foot({ close, notes, label, format, options }: FootProps) {
  return (
    <View style={[styles.inset, styles.head]}>
      {!options.only && <CompanyClose close={close} label={label} />}
      <ExportButtons
        pdfLabel="طباعة / PDF"
        failed="تعذّر تجهيز الملف. حاول مجددًا."
        tag="period close export"
        reportOf={() => periodCloseReport(close, format, { ...options, period: label, asOf: Date.now() })}
      />
      {notes.map((note) => (
        <Muted key={note} size={12}>
          {note}
        </Muted>
      ))}
    </View>
  )
}

function NoProjects() {
  const { project, projects } = useWords()
  return (
    <View style={styles.endOfProject}>
      <Panel title={projects} icon="folder">
        <PanelEmpty
          title={`لا ${projects} في هذه الفترة`}
          body={`يظهر هنا كل ${project} صُرف عليه أو استُلم له شيء، أو بقي له رصيد مع العميل.`}
        />
      </Panel>
    </View>
  )
}

/**
 * The screen's view and the exported report are both given this one format, so an amount or a day
 * is written alike in each. A new object is made on every render, so it can't serve as a stable
 * dependency of a memo or an effect.
 */
function useCloseFormat(): CloseFormat {
  const settings = useSettings()
  const { decimals, dateFormat } = settings
  return {
    money: (amount) => formatMoney(amount, decimals),
    day: (day) => formatDay(day, dateFormat),
    words: wordsFor(settings),
  }
}

const styles = StyleSheet.create({
  inset: { paddingHorizontal: 16 },
  head: { gap: 12 },
  choices: { gap: 12, paddingBottom: 12 },
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  endOfProject: { paddingBottom: 12 },
})
