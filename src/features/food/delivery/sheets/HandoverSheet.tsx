/** A driver is back with the money of his orders: which of them he settles, and how much he hands over. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { HandoverInput } from '@/books/till/handover'
import { driverEmployeeId } from '@/core/food/drivers'
import { type DriverHolding, type HeldOrder, handoverPlan, type ShortfallAs } from '@/core/food/handover'
import { toggled } from '@/core/records/lists'
import { formatMoneyWithSymbol, parseMoney, toDecimalString } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { CashDrawerField } from '@/features/till/shift/CashDrawerField'
import { useCashDrawer } from '@/features/till/shift/useCashDrawer'
import { Button } from '@/ui/controls/Button'
import { Segmented } from '@/ui/controls/Segmented'
import { TickBox } from '@/ui/controls/TickBox'
import { Field } from '@/ui/forms/Field'
import { Hint } from '@/ui/forms/Hint'
import { NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useTypedTick } from '@/ui/forms/typedText'
import { useSubmit } from '@/ui/forms/useSubmit'
import { Caution } from '@/ui/notices/Caution'
import { refusalText } from '@/ui/notices/refusals'
import { Card } from '@/ui/page/Card'
import { RowPress } from '@/ui/rows/RecordRow'
import { EditSheet } from '@/ui/sheets/EditSheet'
import { Money } from '@/ui/text/Money'
import { MoneyColumn } from '@/ui/text/MoneyColumn'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/**
 * The values are those of `ShortfallAs`; `as const` keeps them as literals, so the segmented
 * control can hand them straight to its setter.
 */
const SHORTFALL_OPTIONS = [
  { value: 'expense', label: 'مصروف (عجز سائق)' },
  { value: 'advance', label: 'سلفة على السائق' },
] as const

/** `handoverPlan` takes an amount below zero for none. */
const NOT_COUNTED = -1

type Currency = { decimals: number; symbol: string }

type HandoverSheetProps = Currency & {
  /** What he holds now. Another cashier may settle some of it meanwhile, or send more out with him. */
  holding: DriverHolding
  /** Whether missing money may become an advance. */
  canAdvance: boolean
  /** Fails with what the sheet then tells. */
  onConfirm: (handover: HandoverInput) => Promise<void>
  onClose: () => void
}

/**
 * State holds only what the cashier chose: ticks, typed text, kind of shortfall and drawer. The
 * sums and the plan are worked out again on each render from that and from `holding`, so a change
 * in what the driver holds reaches them without any syncing.
 */
export function HandoverSheet(props: HandoverSheetProps) {
  const { holding, decimals, symbol, canAdvance, onConfirm, onClose } = props
  const { driverId, driverName, orders } = holding
  const name = driverName || 'السائق'
  // Filled once, at mount, with all the orders held then. One that joins `holding` later therefore
  // appears unticked, and the cashier has to include it himself.
  const [checked, setChecked] = useState<ReadonlySet<string>>(
    () => new Set(orders.map(({ order }) => order.id)),
  )
  // Undefined means untouched, and the field then follows the amount due. An empty string means
  // the cashier cleared it, which is a different case below.
  const [text, setText] = useState<string>()
  const [shortfallAs, setShortfallAs] = useState<ShortfallAs>('expense')
  const [chosen, choose] = useState<string>()
  // The choice of drawer lives here and goes back into the hook as `chosen`; the hook reports a
  // change through the callback.
  const drawer = useCashDrawer({ moves: true, chosen }, (change) => choose(change.drawerOf))
  const { isBusy, error, submit } = useSubmit((failure) =>
    refusalText(failure, 'تعذّرت المحاسبة. حاول مجددًا.'),
  )

  // Filtered from the current orders and not read from the set, so the id of an order that is no
  // longer held adds nothing to the sum or to what is confirmed.
  const settled = orders.filter(({ order }) => checked.has(order.id))
  const due = sumOf(settled, ({ total }) => total)
  // An untouched field is not blank: `undefined?.trim()` is undefined, which does not equal the
  // empty string.
  const isBlank = text?.trim() === ''
  // With orders of 20,000 and 15,000 at three decimals, an untouched field counts as 35,000.
  // Typing 30 gives 30,000, which leaves 5,000 missing; with the second order unticked the same
  // 30,000 is 10,000 too much.
  const typed = text === undefined ? due : parseMoney(text, decimals)
  // A cleared field must not pass for zero, which would claim that the driver handed over nothing
  // and owes the whole sum.
  const counted = isBlank ? NOT_COUNTED : typed
  const employeeId = driverEmployeeId(driverId)
  // The plan compares both amounts and also says in `blocking` why the handover cannot be
  // confirmed yet, such as no amount or no ticked order. Any such text disables the button.
  const plan = handoverPlan(due, counted, { shortfallAs, employeeId, canAdvance })
  const { shortfall, over, blocking } = plan

  // The ids come from `settled`, so they match the sum on screen. `shortfallAs` is left out
  // entirely unless money is missing, even if the cashier had picked a kind earlier. `name`
  // carries the fallback word when the driver has no name.
  const confirm = () =>
    submit(() =>
      onConfirm({
        driver: { id: driverId, name },
        orderIds: settled.map(({ order }) => order.id),
        counted,
        drawerOf: drawer.drawerOf,
        ...(shortfall > 0 && { shortfallAs }),
      }),
    )

  // Shortfall and surplus are hidden while the field is blank, since there is no amount to compare
  // yet. The choice of an advance is offered only for a driver who is an employee, and only where
  // `canAdvance` allows it; otherwise the setter is withheld and the kind stays at its initial
  // expense.
  return (
    <EditSheet
      title={`حاسب السائق ${name}`}
      busy={isBusy}
      onClose={onClose}
      footer={
        <>
          {!isBlank && shortfall > 0 && (
            <Shortfall
              amount={formatMoneyWithSymbol(shortfall, decimals, symbol)}
              value={shortfallAs}
              onChange={employeeId && canAdvance ? setShortfallAs : undefined}
            />
          )}
          {!isBlank && over > 0 && (
            <Caution>{`زيادة ${formatMoneyWithSymbol(over, decimals, symbol)} تبقى في الدرج`}</Caution>
          )}
          {blocking && <Caution>{blocking}</Caution>}
          <RefusalNote text={error} />
          <Button busy={isBusy} disabled={Boolean(blocking)} onPress={confirm}>
            تأكيد المحاسبة
          </Button>
          <Muted size={12} align="center">
            {`كل طلب محدَّد يُسجَّل بيعًا نقديًا باسمك${drawer.drawerOf ? '' : '، فيدخل في ورديتك'}.`}
          </Muted>
        </>
      }
    >
      <Card style={styles.orders}>
        <MoneyColumn amounts={orders.map(({ total }) => total)}>
          {orders.map((held, place) => (
            <OrderRow
              key={held.order.id}
              held={held}
              isFirst={place === 0}
              isChecked={checked.has(held.order.id)}
              decimals={decimals}
              symbol={symbol}
              onPress={() => setChecked(toggled(checked, held.order.id))}
            />
          ))}
        </MoneyColumn>
      </Card>
      <View style={styles.due}>
        <Text bold grow size={17}>
          المستحق
        </Text>
        <Money value={due} decimals={decimals} symbol={symbol} size={24} />
      </View>
      <Field label="المبلغ المستلم">
        <NumericInput
          value={text ?? toDecimalString(due, decimals)}
          onChangeText={setText}
          style={styles.amount}
        />
      </Field>
      <CashDrawerField comesIn drawer={drawer} />
    </EditSheet>
  )
}

type OrderRowProps = Currency & {
  held: HeldOrder
  isFirst: boolean
  isChecked: boolean
  onPress: () => void
}

/**
 * The fallback customer name applies only when the field is undefined. What remains of the props,
 * `decimals` and `symbol`, goes to `Money` as it is. An unticked row stays in the list in a muted
 * tone, so it can be ticked again.
 */
function OrderRow({ held, isFirst, isChecked, onPress, ...currency }: OrderRowProps) {
  const { c } = useTheme()
  const { number, customerName = 'زبون' } = held.order
  useTypedTick(isChecked)
  const tone = isChecked ? c.ink : c.muted
  return (
    <RowPress
      checked={isChecked}
      accessibilityLabel={`طلب ${number}، ${customerName}`}
      onPress={onPress}
      style={[styles.row, !isFirst && { borderTopWidth: StyleSheet.hairlineWidth, borderColor: c.ruleSoft }]}
      pressedStyle={{ backgroundColor: c.cardAlt }}
    >
      <TickBox on={isChecked} />
      <Num bold size={17} tone={tone}>
        {number}
      </Num>
      <Text grow numberOfLines={1} tone={tone}>
        {customerName}
      </Text>
      <Money {...currency} value={held.total} tone={tone} />
    </RowPress>
  )
}

type ShortfallProps = {
  /** With its currency. */
  amount: string
  value: ShortfallAs
  /** Absent where it can only be an expense. */
  onChange: ((value: ShortfallAs) => void) | undefined
}

/**
 * Without `onChange` there is nothing to choose, so a fixed line tells that the shortfall is
 * written as an expense.
 */
function Shortfall({ amount, value, onChange }: ShortfallProps) {
  const { c } = useTheme()
  return (
    <View style={styles.shortfall}>
      <Text bold tone={c.debt}>{`العجز ${amount}`}</Text>
      {onChange ? (
        <Segmented value={value} options={SHORTFALL_OPTIONS} onChange={onChange} />
      ) : (
        <Hint>يُسجَّل مصروفًا (عجز سائق).</Hint>
      )}
    </View>
  )
}

/**
 * The card gives up its padding so that pressed rows fill it from edge to edge; each row brings
 * its own 14 at the sides.
 */
const styles = StyleSheet.create({
  orders: { padding: 0, overflow: 'hidden' },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 56, paddingHorizontal: 14 },
  due: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingHorizontal: 4 },
  amount: { fontSize: 24, minHeight: 56 },
  shortfall: { gap: 8 },
})
