import type { ProductFileData } from '@/core/reports/productFile'
import { PanelEmpty } from '@/ui/panels/Panel'

type NotSoldProps = {
  file: Pick<ProductFileData, 'sales' | 'moves'>
  /** What the panel will list. */
  body?: string
}

/** In place of its sales or its buyers. Whoever brings all of it back is no buyer, and a gift set is sold under its own name. */
export function NotSold({ file: { sales, moves }, body }: NotSoldProps) {
  if (sales.length > 0) return <PanelEmpty title="رجع كل ما بيع منه" />
  const isInOthers = moves.some(({ reason, qty }) => reason === 'sale' && qty < 0)
  return isInOthers ? (
    <PanelEmpty title="لم يُبع وحده بعد" body="ما خرج منه دخل في أصناف أخرى." />
  ) : (
    <PanelEmpty title="لم يُبع بعد" body={body} />
  )
}
