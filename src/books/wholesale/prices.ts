/**
 * Price lists, and who buys by them. A write names only what it changes, so two phones that price different goods on
 * one list keep both prices.
 */
import { wholeList } from '@/books/frame/arrival'
import { lookUp } from '@/books/frame/lookUp'
import { markingDeletions } from '@/books/frame/settings'
import { CUSTOMERS_STILL_LOADING } from '@/books/frame/stillLoading'
import { together } from '@/books/frame/together'
import { deleteWithTrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { updateStamp } from '@/books/frame/updateStamp'
import {
  groupKey,
  groupListOf,
  PRICE_LIST_PRESETS,
  type PriceList,
  type PriceListInput,
  priceListProblem,
  specialListName,
  specialListOf,
} from '@/core/catalogue/priceLists'
import { NO_SUCH_PRODUCT } from '@/core/catalogue/product'
import type { CustomerRecord } from '@/core/parties/parties'
import { cleanName, cleanText, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { isoTime } from '@/core/values/days'
import { roundPercent } from '@/core/values/percent'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { amountLimitProblem } from '@/core/values/typedLimits'
import {
  hasPriceChanges,
  type PriceChanges,
  type PriceListRow,
  priceChanges,
} from '@/core/wholesale/listPrices'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { attributed } from '@/store/writes/attribution'
import { batchMerge, batchPut, batchUpdate, deletingAbsent } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'

/**
 * With an id it changes that list, and renaming a group takes its customers along. A form for a new list gives the id
 * that it made when it opened, so that a second press makes no second list.
 */
export function savePriceList(input: PriceListInput, idOfNew: RecordId = newId()): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    const id = input.id ?? idOfNew
    refuseIf(priceListProblem({ ...input, id }, getData().priceLists))
    const stored = await lookUp('priceLists', id)
    if (input.id && !stored) throw noSuchList()
    const owner = input.kind === 'customer' ? await customerWith(input.customerId) : undefined

    const fields = {
      name: owner ? specialListName(owner.name) : cleanName(input.name),
      kind: input.kind,
      customerId: owner?.id,
      pctOff: roundPercent(input.pctOff ?? 0) || undefined,
    }
    if (!stored) {
      const list: PriceList = withoutAbsent({ id, ...fields, prices: {}, createdAt: isoTime() })
      await together((writes) => batchPut(writes, 'priceLists', list))
      return id
    }

    const moving = stored.kind === 'group' && stored.name !== fields.name ? customersOf(stored) : []
    await together((writes) => {
      // Not a merge: where another phone has deleted the list meanwhile, that would leave a part of it.
      batchUpdate(writes, 'priceLists', id, { ...deletingAbsent(fields), ...updateStamp() })
      for (const customer of moving) {
        if (customer.group !== fields.name) batchGroup(writes, customer.id, fields.name)
      }
    })
    return id
  })
}

function customersOf({ name }: PriceList): readonly CustomerRecord[] {
  const customers = wholeList('customers')
  if (!customers) throw new LedgerRefusal(CUSTOMERS_STILL_LOADING)
  const key = groupKey(name)
  return customers.filter(({ group }) => groupKey(group) === key)
}

export function setListPrices(listId: RecordId, rows: readonly PriceListRow[]): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const list = await lookUp('priceLists', listId)
    if (!list) throw noSuchList()
    await writePrices(list, await checkedChanges(list, rows))
  })
}

/** The prices of one customer. His list is made with the first of them. */
export function setSpecialPrices(customerId: RecordId, rows: readonly PriceListRow[]): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    const stored = specialListOf(customerId, getData().priceLists)
    if (stored) {
      await writePrices(stored, await checkedChanges(stored, rows))
      return stored.id
    }

    const { id, name } = await customerWith(customerId)
    // Two phones that each give him his first price make one list, and the merge keeps both prices.
    const idOfFirst = `special-${id}`
    const list: PriceList = {
      id: storedRow('priceLists', idOfFirst) ? newId() : idOfFirst,
      name: specialListName(name),
      kind: 'customer',
      customerId,
      createdAt: isoTime(),
    }
    const changes = await checkedChanges(list, rows)
    // An empty map beside the price of a pack would erase the prices of the other phone.
    const priced = hasPriceChanges(changes) ? mergeOf(changes) : { prices: {} }
    const fields = { ...attributed('priceLists', list), ...priced }
    await together((writes) => batchMerge(writes, 'priceLists', list.id, fields))
    return list.id
  })
}

async function checkedChanges(list: PriceList, rows: readonly PriceListRow[]): Promise<PriceChanges> {
  for (const { productId, price } of rows) {
    refuseIf(amountLimitProblem(price ?? 0))
    if (!(await lookUp('catalog', productId))) throw new LedgerRefusal(NO_SUCH_PRODUCT)
  }
  return priceChanges(list, rows, getData().settings?.decimals)
}

async function writePrices({ id }: PriceList, changes: PriceChanges): Promise<void> {
  if (!hasPriceChanges(changes)) return
  await together((writes) => batchMerge(writes, 'priceLists', id, { ...mergeOf(changes), ...updateStamp() }))
}

/** An empty map is left out: merging one would erase the prices that there are. */
function mergeOf(changes: PriceChanges): object {
  const maps = Object.entries(changes).filter(([, map]) => Object.keys(map).length > 0)
  return Object.fromEntries(maps.map(([field, map]) => [field, markingDeletions(map)]))
}

/** Makes the usual lists that the business lacks, and gives their ids. */
export function seedPriceLists(): Promise<RecordId[]> {
  return inTurn(async () => {
    requireUid()
    const { priceLists } = getData()
    const missing = PRICE_LIST_PRESETS.filter((group) => !groupListOf({ group }, priceLists))
    const lists = missing.map(
      (name): PriceList => ({ id: newId(), name, kind: 'group', prices: {}, createdAt: isoTime() }),
    )
    await together((writes) => {
      for (const list of lists) batchPut(writes, 'priceLists', list)
    })
    return lists.map(({ id }) => id)
  })
}

/** The customer takes the name as the list spells it. Without a name he leaves his group. */
export function setCustomerPriceGroup(customerId: RecordId, groupName?: string | null): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const customer = await customerWith(customerId)
    const name = cleanText(groupName)
    const list = groupListOf({ group: name }, getData().priceLists)
    if (name && !list) throw new LedgerRefusal(`لا توجد قائمة أسعار باسم «${name}».`)
    if (customer.group === list?.name) return
    await together((writes) => batchGroup(writes, customerId, list?.name))
  })
}

function batchGroup(writes: WriteBatch, customerId: RecordId, group: string | undefined): void {
  batchMerge(writes, 'customers', customerId, { group, ...updateStamp() })
}

/** Its customers stay in their group: a new list of that name prices them again. */
export function deletePriceList(id: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const list = storedRow('priceLists', id)
    if (list) await together((writes) => deleteWithTrail(writes, 'priceLists', list))
  })
}

async function customerWith(id: RecordId | undefined): Promise<CustomerRecord> {
  const customer = id && (await lookUp('customers', id))
  if (!customer) throw new LedgerRefusal('هذا الزبون غير موجود.')
  return customer
}

function noSuchList(): LedgerRefusal {
  return new LedgerRefusal('هذه القائمة غير موجودة.')
}
