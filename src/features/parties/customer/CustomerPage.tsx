/** One customer: what he owes and since when, what can be done about it, every movement, and who he is. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { RecordId } from '@/core/records/record'
import { AccountPaymentSheet } from '@/features/parties/AccountPaymentSheet'
import { CorrectionSheet } from '@/features/parties/CorrectionSheet'
import { useChequeToClear } from '@/features/parties/useChequeToClear'
import { useCapabilities } from '@/store/team/capabilities'
import type { useCustomerLedger } from '@/store/views/parties'
import { useViewAs } from '@/store/writes/viewAs'
import { IconButton } from '@/ui/controls/IconButton'
import { Segmented } from '@/ui/controls/Segmented'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { Num } from '@/ui/text/Num'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { CustomerAccount } from './CustomerAccount'
import { CustomerDetails } from './CustomerDetails'
import { EditCustomer } from './EditCustomer'
import { RefundCreditSheet } from './RefundCreditSheet'

export type CustomerLedger = NonNullable<ReturnType<typeof useCustomerLedger>>

export type CustomerOpening = {
  /** "1": with the form for his payment open. */
  readonly pay?: string
  /** "1": with the form of his details open. */
  readonly edit?: string
  /** A received cheque that his payment clears. */
  readonly cheque?: RecordId
}

export type CustomerSheet = 'pay' | 'refund' | 'edit' | 'adjust'

const FACES = [
  { value: 'account', label: 'الحساب' },
  { value: 'details', label: 'التفاصيل' },
] as const

export function CustomerPage({ ledger, opening }: { ledger: CustomerLedger; opening: CustomerOpening }) {
  const { customer, credit } = ledger
  const { c } = useTheme()
  const isViewing = useViewAs() !== null
  const cheque = useChequeToClear(opening.cheque, 'received')
  const { managePayments } = useCapabilities()
  const [face, setFace] = useState<(typeof FACES)[number]['value']>('account')
  const [sheet, setSheet] = useState<CustomerSheet | undefined>(() => {
    if (isViewing) return undefined
    if (managePayments && (opening.pay === '1' || cheque)) return 'pay'
    return opening.edit === '1' ? 'edit' : undefined
  })
  const close = () => setSheet(undefined)

  return (
    <Screen>
      <PageHeader
        title={customer.name || 'بدون اسم'}
        subtitle={
          customer.phone && (
            <Num size={14} tone={c.muted}>
              {customer.phone}
            </Num>
          )
        }
        back
        action={
          !isViewing && (
            <IconButton label="تعديل البيانات" onPress={() => setSheet('edit')}>
              <FlatIcon name="pen-new-square" size={20} color={c.inkSoft} />
            </IconButton>
          )
        }
      />
      <View style={styles.faces}>
        <Segmented options={FACES} value={face} onChange={setFace} />
      </View>
      {face === 'account' ? (
        <CustomerAccount ledger={ledger} onOpen={setSheet} />
      ) : (
        <CustomerDetails ledger={ledger} onEdit={isViewing ? undefined : () => setSheet('edit')} />
      )}
      {sheet === 'pay' && <AccountPaymentSheet customerId={customer.id} cheque={cheque} onClose={close} />}
      {sheet === 'refund' && <RefundCreditSheet customerId={customer.id} credit={credit} onClose={close} />}
      {sheet === 'adjust' && (
        <CorrectionSheet
          kind="adjust"
          account={{ party: 'customer', partyId: customer.id }}
          onSaved={close}
          onClose={close}
        />
      )}
      {sheet === 'edit' && <EditCustomer ledger={ledger} onClose={close} />}
    </Screen>
  )
}

const styles = StyleSheet.create({ faces: { paddingHorizontal: 16 } })
