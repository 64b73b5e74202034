/** One report on a page of its own, for the days that the reader picks. */
import { useLocalSearchParams } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { ReportGroup } from '@/core/reports/reportKinds'
import { DEFAULT_PERIOD } from '@/core/reports/reportPeriods'
import type { IsoDay } from '@/core/values/days'
import { PERIODS_WITH_LAST_MONTH, type Period } from '@/core/values/periods'
import { ReportActions } from '@/features/reports/card/ReportActions'
import { ReportBody } from '@/features/reports/card/ReportBody'
import { isRefusal } from '@/features/reports/kit'
import { REPORT_BREAKDOWNS } from '@/features/reports/registry'
import { useCapabilities } from '@/store/team/capabilities'
import { useCurrentDay } from '@/store/views/currentDay'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { Card } from '@/ui/page/Card'
import { ColumnScroll } from '@/ui/page/ColumnScroll'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { DayField } from '@/ui/pickers/DayField'
import { PeriodPicker } from '@/ui/pickers/PeriodPicker'
import { Picker } from '@/ui/pickers/Picker'
import { isListed, LISTED_REPORTS, type ListedKind } from './offeredReports'
import { askedDays, usualDays } from './reportDays'
import { useReport } from './useReport'

/**
 * The type demands a label for every group, so a new kind of group won't compile until it is named
 * here.
 */
const GROUP_LABEL: Readonly<Record<ReportGroup, string>> = {
  product: 'حسب الصنف',
  customer: 'حسب الزبون',
  supplier: 'حسب المورّد',
  category: 'حسب التصنيف',
  invoice: 'فاتورة فاتورة',
  day: 'حسب اليوم',
  week: 'حسب الأسبوع',
  month: 'حسب الشهر',
  method: 'حسب طريقة الدفع',
  project: 'حسب المشروع',
  seller: 'حسب البائع',
}

/**
 * The control is typed as the plain input, so whatever takes its place must accept the same
 * placeholder, value and change handler.
 */
type Question = { readonly label: string; readonly example: string; readonly Control: typeof Input }

/** What some reports can't know by themselves, and ask for in their notes. */
const QUESTIONS: Readonly<Partial<Record<ListedKind, Question>>> = {
  zakat: { label: 'سعر غرام الذهب اليوم', example: '0', Control: NumericInput },
  fx_position: { label: 'سعر الصرف اليوم', example: 'مثل: دولار 7.25', Control: Input },
  recipe_costs: { label: 'أعلى تكلفة تقبلها، % من السعر', example: '35', Control: NumericInput },
}

const UNKNOWN = { icon: 'chart', title: 'لا يوجد تقرير بهذا الاسم' } as const

const CLOSED = { icon: 'lock', title: 'هذا التقرير ليس ضمن صلاحياتك' } as const

/**
 * The kind comes from the route and can be any text. It is checked before the report is mounted,
 * so the component below can look up its title and period without a fallback.
 */
export function ReportPage() {
  const { kind } = useLocalSearchParams<{ kind: string }>()
  // The key makes a change of kind mount a new report. Without it, the days, group and answer
  // chosen for one report would carry over to the next, whose groups or question may differ.
  return isListed(kind) ? <Report key={kind} kind={kind} /> : <StatePage title="التقارير" empty={UNKNOWN} />
}

/**
 * Holds what the reader has chosen, turns it into one request and draws the result. A change to
 * any control alters the request, and useReport gets the new one on the next render.
 */
function Report({ kind }: { kind: ListedKind }) {
  const { title } = LISTED_REPORTS[kind]
  // Decides both which picker of days is shown and which days are sent, so the two must follow the
  // same cases.
  const usual = DEFAULT_PERIOD[kind]
  const can = useCapabilities()
  const today = useCurrentDay()
  // The usual days serve only as the starting value, and later renders keep what the reader
  // picked.
  const [period, setPeriod] = useState<Period>(usualDays(kind))
  // Stays undefined until a day is picked. The field then shows today, while the request names no
  // end of its own.
  const [until, setUntil] = useState<IsoDay>()
  const [group, setGroup] = useState<ReportGroup>()
  // One text serves as the answer to whichever question the report has, and it is sent as the
  // target of the request.
  const [answer, setAnswer] = useState('')
  const question = QUESTIONS[kind]
  // Reports without breakdowns have no entry here, and their picker is left out.
  const groups = REPORT_BREAKDOWNS.get(kind)
  // A report on a state gets only its last day, a report on today gets no days at all, and the
  // others get the start and end of the chosen period.
  const days = usual === 'as_of' ? { to: until } : usual === 'today_only' ? {} : askedDays(period)
  // The capabilities go along with the request, so a refusal comes back as a result in place of a
  // report.
  const report = useReport({ kind, ...days, group_by: group, target: answer, compare: true }, can)

  // This return must stay below the hooks, which have to run in the same order on every render. A
  // report that isn't there yet is not a refusal: it falls through to the loading card, under the
  // title from the list.
  if (report && isRefusal(report)) return <StatePage title={title} empty={CLOSED} />
  return (
    <Screen>
      <PageHeader title={report?.view.title ?? title} subtitle={report?.view.period} back />
      <ColumnScroll underHeader>
        <View style={styles.page}>
          {usual === 'as_of' && (
            <DayField accessibilityLabel="حتى يوم" flow={false} value={until ?? today} onChange={setUntil} />
          )}
          {usual !== 'as_of' && usual !== 'today_only' && (
            <PeriodPicker value={period} onChange={setPeriod} kinds={PERIODS_WITH_LAST_MONTH} />
          )}
          {groups && (
            <Picker
              title="التفصيل"
              placeholder="التفصيل المعتاد"
              flow={false}
              value={group}
              options={groups.map((value) => ({ value, label: GROUP_LABEL[value] }))}
              onChange={setGroup}
            />
          )}
          {question && (
            <Field label={question.label}>
              <question.Control placeholder={question.example} value={answer} onChangeText={setAnswer} />
            </Field>
          )}
          {report ? (
            <>
              <Card>
                <ReportBody view={report.view} />
              </Card>
              <ReportActions view={report.view} />
            </>
          ) : (
            <LoadingCard />
          )}
        </View>
      </ColumnScroll>
    </Screen>
  )
}

const styles = StyleSheet.create({ page: { gap: 12 } })
