/** One claim of a subcontractor, as he gets it: this claim, those before it, and both together. */

import { StyleSheet, View } from 'react-native'
import { formatPercent } from '@/core/projects/percents'
import {
  type SubClaimColumn,
  type SubClaimSheetView,
  subClaimLines,
} from '@/core/projects/subcontracts/subClaimSheet'
import { subClaimTitle } from '@/core/projects/subcontracts/subClaims'
import type { RecordId } from '@/core/records/record'
import { formatDay } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { DocSendBar } from '@/features/print/DocSendBar'
import { subClaimJob } from '@/features/print/projectJobs'
import { usePrinting } from '@/features/print/usePrinting'
import { ProjectFileLink } from '@/features/projects/ProjectFileLink'
import { useRecord } from '@/store/state/snapshot'
import { useSubClaimSheet } from '@/store/views/holds'
import { useSetting } from '@/store/views/settings'
import { ColumnScroll } from '@/ui/page/ColumnScroll'
import { Gated } from '@/ui/page/Gated'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { BalanceCard } from '@/ui/panels/figures'
import { Sheet, StatementRow } from '@/ui/panels/statement'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'

/**
 * Shared by the gate and the page for a missing claim; a claim that is found has its number in the
 * title instead.
 */
const TITLE = 'مستخلص مقاول فرعي'

/**
 * Shown when no record of the claim gives a project, so there is nothing left to point to.
 */
const GONE = { title: 'هذا المستخلص غير موجود', body: 'ربما حُذف من جهاز آخر.' } as const

/**
 * Shown when the claim's record is still there but no sheet can be made of it; the text tells the
 * user that restoring the bill brings the claim back.
 */
const BILL_GONE = {
  title: 'حُذفت فاتورة هذا المستخلص',
  body: 'لا يُطبع مستخلص حُذفت فاتورته. إن استُعيدت من سلة المحذوفات عاد معها.',
} as const

/**
 * The claim is read in ClaimOf, below the gate, so its hooks don't run unless the gate renders its
 * children.
 */
export function SubClaimPage({ id }: { id: RecordId }) {
  return (
    <Gated can="manageExpenses" title={TITLE}>
      <ClaimOf id={id} />
    </Gated>
  )
}

function ClaimOf({ id }: { id: RecordId }) {
  // Has three outcomes: a sheet, null when there is none to show, and undefined when that isn't
  // known yet. The last two must stay apart, or a claim would be called missing too early.
  const sheet = useSubClaimSheet(id)
  // Read from the record itself, apart from the sheet, because it is also needed when the sheet is
  // null: it then tells a claim without its bill from a claim that is gone.
  const projectId = useRecord('subClaims', id)?.projectId
  if (!sheet) {
    const missing = projectId ? BILL_GONE : GONE
    // The reason is passed for null alone; for undefined the page gets the title and no
    // explanation.
    return <StatePage title={TITLE} empty={sheet === null ? missing : undefined} />
  }

  // From here on the sheet is present, and the parts below take their figures from it instead of
  // reading the claim again.
  const { number, supplierName, projectName, current, previous, toDate, note } = sheet
  // The first claim has nothing before it, so the middle column is left out: claim 1 shows two
  // columns, claim 3 shows three. The link to the project depends on the record's projectId, the
  // name on it comes from the sheet.
  return (
    <Screen>
      <PageHeader
        title={subClaimTitle(number)}
        subtitle={[supplierName, projectName].filter(Boolean).join(' · ')}
        back
      />
      <ColumnScroll underHeader>
        <View style={styles.page}>
          <Paper sheet={sheet} />
          <Due sheet={sheet} />
          <Contract sheet={sheet} />
          <Column title="هذا المستخلص" column={current} sheet={sheet} />
          {number > 1 && <Column title="السابق" column={previous} sheet={sheet} />}
          <Column title="الإجمالي حتى تاريخه" column={toDate} sheet={sheet} />
          {note ? <Muted>{note}</Muted> : null}
          {projectId && <ProjectFileLink id={projectId} name={projectName} />}
        </View>
      </ColumnScroll>
    </Screen>
  )
}

type PartProps = { sheet: SubClaimSheetView }

function Paper({ sheet: { claimId } }: PartProps) {
  // The job is built from the claim's id for the target that is asked for, not from the figures
  // drawn on this page.
  const printing = usePrinting((target) => subClaimJob(claimId, target), 'مشاركة المستخلص')
  return <DocSendBar paper="a4" printing={printing} failure="تعذّر تجهيز المستخلص. حاول مجددًا." />
}

/**
 * The amount is the net of this claim alone, not the net to date. The line under it joins the day
 * and the reference, or gives the day by itself when the claim has no reference.
 */
function Due({ sheet: { current, date, ref } }: PartProps) {
  const day = formatDay(date, useSetting('dateFormat'))
  return (
    <BalanceCard label="الصافي المستحق عن هذا المستخلص" amount={current.net}>
      <Muted size={12.5}>{ref ? `${day} · مرجعه: ${ref}` : day}</Muted>
    </BalanceCard>
  )
}

/**
 * Supplier and trade share one line, and an empty one drops out together with its separator. Scope
 * and site get a line each when they are filled.
 */
function Contract({ sheet }: PartProps) {
  const { supplierName, trade, scope, site, value, pct } = sheet
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  return (
    <Sheet title="العقد">
      <View style={styles.work}>
        <Text bold>{[supplierName, trade].filter(Boolean).join(' · ')}</Text>
        {[scope, site].map((line) => (line ? <Muted key={line}>{line}</Muted> : null))}
      </View>
      <StatementRow label="قيمة العقد" value={formatMoney(value, decimals)} symbol={symbol} divided />
      <StatementRow label="المنجز حتى تاريخه" value={`${pct}%`} divided />
    </Sheet>
  )
}

/**
 * Draws one column of the claim. The three columns take their rows from the same subClaimLines, so
 * they agree in labels and order and differ in amounts.
 */
function Column({ title, column, sheet }: PartProps & { title: string; column: SubClaimColumn }) {
  const { retentionPct } = sheet
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  // Each key picks its amount out of the column. The retention label also carries its percentage,
  // as "(10%)" for 10, and stays plain when the percentage is 0; the net row is set as the total.
  return (
    <Sheet title={title}>
      {subClaimLines(sheet).map(([label, key]) => (
        <StatementRow
          key={key}
          label={key === 'retention' && retentionPct ? `${label} (${formatPercent(retentionPct)}%)` : label}
          value={formatMoney(column[key], decimals)}
          symbol={symbol}
          total={key === 'net'}
          divided
        />
      ))}
    </Sheet>
  )
}

const styles = StyleSheet.create({
  page: { gap: 14 },
  work: { gap: 2, paddingHorizontal: 14, paddingBottom: 12 },
})
