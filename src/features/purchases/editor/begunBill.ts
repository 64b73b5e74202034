/** A bill that another page begins, and on which the editor goes on. */
import type { RecordId } from '@/core/records/record'
import { isoDay } from '@/core/values/days'
import { getShopState } from '@/store/state/shopState'
import { storedRow } from '@/store/state/snapshot'
import { settingsNow } from '@/store/views/settings'
import { lineOf, type ScannedGoods, withSupplier } from './addingLines'
import { newForm, type PurchaseForm } from './purchaseForm'
import type { PurchaseFormLine } from './purchaseLine'
import { currencyStored, productStored } from './useLineEditing'

type Begun = {
  readonly goods: readonly ScannedGoods[]
  /** What was typed once for all the goods. Without a `cost`, each has the one that the catalogue knows. */
  readonly each: Partial<PurchaseFormLine>
  readonly terms: Partial<PurchaseForm>
}

let latest: { readonly shop: string | undefined; readonly form: PurchaseForm } | undefined

/** Gives the id by which the editor's address names it. */
export function beginBill({ goods, each, terms: { supplier, ...terms } }: Begun): RecordId {
  const blank = { ...newForm(isoDay(), settingsNow()), ...terms }
  const form = withSupplier(blank, supplier, currencyStored, productStored)
  // What was typed holds in any currency, also where the catalogue's own cost reads the same.
  const typed = each.cost === undefined ? each : { auto: undefined, exactCost: undefined, ...each }
  const lines = goods.map((received) => ({ ...lineOf(received, form), ...typed }))
  latest = { shop: getShopState().activeShopUid, form: { ...form, lines } }
  return form.id
}

/** Nothing once it is saved, or in another business: a browser may come back to its address. */
export function begunBill(id = ''): PurchaseForm | undefined {
  const isOpen = latest?.form.id === id && latest.shop === getShopState().activeShopUid
  return isOpen && !storedRow('purchases', id) ? latest?.form : undefined
}
