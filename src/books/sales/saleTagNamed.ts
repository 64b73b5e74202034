import { getSettings } from '@/books/frame/settings'
import { inTurn } from '@/books/frame/turns'
import { newSaleTag, saleTagsOf } from '@/core/sales/saleTags'
import type { SaleTag } from '@/core/settings/areaSettings'
import { saveSaleTags } from './marks'

/** The business's tag of this cleaned name, added when there is none. A double tap adds it once. */
export function saleTagNamed(name: string, color?: string): Promise<SaleTag> {
  return inTurn(async () => {
    const tags = saleTagsOf(await getSettings())
    const known = tags.find((tag) => tag.name === name)
    if (known) return known

    const added = newSaleTag(tags, name, color)
    await saveSaleTags([...tags, added])
    return added
  })
}
