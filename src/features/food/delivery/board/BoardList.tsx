/*
 * Draws the mixed rows of the delivery board: headings, drivers with what they carry, and single
 * orders that are under way or ended. Each item is drawn according to its kind, and its menu is
 * built from the state of the order. Without actions everything that writes falls away, while
 * calling the customer stays possible. The list keeps only which driver is unfolded; whether the
 * ended orders are shown belongs to the page.
 */
import { type ReactElement, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { addressLine } from '@/core/food/addresses'
import { DELIVERY_STATE_LABEL, orderTotal, tripOf } from '@/core/food/delivery'
import type { DeliveryRow } from '@/store/views/food'
import { useSetting } from '@/store/views/settings'
import { openRowMenu } from '@/ui/rows/menu'
import { RecordList } from '@/ui/rows/RecordList'
import { callAction } from '@/ui/rows/rowActions'
import type { MenuChoice } from '@/ui/rows/rowRecord'
import { BoardHeading } from './BoardHeading'
import { type BoardItem, keyOfItem } from './boardItems'
import { DriverCard } from './DriverCard'
import { EndedRow } from './EndedRow'
import { OrderCard } from './OrderCard'
import type { BoardActions } from './useBoardActions'

type BoardListProps = {
  items: readonly BoardItem[]
  /** Absent where nothing may be written. */
  actions: BoardActions | undefined
  ended: { readonly isOpen: boolean; readonly onFlip: () => void }
  empty: ReactElement
}

/** A driver with more orders would push out of sight all that waits. */
const MOST_IN_VIEW = 3

const kindOf = ({ kind }: BoardItem) => kind

export function BoardList({ items, actions, ended, empty }: BoardListProps) {
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  const taxRate = useSetting('defaultTaxRate')
  // One id for the whole list, so unfolding a driver folds the one that was open before.
  const [openId, setOpenId] = useState<string>()

  function draw(item: BoardItem): ReactElement {
    // Only a heading marked as folding gets the switch for ended orders; the others receive a
    // false value and stay plain.
    if (item.kind === 'heading') return <BoardHeading {...item} folding={item.folds && ended} />
    if (item.kind === 'driver') {
      const { holding, isFirst } = item
      const { driverId, orders } = holding
      const isOpen = openId === driverId
      // Handed on only when a driver has more than three orders: three are shown without folding,
      // a fourth brings the switch.
      const folding = { isOpen, onFlip: () => setOpenId(isOpen ? undefined : driverId) }
      return (
        <DriverCard
          holding={holding}
          decimals={decimals}
          isFirst={isFirst}
          folding={orders.length > MOST_IN_VIEW ? folding : undefined}
          onSettle={actions && (() => actions.settle(holding))}
          onArrived={actions && ((order) => actions.markArrived(order))}
          onMore={(order) => openMenu({ order, state: tripOf(order) ?? 'out' }, actions)}
        />
      )
    }
    // Headings and drivers have returned by now, so the item is narrowed to one that carries an
    // order and its state.
    const { order, state } = item
    const total = orderTotal(order, decimals, taxRate)
    if (item.kind === 'ended') return <EndedRow row={item} total={total} />
    // Sending out is offered from the kitchen as well as when ready, so an order need not be
    // marked ready before it leaves.
    const isWaiting = state === 'ready' || state === 'kitchen'
    return (
      <OrderCard
        order={order}
        total={total}
        decimals={decimals}
        symbol={symbol}
        state={stateText(item)}
        isReady={state === 'ready'}
        onOut={actions && isWaiting ? () => actions.send(item) : undefined}
        onMore={choicesFor(item, actions).length > 0 ? () => openMenu(item, actions) : undefined}
      />
    )
  }

  return (
    <RecordList rows={items} keyOf={keyOfItem} kindOf={kindOf} empty={empty}>
      {(item) => <View style={styles.item}>{draw(item)}</View>}
    </RecordList>
  )
}

/** Among the orders that a search has found, nothing else tells who carries one. */
function stateText({ order: { driverName }, state }: DeliveryRow): string {
  // A driver's name is added only for orders that are out or delivered. In any other state the
  // label stands alone, even if a driver is already set.
  const label = DELIVERY_STATE_LABEL[state]
  if (!driverName) return label
  if (state === 'out') return `${label} ${driverName}`
  return state === 'delivered' ? `${label} مع ${driverName}` : label
}

function openMenu(row: DeliveryRow, actions: BoardActions | undefined): void {
  const title = [`طلب ${row.order.number}`, addressLine(row.order)].filter(Boolean).join(' · ')
  // The choices are worked out again from the row on opening, with the same function that decides
  // whether an order card has a menu button at all.
  openRowMenu({ title, items: choicesFor(row, actions) })
}

/**
 * Builds the menu from the least to the most drastic step. Calling comes first and does not depend
 * on write access; paid and cancelled orders offer nothing beyond it.
 */
function choicesFor(row: DeliveryRow, actions: BoardActions | undefined): MenuChoice[] {
  const { order, state } = row
  const choices: MenuChoice[] = [...callAction(order.phone)]
  if (!actions || state === 'paid' || state === 'cancelled') return choices
  if (state === 'delivered') {
    choices.push({
      key: 'notArrived',
      icon: 'undo-left-round',
      label: 'لم يصل بعد',
      // The false takes an arrival back, in contrast to the driver card, which calls markArrived
      // with the order alone.
      onPress: () => actions.markArrived(order, false),
    })
  }
  // A delivered order gets both ways back: undoing the arrival alone, or returning the order from
  // the driver. One that is out gets only the second.
  if (state === 'delivered' || state === 'out') {
    choices.push({
      key: 'back',
      icon: 'round-arrow-left-down',
      label: 'رجع الطلب',
      detail: 'يعود إلى «جاهز للخروج»، ولا يُحاسَب السائق عليه',
      onPress: () => actions.takeBack(order),
    })
  }
  choices.push({
    key: 'cancel',
    icon: 'trash-bin-trash',
    label: 'إلغاء الطلب',
    danger: true,
    onPress: () => actions.cancel(row),
  })
  return choices
}

const styles = StyleSheet.create({ item: { paddingBottom: 10 } })
