/*
 * Warns about the rows of a project whose document is missing and lets those who may manage remove
 * them. The orphan claims and holds come from one view; holds that belong to a listed claim are
 * dropped, so one loss isn't shown twice. Both kinds are drawn by the same row, which differs in
 * its label and in the removal it is given.
 */
import { StyleSheet, View } from 'react-native'

import { removeHold } from '@/books/projects/holds'
import { removeSubClaimRow } from '@/books/projects/subcontracts/subClaims'
import { SUB_HOLD_KIND_LABEL } from '@/core/projects/subcontracts/subHolds'
import type { RecordId } from '@/core/records/record'
import { formatDayShort, type IsoDay } from '@/core/values/days'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { OrphanRow } from '@/features/projects/OrphanRow'
import { useMayManageContracts } from '@/features/projects/useMayManageContracts'
import { useFirstLoadActive } from '@/store/sync/progress'
import { useOrphanSubRows } from '@/store/views/holds'
import { useSetting } from '@/store/views/settings'
import { alertRefusal } from '@/ui/notices/refusals'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { radius } from '@/ui/theme/tokens'

/** Claims and rows that count for nothing, since the document of each is gone. */
export function SubNotices({ projectId }: { projectId: RecordId }) {
  const { c } = useTheme()
  const rows = useOrphanSubRows(projectId)
  // While the books still arrive on this device, the documents may only not be here yet.
  const isArriving = useFirstLoadActive()
  // Shows nothing while the rows are unknown, while the first load runs, or when there are none,
  // so the box doesn't appear with an empty list.
  if (!rows || isArriving || rows.claims.length + rows.holds.length === 0) return null

  // The rows of a claim go and return with it.
  const claimIds = new Set(rows.claims.map(({ id }) => id))
  // With claim A an orphan, a hold of A is left out here, while an orphan hold of claim B, which
  // isn't in the list, keeps its own row.
  const holds = rows.holds.filter(({ subClaimId = '' }) => !claimIds.has(subClaimId))
  // The removal must fit the row: a claim goes through removeSubClaimRow, a hold on its own
  // through removeHold.
  return (
    <View style={[styles.box, { backgroundColor: c.warnSoft }]}>
      <Text bold size={14} tone={c.warn}>
        سجل غير مكتمل
      </Text>
      <Text size={13} tone={c.inkSoft}>
        سطور حُذفت فاتورتها أو دفعتها، أو لم تُحفظ، فلا تُحسب في شيء. إن استُعيدت من سلة المحذوفات عاد السطر معها.
      </Text>
      {rows.claims.map(({ id, gross, date }) => (
        <Orphan
          key={id}
          label="مستخلص مقاول فرعي"
          amount={gross}
          date={date}
          onRemove={() => removeSubClaimRow(id)}
        />
      ))}
      {holds.map(({ id, kind, amount, date }) => (
        <Orphan
          key={id}
          label={SUB_HOLD_KIND_LABEL[kind]}
          amount={amount}
          date={date}
          onRemove={() => removeHold(id)}
        />
      ))}
    </View>
  )
}

/**
 * The removal returns a promise, which the row needs in order to report a failure.
 */
type OrphanProps = { label: string; amount: MoneyAmount; date: IsoDay; onRemove: () => Promise<void> }

function Orphan({ label, amount, date, onRemove }: OrphanProps) {
  const decimals = useSetting('decimals')
  const mayManage = useMayManageContracts()
  // A failure is told in an alert, as this box has no place for an error text; without the catch
  // the rejection would go unhandled.
  const remove = () => onRemove().catch((error) => alertRefusal(error, 'تعذّر الحذف'))
  // Those who may not manage contracts still see the row, but get no removal.
  return (
    <OrphanRow
      label={`${label} · ${formatMoney(amount, decimals)} · ${formatDayShort(date)}`}
      action="احذف السطر"
      onRemove={mayManage ? remove : undefined}
    />
  )
}

const styles = StyleSheet.create({
  box: { gap: 8, marginHorizontal: 14, marginBottom: 14, padding: 14, borderRadius: radius },
})
