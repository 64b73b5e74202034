/** What a scanned code may name in the open business: the catalogue, and the records of its modules. */
import { withoutAbsent } from '@/core/records/record'
import type { ScanContext } from '@/core/till/resolveScan'
import { hasModule, type ModuleId } from '@/core/trade/modules'
import { productsNow } from './kept/products'
import { viewHook } from './view'

/**
 * Left out, members counts as false and units as true.
 */
type ScanOptions = { readonly members?: boolean; readonly units?: boolean }

export const useScanContext = viewHook(
  (books, { members = false, units = true }: ScanOptions = {}): ScanContext => {
    const has = (module: ModuleId) => hasModule(books.settings, module)
    // Gives undefined until the subscriptions have loaded. Spreading that below, or the false of a
    // switched-off module, adds no keys, so members and today appear together or not at all.
    const memberBooks = () => {
      const { memberSubs, checkIns, invoices, recurring, today } = books
      return memberSubs && { members: { memberSubs, checkIns, invoices, recurring }, today }
    }
    // Serial units need both the caller's option and the module, so either one can keep them out.
    return withoutAbsent({
      products: productsNow(books),
      styles: has('variants') ? books.styles : undefined,
      serialUnits: units && has('serials') ? books.serialUnits : undefined,
      menu: has('menu') ? books.menu : undefined,
      ...(members && has('memberships') && memberBooks()),
    })
  },
)
