import { memo, useCallback } from 'react'
import { StyleSheet, View } from 'react-native'

import { baseUnitOf } from '@/core/catalogue/packs'
import { type Product, roundStock } from '@/core/catalogue/product'
import { labelPerUnit, withUnit } from '@/core/catalogue/unitWords'
import { NO_ROWS } from '@/core/records/lists'
import { type Cell, useSelected } from '@/store/base/cell'
import { getData } from '@/store/state/snapshot'
import { Button } from '@/ui/controls/Button'
import { NumericInput } from '@/ui/forms/Input'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { font } from '@/ui/theme/tokens'
import {
  type Counts,
  countedQty,
  countRows,
  isWholeShelf,
  packsToCount,
  type TypedPack,
  typedOn,
  withCount,
} from './counts'

type CountCardProps = { product: Product; counts: Cell<Counts> }

/** One product and what is on its shelf. What the books hold of it stands nowhere here. */
export const CountCard = memo(({ product, counts }: CountCardProps) => {
  const { c } = useTheme()
  const { name } = product
  const kept = useSelected(
    counts,
    useCallback((all: Counts) => typedOn(product, all), [product]),
  )
  // Beside another unit or the goods of a merge, his figures would say something else. They count until he types new ones.
  const typed = kept && isWholeShelf(product, kept) ? kept : undefined
  const [before] = kept && !typed ? countRows([product], counts.get(), getData().stockMoves) : NO_ROWS
  // What he has typed stands for what it was then, until he types again.
  const packs = packsToCount(product, typed?.packs)
  // Alone, it may go without a name.
  const unit = packs.length > 0 ? baseUnitOf(product) : (product.unit ?? '')
  const pieces = { unit, per: 1, text: typed?.text ?? '' }
  const units = [pieces, ...packs].sort((a, b) => b.per - a.per)
  const write = (textOf: (counted: TypedPack) => string) => {
    const written = packs.map((pack) => ({ ...pack, text: textOf(pack) }))
    counts.set(withCount(counts.get(), product, textOf(pieces), getData().stockMoves, written))
  }
  return (
    <Card style={styles.card}>
      <View style={styles.line}>
        <Text bold numberOfLines={2} grow>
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
          {units.map((counted) => (
            <NumericInput
              key={counted.unit}
              aria-label={
                counted === pieces
                  ? labelPerUnit(`الموجود فعلًا، ${name}`, product)
                  : `الموجود فعلًا، ${name} (${counted.unit})`
              }
              placeholder={counted === pieces ? 'الموجود فعلًا' : undefined}
              value={counted.text}
              onChangeText={(text) => write((each) => (each === counted ? text : each.text))}
              style={counted === pieces && !counted.text && styles.unwritten}
            />
          ))}
        </View>
        {unit ? (
          <View style={styles.units}>
            {units.map((counted) => (
              <Muted key={counted.unit}>{counted.unit}</Muted>
            ))}
          </View>
        ) : null}
        <Button variant="secondary" onPress={() => write((each) => (each === pieces ? '0' : ''))}>
          لا يوجد
        </Button>
      </View>
      {before?.counted !== undefined && (
        <Muted>
          {`عُدّ منه ${withUnit(roundStock(before.counted), product)} قبل أن يتغيّر الصنف. إن كتبت عددًا جديدًا فاكتب كل الموجود.`}
        </Muted>
      )}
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
