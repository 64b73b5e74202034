/*
 * Shows the confirmation card after a document is saved. The invoice's type decides most of it:
 * savedTitle and savedStateLine word the heading and the money line, while SavedPaper brings the
 * print and share buttons and takes a receipt button as its child when there is one payment to
 * acknowledge. The footer links back to the document or undoes it, and lets users who may sell
 * start a new invoice. The card holds no state of its own; presses leave through the callbacks or
 * the router.
 */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import { waSendKindFor } from '@/core/messaging/sending'
import type { DueInvoice } from '@/core/sales/dues'
import { customerLabel } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import { formatMoney } from '@/core/values/money'
import { WaSendButton } from '@/features/messaging/whatsapp/WaSendButton'
import { useCapabilities } from '@/store/team/capabilities'
import { useMoneyText } from '@/store/views/moneyText'
import { useOwedBy } from '@/store/views/prices'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { TextLink } from '@/ui/forms/TextLink'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { DoneCard } from '@/ui/notices/DoneCard'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { SavedPaper } from './SavedPaper'
import { savedStateLine, savedTitle } from './savedWords'

type SavedCardProps = {
  invoice: DueInvoice
  payments: readonly Payment[]
  /**
   * Changes the wording of the title. SavedPaper receives the opposite as isNew, so an edited
   * document does not print by itself.
   */
  edited: boolean
  /** For a document that was made from another by one press. */
  onTakeBack?: () => void
  onReceipt: (payment: Payment) => void
  /**
   * Called from the footer's link, which gives up its place to the take-back link when onTakeBack
   * is passed.
   */
  onClose: () => void
}

/** Heads the page of a document that has just been saved: how it stands, and the way to the next customer. */
export function SavedCard({ invoice, payments, edited, onTakeBack, onReceipt, onClose }: SavedCardProps) {
  const { c } = useTheme()
  const { sell } = useCapabilities()
  const decimals = useSetting('decimals')
  const written = useMoneyText()
  // Undefined for a quote and for a return that paid nothing out. The card then shows neither this
  // line nor the account line that depends on its tone.
  const state = savedStateLine(invoice, written)
  // Shown only when it exceeds what is due here: with 30 due and 80 owed in all, the extra line
  // says 80. With 30 and 30 it would just repeat the state line.
  const owedInAll = useOwedBy(invoice.customerId)
  const isReturn = invoice.type === 'return'
  // Two entries are enough to tell one payment from several. As soon as a second exists there is
  // no receipt button, because onReceipt takes a single payment.
  const [payment, another] = payments
  // What came out of his credit was received on another day, and has its receipt.
  const onlyPayment = invoice.type === 'quote' || another || payment?.fromBalance ? undefined : payment

  const total = (
    <Num bold size={20} tone={isReturn ? c.warn : c.ink}>
      {formatMoney(invoice.total, decimals)}
    </Num>
  )
  return (
    <DoneCard title={savedTitle(invoice, edited)} subtitle={customerLabel(invoice)} trailing={total}>
      {state && (
        <Text bold tone={c[state.tone]}>
          {state.text}
        </Text>
      )}
      {state?.tone === 'debt' && owedInAll > invoice.due && (
        <Muted>{`المتبقي على الحساب: ${written(owedInAll)}`}</Muted>
      )}
      <SavedPaper invoice={invoice} isNew={!edited}>
        {onlyPayment && (
          <Button
            variant="secondary"
            icon={<FlatIcon name="bill-check" size={20} color={c.ink} />}
            onPress={() => onReceipt(onlyPayment)}
            style={styles.grows}
          >
            {isReturn ? 'إيصال الصرف' : 'إيصال القبض'}
          </Button>
        )}
      </SavedPaper>
      <WaSendButton kind={waSendKindFor(invoice.type)} id={invoice.id} customerId={invoice.customerId} />
      <View style={[styles.foot, { borderColor: c.ruleSoft }]}>
        <View>
          {onTakeBack ? (
            <TextLink label="تراجع" onPress={onTakeBack} />
          ) : (
            <TextLink label={invoice.type === 'sale' ? 'عرض الفاتورة' : 'عرض المستند'} onPress={onClose} />
          )}
        </View>
        {sell && (
          <Button
            icon={<FlatIcon name="document-add" size={20} color={c.accentInk} />}
            onPress={() => router.replace('/new')}
          >
            فاتورة جديدة
          </Button>
        )}
      </View>
    </DoneCard>
  )
}

const styles = StyleSheet.create({
  grows: { flex: 1 },
  foot: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingTop: 12,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
})
