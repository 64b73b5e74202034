/** Goods that were on the shelf already when somebody counted it, though their bill is only typed now. */
import type { FoundGoods } from '@/core/stock/foundGoods'
import { useFoundGoods } from '@/store/views/products'
import { billDecimals, type PurchaseForm } from './purchaseForm'
import { boughtOn, type PurchaseFormLine } from './purchaseLine'

export const goesToSite = ({ projectId, delivery }: PurchaseForm) => Boolean(projectId) && delivery === 'site'

/** Until he says it: as the line was stored, and on a new one what is likely. Then the shelf stays as he knows it. */
export function isFoundOn({ isFound, saved }: PurchaseFormLine, { isLikely }: FoundGoods): boolean {
  return isFound ?? (saved ? saved.foundAt !== undefined : isLikely)
}

/** As the line is saved. Goods that go straight to a site are on no shelf. */
export function withFoundAt(line: PurchaseFormLine, form: PurchaseForm): PurchaseFormLine {
  const { id, date, saved } = form
  const { productId, saved: stored } = line
  const { qty } = boughtOn(line, billDecimals(form))
  const goods = { productId, qty, foundAt: stored?.foundAt }
  const found = useFoundGoods.read({ id, date, createdAt: saved?.createdAt }, goods)
  const isFound = found && !goesToSite(form) && isFoundOn(line, found)
  return { ...line, foundAt: isFound ? found.at : undefined }
}
