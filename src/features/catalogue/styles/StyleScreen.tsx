/** One style: made, read, edited and dissolved. */
import { router } from 'expo-router'
import { useState } from 'react'

import type { ProductStyle } from '@/core/catalogue/styles'
import type { RecordId } from '@/core/records/record'
import { useProducts } from '@/store/views/lists'
import { useStyle } from '@/store/views/styles'
import { StatePage } from '@/ui/page/StatePage'
import { StyleEditor } from './StyleEditor'
import { StyleView } from './StyleView'

const GONE = { icon: 'bag', title: 'هذا الصنف غير موجود', body: 'ربما حُذف من جهاز آخر.' } as const

/** In place of the form, which is done with. */
const showSaved = (id: RecordId) => router.replace({ pathname: '/style/[id]', params: { id } })

export function StyleScreen({ id }: { id: RecordId }) {
  const isNew = id === 'new'
  const style = useStyle(isNew ? undefined : id)
  const products = useProducts()
  // As it was when its editing began: what another device changes meanwhile is not undone.
  const [edited, setEdited] = useState<ProductStyle>()

  if (isNew) return <StyleEditor onSaved={showSaved} />
  if (edited) return <StyleEditor opened={edited} onSaved={() => setEdited(undefined)} />
  if (style === undefined || !products) return <StatePage title="المقاسات والألوان" />
  if (!style) return <StatePage title="المقاسات والألوان" empty={GONE} />
  return <StyleView style={style} products={products} onEdit={() => setEdited(style)} />
}
