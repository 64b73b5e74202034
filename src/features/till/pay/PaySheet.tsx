/** Takes the payment for the bill. It opens ready to finish: the exact amount, in cash. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { quickCash, type Tender } from '@/core/till/settlement'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { CustomerPicker, type CustomerPickerProps } from '@/features/sales/editor/CustomerPicker'
import { messageOf } from '@/features/till/messageOf'
import { IconButton } from '@/ui/controls/IconButton'
import { useSubmit } from '@/ui/forms/useSubmit'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Keypad } from '@/ui/keypad/Keypad'
import { CardSheet } from '@/ui/sheets/CardSheet'
import { SheetScrollView } from '@/ui/sheets/SheetScrollView'
import { FittedFigure } from '@/ui/text/FittedFigure'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { AmountBox } from './AmountBox'
import { PayFoot } from './PayFoot'
import { AddedTenders, MethodButtons, QuickButton } from './parts'
import { type PaymentMethod, usePayment } from './usePayment'

/**
 * What the form needs for one bill. The customer and his credit belong to the caller: the form
 * reports a choice through onCustomer and sees the result when these props change.
 */
type PaymentProps = {
  total: MoneyAmount
  /** In the business's order. */
  methods: readonly PaymentMethod[]
  decimals: number
  symbol: string
  /** What this device does unless the cashier says otherwise. */
  printAfterSale: boolean
  /** For whom the bill is. */
  customerName: string | undefined
  /** What he has with the business. */
  credit: MoneyAmount
  onCustomer: CustomerPickerProps['onPick']
  /** What is to be considered before he leaves so much unpaid, of which his credit may cover a part. */
  warningOf?: (unpaid: MoneyAmount) => string | undefined
  /** What is to be considered before he pays so. */
  warningOfTender?: (tender: Tender) => string | undefined
  /** Saves the sale and closes the sheet, or fails with an error whose message is the Arabic sentence to show. */
  complete: (tenders: readonly Tender[], printAfterSale: boolean) => Promise<void>
  onClose: () => void
}

/**
 * A new round means a new payment. The caller has to change it, because the form does not reset
 * itself when the total or the customer changes.
 */
type PaySheetProps = PaymentProps & { visible: boolean; round: number }

/**
 * The round is the form's key, so a new number mounts it afresh and drops the typed amount, the
 * split parts, the print choice and any error. With the same number a render keeps them all, which
 * lets the cashier pick a customer midway.
 */
export function PaySheet({ visible, round, ...payment }: PaySheetProps) {
  return (
    <CardSheet
      hasOwnList
      visible={visible}
      label="الدفع"
      // The bill itself is kept, and the cashier is in a hurry.
      isTyped={false}
      onClose={payment.onClose}
      style={styles.sheet}
    >
      <PaymentForm key={round} {...payment} />
    </CardSheet>
  )
}

/**
 * The method buttons, amount box, note buttons and keypad all act on the one payment object, and
 * the foot reads its settlement. The foot stands outside the scrolling part, so the end of the
 * sale stays in reach on a short screen.
 */
function PaymentForm(props: PaymentProps) {
  const { total, methods, decimals, symbol, customerName, credit, onCustomer, complete, onClose } = props
  const { c } = useTheme()
  const payment = usePayment({ total, methods, decimals, credit })
  // The parts already split off are in added, while tenders also counts the one being entered:
  // after 5_000 and 1_000 are split from 12_350, tenders ends with 6_350. It is tenders that gets
  // saved.
  const { added, due, method, tenders, settlement, fromCredit } = payment
  // The device's setting is read when the form mounts; a later change to it does not move the
  // switch within the same round.
  const [prints, setPrints] = useState(props.printAfterSale)
  const [picksCustomer, setPicksCustomer] = useState(false)
  const { isBusy, error, submit } = useSubmit(messageOf)
  // A text copy of what a refusal could be about, so that two renders compare by content and not
  // by array identity. The print choice is left out: flipping the switch does not hide an error.
  const asked = JSON.stringify([tenders, customerName])
  // What was last sent. An error shows only while this equals the present state: after 60 is
  // refused, deleting a digit hides the message. Starting out equal does no harm, as there is no
  // error yet.
  const [tried, setTried] = useState(asked)
  const finish = () => {
    // Taken from the same render as the tenders sent below, so an edit made while saving already
    // counts as a change.
    setTried(asked)
    // A failure of complete ends up in error through messageOf, and the form keeps its entries for
    // another try.
    return submit(() => complete(tenders, prints))
  }

  // Credit is added back because the caller judges all that is left unpaid: 7_350 + 5_000 =
  // 12_350. With nothing remaining, warningOf is not called. Both callbacks run during render, so
  // they must be quick and change nothing. Empty answers are filtered out below, and if none is
  // left the foot shows no warning.
  const warnings = [
    settlement.remaining > 0 && props.warningOf?.(settlement.remaining + fromCredit),
    ...tenders.map((tender) => props.warningOfTender?.(tender)),
  ]

  return (
    <>
      <View style={styles.head}>
        <View style={styles.words}>
          <Text role="heading" aria-level={2} bold size={17} numberOfLines={1} style={styles.title}>
            {customerName ? `الدفع: ${customerName}` : 'الدفع'}
          </Text>
          <Muted size={12}>{added.length > 0 ? 'بقي من الفاتورة' : 'المطلوب'}</Muted>
        </View>
        <View style={styles.due}>
          <FittedFigure size={30} align="end" unit={symbol}>
            {formatMoney(due, decimals)}
          </FittedFigure>
        </View>
        <IconButton label="إغلاق" disabled={isBusy} onPress={onClose}>
          <LineIcon name="close" color={c.inkSoft} />
        </IconButton>
      </View>
      <SheetScrollView style={styles.scroll} contentContainerStyle={styles.body}>
        <MethodButtons methods={methods} value={method} onChange={payment.setMethod}>
          <AddedTenders
            tenders={added}
            methods={methods}
            decimals={decimals}
            symbol={symbol}
            onTakeBack={payment.takeBack}
          />
        </MethodButtons>
        <AmountBox payment={payment} decimals={decimals} customerName={customerName} />
        <View style={styles.quick}>
          {quickCash(due).map((notes) => (
            <QuickButton key={notes} onPress={() => payment.takeCash(notes)}>
              {formatMoney(notes, decimals)}
            </QuickButton>
          ))}
        </View>
        <Keypad onPress={payment.typed.press} />
      </SheetScrollView>
      <PayFoot
        settlement={settlement}
        credit={credit}
        fromCredit={fromCredit}
        decimals={decimals}
        symbol={symbol}
        // What was refused has been put right since.
        error={tried === asked ? error : undefined}
        warning={warnings.filter(Boolean).join('\n')}
        customerName={customerName}
        onCustomer={() => setPicksCustomer(true)}
        prints={prints}
        onPrints={setPrints}
        isBusy={isBusy}
        onFinish={finish}
      />
      {picksCustomer && (
        <CustomerPicker
          flow={false}
          initialQuery=""
          decimals={decimals}
          symbol={symbol}
          onPick={(choice) => {
            // The choice is not kept here. It comes back as customerName, which also changes the
            // text compared above and so hides an error that asked for a customer.
            onCustomer(choice)
            setPicksCustomer(false)
          }}
          onClose={() => setPicksCustomer(false)}
        />
      )}
    </>
  )
}

/**
 * The scrolling part may shrink but not grow, so it gives way first when space is short. Its
 * negative margin and equal padding let it scroll across the full width of the sheet.
 */
const styles = StyleSheet.create({
  sheet: { paddingHorizontal: 12 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 10, marginTop: -4, marginBottom: 6 },
  words: { flexShrink: 1 },
  title: { lineHeight: 25 },
  due: { flex: 1 },
  scroll: { flexGrow: 0, flexShrink: 1, marginHorizontal: -12 },
  body: { gap: 6, paddingHorizontal: 12, paddingBottom: 6 },
  quick: { flexDirection: 'row', gap: 6 },
})
