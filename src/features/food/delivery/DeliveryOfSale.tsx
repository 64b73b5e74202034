/*
 * Shows the trip behind a delivered sale by loading the stored order that its invoice points to.
 * The order arrives after the first render, so the card is absent until then, and stays absent if
 * no order is found.
 */
import { useEffect, useState } from 'react'

import { storedOrder } from '@/books/food/storedOrder'
import { addressLine } from '@/core/food/addresses'
import { isDeliveryOrder } from '@/core/food/delivery'
import type { CounterOrder } from '@/core/food/order'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { clockOf } from '@/core/values/days'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'

/** Who brought a sale to its customer, when and where. Nothing for one that was handed over at the counter. */
export function DeliveryOfSale({ invoice }: { invoice: InvoiceRecord }) {
  const orderId = isDeliveryOrder(invoice) ? invoice.orderId : undefined
  const [order, setOrder] = useState<CounterOrder>()
  useEffect(() => {
    // Cleared when the order id changes or the card goes away, so a slow answer for an earlier
    // invoice is dropped.
    let isWanted = true
    if (orderId) storedOrder(orderId).then((found) => isWanted && setOrder(found))
    return () => {
      isWanted = false
    }
  }, [orderId])
  // After a change of invoice the state still holds the previous order for a moment; comparing ids
  // keeps it from showing under the wrong sale.
  if (!order || order.id !== orderId) return null

  const { driverName, deliveredAt, outAt } = order
  const left = outAt && `خرج ${clockOf(outAt)}`
  // The arrival time takes the place of the departure time, so an order that left at 14:00 and
  // arrived at 14:25 shows only 14:25.
  const trip = [driverName && `السائق ${driverName}`, deliveredAt ? `وصل ${clockOf(deliveredAt)}` : left]
  const lines = [trip.filter(Boolean).join(' · '), addressLine(order)]
  return (
    <Card>
      <Muted>التوصيل</Muted>
      {lines.map((line) => line !== '' && <Text key={line}>{line}</Text>)}
    </Card>
  )
}
