/*
 * Offers to record a production run on the page of a product that has a recipe, and tells what was
 * made. The button opens the sheet, and the sheet hands the finished goods back, which close it
 * and become a notice. Closing the sheet without finishing leaves no notice.
 */
import { useState } from 'react'

import type { Product } from '@/core/catalogue/product'
import { hasRecipe } from '@/core/catalogue/recipes'
import { ProductionSheet } from '@/features/catalogue/recipes/ProductionForm'
import { type MadeGoods, madeNotice } from '@/features/catalogue/recipes/typedRun'
import { useCapabilities } from '@/store/team/capabilities'
import { useViewAs } from '@/store/writes/viewAs'
import { Button } from '@/ui/controls/Button'
import { LineIcon } from '@/ui/icons/LineIcon'
import { type Notice, NoticeRow } from '@/ui/notices/NoticeRow'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** A bakery bakes every day. Whoever may not see costs sees no recipe, and makes nothing by it. */
export function Production({ product }: { product: Product }) {
  const { c } = useTheme()
  const { seeCost } = useCapabilities()
  const isViewing = useViewAs() !== null
  const [isOpen, setOpen] = useState(false)
  const [notice, setNotice] = useState<Notice>()
  // This stands below the hooks, because React needs the same hooks on each render, and the
  // product may gain or lose its recipe while the page is open.
  if (isViewing || !seeCost || !hasRecipe(product)) return null

  // The notice of the run before is cleared first, so that it isn't taken for the result of this
  // one.
  const start = () => {
    setNotice(undefined)
    setOpen(true)
  }
  const showMade = (goods: MadeGoods) => {
    setOpen(false)
    setNotice(madeNotice(goods, product))
  }
  return (
    <>
      <Button
        variant="secondary"
        icon={<LineIcon name="plus" color={c.accentFg} stroke={2.5} />}
        onPress={start}
      >
        تسجيل إنتاج
      </Button>
      <NoticeRow notice={notice} onDismiss={() => setNotice(undefined)} />
      {isOpen && <ProductionSheet product={product} onClose={() => setOpen(false)} onDone={showMade} />}
    </>
  )
}
