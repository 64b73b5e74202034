/**
 * The sale that is being rung up: for whom it is, its lines, what they come to, and the way to the payment. It shows
 * what it is given and reports each press; the till's screen changes the cart.
 */
import { type ReactNode, type Ref, useEffect, useRef, useState } from 'react'
import { type ScrollView as Scroller, ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native'

import type { ProductPack } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { byId, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { DocumentTotals } from '@/core/sales/totals'
import type { TillCart } from '@/core/till/cart'
import type { TypedLine } from '@/core/till/cartLines'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { useTillBatches } from '@/store/views/batches'
import { useProducts } from '@/store/views/lists'
import { useHasModule, useSetting } from '@/store/views/settings'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { useStandsAtFoot } from '@/ui/page/foot'
import { Toggle } from '@/ui/settings/rows'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { BatchSheet } from './BatchSheet'
import { BillActions, BillTotals } from './BillFoot'
import { CustomerBand } from './CustomerBand'
import { LineEditor, type OpenLine } from './LineEditor'
import { LineRow } from './LineRow'
import { PayButton } from './PayButton'

type BillProps = {
  cart: TillCart
  /** The same with what is typed into the open line, as the totals have it. */
  counted?: TillCart
  totals: DocumentTotals
  decimals: number
  symbol: string
  /** In percent. */
  taxRate: number
  /** The line whose editor is open. */
  selectedKey?: string
  openLine?: Ref<OpenLine>
  /** That editor begins at the price. */
  asksPrice?: boolean
  /** The line that was just added to. */
  flashKey?: string
  heldCount: number
  /** The last sale, or what to hand back after a void, which also shows over a bill that was begun. */
  done?: ReactNode
  canPrice: boolean
  canDiscount: boolean
  /** A band of the till's own above the lines. */
  head?: ReactNode
  wholesale?: { readonly checked: boolean; readonly onChange: (checked: boolean) => void }
  payLabel?: string
  /** Kept clear under the pay button. */
  bottomInset: number
  /** Without a key, none is selected any more. */
  onSelect: (key?: string) => void
  /** With every key in the editor, and with nothing once it is gone. */
  onLineTyped?: (typed?: TypedLine) => void
  /** The editor has reported all that was typed. */
  onLineDone: () => void
  onBump: (key: string, by: 1 | -1) => void
  onSetQty: (key: string, qty: number) => void
  /** False when it was not agreed to. */
  onSetPrice: (key: string, price: MoneyAmount) => Promise<boolean>
  onRemove: (key: string) => void
  onCustomer: () => void
  onClearCustomer: () => void
  onDiscount: () => void
  onHold: () => void
  onHeld: () => void
  onClear: () => void
  onPay: () => void
  onRemoveUnit?: (key: string, unitId: RecordId) => void
  onMoreUnits?: (productId: RecordId) => void
  onSetPack?: (key: string, product: Product, pack?: ProductPack) => void
  /** Given, each line shows from which batch it is sold. */
  onSetBatch?: (key: string, batchId?: RecordId) => void
}

export function Bill(props: BillProps) {
  const { cart, counted = cart, totals, decimals, symbol, taxRate } = props
  const { selectedKey, head, wholesale, bottomInset } = props
  const { lines, customerName } = cart
  const { c } = useTheme()
  const hasLines = lines.length > 0
  const selected = lines.find(({ key }) => key === selectedKey)
  // On a small phone the line and its keypad take the room of what waits until it is done.
  const makesWay = useWindowDimensions().height < SMALL_PHONE && selected
  return (
    <View style={[styles.bill, { backgroundColor: c.card }]}>
      <CustomerBand
        customerName={customerName}
        heldCount={props.heldCount}
        onCustomer={props.onCustomer}
        onClearCustomer={props.onClearCustomer}
        onHeld={props.onHeld}
      />
      {wholesale && <Toggle label="بسعر الجملة" value={wholesale.checked} onChange={wholesale.onChange} />}
      {head && <View style={[styles.head, { borderColor: c.ruleSoft }]}>{head}</View>}
      <Lines {...props} />
      <View
        onLayout={useStandsAtFoot()}
        style={[styles.foot, { borderColor: c.rule, paddingBottom: bottomInset + 10 }]}
      >
        {!makesWay && (
          <>
            <BillTotals
              cart={counted}
              totals={totals}
              decimals={decimals}
              symbol={symbol}
              taxRate={taxRate}
            />
            <BillActions
              canHold={hasLines}
              canDiscount={hasLines && props.canDiscount}
              canClear={hasLines || Boolean(customerName)}
              onHold={props.onHold}
              onDiscount={props.onDiscount}
              onClear={props.onClear}
            />
          </>
        )}
        <PayButton
          label={props.payLabel}
          total={formatMoney(totals.total, decimals)}
          // The price of the open line may stand in its keypad.
          disabled={!hasLines || (totals.total <= 0 && !selected)}
          onPress={props.onPay}
        />
      </View>
    </View>
  )
}

const SMALL_PHONE = 760

/** The lines in their order, and under them the editor of the one that is selected. */
function Lines(props: BillProps) {
  const { cart, counted = cart, decimals, symbol, selectedKey, asksPrice, flashKey, done, canPrice } = props
  const { onSelect, onSetPack, onSetBatch } = props
  const { c } = useTheme()
  const { lines } = cart
  const products = byId(useProducts())
  const batches = useTillBatches()
  const dateFormat = useSetting('dateFormat')
  const hasPacks = useHasModule('packs') && Boolean(onSetPack)
  const [batchKey, setBatchKey] = useState<string>()
  const scroller = useRef<Scroller>(null)
  const tops = useRef(new Map<string, number>())

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new line moves the end
  useEffect(() => {
    if (flashKey) scroller.current?.scrollToEnd({ animated: true })
  }, [flashKey, lines.length])

  useEffect(() => {
    const y = selectedKey === undefined ? undefined : tops.current.get(selectedKey)
    if (y !== undefined) scroller.current?.scrollTo({ y, animated: true })
  }, [selectedKey])

  const productOf = (key: string | undefined) => {
    const productId = lines.find((line) => line.key === key)?.productId
    return productId === undefined ? undefined : products.get(productId)
  }
  const liveOf = (productId: RecordId | undefined) =>
    (productId !== undefined && batches.get(productId)) || NO_ROWS
  const selected = lines.find(({ key }) => key === selectedKey)
  const drawn = lines.find(({ key }) => key === batchKey)

  return (
    <>
      {lines.length > 0 && !selected && done && <View style={styles.done}>{done}</View>}
      <ScrollView ref={scroller} keyboardShouldPersistTaps="handled" style={styles.lines}>
        {lines.map((line, at) => (
          <View
            key={line.key}
            onLayout={({ nativeEvent }) => tops.current.set(line.key, nativeEvent.layout.y)}
          >
            <LineRow
              line={line}
              place={at + 1}
              typed={counted.lines.find(({ key }) => key === line.key) ?? { ...line, qty: 0 }}
              decimals={decimals}
              selected={line.key === selectedKey}
              flash={line.key === flashKey}
              live={onSetBatch && liveOf(line.productId)}
              onSelect={onSelect}
              onBump={props.onBump}
              onBatch={setBatchKey}
              onRemoveUnit={props.onRemoveUnit}
              onMoreUnits={props.onMoreUnits}
            />
          </View>
        ))}
        {lines.length === 0 && (done ? <View style={styles.done}>{done}</View> : <EmptyBill />)}
      </ScrollView>
      {selected && (
        <View style={[styles.editor, { borderColor: c.rule, backgroundColor: c.cardAlt }]}>
          <LineEditor
            key={`${selected.key} ${selected.pack?.unit} ${asksPrice}`}
            ref={props.openLine}
            line={selected}
            product={productOf(selected.key)}
            packsOn={hasPacks}
            decimals={decimals}
            symbol={symbol}
            canPrice={canPrice}
            asksPrice={asksPrice}
            onTyped={props.onLineTyped}
            onQty={(qty) => props.onSetQty(selected.key, qty)}
            onPrice={(price) => props.onSetPrice(selected.key, price)}
            onPack={(product, pack) => onSetPack?.(selected.key, product, pack)}
            onRemove={() => props.onRemove(selected.key)}
            onClose={props.onLineDone}
          />
        </View>
      )}
      {onSetBatch && (
        <BatchSheet
          visible={drawn !== undefined}
          product={productOf(batchKey)}
          live={liveOf(drawn?.productId)}
          chosen={drawn?.batchId}
          dateFormat={dateFormat}
          onChoose={(batchId) => drawn && onSetBatch(drawn.key, batchId)}
          onClose={() => setBatchKey(undefined)}
        />
      )}
    </>
  )
}

function EmptyBill() {
  const { c } = useTheme()
  return (
    <View style={styles.empty}>
      <FlatIcon name="cart-large-2" size={40} color={c.muted} />
      <Text bold>الفاتورة فارغة</Text>
      <Muted align="center">امسح باركودًا أو اضغط على صنف ليُضاف هنا.</Muted>
    </View>
  )
}

const styles = StyleSheet.create({
  bill: { flex: 1 },
  head: { paddingHorizontal: 12, paddingVertical: 8, borderBottomWidth: StyleSheet.hairlineWidth },
  lines: { flex: 1 },
  done: { padding: 12 },
  empty: { alignItems: 'center', gap: 6, paddingHorizontal: 24, paddingVertical: 48 },
  editor: { borderTopWidth: StyleSheet.hairlineWidth },
  foot: { gap: 8, paddingHorizontal: 12, paddingTop: 8, borderTopWidth: StyleSheet.hairlineWidth },
})
