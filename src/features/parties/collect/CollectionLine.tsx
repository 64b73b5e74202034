import { StyleSheet, View } from 'react-native'
import { byId } from '@/core/records/lists'
import type { CollectionRow } from '@/core/wholesale/collections'
import { CreditMark } from '@/features/wholesale/CreditMark'
import { useRoutes } from '@/store/views/wholesale'
import { PanelRow } from '@/ui/panels/PanelRow'
import type { RowRecord } from '@/ui/rows/rowRecord'
import type { SelectionState } from '@/ui/rows/useSelection'
import { Amount } from '@/ui/text/Amount'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { debtAgeLine } from './collectionWords'

type CollectionLineProps = {
  row: CollectionRow
  record: RowRecord | undefined
  onOpen: () => void
  /** While customers are being ticked: their rows then do nothing else. */
  selection: SelectionState | undefined
}

const LATE_AFTER_DAYS = 30

export function CollectionLine({ row, record, onOpen, selection }: CollectionLineProps) {
  const { c } = useTheme()
  const routes = useRoutes()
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
