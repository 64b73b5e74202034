/** A customer's own prices, for a form whose lines hold their price as typed text. */
import { useMemo } from 'react'
import type { ProductPack } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { buysWholesale, wholesaleMode } from '@/core/sales/customerPrices'
import { formatMoney } from '@/core/values/money'
import { useRecord } from '@/store/state/snapshot'
import { useCustomers, useProducts } from '@/store/views/lists'
import { useCustomerPricing, usePriceLists } from '@/store/views/prices'
import { useSetting } from '@/store/views/settings'

type PricedLine = {
  readonly productId?: RecordId
  readonly pack?: ProductPack
  readonly price: string
  /** The price as it was filled in. Once `price` differs, it is the user's own and stays. */
  readonly auto?: string
}

/** `wholesale` is the sale's own switch; without it the customer's group decides. */
export function useDraftPricing(customerId?: RecordId, wholesale?: boolean) {
  const lists = usePriceLists()
  const customers = useCustomers()
  const catalog = useProducts()
  const customer = useRecord('customers', customerId) ?? undefined
  const decimals = useSetting('decimals')
  const wholesaleOn = Boolean(useSetting('wholesalePrices'))

  // Without promotions: those are the till's alone.
  const { priceOf, label } = useCustomerPricing(customer, wholesale)

  return useMemo(() => {
    const listPrice = (product: Product, pack?: ProductPack) => priceOf(product, pack).price

    function repriced<Line extends PricedLine>(
      lines: readonly Line[],
      buyerId: RecordId | undefined,
      flag = wholesale,
    ): readonly Line[] {
      if (!lists?.length && !wholesaleOn) return lines
      const his = useCustomerPricing.read(byId(customers).get(buyerId ?? ''), flag)
      return lines.map((line) => {
        const product = line.price === line.auto && byId(catalog).get(line.productId ?? '')
        if (!product) return line
        const price = formatMoney(his.priceOf(product, line.pack).price, decimals)
        return price === line.price ? line : { ...line, price, auto: price }
      })
    }

    const isWholesale = buysWholesale(customer, wholesaleMode({ wholesalePrices: wholesaleOn }, wholesale))
    return { customer, listPrice, repriced, label, wholesaleOn, isWholesale }
  }, [lists, customers, catalog, customer, decimals, wholesaleOn, wholesale, priceOf, label])
}
