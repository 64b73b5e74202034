/*
 * Draws one debtor of the collector's list: the age of his debt and his routes, his open cheques,
 * what he owes and his credit mark. The row either opens him or, during a selection, ticks him.
 */
import { StyleSheet, View } from 'react-native'
import { byId } from '@/core/records/lists'
import type { CollectionRow } from '@/core/wholesale/collections'
import { CreditMark } from '@/features/wholesale/CreditMark'
import { useOpenCheques } from '@/store/views/lists'
import { useMoneyText } from '@/store/views/moneyText'
import { useRoutes } from '@/store/views/wholesale'
import { PanelRow } from '@/ui/panels/PanelRow'
import type { RowRecord } from '@/ui/rows/rowRecord'
import type { SelectionState } from '@/ui/rows/useSelection'
import { Amount } from '@/ui/text/Amount'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { debtAgeLine, openChequesLine } from './collectionWords'

type CollectionLineProps = {
  row: CollectionRow
  record: RowRecord | undefined
  onOpen: () => void
  /** While customers are being ticked: their rows then do nothing else. */
  selection: SelectionState | undefined
}

/**
 * The bound itself is not late: at 30 days the line is still muted, and at 31 it takes the warning
 * colour.
 */
const LATE_AFTER_DAYS = 30

/**
 * A row without a `customerId` has no account behind it, so it cannot be pressed open, and it is
 * disabled while others are being ticked. The record is withheld during a selection, which leaves
 * the row nothing but its tick.
 */
export function CollectionLine({ row, record, onOpen, selection }: CollectionLineProps) {
  const { c } = useTheme()
  const routes = useRoutes()
  // Undefined when he has no open cheques, and then nothing is drawn below the subtitle.
  const cheques = openChequesLine(useOpenCheques('received', row.customerId), useMoneyText())
  return (
    <PanelRow
      recordId={row.customerId}
      record={selection ? undefined : record}
      selection={selection}
      disabled={Boolean(selection && !row.customerId)}
      onPress={row.customerId ? onOpen : undefined}
      title={row.name}
      subtitle={debtAgeLine(row, byId(routes))}
      subtitleColor={row.days > LATE_AFTER_DAYS ? c.warn : c.muted}
      below={cheques && <Muted size={12.5}>{cheques}</Muted>}
      trailing={
        <View style={styles.end}>
          <Amount value={row.owed} tone={c.debt} />
          <CreditMark kind={row.credit} />
        </View>
      }
    />
  )
}

const styles = StyleSheet.create({ end: { alignItems: 'flex-end', gap: 2 } })
