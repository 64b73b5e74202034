/** A glance into a business that is not open: is anybody working in it? */
import { type ShopUsage, USAGE_LIMIT } from '@/core/team/opening'
import { getDocs, limit, query } from '@/platform/database/database'
import { userCol } from '@/store/writes/paths'

/** Nothing when it cannot be told. Never fails. */
export async function readUsage(shop: string): Promise<ShopUsage | undefined> {
  try {
    const counts = await Promise.all([
      countOf('invoices', shop),
      countOf('catalog', shop),
      countOf('customers', shop),
    ])
    if (counts.includes(undefined) && !counts.some(Boolean)) return undefined
    const [invoices = 0, products = 0, customers = 0] = counts
    return { invoices, products, customers }
  } catch {
    return undefined
  }
}

/** That the cache holds none does not mean that there are none. */
async function countOf(
  name: 'invoices' | 'catalog' | 'customers',
  shop: string,
): Promise<number | undefined> {
  const { size, metadata } = await getDocs(query(userCol(name, shop), limit(USAGE_LIMIT)))
  return size === 0 && metadata.fromCache ? undefined : size
}
