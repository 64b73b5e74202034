/*
 * Shows the facts known of a supplier, then his returns, what he is paid besides the account, and
 * the attachments. One optional callback decides whether the page can change anything about him:
 * without onEdit there is no action in the empty state and no deletion at the end.
 */
import { router } from 'expo-router'
import { StyleSheet } from 'react-native'
import { supplierFacts } from '@/core/parties/facts'
import type { SupplierRecord } from '@/core/parties/parties'
import { docRef } from '@/core/records/attachment'
import { Attachments } from '@/features/attachments/Attachments'
import { FactsCard } from '@/features/parties/facts/FactsCard'
import { supplierDeletion } from '@/features/parties/useSupplierActions'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { AskedDeletion } from '@/ui/notices/AskedDeletion'
import { EmptyState } from '@/ui/page/EmptyState'
import { closeSwipes } from '@/ui/rows/openRow'
import { SupplierPayee } from './SupplierPayee'
import { SupplierReturns } from './SupplierReturns'

type SupplierDetailsProps = {
  supplier: SupplierRecord
  /** Absent for whoever only looks. */
  onEdit: (() => void) | undefined
}

/** Who he is, what went back to him, and what he is paid besides his account. */
export function SupplierDetails({ supplier, onEdit }: SupplierDetailsProps) {
  const { id } = supplier
  // An empty list of facts brings up the empty state, so a supplier with nothing filled in still
  // gets an explanation of what belongs here.
  const facts = supplierFacts(supplier)
  // Dragging the page closes any row left swiped open. After a deletion the route goes back to the
  // list of suppliers, since this page would have no record to show.
  return (
    <FormScroll onScrollBeginDrag={closeSwipes} contentContainerStyle={styles.page}>
      <FactsCard title="بيانات المورّد" facts={facts} onEdit={onEdit} />
      {facts.length === 0 && (
        <EmptyState
          icon="notebook"
          title="لا تفاصيل بعد"
          body="المندوب والعنوان ومدة السداد والحساب المصرفي تظهر هنا."
          action={onEdit && 'أضف التفاصيل'}
          onAction={onEdit}
        />
      )}
      <SupplierReturns supplierId={id} />
      <SupplierPayee supplierId={id} />
      <Attachments recordRef={docRef('supplier', id)} />
      {onEdit && (
        <AskedDeletion
          label="حذف المورّد"
          {...supplierDeletion(supplier)}
          onDeleted={() => router.dismissTo('/suppliers')}
        />
      )}
    </FormScroll>
  )
}

const styles = StyleSheet.create({ page: { gap: 14, padding: 16 } })
