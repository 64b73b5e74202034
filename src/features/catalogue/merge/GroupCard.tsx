/*
 * Draws one group of products that look alike, closed or open as `keepId` tells. Without it the
 * members are plain rows beside a merge button; with it they become radio choices above a summary
 * of the merge. The card keeps no state of its own: a press reports an id through `onKeep`, and a
 * new `keepId` from the caller redraws it, with the products to drop worked out afresh.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import type { Product } from '@/core/catalogue/product'
import { withUnit } from '@/core/catalogue/unitWords'
import type { RecordId } from '@/core/records/record'
import type { DuplicateGroup } from '@/core/stock/merge/duplicates'
import { useMoneyText } from '@/store/views/moneyText'
import { Button } from '@/ui/controls/Button'
import { Chip } from '@/ui/controls/Chip'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { MergeSummary } from './MergeSummary'

type GroupCardProps = {
  by: DuplicateGroup['by']
  products: readonly Product[]
  /** The product that stays, while the group is open. */
  keepId: RecordId | undefined
  isBusy: boolean
  /**
   * Opens a closed group as well as changing the choice in an open one.
   */
  onKeep: (id: RecordId) => void
  onMerge: (keepId: RecordId, dropIds: readonly RecordId[]) => void
  onCancel: () => void
}

/**
 * Looked up by `by`, so a further way of finding doubles would need its words here.
 */
const REASON = { barcode: 'الباركود نفسه', name: 'الاسم نفسه بعد التوحيد' } as const

/** Products that look like one. Opened, it asks which of them stays. */
export function GroupCard({ by, products, keepId, isBusy, onKeep, onMerge, onCancel }: GroupCardProps) {
  const { c } = useTheme()
  // The merge button opens the group with this product as the one that stays, until another member
  // is pressed. An empty group has no first product and so no button.
  const [first] = products
  // An empty array flattens to nothing, which leaves out the one that stays: of a, b and c with b
  // kept, a and c are dropped. While the group is closed this holds every member, but the summary
  // that takes it is not drawn then.
  const dropIds = products.flatMap(({ id }) => (id === keepId ? [] : id))
  return (
    <Card style={[styles.card, keepId !== undefined && { borderWidth: 1, borderColor: c.accent }]}>
      <View style={styles.head}>
        <Muted size={12} style={styles.grows}>
          {REASON[by]}
        </Muted>
        {keepId === undefined && first && (
          <Button variant="secondary" disabled={isBusy} onPress={() => onKeep(first.id)}>
            دمج
          </Button>
        )}
      </View>
      <View role={keepId === undefined ? undefined : 'radiogroup'} aria-label="الصنف الذي يبقى">
        {products.map((product) => (
          <Member
            key={product.id}
            product={product}
            stays={keepId === undefined ? undefined : product.id === keepId}
            onPress={() => onKeep(product.id)}
          />
        ))}
      </View>
      {keepId !== undefined && (
        <MergeSummary
          keepId={keepId}
          dropIds={dropIds}
          isBusy={isBusy}
          onMerge={onMerge}
          onCancel={onCancel}
        />
      )}
    </Card>
  )
}

/** `stays` is absent while the group is closed: then there is nothing to choose. */
function Member({ product, stays, onPress }: { product: Product; stays?: boolean; onPress: () => void }) {
  const { c } = useTheme()
  // Read out in the radio's label as well as shown, so the choice can be made by ear.
  const facts = useFacts(product)
  const words = (
    <View style={styles.grows}>
      <Text bold size={14} numberOfLines={2}>
        {product.name}
      </Text>
      <Muted size={12}>{facts}</Muted>
    </View>
  )
  // The hooks stand above this return because the same member is drawn again with `stays` once its
  // group opens, and React needs them to run in the same order both times.
  if (stays === undefined) return <View style={styles.member}>{words}</View>

  const look = stays ? { backgroundColor: c.accentSoft, borderColor: c.accent } : { borderColor: c.ruleSoft }
  return (
    <Pressable
      role="radio"
      aria-checked={stays}
      aria-label={`${product.name}، ${facts}، ${stays ? 'يبقى' : 'يُدمج ويُحذف'}`}
      onPress={onPress}
      style={[styles.member, styles.choice, look]}
    >
      <View
        style={[
          styles.mark,
          stays ? { backgroundColor: c.accent } : { borderWidth: 1.5, borderColor: c.muted },
        ]}
      >
        {stays && <LineIcon name="check" size={13} stroke={3} color={c.accentInk} />}
      </View>
      {words}
      <Chip tone={stays ? 'accent' : 'debt'}>{stays ? 'يبقى' : 'يُدمج ويُحذف'}</Chip>
    </Pressable>
  )
}

/**
 * Tells quantity and price in one line. Stock that is not tracked gives `false`, which the filter
 * takes out, leaving the price alone. A tracked stock of 0 is still told, because what is filtered
 * is the finished text and not the number.
 */
function useFacts(product: Product): string {
  const { trackStock, stock, salePrice } = product
  const written = useMoneyText()
  return [trackStock && `الكمية ${withUnit(stock, product)}`, `البيع ${written(salePrice)}`]
    .filter(Boolean)
    .join(' · ')
}

const styles = StyleSheet.create({
  card: { gap: 8, marginBottom: 12 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  grows: { flex: 1 },
  member: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: TOUCH_TARGET,
    paddingVertical: 4,
  },
  choice: { marginBottom: 8, paddingHorizontal: 10, borderWidth: 1, borderRadius: 12 },
  mark: { width: 20, height: 20, borderRadius: 10, alignItems: 'center', justifyContent: 'center' },
})
