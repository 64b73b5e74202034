/** What the bill says of goods that were on the shelf already when somebody counted it. */
import { isFoundOn } from '@/features/stock/foundGoods'
import { useFoundGoods } from '@/store/views/products'
import { billDecimals, type PurchaseForm } from './purchaseForm'
import { boughtOn, type PurchaseFormLine } from './purchaseLine'

export const goesToSite = ({ projectId, delivery }: PurchaseForm) => Boolean(projectId) && delivery === 'site'

/** As the line is saved. Goods that go straight to a site are on no shelf. */
export function withFoundAt(line: PurchaseFormLine, form: PurchaseForm): PurchaseFormLine {
  const { id, date, saved } = form
  const { productId, saved: stored } = line
  const { qty } = boughtOn(line, billDecimals(form))
  const goods = { productId, qty, foundAt: stored?.foundAt }
  const [found] = useFoundGoods.read({ id, date, createdAt: saved?.createdAt }, goods)
  const isFound = found && !goesToSite(form) && isFoundOn(line, found)
  return { ...line, foundAt: isFound ? found.at : undefined }
}
