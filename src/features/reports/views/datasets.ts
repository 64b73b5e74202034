/** All tables that a view may be taken over, and what of them a member may ask. */

import type { DatasetId } from '@/core/reports/viewSpec'
import type { CapabilitySet } from '@/core/team/capabilities'
import { type Dataset, fieldAllowed } from './dataset'
import { cheques, customers, expenses, payroll, suppliers } from './peopleDatasets'
import { invoices, payments, salesLines } from './salesDatasets'
import { products, purchaseLines, purchases, stockMoves } from './stockDatasets'

/** A map, as the id comes from outside. */
export const DATASETS: ReadonlyMap<string, Dataset> = new Map(
  [
    salesLines,
    invoices,
    payments,
    expenses,
    purchases,
    purchaseLines,
    products,
    customers,
    suppliers,
    stockMoves,
    cheques,
    payroll,
  ].map((dataset) => [dataset.id, dataset]),
)

/** The ids of the fields that a member may use, table by table. */
export function datasetsFor(can: CapabilitySet): Partial<Record<DatasetId, readonly string[]>> {
  const open = [...DATASETS.values()].filter(({ gate }) => gate(can))
  return Object.fromEntries(
    open.map(({ id, fields }) => [
      id,
      fields.filter((field) => fieldAllowed(field, can)).map((field) => field.id),
    ]),
  )
}
