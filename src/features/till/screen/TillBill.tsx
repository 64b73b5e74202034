/*
 * Joins the drawn bill to the stored cart and to the till's state. TillBill gathers the cart,
 * prices, rights and settings for Bill, and gives it handlers that write back. Edits of lines go
 * through changeLines, so they start from the cart as it is at the press, not as it was last
 * drawn. A value still being typed stays in local state and reaches the totals before it reaches
 * the cart. Discounting, holding and opening the held sales first wait for the line in work to be
 * finished.
 */
import { useMemo, useState } from 'react'

import type { RecordId } from '@/core/records/record'
import type { CartLine, TillCart } from '@/core/till/cart'
import {
  bumpQty,
  removeLine,
  removeUnit,
  setLineBatch,
  setLinePack,
  setQty,
  type TypedLine,
  withTyped,
} from '@/core/till/cartLines'
import { Bill } from '@/features/till/bill/Bill'
import { useCapabilities } from '@/store/team/capabilities'
import { changePosCart, useHeld, usePosCart } from '@/store/till/carts'
import { productNow } from '@/store/views/kept/products'
import { useHasModule, useSetting } from '@/store/views/settings'
import { useTillPricing } from '@/store/views/tillPricing'
import { clearSale, hold } from './actions'
import { LastSaleCard, useLastSale } from './LastSaleCard'
import { OrderHead } from './OrderHead'
import { pay, payLabelOf, useOrderWays } from './orders'
import { applyPrice } from './paying'
import { nameCustomer } from './putting'
import {
  change,
  finishLine,
  leaveLine,
  openSheet,
  type Till,
  takeTypedQty,
  useTill,
  useTillState,
} from './till'
import { useTotalsOf } from './totals'

/**
 * Read-only, so an edit has to return new lines instead of altering the stored ones.
 */
type Lines = readonly CartLine[]

/** Changes the lines of the cart as it is stored now. */
const changeLines = (edit: (lines: Lines, cart: TillCart) => Lines) =>
  changePosCart((cart) => ({ ...cart, lines: edit(cart.lines, cart) }))

/** The same ones for as long as the till is open: a key in the editor draws no other line anew. */
const lineActions = (till: Till) => ({
  // Called without a key, it selects nothing. leaveLine is given only the till, so it has to run
  // while selectedKey still names the line that is being left.
  onSelect(key?: string) {
    leaveLine(till)
    change(till, { selectedKey: key, asksPrice: false })
  },
  // The typed quantity is taken first, because changeLines reads the stored cart only when it runs
  // and so bumps what is there by then.
  onBump(key: string, by: 1 | -1) {
    takeTypedQty(till, key)
    changeLines((lines) => bumpQty(lines, key, by))
  },
  onRemoveUnit: (key: string, unitId: RecordId) => changeLines((lines) => removeUnit(lines, key, unitId)),
  onMoreUnits(productId: RecordId) {
    // The product is looked up at the press. If it is not found, no sheet opens.
    const product = productNow(productId)
    if (product) openSheet(till, 'units', { device: product })
  },
})

export function TillBill({ bottomInset }: { bottomInset: number }) {
  const { till, approvals } = useTill()
  const [cart] = usePosCart()
  const { priceFor, wholesaleOn, isWholesale, withSwitch } = useTillPricing()
  const { changePrices, giveDiscounts } = useCapabilities()
  const selectedKey = useTillState((state) => state.selectedKey)
  const flashKey = useTillState(({ flash }) => flash?.key)
  const last = useLastSale()
  const [typed, setTyped] = useState<TypedLine>()
  // A copy with the typed value laid over its line. Totals are worked out from it, while the
  // stored cart stays untouched; with nothing typed it is the cart itself.
  const counted = typed ? { ...cart, lines: withTyped(cart.lines, typed) } : cart
  const ways = useOrderWays()
  const hasBatches = useHasModule('batches')
  // Made from the till alone, so anything else these handlers need must be fetched when they run,
  // as productNow does.
  const actions = useMemo(() => lineActions(till), [till])
  const unselect = () => change(till, { selectedKey: undefined })
  // Wraps a step that leads away from the line. If finishLine does not succeed, the step is not
  // taken and the cashier stays where he was.
  const finished = (goOn: () => void) => async () => {
    if (await finishLine(till)) goOn()
  }

  // openLine is read from the till without subscribing, so a change to it alone does not draw the
  // bill anew. A new pack is priced with the customer and the wholesale choice of the stored cart.
  return (
    <Bill
      {...actions}
      cart={cart}
      counted={counted}
      totals={useTotalsOf(counted)}
      decimals={useSetting('decimals')}
      symbol={useSetting('currencySymbol')}
      taxRate={useSetting('defaultTaxRate') ?? 0}
      selectedKey={selectedKey}
      openLine={till.get().openLine}
      asksPrice={useTillState((state) => state.asksPrice)}
      flashKey={flashKey}
      heldCount={useHeld().length}
      done={last && <LastSaleCard last={last} />}
      canPrice={changePrices}
      canDiscount={giveDiscounts}
      wholesale={
        wholesaleOn
          ? {
              checked: isWholesale(cart),
              onChange: (isOn) => changePosCart((now) => withSwitch(now, isOn)),
            }
          : undefined
      }
      head={ways.length > 0 ? <OrderHead ways={ways} /> : undefined}
      bottomInset={bottomInset}
      onLineTyped={setTyped}
      onLineDone={unselect}
      onSetQty={(key, qty) => changeLines((lines) => setQty(lines, key, qty))}
      onSetPrice={(key, price) => applyPrice(till, approvals, key, price)}
      onRemove={(key) => {
        // The selection goes with the line, or selectedKey would name one that is no longer there.
        changeLines((lines) => removeLine(lines, key))
        unselect()
      }}
      onSetPack={(key, product, pack) =>
        changeLines((lines, { customerId, wholesale }) =>
          setLinePack(lines, key, product, pack, (chosen) =>
            priceFor(product, customerId, chosen, wholesale),
          ),
        )
      }
      onSetBatch={
        hasBatches ? (key, batchId) => changeLines((lines) => setLineBatch(lines, key, batchId)) : undefined
      }
      onCustomer={() => openSheet(till, 'customer')}
      onClearCustomer={() => nameCustomer()}
      onDiscount={finished(() => openSheet(till, 'discount'))}
      onHold={finished(() => hold(till))}
      onHeld={finished(() => openSheet(till, 'held'))}
      onClear={() => clearSale(till)}
      payLabel={payLabelOf(cart)}
      onPay={() => void pay(till, approvals)}
    />
  )
}
