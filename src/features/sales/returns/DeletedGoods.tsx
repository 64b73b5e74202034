/*
 * Warns that returned goods of a deleted product will not reach the stock, and offers to bring the
 * product back first where that is possible. The wording and the link hang on the same condition,
 * and a failed attempt is told below them.
 */
import { bringProductBack, mayBringBack } from '@/books/catalogue/deleteProducts'
import type { RecordId } from '@/core/records/record'
import { useMayManageCatalogue } from '@/features/catalogue/useMayManageCatalogue'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { TextLink } from '@/ui/forms/TextLink'
import { useSubmit } from '@/ui/forms/useSubmit'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** What stands in place of the condition where goods come back whose product is deleted: they have no shelf to go to. */
export function DeletedGoods({ productId }: { productId: RecordId }) {
  const { c } = useTheme()
  // The hook stands first because `&&` skips its right side. Put the other way round, it would be
  // left out on some renders, which React does not allow.
  const mayBring = useMayManageCatalogue() && mayBringBack(productId)
  const { isBusy, error, submit } = useSubmit()
  return (
    <>
      <Text size={12.5} tone={c.warn}>
        {mayBring
          ? 'هذا الصنف محذوف، فلا يعود إلى المخزون إلا إذا أعدته إلى الأصناف أولًا.'
          : 'هذا الصنف محذوف، فلا يعود إلى المخزون. إن أضفته من جديد فزِد كميته بنفسك.'}
      </Text>
      {mayBring && (
        <TextLink
          label="أعده إلى الأصناف"
          disabled={isBusy}
          onPress={() => submit(() => bringProductBack(productId))}
        />
      )}
      <RefusalNote text={error} />
    </>
  )
}
