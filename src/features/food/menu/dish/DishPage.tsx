/** What the business sets for one dish. Each control saves at once. */
import { StyleSheet } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import type { MenuEntry, ModifierGroup } from '@/core/catalogue/menu'
import type { Product } from '@/core/catalogue/product'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { useMenu, useModifierGroups, useProducts } from '@/store/views/lists'
import { useViewAs } from '@/store/writes/viewAs'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { AskedGroups } from './AskedGroups'
import { InKitchen } from './InKitchen'
import { Sizes } from './Sizes'
import { Today } from './Today'

/**
 * Looked up once by DishPage and spread whole into all four sections, so they work from the same
 * lists in one render.
 */
export type DishProps = {
  readonly dish: Product
  /** Absent until something was set for the dish. */
  readonly entry: MenuEntry | undefined
  /**
   * The whole catalogue and not just this dish, because each size is a product of its own.
   */
  readonly catalog: readonly Product[]
  /**
   * Includes groups that the dish is not linked to; AskedGroups offers those for linking.
   */
  readonly groups: readonly ModifierGroup[]
  /** False while the owner only looks at the app as a member sees it. */
  readonly mayChange: boolean
}

const TITLE = 'المنيو'

const GONE = { icon: 'zoom', title: 'لم يعد هذا الصنف موجودًا', body: 'ربما حُذف من جهاز آخر.' } as const

export function DishPage({ id }: { id: RecordId }) {
  const { bottom } = useSafeAreaInsets()
  const catalog = useProducts()
  const menu = useMenu()
  const groups = useModifierGroups()
  const mayChange = useViewAs() === null
  // An empty list is truthy and passes. Only a list that is absent altogether stops here, so a
  // dish that is not there yet is not reported as gone.
  if (!catalog || !menu || !groups) return <StatePage title={TITLE} />
  // From here on a missing dish really is missing from the catalogue, and the page says so.
  const dish = byId(catalog).get(id)
  if (!dish) return <StatePage title={TITLE} empty={GONE} />

  // The entry may be undefined for a dish that exists, so each section has to cope without one.
  const shown: DishProps = { dish, entry: byId(menu).get(id), catalog, groups, mayChange }
  return (
    <Screen>
      <PageHeader back title={dish.name} subtitle="في المنيو" />
      <FormScroll contentContainerStyle={[styles.page, { paddingBottom: bottom + 24 }]}>
        <Sizes {...shown} />
        <AskedGroups {...shown} />
        <InKitchen {...shown} />
        <Today {...shown} />
      </FormScroll>
    </Screen>
  )
}

const styles = StyleSheet.create({ page: { paddingHorizontal: 16 } })
