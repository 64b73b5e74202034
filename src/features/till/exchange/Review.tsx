/*
 * Works out the difference between the piece that comes back and the one taken, offers the ways to
 * settle it, and sends the finished exchange. The two totals and the room for a refund go into
 * `exchangeFigures`, and its result decides which switches, warning and method are shown. The
 * caller keys it by the goods taken, so another piece starts it afresh, with no choice or error
 * left over.
 */
import { useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { type TakenGoods, takenProblem } from '@/books/till/exchangeAtTill'
import { packedName } from '@/core/catalogue/packs'
import { cartItems } from '@/core/food/cartItems'
import type { RecordId } from '@/core/records/record'
import { dueDocument } from '@/core/sales/dues'
import { saleLineKey } from '@/core/sales/returns'
import { goodsOn } from '@/core/sales/voidPlan'
import {
  backTotal,
  type ExchangeFigures,
  exchangeFigures,
  exchangeLines,
  outTotal,
  pieceBack,
  refundRoom,
} from '@/core/till/exchange'
import { formatMoney } from '@/core/values/money'
import { messageOf } from '@/core/values/refusal'
import { MadeOrNot } from '@/features/sales/page/MadeOrNot'
import { PayButton } from '@/features/till/bill/PayButton'
import { useMoneyText } from '@/store/views/moneyText'
import { useOwedBy } from '@/store/views/prices'
import { useTillPricing } from '@/store/views/tillPricing'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { Picker } from '@/ui/pickers/Picker'
import { Toggle } from '@/ui/settings/rows'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { ExchangeSources, SoldPiece, TillExchange } from './ExchangeSheet'

type ReviewProps = ExchangeSources & {
  id: RecordId
  piece: SoldPiece
  taken: TakenGoods
  onConfirm: (exchange: TillExchange) => Promise<unknown>
}

/**
 * The fallback sentence is for failures that bring no message of their own to show.
 */
const failureText = (error: unknown) => messageOf(error, 'تعذّر الاستبدال. حاول مجددًا.')

/** The last step: who owes whom the difference, how it is settled, and the button that does it. */
export function Review({ id, piece, taken, onConfirm, ...sources }: ReviewProps) {
  const { invoices, payments, catalog, methods, decimals, taxRate, soldOut } = sources
  const { sale, goods, units } = piece
  const { c } = useTheme()
  // Falls back to cash where no method is set up.
  const [method, setMethod] = useState(methods[0]?.id ?? 'cash')
  // Undefined until he touches the switch. Until then the value follows the state of the sale,
  // which a plain `false` would override.
  const [onAccount, setOnAccount] = useState<boolean>()
  // Likewise undefined until touched, so that a debt on the sale can decide.
  const [keeps, setKeeps] = useState<boolean>()
  const [made, setMade] = useState(true)
  const { isBusy, error, setError, submit } = useSubmit(failureText)
  /** What failed was another choice. */
  const anew =
    <Value,>(set: (value: Value) => void) =>
    (value: Value) => {
      // Every control is wrapped in this, so an old refusal does not stand beside a choice it was
      // not about.
      setError(undefined)
      set(value)
    }

  // What is out for today is looked up by the dish and not by its size: a large pizza is out when
  // the pizza is.
  const isOut = soldOut.has(taken.baseId ?? taken.productId)
  const problem = takenProblem(taken.productId) ?? (isOut ? `«${taken.name}» نفد اليوم.` : null)
  const named = Boolean(sale.customerId)
  const back = useMemo(() => pieceBack(sale, goods, invoices), [sale, goods, invoices])
  // The options of a dish are part of its total: a burger of 9 with cheese at 1.5 goes out at
  // 10.5.
  const terms = useMemo(
    () => ({
      back: backTotal(sale, back, decimals, invoices),
      out: outTotal(cartItems([{ key: '', name: '', cost: 0, ...taken }]), decimals, taxRate),
      room: refundRoom(sale, invoices, payments),
      named,
    }),
    [sale, back, taken, invoices, payments, decimals, taxRate, named],
  )
  const isMadeToOrder = goodsOn(sale, goods.lineIndex, catalog) === 'made'
  const isOwed = dueDocument(sale, { invoices, payments }).due > 0
  // Worked out even when the credit is kept. The switch depends on this figure, and the kept one
  // hands back 0, which would make the switch vanish once turned on.
  const inCash = exchangeFigures({ ...terms, keepCredit: false })
  // Whoever still owes for the sale is given no money: it lowers his debt.
  const mayKeep = named && inCash.handBack > 0
  // His own choice comes first, then whether he owes. With 15 paid of 20 and 2 to hand back, the 2
  // stays on his account unless he turns the switch off.
  const keepCredit = mayKeep && (keeps ?? isOwed)
  const figures = keepCredit ? exchangeFigures({ ...terms, keepCredit }) : inCash

  // Nor does he hand over any for another piece, where he owes for this one or his credit had paid for it.
  const isOpen = isOwed || figures.refund < figures.back
  // A buyer without an account always pays now. For a named one with 4 paid on a piece of 10, the
  // refund of 4 is below 10, so the difference goes on his account unless he says otherwise.
  const isOnAccount = named && (onAccount ?? isOpen)
  const isPaidNow = figures.due > 0 && !isOnAccount
  const owed = useOwedBy(sale.customerId)
  const { creditNoteFor } = useTillPricing()
  const written = useMoneyText()
  // What comes back lowers his debt, so that it grows by the difference alone.
  const growsBy = isPaidNow ? 0 : figures.difference
  // A difference in his favour, or one paid now, adds no debt and needs no look at the limit.
  const warning = growsBy > 0 && creditNoteFor(sale.customerId, growsBy, written)
  const [says, rest] = exchangeLines(figures, { isPaidNow, isNamed: named, owed }, (amount) =>
    formatMoney(amount, decimals),
  )
  const confirm = () =>
    submit(async () => {
      // Optional keys are left out rather than sent as false or undefined. An empty `units` list
      // is still sent: it says that the piece had no number, which differs from goods that are not
      // numbered.
      await onConfirm({
        id,
        saleId: sale.id,
        back,
        ...(units && { units: { [saleLineKey(goods)]: units } }),
        out: taken,
        ...(isMadeToOrder && { made }),
        ...(isPaidNow && { method }),
        ...(keepCredit && { keepCredit }),
        figures,
      })
    })

  return (
    <>
      <Text numberOfLines={1}>{`يأخذ: ${packedName(taken.name ?? '', taken.pack)}`}</Text>
      <Text role="status" bold size={17} tone={isPaidNow ? c.paid : differenceTone(figures, c)}>
        {says}
      </Text>
      {rest && <Text role="status">{rest}</Text>}
      {isMadeToOrder && <MadeOrNot value={made} onChange={anew(setMade)} />}
      {named && figures.due > 0 && (
        <View style={styles.switch}>
          <Toggle label="على حساب الزبون" value={isOnAccount} onChange={anew(setOnAccount)} />
        </View>
      )}
      {isPaidNow && (
        <Picker
          label="دفع الفرق"
          flow={false}
          value={method}
          options={methods.map((each) => ({ value: each.id, label: each.label }))}
          onChange={anew(setMethod)}
        />
      )}
      {mayKeep && (
        <View style={styles.switch}>
          <Toggle
            label="اترك الفرق رصيدًا للزبون"
            hint="بدلًا من ردّه نقدًا"
            value={keepCredit}
            onChange={anew(setKeeps)}
          />
        </View>
      )}
      {warning && (
        <Text role="status" bold size={13} tone={c.warn}>
          {warning}
        </Text>
      )}
      <RefusalNote text={problem ?? error} />
      <PayButton label="أكّد الاستبدال" disabled={isBusy || problem !== null} onPress={confirm} />
    </>
  )
}

/**
 * The difference is what goes out less what comes back: above zero the customer owes it, below
 * zero it is owed to him.
 */
function differenceTone({ difference }: ExchangeFigures, c: ReturnType<typeof useTheme>['c']): string {
  if (difference === 0) return c.ink
  return difference > 0 ? c.paid : c.debt
}

// A row of settings is padded for a card of its own.
const styles = StyleSheet.create({ switch: { marginHorizontal: -14 } })
