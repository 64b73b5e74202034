/** Tells what the deletion of some products will touch, and does it. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { type DeletedProducts, deleteProducts } from '@/books/catalogue/deleteProducts'
import {
  type DeleteWarning,
  deleteSummary,
  deleteWarnings,
  firstNames,
  type ProductImpact,
} from '@/core/catalogue/deleteImpact'
import type { RecordId } from '@/core/records/record'
import { stockValue } from '@/core/reports/stockFigures'
import { counted, NOUNS } from '@/core/values/counted'
import { useCapabilities } from '@/store/team/capabilities'
import { useMoneyText } from '@/store/views/moneyText'
import { useDeleteImpact } from '@/store/views/products'
import { Button } from '@/ui/controls/Button'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import type { FlatIconName } from '@/ui/icons/FlatIcon'
import { IconTile } from '@/ui/icons/IconTile'
import { refusalText } from '@/ui/notices/refusals'
import { CardSheet } from '@/ui/sheets/CardSheet'
import { SheetScrollView } from '@/ui/sheets/SheetScrollView'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'

type DeleteProductsSheetProps = {
  /** It shows while there are any. Empty them to close it. */
  ids: readonly RecordId[]
  /**
   * Must lead to empty ids, since the sheet has no other way to hide.
   */
  onClose: () => void
  /**
   * Called after a deletion that went through, with what is needed to offer it back. The sheet
   * does not call onClose then, so whoever handles this also empties ids.
   */
  onDeleted: (deletion: DeletedProducts) => void
}

/**
 * Keyed by the kind of warning, so a new kind does not compile until it has an icon here.
 */
const ICONS: Readonly<Record<DeleteWarning['kind'], FlatIconName>> = {
  stock: 'box',
  documents: 'bill-list',
  recipes: 'chef-hat-minimalistic',
  links: 'link-round',
}

const MOST_NAMES = 6

/**
 * Turns whatever was thrown into the text of the refusal, with a general sentence to fall back on.
 */
const describe = (error: unknown) => refusalText(error, 'تعذّر الحذف. حاول مجددًا.')

export function DeleteProductsSheet({ ids, onClose, onDeleted }: DeleteProductsSheetProps) {
  const known = useDeleteImpact(ids)
  // The products leave the catalogue a moment before the sheet does.
  const [deleting, setDeleting] = useState<readonly ProductImpact[]>()
  // During a deletion the sheet speaks from the list kept at the press. Read live, the title and
  // the count would shrink to no products while it is still open.
  const impacts = deleting ?? known
  const { isBusy, error, setError, submit } = useSubmit(describe)
  // Counted from the products found, not from ids: two ids of which one is gone already are worded
  // as a single product.
  const single = impacts.length === 1
  const products = counted(impacts.length, NOUNS.product)
  const title = single ? `حذف «${impacts[0]?.product.name}»؟` : `حذف ${products}؟`

  // Clears the refusal as well, because the component can stay mounted while hidden and would show
  // the old one when next opened.
  const close = () => {
    setError(undefined)
    onClose()
  }
  const remove = () =>
    submit(async () => {
      // Has to come before the await, while the products are still in the catalogue.
      setDeleting(known)
      try {
        // If deleteProducts throws, onDeleted is skipped and the error goes on to submit, which
        // has it worded by describe. As ids are unchanged, the sheet stays open for another try.
        onDeleted(await deleteProducts(ids))
      } finally {
        // Runs after a refusal too, so that the next try is described by the live figures and not
        // by the kept ones.
        setDeleting(undefined)
      }
    })

  return (
    <CardSheet
      hasOwnList
      visible={ids.length > 0}
      busy={isBusy}
      onClose={close}
      label={title}
      style={styles.sheet}
    >
      <View style={styles.head}>
        <IconTile name="trash-bin-trash" tone="debt" size={44} />
        <View style={styles.words}>
          <Text role="heading" aria-level={2} bold size={18}>
            {title}
          </Text>
          <Muted>{`${single ? 'يختفي' : 'تختفي'} من القائمة والبيع والبحث.`}</Muted>
        </View>
      </View>
      {impacts.length > 1 && (
        <Text size={14} numberOfLines={2}>
          {firstNames(
            impacts.map(({ product }) => product.name),
            MOST_NAMES,
          )}
        </Text>
      )}
      <SheetScrollView style={styles.impact} contentContainerStyle={styles.warnings}>
        <Warnings impacts={impacts} single={single} />
      </SheetScrollView>
      <GoneForGood impacts={impacts} />
      <RefusalNote text={error} />
      <Button variant="danger" busy={isBusy} onPress={remove}>
        {single ? 'نعم، احذفه' : `نعم، احذف ${products}`}
      </Button>
      <Button variant="ghost" disabled={isBusy} onPress={close}>
        رجوع
      </Button>
    </CardSheet>
  )
}

/**
 * Lists what the deletion touches, one row for each kind of warning, or says that it leaves no
 * trace. The kind serves as the key, so deleteWarnings must not give one twice.
 */
function Warnings({ impacts, single }: { impacts: readonly ProductImpact[]; single: boolean }) {
  const summary = deleteSummary(impacts)
  const warnings = deleteWarnings(summary, single)
  if (warnings.length === 0) {
    return (
      <Muted>
        {single
          ? 'لم يُبع ولم يُشترَ ولا كمية له: يُحذف دون أثر.'
          : 'لم تُبع ولم تُشترَ ولا كميات لها: تُحذف دون أثر.'}
      </Muted>
    )
  }
  // Only the first row can be coloured, and only if some product has stock. This counts on the
  // stock warning coming first.
  return warnings.map(({ kind, text }, place) => (
    <View key={kind} style={styles.warning}>
      <IconTile name={ICONS[kind]} tone={place === 0 && summary.withStock > 0 ? 'warn' : 'neutral'} />
      <Text size={14} grow>
        {text}
      </Text>
    </View>
  ))
}

/** Products with goods come back in no other way, and typed anew they leave a loss behind. */
function GoneForGood({ impacts }: { impacts: readonly ProductImpact[] }) {
  const { seeCost } = useCapabilities()
  const written = useMoneyText()
  // Stock below zero counts here as well, so an oversold product also brings up the note. Only
  // where every stock is exactly 0 is nothing said.
  if (impacts.every(({ stock }) => stock === 0)) return null
  // Only stock above zero is valued: 20 at 1,500 beside -4 at 1,000 gives 30,000.
  const worth = stockValue(impacts.flatMap(({ product, stock }) => (stock > 0 ? product : [])))
  // Without the right to see costs, or with goods worth nothing, this part is left out and the
  // sentence on finality stands alone.
  const leaving = seeCost && worth > 0 ? `تخرج من الدفاتر بضاعة تكلفتها ${written(worth)}. ` : ''
  return (
    <Text size={14} bold>
      {`${leaving}الحذف نهائي بعد أن يختفي زر «تراجع».`}
    </Text>
  )
}

const styles = StyleSheet.create({
  sheet: { gap: 12, paddingBottom: 12 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1 },
  impact: { maxHeight: 300 },
  warnings: { gap: 12 },
  warning: { flexDirection: 'row', alignItems: 'flex-start', gap: 10 },
})
