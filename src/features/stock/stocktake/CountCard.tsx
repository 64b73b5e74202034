import { memo, useCallback } from 'react'
import { StyleSheet, View } from 'react-native'

import type { Product } from '@/core/catalogue/product'
import { type Cell, useSelected } from '@/store/base/cell'
import { getData } from '@/store/state/snapshot'
import { Button } from '@/ui/controls/Button'
import { NumericInput } from '@/ui/forms/Input'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { font } from '@/ui/theme/tokens'
import { type Counts, countedQty, withCount } from './counts'

type CountCardProps = { product: Product; counts: Cell<Counts> }

/** One product and what is on its shelf. What the books hold of it stands nowhere here. */
export const CountCard = memo(({ product, counts }: CountCardProps) => {
  const { c } = useTheme()
  const { id, name, unit } = product
  const typed = useSelected(
    counts,
    useCallback((all: Counts) => all.get(id), [id]),
  )
  const count = (text: string) => counts.set(withCount(counts.get(), product, text, getData().stockMoves))
  return (
    <Card style={styles.card}>
      <View style={styles.line}>
        <Text bold numberOfLines={1} grow>
          {name}
        </Text>
        {countedQty(typed) !== undefined && (
          <Text bold tone={c.paid} aria-label="عُدّ">
            ✓
          </Text>
        )}
      </View>
      <View style={styles.line}>
        <NumericInput
          aria-label={`الموجود فعلًا، ${name}`}
          selectTextOnFocus
          placeholder="الموجود فعلًا"
          value={typed?.text ?? ''}
          onChangeText={count}
          style={[styles.field, !typed && styles.unwritten]}
        />
        {unit ? <Muted>{unit}</Muted> : null}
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
  field: { flex: 1 },
  // The blanks between the words of the placeholder are as wide as a figure in the face of figures.
  unwritten: { fontFamily: font.regular },
})
