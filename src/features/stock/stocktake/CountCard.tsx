import { memo, useCallback } from 'react'
import { StyleSheet, View } from 'react-native'

import { smallestPart } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { labelPerUnit, unitToName } from '@/core/catalogue/unitWords'
import { type Cell, useSelected } from '@/store/base/cell'
import { getData } from '@/store/state/snapshot'
import { Button } from '@/ui/controls/Button'
import { NumericInput } from '@/ui/forms/Input'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { font } from '@/ui/theme/tokens'
import { type Counts, countedQty, isInUnitOf, withCount } from './counts'

type CountCardProps = { product: Product; counts: Cell<Counts> }

/** One product and what is on its shelf. What the books hold of it stands nowhere here. */
export const CountCard = memo(({ product, counts }: CountCardProps) => {
  const { c } = useTheme()
  const { id, name } = product
  const unit = unitToName(product) ?? product.unit
  const kept = useSelected(
    counts,
    useCallback((all: Counts) => all.get(id), [id]),
  )
  // Beside another unit his figures would say something else. They count until he types new ones.
  const typed = kept && isInUnitOf(product, kept) ? kept : undefined
  // What he has typed stands for what it was then.
  const part = typed?.parts ?? smallestPart(product)
  const count = (text: string, partsText = '') => {
    const parts = part && { unit: part.unit, per: part.per, text: partsText }
    counts.set(withCount(counts.get(), product, text, getData().stockMoves, parts))
  }
  return (
    <Card style={styles.card}>
      <View style={styles.line}>
        <Text bold numberOfLines={1} grow>
          {name}
        </Text>
        {countedQty(kept) !== undefined && (
          <Text bold tone={c.paid} aria-label="عُدّ">
            ✓
          </Text>
        )}
      </View>
      <View style={styles.line}>
        <View style={styles.fields}>
          <NumericInput
            aria-label={labelPerUnit(`الموجود فعلًا، ${name}`, product)}
            selectTextOnFocus
            placeholder="الموجود فعلًا"
            value={typed?.text ?? ''}
            onChangeText={(text) => count(text, typed?.parts?.text)}
            style={!typed?.text && styles.unwritten}
          />
          {part && (
            <NumericInput
              aria-label={`الموجود فعلًا، ${name} (${part.unit})`}
              selectTextOnFocus
              value={typed?.parts?.text ?? ''}
              onChangeText={(text) => count(typed?.text ?? '', text)}
            />
          )}
        </View>
        {unit ? (
          <View style={styles.units}>
            <Muted>{unit}</Muted>
            {part && <Muted>{part.unit}</Muted>}
          </View>
        ) : null}
        <Button variant="secondary" onPress={() => count('0')}>
          لا يوجد
        </Button>
      </View>
    </Card>
  )
})

const styles = StyleSheet.create({
  card: { gap: 8, padding: 12, marginBottom: 10 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  fields: { flex: 1, gap: 8 },
  // Each beside its field.
  units: { alignSelf: 'stretch', justifyContent: 'space-around' },
  // The blanks between the words of the placeholder are as wide as a figure in the face of figures.
  unwritten: { fontFamily: font.regular },
})
