/** The sheets of the till, of which one is open at a time. Each is made when it is first needed. */
import { router } from 'expo-router'
import { type ReactNode, useState } from 'react'

import { visibleMethods } from '@/core/money/paymentMethods'
import { addFree } from '@/core/till/cartLines'
import { newProductHref } from '@/core/till/scanMiss'
import { useSameChequeWarning } from '@/features/parties/OpenCheques'
import { CustomerPicker } from '@/features/sales/editor/CustomerPicker'
import { UnitSheet } from '@/features/sales/editor/UnitSheet'
import { VoidSaleSheet } from '@/features/sales/page/VoidSaleSheet'
import { DeliveryOrderSheet } from '@/features/till/delivery/DeliveryOrderSheet'
import { DishSheet } from '@/features/till/dishes/DishSheet'
import { ExchangeSheet } from '@/features/till/exchange/ExchangeSheet'
import type { TillSheet } from '@/features/till/lastSale'
import { PaySheet } from '@/features/till/pay/PaySheet'
import { DiscountSheet } from '@/features/till/sheets/DiscountSheet'
import { FreeItemSheet } from '@/features/till/sheets/FreeItemSheet'
import { HeldSheet } from '@/features/till/sheets/HeldSheet'
import { OpenShiftSheet } from '@/features/till/sheets/OpenShiftSheet'
import { VoidListSheet } from '@/features/till/sheets/VoidListSheet'
import { VariantSheet } from '@/features/till/variants/VariantSheet'
import { useData } from '@/store/state/snapshot'
import { dropHeld, useHeld, usePosCart } from '@/store/till/carts'
import { useZones } from '@/store/views/food'
import { useCustomers, useMenu, useModifierGroups, useProducts } from '@/store/views/lists'
import { useMoneyText } from '@/store/views/moneyText'
import { useCreditOf } from '@/store/views/parties'
import { usePricer } from '@/store/views/prices'
import { useHasModule, useSetting, useStations } from '@/store/views/settings'
import { useStyles } from '@/store/views/styles'
import { useTillPricing } from '@/store/views/tillPricing'
import { CameraScan } from '@/ui/scanner/CameraScan'
import { exchangeOne, recall, startShift } from './actions'
import { useSoldOut } from './offered'
import { sendDelivery } from './orders'
import { applyDiscount, complete, printsAfterSale } from './paying'
import { add, nameCustomer, put, putDish, putUnits, scan } from './putting'
import { change, closeSheet, openSheet, useTill, useTillState } from './till'
import { totalWithFee, useCartTotals } from './totals'
import { useFreeDevices, useVoidable } from './voidable'

/**
 * What WhenNeeded hands to a sheet. A component that spreads these props passes round on to its
 * inner sheet; one that picks out visible and onClose leaves round unused.
 */
type SheetProps = { visible: boolean; round: number; onClose: () => void }

/**
 * The mapped type asks for one entry per TillSheet name, so a name added to that union without a
 * component here does not compile. The components are function declarations further down, which
 * are hoisted and can be used here already.
 */
const SHEETS: { readonly [Name in TillSheet]: (props: SheetProps) => ReactNode } = {
  pay: Pay,
  customer: Customer,
  discount: Discount,
  free: FreeItem,
  held: Held,
  camera: Camera,
  units: Units,
  dish: Dish,
  variant: Variant,
  exchange: Exchange,
  delivery: Delivery,
  shift: Shift,
  voidList: VoidList,
  void: Void,
}

const NAMES = Object.keys(SHEETS) as TillSheet[]

/**
 * Puts a WhenNeeded in place for each name and leaves it to them to read which sheet is open. The
 * manager's approval prompt is drawn here, except while the discount or exchange sheet is open:
 * those two take approvals.sheet as their child. With 'pay' open it is drawn here, with 'discount'
 * inside DiscountSheet, so it is not drawn twice.
 */
export function TillSheets() {
  const { approvals } = useTill()
  const hasOwnPlace = useTillState(({ sheet }) => sheet === 'discount' || sheet === 'exchange')
  return (
    <>
      {NAMES.map((name) => (
        <WhenNeeded key={name} name={name} />
      ))}
      {!hasOwnPlace && approvals.sheet}
    </>
  )
}

/**
 * Renders nothing until its sheet is opened for the first time, then keeps the component mounted
 * and only switches visible. For 'pay': closed gives null, opened sets wasNeeded, closed again
 * renders Pay with visible false. A component below must therefore cope with being rendered while
 * closed.
 */
function WhenNeeded({ name }: { name: TillSheet }) {
  const { till } = useTill()
  const isOpen = useTillState(({ sheet }) => sheet === name)
  const round = useTillState((state) => state.round)
  const [wasNeeded, setNeeded] = useState(isOpen)
  // Set during rendering, which React allows a component to do to its own state. The check of
  // wasNeeded is what stops it from rendering again without end.
  if (isOpen && !wasNeeded) setNeeded(true)
  if (!isOpen && !wasNeeded) return null
  // The capital letter matters, as JSX would take a lower-case name for a built-in element.
  const Sheet = SHEETS[name]
  return <Sheet visible={isOpen} round={round} onClose={() => closeSheet(till, name)} />
}

/**
 * Calls hooks, so it has to run on each render of its caller, even where it is spread inside JSX.
 */
function useCurrency() {
  return { decimals: useSetting('decimals'), symbol: useSetting('currencySymbol') }
}

/**
 * Passes the bill's total, customer and payment methods to the payment sheet. Nothing here closes
 * it after a sale: complete does so itself by setting sheet to undefined, and when the sale fails
 * it throws the sentence to show and leaves the sheet open.
 */
function Pay(sheet: SheetProps) {
  const { till } = useTill()
  const [{ customerId, customerName }] = usePosCart()
  const { creditNoteFor } = useTillPricing()
  // Added up only for the payment, and not at each scan.
  const credit = useCreditOf(sheet.visible ? customerId : undefined)
  const money = useMoneyText()
  const chequeWarningOf = useSameChequeWarning({ kind: 'received', partyId: customerId })
  return (
    <PaySheet
      {...sheet}
      {...useCurrency()}
      total={useCartTotals().total}
      methods={visibleMethods(useSetting('paymentMethods'))}
      printAfterSale={printsAfterSale()}
      customerName={customerName}
      credit={credit}
      onCustomer={({ name, customer }) => nameCustomer(customer?.name ?? name, customer?.id)}
      warningOf={(unpaid) => creditNoteFor(customerId, unpaid, money)}
      warningOfTender={({ method, amount }) => chequeWarningOf(method, amount)}
      complete={(tenders, prints) => complete(till, tenders, prints)}
    />
  )
}

/**
 * Unlike the sheets that stay mounted with visible false, the picker is taken away on closing, so
 * each opening starts with an empty query.
 */
function Customer({ visible, onClose }: SheetProps) {
  const currency = useCurrency()
  // Must stay below useCurrency: a hook skipped on some renders breaks React's order of hooks.
  if (!visible) return null
  return (
    <CustomerPicker
      {...currency}
      flow={false}
      initialQuery=""
      onPick={({ name, customer }) => {
        // The name on the customer's record wins over the typed one. If no record was picked, the
        // typed name goes on the bill without an id.
        nameCustomer(customer?.name ?? name, customer?.id)
        onClose()
      }}
      onClose={onClose}
    />
  )
}

/**
 * applyDiscount may have to wait for a manager, whose prompt appears inside this sheet as its
 * child. It resolves to false when the discount was not changed, and that answer goes back to
 * DiscountSheet.
 */
function Discount(sheet: SheetProps) {
  const { till, approvals } = useTill()
  const [{ discount }] = usePosCart()
  return (
    <DiscountSheet
      {...sheet}
      {...useCurrency()}
      current={discount}
      subtotal={useCartTotals().subtotal}
      onApply={(chosen) => applyDiscount(till, approvals, chosen)}
    >
      {approvals.sheet}
    </DiscountSheet>
  )
}

function FreeItem(sheet: SheetProps) {
  const { till } = useTill()
  return (
    <FreeItemSheet
      {...sheet}
      {...useCurrency()}
      onAdd={(name, price) => add(till, undefined, ({ lines }) => addFree(lines, name, price))}
    />
  )
}

/**
 * Recalling goes through the till, since it replaces the open sale and closes this sheet. Dropping
 * a held bill concerns the held list alone, so dropHeld is passed without the till. A missing tax
 * rate counts as 0.
 */
function Held(sheet: SheetProps) {
  const { till } = useTill()
  return (
    <HeldSheet
      {...sheet}
      held={useHeld()}
      decimals={useSetting('decimals')}
      taxRate={useSetting('defaultTaxRate') ?? 0}
      onRecall={(id) => recall(till, id)}
      onDrop={dropHeld}
    />
  )
}

function Camera({ visible, onClose }: SheetProps) {
  const { till } = useTill()
  return (
    <CameraScan
      visible={visible}
      onCode={(code) => scan(till, code, false)}
      addNew={(code) => {
        // Closed before leaving, or the till would still have 'camera' as its open sheet while the
        // new product's page is shown.
        onClose()
        router.push(newProductHref(code))
      }}
      onClose={onClose}
    />
  )
}

/**
 * Lets the cashier choose among the units of the product kept in the till's state as device. The
 * sheet is removed while closed, so a choice that was not added is not there at the next opening.
 */
function Units({ visible, onClose }: SheetProps) {
  const { till } = useTill()
  const product = useTillState(({ device }) => device)
  // Runs even when no product is set, hence the optional id, because the return below may not come
  // before a hook.
  const units = useFreeDevices(product?.id)
  if (!visible || !product) return null
  return (
    <UnitSheet
      product={product}
      productId={product.id}
      units={units}
      onAdd={(chosen) => {
        putUnits(till, product, chosen)
        onClose()
      }}
      onClose={onClose}
    />
  )
}

/**
 * The dish is optional here: the component stays mounted after its first use, also at times when
 * the till's state holds no dish.
 */
function Dish(sheet: SheetProps) {
  const { till } = useTill()
  const dish = useTillState((state) => state.dish)
  return (
    <DishSheet
      {...sheet}
      {...useCurrency()}
      base={dish?.base}
      qty={dish?.qty}
      catalog={useProducts()}
      menu={useMenu()}
      groups={useModifierGroups()}
      stations={useStations()}
      pricer={usePricer()}
      onAdd={(line) => putDish(till, line)}
    />
  )
}

/**
 * The till's state holds the style, while onAdd brings back one product of the catalogue with its
 * quantity, and that product is what goes on the bill.
 */
function Variant(sheet: SheetProps) {
  const { till } = useTill()
  return (
    <VariantSheet
      {...sheet}
      style={useTillState((state) => state.style)}
      catalog={useProducts()}
      pricer={usePricer()}
      decimals={useSetting('decimals')}
      onAdd={(product, qty) => put(till, product, qty, { direct: true })}
    />
  )
}

function Exchange(sheet: SheetProps) {
  const { till, approvals } = useTill()
  const menu = useMenu()
  // The menu is read in any case, as hooks cannot depend on a condition. This flag then decides
  // whether the sheet gets it; without the module it gets undefined.
  const hasMenu = useHasModule('menu')
  return (
    <ExchangeSheet
      {...sheet}
      {...useCurrency()}
      invoices={useData(({ invoices }) => invoices)}
      payments={useData(({ payments }) => payments)}
      catalog={useProducts()}
      stockMoves={useData(({ stockMoves }) => stockMoves)}
      styles={useStyles()}
      menu={hasMenu ? menu : undefined}
      groups={useModifierGroups()}
      stations={useStations()}
      soldOut={useSoldOut()}
      pricer={usePricer()}
      methods={visibleMethods(useSetting('paymentMethods'))}
      taxRate={useSetting('defaultTaxRate') ?? 0}
      onConfirm={(exchange) => exchangeOne(till, approvals, exchange)}
    >
      {approvals.sheet}
    </ExchangeSheet>
  )
}

function Delivery(sheet: SheetProps) {
  const { till } = useTill()
  // This change updates the cart and hides the till's change imported above. What is typed is
  // written to the bill as delivery, beside its other fields, so it is kept with the bill and not
  // in the sheet.
  const [bill, change] = usePosCart()
  return (
    <DeliveryOrderSheet
      {...sheet}
      {...useCurrency()}
      customers={useCustomers()}
      zones={useZones()}
      bill={bill}
      onType={(delivery) => change((cart) => ({ ...cart, delivery }))}
      totalWith={totalWithFee}
      onSend={(details) => sendDelivery(till, details)}
    />
  )
}

/**
 * With no pos settings, required is false. It is the same setting that needsShift reads before a
 * payment, which opens this sheet in place of the payment.
 */
function Shift(sheet: SheetProps) {
  const { till } = useTill()
  return (
    <OpenShiftSheet
      {...sheet}
      {...useCurrency()}
      required={useSetting('pos')?.requireShift ?? false}
      onOpenShift={(float) => startShift(till, float)}
    />
  )
}

/**
 * First of two steps. Picking a sale opens 'void' in place of this list and stores the id as
 * voided, which Void reads.
 */
function VoidList({ visible, onClose }: SheetProps) {
  const { till } = useTill()
  return (
    <VoidListSheet
      {...useCurrency()}
      visible={visible}
      sales={useVoidable()}
      onPick={(id) => openSheet(till, 'void', { voided: id })}
      onClose={onClose}
    />
  )
}

function Void({ visible, onClose }: SheetProps) {
  const { till } = useTill()
  const saleId = useTillState(({ voided }) => voided)
  // Without a picked sale there is nothing to void. Once it is done, last holds just the returnId,
  // so a receipt still printing for an earlier sale finds another id there and does not mark it as
  // printed.
  if (!saleId) return null
  return (
    <VoidSaleSheet
      visible={visible}
      saleId={saleId}
      onClose={onClose}
      onDone={(returnId) => change(till, { sheet: undefined, last: { returnId }, printing: undefined })}
    />
  )
}
