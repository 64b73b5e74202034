import { router } from 'expo-router'
import { useDeferredValue } from 'react'
import { StyleSheet } from 'react-native'

import { duplicateGroups } from '@/core/stock/merge/duplicates'
import { useProducts } from '@/store/views/lists'
import { IconTile } from '@/ui/icons/IconTile'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Card } from '@/ui/page/Card'
import { PanelRow } from '@/ui/panels/PanelRow'
import { useTheme } from '@/ui/theme/ThemeProvider'

export const openMerge = () => router.push('/products/merge')

/** Products that seem to be entered twice, and the way to their merging. Takes no room while there are none. */
export function DuplicatesNotice() {
  // The list does not wait for the comparison, which goes through the whole catalogue.
  const isComparing = useDeferredValue(true, false)
  return isComparing ? <Found /> : null
}

function Found() {
  const { c } = useTheme()
  const { length: found } = duplicateGroups(useProducts())
  if (found === 0) return null
  return (
    <Card style={styles.card}>
      <PanelRow
        leading={<IconTile name="documents" tone="warn" />}
        title={found === 1 ? 'صنف يبدو مكتوبًا مرتين' : `${found} من أصنافك تبدو مكررة`}
        subtitle="راجعها وادمج المكرر منها"
        trailing={<LineIcon name="forward" color={c.muted} />}
        onPress={openMerge}
      />
    </Card>
  )
}

const styles = StyleSheet.create({ card: { padding: 0, overflow: 'hidden' } })
