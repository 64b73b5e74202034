/** The orders that a food business takes to its customers' doors. */
import type { DeliveryDriver } from '@/core/food/drivers'
import type { CustomerRecord } from '@/core/parties/parties'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { d } from '@/features/demo/toolbox/amounts'
import { DEMO_ACTOR, DEMO_UID } from '@/store/demo/demoMode'
import type { FoodKit } from './foodKit'
import type { DishPick, StationOf } from './service'

export type DeliverySpec = {
  readonly minutes: number
  readonly customer: CustomerRecord
  readonly number: number
  readonly zone: RecordId
  /** In dinars. */
  readonly fee: number
  readonly picks: readonly DishPick[]
  /** The driver has left with it. */
  readonly out?: boolean
}

/** So long a delivery is cooked before it leaves. */
const LEAVES_IN = 20

/** It is sold when the driver hands over its money. */
export function delivery(
  { orders, today, ago, linesOf }: FoodKit,
  driver: DeliveryDriver | undefined,
  spec: DeliverySpec & { readonly station: StationOf },
): void {
  const { minutes, customer, number, zone, fee, picks, out, station } = spec
  const [openedAt, home] = [ago(minutes), customer.addresses?.[0]]
  const trip = {
    stage: 'out',
    driverId: driver?.id,
    driverName: driver?.name,
    outAt: ago(minutes - LEAVES_IN),
  } as const
  orders.push(
    withoutAbsent({
      id: `ro-${number}`,
      number: String(number),
      day: today,
      channel: 'delivery' as const,
      customerId: customer.id,
      customerName: customer.name,
      phone: customer.phone,
      address: home?.text,
      landmark: home?.landmark,
      zoneId: zone,
      deliveryFee: d(fee),
      lines: linesOf(picks, openedAt, station),
      rounds: { 1: { at: openedAt, by: DEMO_UID } },
      ...(out && trip),
      status: 'open' as const,
      openedAt,
      openedBy: DEMO_UID,
      waiterName: DEMO_ACTOR.name,
      createdAt: openedAt,
    }),
  )
}
