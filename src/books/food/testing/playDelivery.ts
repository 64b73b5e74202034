/** For tests: does a step in the life of a delivery through the operations, the way its screen would. */
import fc from 'fast-check'

import { cancelDelivery, markDelivered, placeDeliveryOrder, sendOut, undoOut } from '@/books/food/deliveries'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { trashItems } from '@/books/testing/play'
import { fields } from '@/books/testing/steps'
import { billOrder, handoverDriver } from '@/books/till/handover'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { orderSaleId } from '@/core/food/delivery'
import { employeeDriverId } from '@/core/food/drivers'
import { LedgerRefusal } from '@/core/values/refusal'

const DRIVER = { id: employeeDriverId('ali'), name: 'علي' }

/**
 * So few that the steps of a history keep meeting on the same orders.
 */
export const DELIVERIES = ['o1', 'o2', 'o3'] as const

const orderId = fc.constantFrom(...DELIVERIES)

const does = fc.constantFrom(
  ...(['send', 'bringBack', 'deliver', 'bill', 'cancel', 'deleteSale', 'restoreSale'] as const),
)

/**
 * Four steps in five concern one order, the fifth settles the driver. Three orders of 12,000 come
 * to 36,000, so a count of 5,000 leaves him 31,000 short and 60,000 covers everything.
 */
export const aDeliveryStep = fc.oneof(
  { arbitrary: fields({ does, orderId }), weight: 4 },
  fields({ does: fc.constant('settle' as const), counted: fc.constantFrom(5_000, 60_000) }),
)

/**
 * Read out of the generator, so a step that is added there is part of the type as well.
 */
type Drawn = typeof aDeliveryStep extends fc.Arbitrary<infer Step> ? Step : never

/** An order is placed once, by the till whose cart it was. */
export type DeliveryStep = Drawn | { readonly does: 'place'; readonly orderId: string }

export async function playDelivery(step: DeliveryStep): Promise<void> {
  try {
    // Awaited inside the `try`, or a refused operation would reject past the `catch`.
    await (step.does === 'settle' ? settle(step.counted) : playOn(step.orderId, step.does))
  } catch (error) {
    // As on the screen: he reads the sentence, and nothing has been written.
    if (!(error instanceof LedgerRefusal)) throw error
  }
}

/**
 * Names all three orders, whatever state each is in by then. What is missing from the count is
 * booked as an expense.
 */
const settle = (counted: number) =>
  handoverDriver({ driver: DRIVER, orderIds: DELIVERIES, counted, shortfallAs: 'expense' })

async function playOn(id: string, does: Exclude<DeliveryStep['does'], 'settle'>): Promise<unknown> {
  switch (does) {
    case 'place':
      return placeDeliveryOrder({ cart: cartOf(id), name: 'سالم', address: { text: 'السراج' }, fee: 2_000 })
    case 'send':
      return sendOut(id, DRIVER)
    case 'bringBack':
      return undoOut(id)
    case 'deliver':
      return markDelivered(id)
    case 'bill':
      return billOrder({ orderId: id })
    case 'cancel':
      return cancelDelivery(id, 'ألغاه الزبون')
    case 'deleteSale':
      return deleteInvoice(orderSaleId(id))
    case 'restoreSale':
      // The trash is read when the step is played. If the sale is not in it, the list to restore
      // is empty.
      return restoreTrash((await trashItems()).filter(({ docId }) => docId === orderSaleId(id)))
  }
}

function cartOf(id: string) {
  // One portion at 10,000, which with the fee of 2,000 makes 12,000 to collect for each order.
  const line = { key: 'a', productId: 'rice', name: 'أرز', qty: 1, unitPrice: 10_000, cost: 0 }
  return { id, lines: [line], discount: { mode: 'amount', value: 0 } as const }
}
