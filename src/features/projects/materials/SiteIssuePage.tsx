/** The note that goes with goods to a site, or back from it. */

import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { type SiteIssueSheetView, siteIssueSheetTitle } from '@/core/projects/site/siteIssueSheet'
import type { RecordId } from '@/core/records/record'
import { formatCount } from '@/core/values/counted'
import { formatDay } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { DocSendBar } from '@/features/print/DocSendBar'
import { siteIssueJob } from '@/features/print/projectJobs'
import { usePrinting } from '@/features/print/usePrinting'
import { ProjectFileLink } from '@/features/projects/ProjectFileLink'
import { useRecord } from '@/store/state/snapshot'
import { useCapabilities } from '@/store/team/capabilities'
import { useUnitMoneyText } from '@/store/views/moneyText'
import { useSiteIssueSheet } from '@/store/views/projects'
import { useSetting } from '@/store/views/settings'
import { Card } from '@/ui/page/Card'
import { ColumnScroll } from '@/ui/page/ColumnScroll'
import { Gated } from '@/ui/page/Gated'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { Panel } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { StatementRow } from '@/ui/panels/statement'
import { Group } from '@/ui/settings/Group'
import { Toggle } from '@/ui/settings/rows'
import { Amount } from '@/ui/text/Amount'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'

/**
 * Stands in the gate and on the state page. A loaded note has its own title from
 * siteIssueSheetTitle.
 */
const TITLE = 'إذن صرف مواد'

/**
 * The reading of the sheet sits in a child of Gated, so its hooks run only once Gated renders what
 * it wraps.
 */
export function SiteIssuePage({ id }: { id: RecordId }) {
  return (
    <Gated can="closeAccounts" title={TITLE}>
      <IssueOf id={id} />
    </Gated>
  )
}

function IssueOf({ id }: { id: RecordId }) {
  // The view may give nothing at all. The empty object then leaves both sheet and problem
  // undefined, and the code falls through to the state page.
  const { sheet, problem } = useSiteIssueSheet(id) ?? {}
  // Read from the record and not from the sheet, because it must be known even where no sheet
  // could be made. It also feeds the link to the project's file.
  const projectId = useRecord('siteIssues', id)?.projectId
  if (sheet) return <Note sheet={sheet} projectId={projectId} />
  // A problem can mean two things. With a projectId the record is there but cannot be printed;
  // without one the issue is reported as not existing.
  const title = projectId ? 'لا يُطبع هذا الإذن' : 'هذا الإذن غير موجود'
  // As long as there is no problem to tell, empty stays undefined, so a note that has not been
  // read yet is not announced as missing.
  return <StatePage title={TITLE} empty={problem ? { title, body: problem } : undefined} />
}

type NoteProps = { sheet: SiteIssueSheetView; projectId: RecordId | undefined }

function Note({ sheet, projectId }: NoteProps) {
  const { seeCost } = useCapabilities()
  // Starts as false each time the page is mounted, so costs are shown and printed only after they
  // are asked for.
  const [isAsked, setAsked] = useState(false)
  // Both conditions are needed. If seeCost is lost while the page is open, the toggle goes away
  // but isAsked may still be true; this line then turns the costs off on the screen and in the
  // print job.
  const withCost = seeCost && isAsked
  const { issueId, projectName, site, note } = sheet
  // The print job gets the same withCost as the Goods panel below, so the paper and the screen
  // agree on whether costs appear. The target is handed in by usePrinting when it calls for the
  // job.
  const printing = usePrinting((target) => siteIssueJob(issueId, target, { withCost }), 'مشاركة الإذن')
  return (
    <Screen>
      <PageHeader
        title={siteIssueSheetTitle(sheet)}
        subtitle={[projectName, site].filter(Boolean).join(' · ')}
        back
      />
      <ColumnScroll underHeader>
        <View style={styles.page}>
          <DocSendBar paper="a5" printing={printing} failure="تعذّر تجهيز الإذن. حاول مجددًا." />
          {seeCost && (
            <Group>
              <Toggle
                label="اطبع بالتكلفة"
                hint="يضيف تكلفة الوحدة وقيمة كل صنف والإجمالي. النسخة التي تذهب للموقع اطبعها بدونها."
                value={isAsked}
                onChange={setAsked}
              />
            </Group>
          )}
          <Goods sheet={sheet} withCost={withCost} />
          <Destination sheet={sheet} />
          {note ? <Muted size={12.5}>{note}</Muted> : null}
          {projectId && <ProjectFileLink id={projectId} name={projectName} />}
        </View>
      </ColumnScroll>
    </Screen>
  )
}

/**
 * Draws the lines of the sheet in their given order and keys them by position, so two lines for
 * the same product do not clash. With costs, each row gains its unit cost and value, and a total
 * row closes the panel.
 */
function Goods({ sheet, withCost }: { sheet: SiteIssueSheetView; withCost: boolean }) {
  const written = useUnitMoneyText()
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  // The total comes ready from the sheet and is not added up here. A direction of 'back' gives the
  // title for returned goods, and any other value the title for goods sent out.
  const { direction, lines, total } = sheet
  return (
    <Panel title={direction === 'back' ? 'ما رجع من الموقع' : 'ما خرج للموقع'} icon="box">
      {lines.map(({ name, unit, qty, unitCost, value }, place) => (
        <PanelRow
          key={String(place)}
          title={name}
          subtitle={withCost ? `${written(unitCost)} للوحدة` : undefined}
          trailing={
            <>
              <Text bold size={14}>
                {[formatCount(qty), unit].filter(Boolean).join(' ')}
              </Text>
              {withCost && <Amount value={value} />}
            </>
          }
        />
      ))}
      {withCost && (
        <StatementRow
          label="الإجمالي بالتكلفة"
          value={formatMoney(total, decimals)}
          symbol={symbol}
          total
          divided
        />
      )}
    </Panel>
  )
}

/**
 * Name, site and customer are each left out when empty, so no blank lines appear. The date is
 * written in the format chosen in the settings.
 */
function Destination({ sheet }: { sheet: SiteIssueSheetView }) {
  const { projectName, site, customerName, date } = sheet
  const day = formatDay(date, useSetting('dateFormat'))
  return (
    <Card style={styles.destination}>
      <Muted size={12}>المشروع</Muted>
      {projectName ? <Text bold>{projectName}</Text> : null}
      {site ? <Text size={14}>{site}</Text> : null}
      {customerName ? <Text size={14}>{`العميل: ${customerName}`}</Text> : null}
      <Muted>{day}</Muted>
    </Card>
  )
}

const styles = StyleSheet.create({ page: { gap: 14 }, destination: { gap: 2 } })
