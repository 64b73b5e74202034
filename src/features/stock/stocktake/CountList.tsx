/*
 * Draws the counting step of a stocktake: a list that can be searched or scanned, one card for
 * each product, a progress line above and a bar below that moves on to the comparison. The counts
 * arrive as a cell and are handed down unread, so a typed figure redraws what reads the cell and
 * not the whole list. The search text belongs to the caller and outlasts this component.
 */
import { useMemo } from 'react'
import { StyleSheet, View } from 'react-native'

import type { Product } from '@/core/catalogue/product'
import type { Rows } from '@/core/records/lists'
import { productKeys, productsFound } from '@/core/sales/search'
import { counted, NOUNS } from '@/core/values/counted'
import { type Cell, useCell } from '@/store/base/cell'
import { Button } from '@/ui/controls/Button'
import { FormBar } from '@/ui/forms/FormBar'
import { SearchField } from '@/ui/forms/SearchField'
import { usePrepared } from '@/ui/pickers/useSearch'
import { RecordList } from '@/ui/rows/RecordList'
import { ScanButton } from '@/ui/scanner/ScanButton'
import { Muted } from '@/ui/text/Muted'
import { CountCard } from './CountCard'
import { type Counts, countedProducts } from './counts'

type Counting = { tracked: Rows<Product>; counts: Cell<Counts> }

type CompareBarProps = Counting & { onCompare: () => void }

type CountListProps = CompareBarProps & { query: string; onQuery: (query: string) => void }

export function CountList({ tracked, counts, query, onQuery, onCompare }: CountListProps) {
  usePrepared(tracked, productKeys)
  // Depends on the products and the query alone, so a typed count does not filter the list again.
  // Without products yet, it passes that on instead of claiming an empty list.
  const listed = useMemo(() => tracked && productsFound(tracked, query), [tracked, query])
  const head = (
    <View style={styles.head}>
      <SearchField
        placeholder="ابحث عن صنف"
        value={query}
        onChangeText={onQuery}
        end={<ScanButton inField onCode={onQuery} />}
      />
      <Progress tracked={tracked} counts={counts} />
    </View>
  )
  return (
    <>
      <View style={styles.list}>
        <RecordList
          hasFields
          rows={listed}
          keyOf={({ id }) => id}
          question={query}
          head={head}
          empty={<Muted align="center">لا صنف بهذا الاسم.</Muted>}
        >
          {/* By its key: a row drawn anew for another product must not keep the focus, or a count would land on that one. */}
          {(product) => <CountCard key={product.id} product={product} counts={counts} />}
        </RecordList>
      </View>
      <CompareBar tracked={tracked} counts={counts} onCompare={onCompare} />
    </>
  )
}

/** These two alone follow every keystroke, and the list passes it by. */
function Progress({ tracked, counts }: Counting) {
  // Read before the early return, since hooks must run in the same order on every draw. Two
  // shelves merged into one product count once here.
  const done = countedProducts(tracked, useCell(counts))
  if (!tracked) return null
  return (
    <Muted role="status">{`عُدّ ${counted(done, NOUNS.product)} من ${counted(tracked.length, NOUNS.product)}`}</Muted>
  )
}

function CompareBar({ tracked, counts, onCompare }: CompareBarProps) {
  // A lone point is no count and leaves the button disabled, while a typed 0 is one and enables
  // it.
  const done = countedProducts(tracked, useCell(counts))
  return (
    <FormBar>
      <Button disabled={done === 0} onPress={onCompare}>
        احسب الفرق
      </Button>
    </FormBar>
  )
}

const styles = StyleSheet.create({
  list: { flex: 1 },
  head: { gap: 10, paddingHorizontal: 16, paddingBottom: 12 },
})
