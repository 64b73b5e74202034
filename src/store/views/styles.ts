/** The styles of a business that sells by size and colour. */
import { styleIndex } from '@/core/catalogue/styles'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { compareNames } from '@/core/values/arabicText'
import { viewHook } from './view'

/** By name. */
export const useStyles = viewHook(
  ({ styles }) => styles && [...styles].sort((a, b) => compareNames(a.name, b.name)),
)

export const useStyle = viewHook(({ styles }, id: RecordId | undefined) => {
  if (!id) return null
  return styles && (byId(styles).get(id) ?? null)
})

/** Where each product sits in a style. */
export const useStyleIndex = viewHook(({ styles }) => styleIndex(styles))
