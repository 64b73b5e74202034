/** The one bill that a link of a ledger, the journal or a report names. */
import { router } from 'expo-router'
import { useEffect } from 'react'
import { StyleSheet } from 'react-native'

import { supplierNameNow } from '@/core/parties/nameNow'
import type { RecordId } from '@/core/records/record'
import { usePurchaseActions } from '@/features/purchases/usePurchaseActions'
import { useRecord } from '@/store/state/snapshot'
import { useSuppliers } from '@/store/views/lists'
import { Button } from '@/ui/controls/Button'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { goBack } from '@/ui/page/goBack'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { PageHeader } from '@/ui/page/PageHeader'
import { usePageFocus } from '@/ui/page/pageNavigation'
import { Screen } from '@/ui/page/Screen'
import { useUntilLeft } from '@/ui/page/useUntilLeft'
import { Muted } from '@/ui/text/Muted'
import { PurchaseCard } from './PurchaseCard'

/**
 * What is drawn hangs on purchase, not on stored: undefined gives the loading card, null the
 * sentence that the bill is not found, and a row the card itself.
 */
export function OnePurchase({ id }: { id: RecordId }) {
  const stored = useRecord('purchases', id)
  const purchase = useUntilLeft(id, stored)
  // stored turns null on a deletion while purchase can still hold the bill. That tells a bill
  // deleted under the open page from an id that was not found, which stays on the page with its
  // message.
  const wasDeleted = stored === null && purchase !== null
  const isInFront = usePageFocus()
  // Deleted here, or in the editor that lay over this page: nothing is left to see on it.
  useEffect(() => {
    // While the editor lies on top, going back would act on the editor. The effect runs again when
    // isInFront changes, and leaves then.
    if (wasDeleted && isInFront) goBack('/purchases')
  }, [wasDeleted, isInFront])

  const recordOf = usePurchaseActions()
  // The empty object lets the name be asked for before there is a bill, so useSuppliers is called
  // in every render, as a hook must be.
  const supplierName = supplierNameNow(purchase ?? {}, useSuppliers())
  return (
    <Screen>
      <PageHeader back title="فواتير الشراء" subtitle={supplierName || 'فاتورة شراء'} />
      <FormScroll contentContainerStyle={styles.page}>
        {purchase === undefined && <LoadingCard />}
        {purchase === null && <Muted align="center">لم نعد نجد هذه الفاتورة.</Muted>}
        {purchase && <PurchaseCard purchase={purchase} record={recordOf(purchase)} />}
        <Button variant="secondary" onPress={() => router.replace('/purchases')}>
          كل فواتير الشراء
        </Button>
      </FormScroll>
    </Screen>
  )
}

const styles = StyleSheet.create({ page: { gap: 12, paddingHorizontal: 16, paddingBottom: 24 } })
