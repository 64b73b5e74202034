/** A receipt or a payout voucher. Looking at one gives it no number. */
import type { PropsWithChildren } from 'react'
import { ScrollView, StyleSheet } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { VOUCHER_LABEL } from '@/core/parties/vouchers'
import { useCapabilities } from '@/store/team/capabilities'
import { useMoneyRecord } from '@/store/views/vouchers'
import { EmptyState } from '@/ui/page/EmptyState'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { recordAt } from './voucherAddress'
import { VoucherAmount, VoucherDetails } from './voucherCards'

export function VoucherScreen({ kind, id }: { kind?: string; id?: string }) {
  const { manageExpenses } = useCapabilities()
  const view = useMoneyRecord(recordAt(kind, id))
  const isExpense = kind === 'expense'

  if (isExpense && !manageExpenses) {
    return (
      <Page title={VOUCHER_LABEL.payout}>
        <EmptyState icon="lock" title="لا صلاحية" body="صلاحيتك في هذا النشاط لا تشمل المصروفات." />
      </Page>
    )
  }
  if (view === undefined) {
    return (
      <Page>
        <LoadingCard />
      </Page>
    )
  }
  if (view === null) {
    return (
      <Page>
        <EmptyState icon="zoom" title={isExpense ? 'هذا المصروف غير موجود' : 'هذه الدفعة غير موجودة'} />
      </Page>
    )
  }

  const [voucher] = view.fields
  return (
    <Page
      title={VOUCHER_LABEL[voucher.variant]}
      subtitle={voucher.serial ? `#${voucher.serial}` : 'يُرقَّم عند الطباعة أو الإرسال'}
    >
      <VoucherAmount voucher={voucher} />
      <VoucherDetails voucher={voucher} />
    </Page>
  )
}

function Page({
  title = 'إيصال',
  subtitle,
  children,
}: PropsWithChildren<{ title?: string; subtitle?: string }>) {
  const { bottom } = useSafeAreaInsets()
  return (
    <Screen>
      <PageHeader back title={title} subtitle={subtitle} />
      <ScrollView contentContainerStyle={[styles.body, { paddingBottom: bottom + 24 }]}>
        {children}
      </ScrollView>
    </Screen>
  )
}

const styles = StyleSheet.create({ body: { gap: 12, paddingHorizontal: 16 } })
