/*
 * Lets one product be picked in a search sheet and reports its id. The caller holds the chosen id,
 * and the field shows the name looked up from it; the only state kept here is whether the sheet is
 * open. Pressing a row and submitting a search with a single result both end in `choose`, which
 * reports the id and closes the sheet.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { Product } from '@/core/catalogue/product'
import { withUnit } from '@/core/catalogue/unitWords'
import type { RecordId } from '@/core/records/record'
import { isolate } from '@/core/values/arabicText'
import { useProductSearch } from '@/features/catalogue/picker/useProductSearch'
import { useProduct } from '@/store/views/lists'
import { ChoiceField } from '@/ui/pickers/ChoiceField'
import { ResultRow, SearchResults, SearchSheet } from '@/ui/pickers/SearchSheet'
import { ScanButton } from '@/ui/scanner/ScanButton'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'

type ProductChoiceProps = {
  label: string
  value: RecordId | undefined
  /** Is not offered. */
  except?: RecordId
  onChange: (id: RecordId) => void
}

/** A field that names one product of the catalogue, found by searching for it. */
export function ProductChoice({ label, value, except, onChange }: ProductChoiceProps) {
  // The search is mounted only while this is true, so each opening starts with an empty text.
  const [isOpen, setOpen] = useState(false)
  const choose = (id: RecordId) => {
    onChange(id)
    setOpen(false)
  }
  return (
    <>
      <ChoiceField label={label} value={useProduct(value)?.name} onOpen={() => setOpen(true)} />
      {isOpen && (
        <ProductSearch title={label} except={except} onChoose={choose} onClose={() => setOpen(false)} />
      )}
    </>
  )
}

type ProductSearchProps = {
  title: string
  except: RecordId | undefined
  onChoose: (id: RecordId) => void
  onClose: () => void
}

function ProductSearch({ title, except, onChoose, onClose }: ProductSearchProps) {
  const search = useProductSearch('')
  // Applied to the rows on show and to a submitted search alike. Otherwise submitting could pick
  // the very product that is not offered, or count it as a second result.
  const offered = (rows: readonly Product[]) => rows.filter(({ id }) => id !== except)
  const submit = async () => {
    // Waits for the results of the search instead of taking the rows on show. If it finds a and b
    // while a is excepted, b is the only one left and is chosen at once. With no result, or with
    // two or more, nothing is chosen and the sheet stays open.
    const [only, another] = offered(await search.foundNow())
    if (only && !another) onChoose(only.id)
  }
  return (
    <SearchSheet
      title={title}
      placeholder="ابحث بالاسم أو الباركود"
      end={<ScanButton inField onCode={search.setText} />}
      text={search.text}
      onChangeText={search.setText}
      onSubmit={submit}
      onClose={onClose}
    >
      <SearchResults rows={search.found && offered(search.found)} empty="لا توجد نتائج">
        {({ id, name, barcode, trackStock, stock, ...product }) => (
          <ResultRow label={name} onPress={() => onChoose(id)}>
            <View style={styles.words}>
              <Text bold numberOfLines={2}>
                {name}
              </Text>
              <Muted size={12} numberOfLines={1}>
                {[trackStock && `الكمية ${withUnit(stock, product)}`, barcode && isolate(barcode)]
                  .filter(Boolean)
                  .join(' · ')}
              </Muted>
            </View>
          </ResultRow>
        )}
      </SearchResults>
    </SearchSheet>
  )
}

const styles = StyleSheet.create({ words: { flex: 1 } })
