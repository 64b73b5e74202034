/** The books as one workbook: which lists, and of which days. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { toggled } from '@/core/records/lists'
import { PERIODS_WITH_LAST_MONTH, type Period, windowOf } from '@/core/values/periods'
import { DATASETS } from '@/features/reports/views/datasets'
import { useCapabilities } from '@/store/team/capabilities'
import { useCurrentDay } from '@/store/views/currentDay'
import { Button } from '@/ui/controls/Button'
import { FormBar } from '@/ui/forms/FormBar'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { TickRow } from '@/ui/forms/TickRow'
import { useSubmit } from '@/ui/forms/useSubmit'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { refusalText } from '@/ui/notices/refusals'
import { Gated } from '@/ui/page/Gated'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { Panel } from '@/ui/panels/Panel'
import { PeriodPicker } from '@/ui/pickers/PeriodPicker'
import { type ExportSheetId, exportSheetsFor } from './exportFile'
import { exportWorkbook } from './exportWorkbook'

const TITLE = 'التصدير إلى Excel'

export function ExportBooks() {
  return (
    <Gated can="seeReports" title={TITLE}>
      <Choices />
    </Gated>
  )
}

/**
 * Stands outside the component, so useSubmit is handed the same function on every render.
 */
const whyNot = (error: unknown) => refusalText(error, 'تعذّر تجهيز الملف. حاول مجددًا.')

function Choices() {
  const can = useCapabilities()
  const today = useCurrentDay()
  // Holds the lists that were unticked, not those that are ticked. An empty set therefore means
  // everything is chosen, and a list that becomes available later starts out ticked.
  const [left, setLeft] = useState<ReadonlySet<ExportSheetId>>(new Set())
  const [period, setPeriod] = useState<Period>({ kind: 'all' })
  const { isBusy, error, submit } = useSubmit(whyNot)
  const offered = exportSheetsFor(can)
  // Worked out on each render from what the member may see now, so a list that is no longer
  // offered cannot stay in the request.
  const sheets = offered.filter(({ id }) => !left.has(id))
  const save = () =>
    submit(async () => {
      // When the period gives no window, only the last day is set and there is no first one.
      const window = windowOf(period, today) ?? { to: today }
      // The capabilities go along with the request, beside the ids of the lists that are still
      // ticked.
      await exportWorkbook({ ...window, sheets: sheets.map(({ id }) => id) }, can)
    })

  // The period is asked for only while a ticked list has dated rows. Hiding its panel does not
  // reset the choice, which is there again once such a list is ticked. With no list left the
  // button is disabled, so an empty request cannot be sent from here.
  return (
    <Screen>
      <PageHeader title={TITLE} subtitle="ملف واحد، ورقة لكل قائمة" back />
      <FormScroll contentContainerStyle={styles.page}>
        <Panel title="القوائم">
          {offered.map(({ id }) => (
            <TickRow
              key={id}
              divided
              label={DATASETS.get(id)?.label ?? id}
              checked={!left.has(id)}
              onPress={() => setLeft(toggled(left, id))}
            />
          ))}
        </Panel>
        {sheets.some(({ periodic }) => periodic) && (
          <Panel title="الفترة" hint="للقوائم التي لسطورها تاريخ">
            <View style={styles.body}>
              <PeriodPicker value={period} onChange={setPeriod} kinds={PERIODS_WITH_LAST_MONTH} />
            </View>
          </Panel>
        )}
      </FormScroll>
      <FormBar>
        <RefusalNote text={error} />
        <Button busy={isBusy} disabled={sheets.length === 0} onPress={save}>
          صدّر الملف
        </Button>
      </FormBar>
    </Screen>
  )
}

const styles = StyleSheet.create({
  page: { gap: 12, paddingHorizontal: 16, paddingBottom: 24 },
  body: { paddingHorizontal: 14, paddingBottom: 14 },
})
