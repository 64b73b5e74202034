/** Where products that were entered twice become one. */
import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { byId, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { type DuplicateGroup, duplicateGroups } from '@/core/stock/merge/duplicates'
import { isInCharge } from '@/core/team/capabilities'
import { useCapabilities } from '@/store/team/capabilities'
import { useImportBatches } from '@/store/views/imports'
import { useProducts } from '@/store/views/lists'
import { useWords } from '@/store/views/settings'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { TextLink } from '@/ui/forms/TextLink'
import { Caution } from '@/ui/notices/Caution'
import { UndoBar } from '@/ui/notices/UndoBar'
import { Card } from '@/ui/page/Card'
import { EmptyState } from '@/ui/page/EmptyState'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { SectionTitle } from '@/ui/page/SectionTitle'
import { StatePage } from '@/ui/page/StatePage'
import { RecordList } from '@/ui/rows/RecordList'
import { Muted } from '@/ui/text/Muted'
import { GroupCard } from './GroupCard'
import { MergeSummary } from './MergeSummary'
import { ProductChoice } from './ProductChoice'
import { useMerging } from './useMerging'

/**
 * Shared by the locked page and the open one, so both carry the same heading.
 */
const TITLE = 'دمج صنفين'

const LOCKED = {
  icon: 'lock',
  title: 'الدمج لمن يدير الأصناف',
  body: 'دمج صنفين يحذف أحدهما، وهذا لصاحب النشاط أو الشريك أو المدير.',
} as const

export function MergeScreen() {
  const can = useCapabilities()
  // All three must hold, as a merge changes the catalogue and deletes a product. `isInCharge`
  // keeps out a cashier even when he has been granted the right to delete.
  const mayMerge = can.manageCatalogue && can.deleteDocuments && isInCharge(can)
  // The list is a component of its own, so that its hooks do not run for someone who is locked
  // out.
  return mayMerge ? <Duplicates /> : <StatePage title={TITLE} empty={LOCKED} />
}

/** A product may stand in a group by barcode and in one by name, so the open one goes by its key. */
type Choice = { readonly group: DuplicateGroup['key']; readonly keepId: RecordId }

/**
 * Filled one field at a time, so either half may be missing; the summary of the pair waits for
 * both.
 */
type Pair = { readonly keepId?: RecordId; readonly dropId?: RecordId }

/**
 * Offers two ways to a merge on one page: the groups that were found, and a pair picked by hand at
 * the foot. Both go through the same `useMerging`, so they share one busy state, one refusal text
 * and one offer to undo, and a merge running from a group also holds back the button of the pair.
 */
function Duplicates() {
  const products = useProducts()
  // Worked out again from the products at each render, so a group changes as soon as its members
  // do. It stays undefined as long as there are no products to read.
  const groups = products && duplicateGroups(products)
  // One choice serves the whole list, so opening a group closes the one that was open. It may
  // outlive what it names, which is why a group counts as open only if the key matches and the
  // kept id is still among its ids; otherwise it is drawn closed.
  const [choice, setChoice] = useState<Choice>()
  // Both halves must never name the same product. Picking a to stay while a is the one to drop
  // leaves the pair with a to stay and nothing to drop, and the second field does not offer the
  // product that stays.
  const [pair, setPair] = useState<Pair>({})
  // Clears both ways of choosing and not just the one that was used: a product merged away in a
  // group may also stand in the pair below.
  const { isBusy, error, offer, merge, undo, forgetOffer } = useMerging(() => {
    setChoice(undefined)
    setPair({})
  })
  const { keepId, dropId } = pair

  return (
    <Screen>
      <PageHeader title={TITLE} back />
      <View style={styles.error}>
        <RefusalNote text={error} />
      </View>
      <RecordList
        rows={groups}
        keyOf={({ key }) => key}
        head={<Head found={groups?.length ?? 0} />}
        empty={
          <EmptyState
            icon="cube"
            title="لا توجد أصناف مكررة ظاهرة"
            body="يمكنك اختيار صنفين بنفسك من الأسفل."
          />
        }
        foot={
          <Card style={styles.pair}>
            <SectionTitle>اختيار صنفين بنفسك</SectionTitle>
            <ProductChoice
              label="الصنف الذي يبقى"
              value={keepId}
              onChange={(id) => setPair({ keepId: id, dropId: dropId === id ? undefined : dropId })}
            />
            <ProductChoice
              label="الصنف الذي يُدمج فيه ويُحذف"
              value={dropId}
              except={keepId}
              onChange={(id) => setPair({ keepId, dropId: id })}
            />
            {keepId && dropId && (
              <MergeSummary keepId={keepId} dropIds={[dropId]} isBusy={isBusy} onMerge={merge} />
            )}
          </Card>
        }
      >
        {({ key, by, ids }) => (
          <GroupCard
            by={by}
            products={ids.flatMap((id) => byId(products).get(id) ?? NO_ROWS)}
            keepId={choice?.group === key && ids.includes(choice.keepId) ? choice.keepId : undefined}
            isBusy={isBusy}
            onKeep={(id) => setChoice({ group: key, keepId: id })}
            onMerge={merge}
            onCancel={() => setChoice(undefined)}
          />
        )}
      </RecordList>
      {offer && <UndoBar message={offer.message} onUndo={undo} onDismiss={forgetOffer} />}
    </Screen>
  )
}

/**
 * With nothing found, the explanation and the bare title remain, while the count and the warning
 * about a doubled import fall away.
 */
function Head({ found }: { found: number }) {
  // The word for one of the goods comes from the settings, so the explanation must read well with
  // whichever word is put in.
  const { item } = useWords()
  const title = 'أصناف مكررة محتملة'
  return (
    <View style={styles.head}>
      <Muted size={13}>
        {`إن أُدخل ${item} مرتين باسمين متقاربين أو بالباركود نفسه، اختر الذي يبقى. تنتقل إليه كمية الآخر وحركاته، وتشير إليه سطور الفواتير والمشتريات، وتبقى أسماء السطور كما طُبعت. يذهب الآخر إلى سلة المحذوفات ويمكن استعادته.`}
      </Muted>
      {found > 0 && <ImportedTwice />}
      <SectionTitle>{found > 0 ? `${title} (${found})` : title}</SectionTitle>
    </View>
  )
}

/** A merge adds up what both hold. Of one shelf that two phones have imported, that would be twice the goods. */
function ImportedTwice() {
  // Decides only about the link, which leads into the settings. The caution itself is for whoever
  // may merge.
  const { manageSettings } = useCapabilities()
  // An import that counts no products has nothing a merge could add up twice, so it raises no
  // warning even when marked as doubled. While the imports are undefined nothing is shown either.
  const isDoubled = useImportBatches()?.some(({ products, doubled }) => products > 0 && doubled)
  if (!isDoubled) return null
  return (
    <View style={styles.twice}>
      <Caution>
        استورد هاتفان القائمة نفسها، والدمج يجمع الكميتين. تراجع عن أحد الاستيرادين أولًا، ثم ادمج ما بقي.
      </Caution>
      {manageSettings && (
        <TextLink label="افتح ما استوردته" onPress={() => router.push('/settings/import')} />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  error: { marginHorizontal: 16, marginBottom: 8 },
  head: { gap: 16, paddingHorizontal: 16 },
  pair: { gap: 12, marginHorizontal: 16, marginTop: 12 },
  twice: { gap: 4 },
})
