/*
 * Lists the styles with their stock and, at the foot of the same list, the sizes and colours that
 * run low. Until the stock is there a loading card is shown, and a catalogue without styles gets
 * an invitation to make one, whose action is whatever the caller passed in.
 */
import { StyleSheet, View } from 'react-native'

import { LowRow } from '@/features/catalogue/styles/rows'
import { StyleRow } from '@/features/catalogue/styles/StyleRow'
import { useLowVariants, useStyleStock } from '@/store/views/styles'
import { EmptyState } from '@/ui/page/EmptyState'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { Panel, Quiet } from '@/ui/panels/Panel'
import { PanelList } from '@/ui/panels/PanelList'

/**
 * Limits the rows but not the count on the panel: 55 low cells show the number 55 above 40 rows.
 */
const MOST_LOW = 40

export function StockOverview({ onNew }: { onNew: (() => void) | undefined }) {
  const items = useStyleStock()
  const low = useLowVariants()
  // Absent means still loading and must be told apart from an empty list, so this check comes
  // before the length is read.
  if (!items) return <LoadingCard style={styles.loading} />
  if (items.length === 0) {
    return (
      <EmptyState
        icon="bag"
        title="لا توجد أصناف بمقاسات وألوان بعد"
        body="أنشئ الصنف مرة واحدة بمقاساته وألوانه."
        action="صنف بمقاسات وألوان"
        onAction={onNew}
      />
    )
  }
  return (
    <PanelList
      panel={{ title: 'الأصناف' }}
      rows={items}
      keyOf={({ style }) => style.id}
      tourId="variants.list"
      empty={null}
      foot={
        <View style={styles.foot}>
          <Panel title="ناقص أو نفد" icon="danger-triangle" tone="warn" count={low.length}>
            {low.length === 0 && <Quiet>كل المقاسات والألوان فوق حد التنبيه.</Quiet>}
            {low.slice(0, MOST_LOW).map((cell) => (
              <LowRow key={`${cell.style.id} ${cell.productId}`} cell={cell} styleName={cell.style.name} />
            ))}
          </Panel>
        </View>
      }
    >
      {(item) => <StyleRow {...item} />}
    </PanelList>
  )
}

const styles = StyleSheet.create({
  loading: { marginHorizontal: 16 },
  foot: { paddingHorizontal: 16, paddingTop: 14 },
})
