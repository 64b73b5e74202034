/** A bill that another page begins, and on which the editor goes on. */
import type { RecordId } from '@/core/records/record'
import { isoDay } from '@/core/values/days'
import { storedRow } from '@/store/state/snapshot'
import { settingsNow } from '@/store/views/settings'
import { lineOf, type ScannedGoods, withSupplier } from './addingLines'
import { newForm, type PurchaseForm } from './purchaseForm'
import type { PurchaseFormLine } from './purchaseLine'
import { currencyStored, productStored } from './useLineEditing'

type Begun = {
  readonly goods: readonly ScannedGoods[]
  /** What was typed once for all the goods. */
  readonly each: Partial<PurchaseFormLine>
  readonly terms: Partial<PurchaseForm>
}

let latest: PurchaseForm | undefined

/** Gives the id by which the editor's address names it. */
export function beginBill({ goods, each, terms: { supplier, ...terms } }: Begun): RecordId {
  const blank = { ...newForm(isoDay(), settingsNow()), ...terms }
  const form = withSupplier(blank, supplier, currencyStored, productStored)
  // What was typed holds in any currency, also where the catalogue's own cost reads the same.
  const typed = { auto: undefined, exactCost: undefined, ...each }
  latest = { ...form, lines: goods.map((received) => ({ ...lineOf(received, form), ...typed })) }
  return latest.id
}

/** Nothing once it is saved: a browser may come back to its address. */
export const begunBill = (id = '') => (latest?.id === id && !storedRow('purchases', id) ? latest : undefined)
