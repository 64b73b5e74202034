/** Deliveries with their drivers, zones and apps, as the delivery board and its settings show them. */
import { useMemo } from 'react'

import { zonesOf } from '@/core/food/addresses'
import { type DeliveryState, deliveryState, isDeliveryOrder } from '@/core/food/delivery'
import { type DeliveryDriver, driversOf } from '@/core/food/drivers'
import {
  type DriverHolding,
  type DriverSettlement,
  driverHoldings,
  driverReconciliation,
} from '@/core/food/handover'
import type { CounterOrder } from '@/core/food/order'
import { statedRate } from '@/core/money/feeRates'
import { appRailsOf, type FeeRate } from '@/core/money/rails'
import type { Shift } from '@/core/money/shift'
import { byId, NO_ROWS, type Rows } from '@/core/records/lists'
import { withoutAbsent } from '@/core/records/record'
import { useOrders } from '@/store/live/ordersWindow'
import { useOpenShop } from '@/store/session/openShop'
import { useRoster } from '@/store/team/useRoster'
import { useHasModule } from './settings'
import { useEmployees } from './staff'
import { viewHook } from './view'

export type DeliveryRow = { readonly order: CounterOrder; readonly state: DeliveryState }

/** None where the business does not deliver, so that nobody listens for them there. */
function useWindow(): Rows<CounterOrder> {
  const delivers = useHasModule('delivery')
  const orders = useOrders(delivers)
  return delivers ? orders : NO_ROWS
}

/** Until the sales have loaded, nobody can tell which orders were billed. */
const useRows = viewHook(
  ({ invoices }, orders: Rows<CounterOrder>) =>
    invoices &&
    orders
      ?.filter(isDeliveryOrder)
      .map((order): DeliveryRow => ({ order, state: deliveryState(order, byId(invoices)) })),
)

/** The oldest first, those of yesterday and today and all that are open. */
export function useDeliveryOrders(): readonly DeliveryRow[] | undefined {
  return useRows(useWindow())
}

const useHoldings = viewHook(
  ({ invoices, settings }, orders: Rows<CounterOrder>) =>
    invoices && orders && driverHoldings(orders, byId(invoices), settings.decimals, settings.defaultTaxRate),
)

export function useDriverHoldings(): readonly DriverHolding[] | undefined {
  return useHoldings(useWindow())
}

const useReconciled = viewHook(
  ({ invoices, settings }, shift: Shift | undefined, orders: Rows<CounterOrder>) => {
    if (!invoices || !orders || !shift) return undefined
    const sales = byId(invoices)
    const totalOf = (id: string) => sales.get(id)?.total ?? 0
    return driverReconciliation(orders, shift, sales, totalOf, settings.decimals, settings.defaultTaxRate)
  },
)

/** What each driver has handed over in a shift, and what he still carries. */
export function useShiftDrivers(shift: Shift | undefined): readonly DriverSettlement[] | undefined {
  return useReconciled(shift, useWindow())
}

/** Members of the team first. Until the team has loaded, the employees alone. */
export function useDrivers(): readonly DeliveryDriver[] {
  const roster = useRoster(useOpenShop())
  const employees = useEmployees()
  return useMemo(() => driversOf(roster, employees), [roster, employees])
}

export const useZones = viewHook(({ settings }) => zonesOf(settings))

export type DeliveryApp = { readonly id: string; readonly name: string; readonly rate?: FeeRate }

/** The rate is absent until one was stated. */
export const useDeliveryApps = viewHook(({ settings }) =>
  appRailsOf(settings).map((rail): DeliveryApp => {
    const { id, app: name = id } = rail
    return withoutAbsent({ id, name, rate: statedRate(rail, settings) ?? undefined })
  }),
)
