/*
 * Draws the personal categories without reading anything from the address.
 */
import { CategoriesScreen } from '@/features/personal/categories/CategoriesScreen'

export default function PersonalCategoriesRoute() {
  return <CategoriesScreen />
}
