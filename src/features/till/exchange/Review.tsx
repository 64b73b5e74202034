import { useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { Product } from '@/core/catalogue/product'
import type { RecordId } from '@/core/records/record'
import {
  backTotal,
  differenceLine,
  type ExchangeFigures,
  exchangeFigures,
  outTotal,
  paidNowLine,
  refundRoom,
} from '@/core/till/exchange'
import { formatMoney } from '@/core/values/money'
import { messageOf } from '@/core/values/refusal'
import { PayButton } from '@/features/till/bill/PayButton'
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
  taken: Product
  onConfirm: (exchange: TillExchange) => Promise<unknown>
}

const failureText = (error: unknown) => messageOf(error, 'تعذّر الاستبدال. حاول مجددًا.')

/** The last step: who owes whom the difference, how it is settled, and the button that does it. */
export function Review({ id, piece, taken, onConfirm, ...sources }: ReviewProps) {
  const { invoices, payments, pricer, methods, decimals, taxRate } = sources
  const { sale, line } = piece
  const { c } = useTheme()
  const [method, setMethod] = useState(methods[0]?.id ?? 'cash')
  const [isOnAccount, setOnAccount] = useState(false)
  const [keepCredit, setKeepCredit] = useState(false)
  const { isBusy, error, setError, submit } = useSubmit(failureText)
  /** What failed was another choice. */
  const anew =
    <Value,>(set: (value: Value) => void) =>
    (value: Value) => {
      setError(undefined)
      set(value)
    }

  const named = Boolean(sale.customerId)
  // Of something that was weighed, less than one may be left.
  const qty = Math.min(1, line.remaining)
  const { price } = pricer(taken)
  const figures = useMemo(() => {
    const { invoiceId, lineIndex } = line
    return exchangeFigures({
      back: backTotal(sale, [{ invoiceId, lineIndex, qty }], decimals, invoices),
      out: outTotal([{ qty: 1, unitPrice: price }], decimals, taxRate),
      room: refundRoom(sale, invoices, payments),
      named,
      keepCredit,
    })
  }, [sale, line, qty, price, invoices, payments, decimals, taxRate, named, keepCredit])

  const isPaidNow = figures.due > 0 && !(named && isOnAccount)
  const lineOf = isPaidNow ? paidNowLine : differenceLine
  const confirm = () =>
    submit(async () => {
      await onConfirm({
        id,
        saleId: sale.id,
        lineIndex: line.lineIndex,
        qty,
        out: taken,
        price,
        ...(isPaidNow && { method }),
        ...(keepCredit && { keepCredit }),
        figures,
      })
    })

  return (
    <>
      <Text numberOfLines={1}>{`يأخذ: ${taken.name}`}</Text>
      <Text role="status" bold size={17} tone={isPaidNow ? c.paid : differenceTone(figures, c)}>
        {lineOf(figures, (amount) => formatMoney(amount, decimals))}
      </Text>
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
      {named && (figures.handBack > 0 || keepCredit) && (
        <View style={styles.switch}>
          <Toggle
            label="اترك الفرق رصيدًا للزبون"
            hint="بدلًا من ردّه نقدًا"
            value={keepCredit}
            onChange={anew(setKeepCredit)}
          />
        </View>
      )}
      <RefusalNote text={error} />
      <PayButton label="أكّد الاستبدال" disabled={isBusy} onPress={confirm} />
    </>
  )
}

function differenceTone({ difference }: ExchangeFigures, c: ReturnType<typeof useTheme>['c']): string {
  if (difference === 0) return c.ink
  return difference > 0 ? c.paid : c.debt
}

// A row of settings is padded for a card of its own.
const styles = StyleSheet.create({ switch: { marginHorizontal: -14 } })
