import { useState } from 'react'

import { saveVanLoad } from '@/books/wholesale/vanLoads'
import { byId, NO_ROWS } from '@/core/records/lists'
import { parseQty } from '@/core/values/typedNumbers'
import type { SalesRep } from '@/core/wholesale/reps'
import type { QtyByProduct } from '@/core/wholesale/vanLoads'
import { useCurrentDay } from '@/store/views/currentDay'
import { useProducts } from '@/store/views/lists'
import { useVanSheet } from '@/store/views/wholesale'
import { Hint } from '@/ui/forms/Hint'
import { QtySheet } from './QtySheet'
import { useQuantities } from './useQuantities'

type CountSheetProps = {
  rep: SalesRep
  /** What was counted before. */
  back: QtyByProduct | undefined
  onClose: () => void
}

/** What came back at night. A field left blank says that nothing did. */
export function CountSheet({ rep, back, onClose }: CountSheetProps) {
  const products = useProducts()
  // A count that goes on past midnight is still that of the day on which it began.
  const today = useCurrentDay()
  const [date] = useState(today)
  const rows = useVanSheet(rep.uid, date)?.sheet.rows ?? NO_ROWS
  const quantities = useQuantities(back)
  // What has left the catalogue is counted no more: its row would refuse the whole count.
  const lines = products && rows.filter(({ productId }) => byId(products).has(productId))

  const save = () => {
    const counted = lines?.map(({ productId }) => [productId, parseQty(quantities.textOf(productId))])
    return saveVanLoad({
      repUid: rep.uid,
      repName: rep.name,
      date,
      back: Object.fromEntries(counted ?? []),
      mode: 'set',
    })
  }

  return (
    <QtySheet
      title="الجرد آخر اليوم"
      subtitle={rep.name}
      head={<Hint>اكتب ما رجع في السيارة من كل صنف. الحقل الفارغ يُحسب صفرًا.</Hint>}
      lines={lines}
      empty="لم تُحمَّل السيارة اليوم، فلا يوجد ما يُجرد."
      quantities={quantities}
      action="حفظ الجرد"
      disabled={rows.length === 0}
      failure="تعذّر حفظ الجرد. حاول مجددًا."
      onSave={save}
      onClose={onClose}
    />
  )
}
