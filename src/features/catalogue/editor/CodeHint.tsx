import { productsOfCode } from '@/core/catalogue/packs'
import type { RecordId } from '@/core/records/record'
import { useProducts } from '@/store/views/lists'
import { Hint } from '@/ui/forms/Hint'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'

type CodeHintProps = {
  code: string
  /** Whose code it is. A new product has an id already. */
  productId: RecordId
  /** Said while no other product has the code. */
  children: string
}

/** Names the product that has a typed code already. Two may truly share one, so it stops nobody. */
export function CodeHint({ code, productId, children }: CodeHintProps) {
  const { c } = useTheme()
  const holder = productsOfCode(useProducts(), code).find(({ id }) => id !== productId)
  return holder ? (
    <Hint tone={c.warn}>{`الرقم نفسه عندك للصنف «${holder.name}».`}</Hint>
  ) : (
    <Muted size={11}>{children}</Muted>
  )
}
