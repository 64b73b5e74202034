/*
 * Shows one debtor in a bottom sheet, with the ways on from him. Taking a payment or opening the
 * statement happens in two steps: the button notes where to go and asks the parent to close, and
 * the noted step runs when the sheet reports that it has closed. Sending the statement stays
 * inside the sheet and shows its result there.
 */
import { router } from 'expo-router'
import { useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { RecordId } from '@/core/records/record'
import type { CollectionRow } from '@/core/wholesale/collections'
import { CreditMark } from '@/features/wholesale/CreditMark'
import { useCapabilities } from '@/store/team/capabilities'
import { useMoneyText } from '@/store/views/moneyText'
import { useWords } from '@/store/views/settings'
import { sendViaWhatsApp, type WaSendResult } from '@/store/webService/whatsapp'
import { Button } from '@/ui/controls/Button'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { BottomSheet } from '@/ui/sheets/BottomSheet'
import { Grabber } from '@/ui/sheets/Grabber'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { debtSentence } from './collectionWords'
import { useMaySendStatements } from './useMaySendStatements'

type RowSheetProps = {
  /** Absent while the sheet is closed. */
  row: CollectionRow | undefined
  /**
   * Called after the sheet has closed, so the payment sheet that the parent opens does not come up
   * over this one.
   */
  onPay: (customerId: RecordId) => void
  onClose: () => void
}

const openStatement = (id: RecordId) => router.push({ pathname: '/statement/[id]', params: { id } })

/** What the collector can do about one debtor. */
export function RowSheet({ row, onPay, onClose }: RowSheetProps) {
  const { c } = useTheme()
  const { managePayments } = useCapabilities()
  const { customer } = useWords()
  const written = useMoneyText()

  // A ref, as the noted step must last through the renders between the press and the end of the
  // closing, and noting it need not draw anything.
  const next = useRef<() => void>(undefined)
  // The id is read at the press, because `onClose` lets the parent clear `row` before the noted
  // step runs. Without an account there is no id, and the sheet then closes with nothing after it.
  const leaveFor = (go: (customerId: RecordId) => void) => () => {
    const id = row?.customerId
    next.current = () => id && go(id)
    onClose()
  }
  // Forgotten once it has run; otherwise a later closing by a swipe or the back key would repeat
  // the last step. When nothing was noted, this does nothing.
  const goOn = () => {
    next.current?.()
    next.current = undefined
  }

  return (
    <BottomSheet
      visible={Boolean(row)}
      label={row?.name}
      onClose={onClose}
      onClosed={goOn}
      style={[styles.sheet, { backgroundColor: c.card }]}
    >
      <Grabber />
      {row && (
        <View style={styles.content}>
          <View style={styles.head}>
            <Text role="heading" aria-level={2} bold size={18}>
              {row.name}
            </Text>
            <Muted size={14}>{debtSentence(row, customer, written)}</Muted>
            <CreditMark kind={row.credit} />
          </View>
          {managePayments && <Button onPress={leaveFor(onPay)}>قبض دفعة</Button>}
          <Button variant="secondary" onPress={leaveFor(openStatement)}>
            كشف الحساب
          </Button>
          {row.customerId && <SendStatement key={row.customerId} customerId={row.customerId} />}
        </View>
      )}
    </BottomSheet>
  )
}

/**
 * The parent keys it by customer, so the result of one debtor's sending is not shown under
 * another.
 */
function SendStatement({ customerId }: { customerId: RecordId }) {
  const { c } = useTheme()
  const maySend = useMaySendStatements()
  const { isBusy, run } = useOneAtATime()
  const [result, setResult] = useState<WaSendResult>()
  // Below the hooks, which must run on every render, also for somebody who may not send.
  if (!maySend) return null
  // Goes through `run`, whose `isBusy` disables the button. The result of an earlier try stays in
  // the state meanwhile but is hidden until the new one has ended.
  const send = () => run(async () => setResult(await sendViaWhatsApp('statement', customerId)))
  return (
    <>
      <Button variant="secondary" disabled={isBusy} onPress={send}>
        {isBusy ? 'جارٍ الإرسال…' : 'أرسل كشف الحساب'}
      </Button>
      {result && !isBusy && (
        <Text role="status" size={13} align="center" tone={result.ok ? c.paid : c.debt}>
          {result.ok ? 'أُرسل كشف الحساب.' : result.message}
        </Text>
      )}
    </>
  )
}

const styles = StyleSheet.create({
  sheet: { paddingTop: 8 },
  content: { gap: 10, padding: 16, paddingTop: 4 },
  head: { alignItems: 'flex-start', gap: 4, marginBottom: 4 },
})
