/** What is done with the sale on the screen as a whole, and what the till does beside selling. */
import { setSoldOut } from '@/books/food/menu'
import { exchangeAtTill } from '@/books/till/exchangeAtTill'
import { openShift } from '@/books/till/shifts'
import type { Product } from '@/core/catalogue/product'
import { pieceCount } from '@/core/food/cartItems'
import { EMPTY_CART } from '@/core/till/cart'
import { exchangeLines } from '@/core/till/exchange'
import { counted, NOUNS } from '@/core/values/counted'
import { dayHeading, isoDay } from '@/core/values/days'
import { formatMoney, formatMoneyWithSymbol, type MoneyAmount } from '@/core/values/money'
import type { TillExchange } from '@/features/till/exchange/ExchangeSheet'
import { showAlert } from '@/platform/device/alerts'
import { now } from '@/platform/device/clock'
import { getData, storedRow } from '@/store/state/snapshot'
import { getPosCart, holdCart, recallHeld, setPosCart } from '@/store/till/carts'
import { useOwedBy } from '@/store/views/prices'
import { settingsNow, useHasModule } from '@/store/views/settings'
import { currentActor } from '@/store/writes/paths'
import { refusalText } from '@/ui/notices/refusals'
import { saleFeedback } from '@/ui/scanner/scanFeedback'
import { useSoldOut } from './offered'
import { stillOwed } from './paying'
import { ANOTHER_SALE, type Approvals, change, closeSheet, say, type Till } from './till'
import { cartTotalsNow } from './totals'

/**
 * An empty bill is not held. If holdCart finds no room, the till's state is left alone, so the
 * bill stays on the screen and the cashier is told to finish or delete a held one first.
 */
export function hold(till: Till): void {
  if (getPosCart().lines.length === 0) return
  const isHeld = holdCart()
  if (isHeld) change(till, { ...ANOTHER_SALE, showsBill: false })
  say(
    till,
    isHeld
      ? 'عُلّقت الفاتورة. تجدها في «المعلّقة» متى عاد الزبون.'
      : 'المعلّقة ممتلئة. أكمل أو احذف واحدة منها أولًا.',
  )
}

export function recall(till: Till, id: string): void {
  // The recalled bill becomes the open sale, so the previous sale and its print state are cleared.
  // If recallHeld reports failure they stay, but the sheet is closed either way.
  if (recallHeld(id)) change(till, { ...ANOTHER_SALE, last: undefined, printing: undefined })
  closeSheet(till, 'held')
}

/** He who comes back within the hour still knows what is on the bill. */
const REMEMBERED_MS = 3_600_000

/** The next buyer must not get the last one's account, nor pay for goods that were left on the bill. */
export function meetLeftBill(till: Till, isOpening: boolean): void {
  const cart = getPosCart()
  const { lines, customerName, changedAt } = cart
  // A bill without a time counts as left. One changed at 10:00 is not left at 10:59 (3,540,000
  // ms), but is at 11:01 (3,660,000 ms); exactly one hour is still remembered.
  const isLeft = !changedAt || now() - Date.parse(changedAt) > REMEMBERED_MS
  if (lines.length === 0) {
    // A bill without lines may still carry a customer or a discount. It is reset without asking
    // when it is old or the till is just opening; otherwise it stays, for instance for a customer
    // named a moment ago.
    if (isLeft || isOpening) setPosCart(EMPTY_CART)
    return
  }
  // With goods on the bill only its age counts, and isOpening plays no part.
  if (!isLeft) return
  // Whatever he answers, he knows of it from now on.
  setPosCart(cart)
  closeSheet(till, 'pay')
  const { decimals, currencySymbol } = settingsNow()
  // changedAt was read at the top, before the cart was set again, so the message shows the day of
  // the old change. A missing name or time is filtered out below.
  const parts = [
    customerName,
    counted(pieceCount(lines), NOUNS.piece),
    formatMoneyWithSymbol(cartTotalsNow().total, decimals, currencySymbol),
    changedAt && dayHeading(isoDay(Date.parse(changedAt))),
  ]
  // The first button has no action, which keeps the bill as it is. Holding can still fail for want
  // of room, and cancelling goes through clearSale, which asks once more if there are several
  // lines.
  showAlert({
    title: 'بقي دون حفظ',
    message: `في الفاتورة أصناف من قبل:\n${parts.filter(Boolean).join(' · ')}`,
    buttons: [
      { text: 'أكملها' },
      { text: 'علّقها', onPress: () => hold(till) },
      { text: 'ألغِها', style: 'destructive', onPress: () => clearSale(till) },
    ],
  })
}

/** Asks only where there is more than a single line to lose. */
export function clearSale(till: Till): void {
  const { lines, customerName } = getPosCart()
  // A customer's name alone is enough to be worth clearing.
  if (lines.length === 0 && !customerName) return
  const clear = () => {
    setPosCart(EMPTY_CART)
    change(till, { ...ANOTHER_SALE, showsBill: false })
  }
  // Counts lines, not pieces: one line of 12 pieces goes at once, two lines of one piece each are
  // asked about.
  if (lines.length <= 1) clear()
  else {
    showAlert({
      title: 'إلغاء الفاتورة الحالية؟',
      message: 'تُحذف كل أصنافها من الشاشة.',
      buttons: [
        { text: 'تراجع', style: 'cancel' },
        { text: 'ألغِها', style: 'destructive', onPress: clear },
      ],
    })
  }
}

/** Fails with the sentence that the sheet shows. */
export async function exchangeOne(till: Till, { ask }: Approvals, exchange: TillExchange): Promise<void> {
  const { id, saleId, back, units, out, made, method, keepCredit, figures: expected } = exchange
  // The sheet's own figures serve only to ask for approval. What is shown afterwards comes from
  // the figures that exchangeAtTill returns.
  const { handBack } = expected
  // Three outcomes: null means the manager refused and stops the exchange, undefined means that no
  // consent is recorded, and a value is stored with the exchange. With handBack 0 nobody is asked.
  const approval = handBack > 0 ? await ask('refund', { amount: handBack, ref: saleId }) : undefined
  if (approval === null) throw new Error('لم يُعتمد ردّ الفرق.')

  const { settings } = getData()
  const sale = storedRow('invoices', saleId)
  // Read before the exchange is stored, so it is what the customer owed until then.
  const owed = useOwedBy.read(sale?.customerId)
  try {
    const {
      saleId: newSaleId,
      figures,
      orderNumber,
    } = await exchangeAtTill({
      id,
      saleId,
      back,
      units,
      out: [out],
      made,
      method,
      keepCredit,
      bankAccountId: settings?.bankAccounts?.[0]?.id,
      approval,
      order: useHasModule.read('kitchen') ? { channel: till.get().way?.channel ?? 'takeaway' } : undefined,
    })
    // With a payment method nothing counts as unpaid. Without one, for new goods of 80 with 30 due
    // and stored payments of 60, it is min(30, 80 - 60) = 20.
    const remaining = stillOwed(newSaleId, figures.out, method ? 0 : figures.due)
    const last = { id: newSaleId, total: figures.out, change: figures.handBack, remaining, printed: false }
    change(till, { last: { ...last, customerName: sale?.customerName, orderNumber }, printing: undefined })
    const money = (amount: MoneyAmount) => formatMoney(amount, settings?.decimals)
    const customer = { isPaidNow: !!method, isNamed: !!sale?.customerId, owed }
    say(till, ['تم الاستبدال', ...exchangeLines(figures, customer, money)].join('. '))
    saleFeedback()
  } catch (error) {
    throw new Error(refusalText(error, 'تعذّر الاستبدال. حاول مجددًا.'))
  }
}

/** Fails with the sentence that the sheet shows. */
export async function startShift(till: Till, float: MoneyAmount): Promise<void> {
  // Checked before anything is written, as the shift is stored under the name and uid of whoever
  // is signed in.
  const actor = currentActor()
  if (!actor) throw new Error('سجّل الدخول أولًا.')
  try {
    await openShift({ by: actor.uid, byName: actor.name, float })
  } catch (error) {
    throw new Error(refusalText(error, 'تعذّر فتح الوردية. حاول مجددًا.'))
  }
  say(till, 'فُتحت الوردية. تُقفل من «الوردية» بعدّ النقد في الدرج.')
}

export function holdTile(till: Till, product: Product): void {
  // Read once, when the tile is held. The message, the button and what mark does all follow from
  // this value, so the button does what it said even if the list changes meanwhile.
  const isOut = useSoldOut.read().has(product.id)
  const mark = () => void markSoldOut(till, product, !isOut)
  showAlert({
    title: product.name,
    message: isOut
      ? 'نفد اليوم. يعود إلى المنيو تلقائيًا بعد منتصف الليل، أو أعده الآن.'
      : 'يظهر باهتًا في نقطة البيع ولا يُباع حتى منتصف الليل.',
    buttons: [
      { text: 'تراجع', style: 'cancel' },
      isOut
        ? { text: 'أعده إلى المنيو', onPress: mark }
        : { text: 'نفد اليوم', style: 'destructive', onPress: mark },
    ],
  })
}

/**
 * Reports failure through say instead of throwing, because holdTile does not wait for it and no
 * sheet is there to show the error.
 */
export async function markSoldOut(till: Till, product: Product, isSoldOut: boolean): Promise<void> {
  try {
    await setSoldOut(product.id, isSoldOut)
    say(till, `«${product.name}» ${isSoldOut ? 'نفد اليوم.' : 'عاد إلى المنيو.'}`)
  } catch (error) {
    say(till, refusalText(error))
  }
}
