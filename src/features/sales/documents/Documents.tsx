/*
 * Draws the page of issued documents as one list, narrowed by a kind filter and a search text. The
 * filtered documents come first, or a single placeholder where there are none, and the voided
 * numbers follow under their own title. Filter and search are local state, and `items` is worked
 * out again when they or the stored rows change. `draw`, `typeOf` and `amountOf` then tell the
 * sorts of item apart for `RecordList`.
 */
import { useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { DocumentRow } from '@/core/parties/documentRows'
import { NO_ROWS, type Rows } from '@/core/records/lists'
import { NOUNS } from '@/core/values/counted'
import { ComingRunsPanel } from '@/features/parties/recurring/ComingRunsPanel'
import { useInvoiceActions } from '@/features/sales/rows/useInvoiceActions'
import { useDocuments } from '@/store/views/documents'
import { useVoids } from '@/store/views/lists'
import { useSetting } from '@/store/views/settings'
import { Segmented } from '@/ui/controls/Segmented'
import { SearchField } from '@/ui/forms/SearchField'
import { EmptyState } from '@/ui/page/EmptyState'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { SectionTitle } from '@/ui/page/SectionTitle'
import { RecordList } from '@/ui/rows/RecordList'
import { Count } from '@/ui/text/Count'
import { DocumentCard, VoidedNumberCard } from './documentCards'
import { filterDocuments, KIND_FILTERS, kindFilterOf, type ListTail, voidedNumbers } from './documentList'

type Item = DocumentRow | ListTail

/**
 * Kept outside the component, so the placeholder is the same object on every render.
 */
const NOTHING: readonly Item[] = [{ kind: 'nothing', key: 'nothing' }]

/**
 * A document has a `kind` of its own, such as a sale or a quote, so `href` is tested first. All
 * documents thus count as one type, and the tail items go by their `kind`.
 */
const typeOf = (item: Item) => ('href' in item ? 'document' : item.kind)

function amountOf(item: Item) {
  if ('href' in item) return item.amount
  return item.kind === 'void' ? item.voided.total : undefined
}

/** Every numbered document that the business has issued, and the numbers of those that were deleted. */
export function Documents({ kind }: { kind?: string }) {
  const rows = useDocuments()
  const voids = useVoids()
  const decimals = useSetting('decimals')
  const recordOfInvoice = useInvoiceActions()
  // `kind` sets only the first filter. A later change of the prop does not move it, and an unknown
  // value starts at all kinds.
  const [filter, setFilter] = useState(kindFilterOf(kind))
  const [search, setSearch] = useState('')

  // Memoized apart from `items`, so that typing a search does not sort the deletions again.
  const tail = useMemo(() => voidedNumbers(voids), [voids])
  const items = useMemo(() => {
    const found: readonly Item[] = filterDocuments(rows ?? NO_ROWS, filter, search)
    // The tail is not filtered. A search that finds nothing, with two deleted documents, gives
    // four items: the placeholder, the title and two voided cards.
    return (found.length > 0 ? found : NOTHING).concat(tail)
  }, [rows, filter, search, tail])

  const draw = (item: Item) => {
    if ('href' in item)
      return <DocumentCard row={item} decimals={decimals} recordOfInvoice={recordOfInvoice} />
    if (item.kind === 'void') return <VoidedNumberCard voided={item.voided} decimals={decimals} />
    if (item.kind === 'nothing') return <NothingListed rows={rows} />
    return (
      <View style={styles.voidsTitle}>
        <SectionTitle>أرقام ملغاة</SectionTitle>
      </View>
    )
  }

  // `empty` can be null because `items` always holds at least the placeholder, which draws the
  // loading and empty states itself.
  return (
    <Screen>
      <PageHeader
        title="المستندات"
        back
        subtitle={rows ? <Count n={rows.length} of={NOUNS.document} size={14} /> : '…'}
      />
      <View style={styles.inset}>
        <SearchField
          aria-label="بحث"
          placeholder="ابحث برقم المستند أو الاسم"
          value={search}
          onChangeText={setSearch}
        />
      </View>
      <Segmented options={KIND_FILTERS} value={filter} onChange={setFilter} />
      <RecordList
        rows={items}
        keyOf={({ key }) => key}
        kindOf={typeOf}
        amountOf={amountOf}
        question={`${filter}:${search}`}
        head={
          <View style={[styles.inset, styles.coming]}>
            <ComingRunsPanel />
          </View>
        }
        empty={null}
      >
        {draw}
      </RecordList>
    </Screen>
  )
}

function NothingListed({ rows }: { rows: Rows<DocumentRow> }) {
  // Missing rows mean that they are still loading. `items` treats them as an empty list, so this
  // check must come before the one on length.
  if (!rows) return <LoadingCard />
  // No rows at all means that nothing was issued yet; otherwise the filter or the search has left
  // none.
  return (
    <EmptyState
      icon={rows.length === 0 ? 'folder' : 'zoom'}
      title={rows.length === 0 ? 'لا توجد مستندات بعد' : 'لا توجد نتائج'}
      body="الفواتير والإيصالات التي تصدرها تظهر هنا في مكان واحد."
    />
  )
}

const styles = StyleSheet.create({
  inset: { paddingHorizontal: 16 },
  coming: { paddingBottom: 8 },
  voidsTitle: { paddingTop: 16 },
})
