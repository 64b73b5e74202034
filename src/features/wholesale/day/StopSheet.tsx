/*
 * Opens a sheet for the stop that was tapped and leads from there to an invoice, an order, a
 * payment or the statement. The stop itself is the switch: the sheet is visible while there is
 * one. Each action hands its destination to one shared function, which closes the sheet and then
 * navigates. The actions for selling and for payments appear by the user's rights.
 */
import { type Href, router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import type { RepStop } from '@/core/wholesale/repActivity'
import { CreditMark } from '@/features/wholesale/CreditMark'
import { useCapabilities } from '@/store/team/capabilities'
import { useMoneyText } from '@/store/views/moneyText'
import { ActionTile } from '@/ui/controls/ActionTile'
import { Button } from '@/ui/controls/Button'
import { useAfterSheet } from '@/ui/sheets/ActionSheet'
import { ExpenseSheet } from '@/ui/sheets/ExpenseSheet'

type StopSheetProps = {
  /** Absent while the sheet is closed. */
  stop: RepStop | undefined
  onClose: () => void
}

/** What the rep does at a customer's door, a tap each. */
export function StopSheet({ stop, onClose }: StopSheetProps) {
  const written = useMoneyText()
  const afterSheet = useAfterSheet()
  // With no stop the sheet is still rendered, though not visible, so the missing customer and debt
  // need values that the title and the description can use.
  const { customer, owed = 0 } = stop ?? {}
  // Closes first and leaves the navigation to the hook for what follows a sheet, so that the new
  // page is not pushed while this one is still open.
  const leaveFor = (href: Href) => {
    onClose()
    afterSheet(() => router.push(href))
  }
  return (
    <ExpenseSheet
      visible={stop !== undefined}
      title={customer?.name ?? ''}
      description={owed > 0 ? `عليه ${written(owed)}` : 'لا دين عليه'}
      onClose={onClose}
    >
      {stop && <StopActions stop={stop} leaveFor={leaveFor} />}
    </ExpenseSheet>
  )
}

/**
 * Mounted just while there is a stop, so it can read the customer without a check. The statement
 * is offered whatever the user's rights.
 */
function StopActions({ stop, leaveFor }: { stop: RepStop; leaveFor: (href: Href) => void }) {
  const { sell, managePayments } = useCapabilities()
  const { id, name: customerName } = stop.customer
  // Named as the route parameters are, so that the invoice and the order can both pass it on; the
  // order adds its own two to the same page.
  const buyer = { customerId: id, customerName }
  return (
    <>
      {stop.credit && (
        <View style={styles.row}>
          <CreditMark kind={stop.credit} />
        </View>
      )}
      {sell && <Button onPress={() => leaveFor({ pathname: '/new', params: buyer })}>فاتورة</Button>}
      <View style={styles.row}>
        {sell && (
          <ActionTile
            icon="clipboard-list"
            label="طلبية"
            onPress={() => leaveFor({ pathname: '/new', params: { ...buyer, type: 'quote', order: '1' } })}
          />
        )}
        {managePayments && (
          <ActionTile
            icon="hand-money"
            label="قبض دفعة"
            onPress={() => leaveFor({ pathname: '/customer/[id]', params: { id, pay: '1' } })}
          />
        )}
        <ActionTile
          icon="document-text"
          label="كشف الحساب"
          onPress={() => leaveFor({ pathname: '/statement/[id]', params: { id } })}
        />
      </View>
    </>
  )
}

const styles = StyleSheet.create({ row: { flexDirection: 'row', gap: 8 } })
