import { useMemo, useState } from 'react'

import { saveVanLoad } from '@/books/wholesale/vanLoads'
import type { Product } from '@/core/catalogue/product'
import { NO_ROWS } from '@/core/records/lists'
import { productsFound } from '@/core/sales/search'
import { parseQty } from '@/core/values/typedNumbers'
import type { SalesRep } from '@/core/wholesale/reps'
import type { QtyByProduct } from '@/core/wholesale/vanLoads'
import { useCurrentDay } from '@/store/views/currentDay'
import { useProducts } from '@/store/views/lists'
import { SearchField } from '@/ui/forms/SearchField'
import { QtySheet } from './QtySheet'
import { useQuantities } from './useQuantities'

type LoadSheetProps = { rep: SalesRep; loaded: QtyByProduct | undefined; onClose: () => void }

/** What goes into the van: it takes the place of what was written down for the day. */
export function LoadSheet({ rep, loaded, onClose }: LoadSheetProps) {
  const products = useProducts()
  // A van that is loaded late at night goes out on the day on which that began.
  const today = useCurrentDay()
  const [date] = useState(today)
  const [query, setQuery] = useState('')
  // As it was when the sheet opened: a row must not move under the finger.
  const [before] = useState(loaded)
  const quantities = useQuantities(before)
  const lines = useMemo(
    () => products && productsFound(loadedFirst(products, before), query),
    [products, before, query],
  )

  // Of the catalogue alone: a product that has left it would be refused, and cannot be taken out by hand.
  const typed = (products ?? NO_ROWS).flatMap(({ id }) => {
    const text = quantities.textOf(id)
    return text === '' ? [] : [[id, parseQty(text)] as const]
  })
  const save = () => {
    const load = Object.fromEntries(typed)
    return saveVanLoad({ repUid: rep.uid, repName: rep.name, date, load, mode: 'set' })
  }

  return (
    <QtySheet
      title="حمّل السيارة"
      subtitle={`${rep.name} · الأصناف المحمّلة: ${typed.filter(([, qty]) => qty > 0).length}`}
      head={<SearchField placeholder="ابحث عن صنف" value={query} onChangeText={setQuery} />}
      lines={lines?.map(({ id, name }) => ({ productId: id, name }))}
      empty="لا يوجد صنف بهذا الاسم."
      quantities={quantities}
      action="حفظ الحمولة"
      failure="تعذّر حفظ الحمولة. حاول مجددًا."
      onSave={save}
      onClose={onClose}
    />
  )
}

function loadedFirst(products: readonly Product[], loaded: QtyByProduct = {}): readonly Product[] {
  const isLoaded = ({ id }: Product) => id in loaded
  return [...products.filter(isLoaded), ...products.filter((product) => !isLoaded(product))]
}
