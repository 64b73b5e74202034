/*
 * Confirms a saved return with its value and its supplier, in place of the form. Those who manage
 * expenses also see the supplier's balance and a way to the account, while others get only the
 * button that leaves. The value comes from the saved result that is handed in, but the balance is
 * read from the store, so it shows what is owed when the page renders.
 */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import { supplierBalanceReading } from '@/core/money/balanceReadings'
import { useCapabilities } from '@/store/team/capabilities'
import { useMoneyText } from '@/store/views/moneyText'
import { useSupplierBalances } from '@/store/views/parties'
import { Button } from '@/ui/controls/Button'
import { DoneCard } from '@/ui/notices/DoneCard'
import { goBack } from '@/ui/page/goBack'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { Text } from '@/ui/text/Text'
import type { SentBack } from './useSendingBack'

/** Stands in place of the form once the goods are off the books. */
export function SentBackPage({ title, sentBack }: { title: string; sentBack: SentBack }) {
  const { supplier, total } = sentBack
  // The balance and the way to the account belong to one permission and appear together. Going
  // there replaces this page, so that going back from the account does not lead to a finished
  // return.
  const { manageExpenses } = useCapabilities()
  const written = useMoneyText()
  return (
    <Screen>
      <PageHeader back title={title} />
      <View style={styles.page}>
        <DoneCard title={`أُرجعت بضاعة بقيمة ${written(total)}`} subtitle={supplier.name}>
          {manageExpenses && (
            <>
              <BalanceNow supplierId={supplier.id} />
              <Button
                variant="secondary"
                onPress={() => router.replace({ pathname: '/supplier/[id]', params: { id: supplier.id } })}
              >
                حساب المورّد
              </Button>
            </>
          )}
          <Button onPress={() => goBack()}>تم</Button>
        </DoneCard>
      </View>
    </Screen>
  )
}

function BalanceNow({ supplierId }: { supplierId: string }) {
  const written = useMoneyText()
  const balances = useSupplierBalances()
  // Draws nothing until the balances are there, so that a missing list is not shown as a settled
  // account.
  if (!balances) return null
  // A supplier without an entry in the map counts as zero. A settled balance is told by its word
  // alone, without an amount.
  const { word, amount, settled } = supplierBalanceReading(balances.get(supplierId) ?? 0)
  return <Text size={14}>{`رصيده الآن: ${settled ? word : `${word} ${written(amount)}`}`}</Text>
}

const styles = StyleSheet.create({ page: { paddingHorizontal: 16 } })
