/*
 * Tells in one card what a run wrote, what it left and what failed, and links to the list where
 * the records now are. The counts become phrases, and those at zero drop out before joining, so a
 * run that has none of them says that nothing was written.
 */
import { router } from 'expo-router'

import { IMPORT_NOUNS } from '@/core/imports/importBatches'
import { counted } from '@/core/values/counted'
import { TextLink } from '@/ui/forms/TextLink'
import { Caution } from '@/ui/notices/Caution'
import { DoneCard } from '@/ui/notices/DoneCard'
import { Muted } from '@/ui/text/Muted'
import type { ImportOutcome } from './useImport'
import { firstOf, KIND_NOUN, kindObject } from './words'

/**
 * Has no entry for openings, which have no list of their own. Their kind must be turned into that
 * of their holders before a path is looked up.
 */
const LIST_OF_KIND = {
  products: '/products',
  customers: '/customers',
  suppliers: '/suppliers',
  invoices: '/invoices',
} as const

/** What an import has written. */
export function ImportResult({ result }: { result: ImportOutcome }) {
  // Counts that an outcome leaves out are taken as zero, and missing failures as an empty list.
  const { kind, added, categories = 0, updated = 0, skipped = 0, failed = [] } = result
  const { party, wasStopped, wholesalePrices } = result
  const noun = KIND_NOUN[kind]
  // Categories are counted apart from the records, since a run stopped early may have written
  // categories and no product yet.
  const news = [
    added > 0 && counted(added, noun),
    categories > 0 && counted(categories, IMPORT_NOUNS.category),
  ].filter(Boolean)
  const parts = [
    news.length > 0 && `الجديد: ${news.join('، ')}`,
    updated > 0 && `ما حُدّث: ${counted(updated, noun)}`,
    skipped > 0 && `ما تُرك: ${counted(skipped, noun)}`,
  ].filter(Boolean)
  // Anything but 'customer' leads to the suppliers, a missing party too. That does no harm for
  // other kinds, which use their own name on the next line.
  const holders = party === 'customer' ? 'customers' : 'suppliers'
  const listed = kind === 'openings' ? holders : kind
  // The hint about undoing after a stop is left out for invoices. Failures are counted in full,
  // and each is given as its reference and reason.
  return (
    <DoneCard
      title={wasStopped ? 'أوقفت الاستيراد' : 'اكتمل الاستيراد'}
      subtitle={parts.join('، ') || 'لم يُكتب شيء'}
    >
      {wasStopped && (
        <Muted size={12.5}>
          {`ما كُتب قبل الإيقاف بقي في دفاترك${kind === 'invoices' ? '' : '، وتستطيع التراجع عمّا أضافه من الأسفل'}.`}
        </Muted>
      )}
      {wholesalePrices && (
        <Muted size={12.5}>
          صار «سعر الجملة» مفعّلًا: يأخذه الزبون الذي فئته «جملة»، وأي فاتورة تختار فيها «بسعر الجملة».
        </Muted>
      )}
      {failed.length > 0 && (
        <Caution>
          {`تعذّر حفظ ${counted(failed.length, noun)}:\n${firstOf(failed.map(({ ref, reason }) => `#${ref}: ${reason}`))}`}
        </Caution>
      )}
      <TextLink label={`افتح ${kindObject(listed)}`} onPress={() => router.push(LIST_OF_KIND[listed])} />
    </DoneCard>
  )
}
