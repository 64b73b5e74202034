/** The base ledger without what belongs to its own trade, for the kits of other shops. */
import { NO_ROWS } from '@/core/records/lists'
import type { DemoSeed } from '@/features/demo/demoSeed'

const OF_FURNITURE = ['x-1', 'x-4']

export function shopBase(base: DemoSeed): DemoSeed {
  return {
    ...base,
    expenses: base.expenses?.filter(({ id, supplierId }) => !supplierId && !OF_FURNITURE.includes(id)),
    recurring: NO_ROWS,
    closings: NO_ROWS,
    projects: NO_ROWS,
    settlements: NO_ROWS,
    transfers: NO_ROWS,
    voids: NO_ROWS,
  }
}
